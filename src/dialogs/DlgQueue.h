#pragma once
#include <deque>
#include <functional>
#include <type_traits>

#include "core/base/Notice.h"
#include "ui/host/RootView.h"
#include "ui/panel/BasePanel.h"

/// Dialogs that come one after the other, each when the one before has gone.
///   DlgQueue::Add(*this, [] { return DlgPanelCtr::Open<VipInheritDlgCtr>(0.5f); });
/// A step answers the dialog that it has opened, or a function that says whether something else is still to
/// be seen (the box in 3D), or nothing. A step that opens nothing is passed over. Steps end with their
/// owners; all end when the player logs out. What comes while the game still loads waits for its scene.
class DlgQueue : public Component, public RootView {
 public:
  /// What a step has put on the screen.
  class Shown {
   public:
    Shown() = default;
    Shown(std::nullptr_t) {}
    Shown(BasePanel* dialog)
        : is_([dialog = Ref<BasePanel>(dialog)] { return dialog && dialog->M_IsVisible(); }) {}
    Shown(std::function<bool()> is) : is_(std::move(is)) {}
    explicit operator bool() const { return is_ && is_(); }

   private:
    std::function<bool()> is_;
  };

  /// Greets or tells: waits for the menu.
  template <class Step>
  static void Add(const Alive& owner, Step step) {
    Put(owner, Wrap(std::move(step)), false);
  }
  /// Belongs to what the player has just done: comes before all that greets, in a match too.
  template <class Step>
  static void Follow(const Alive& owner, Step step) {
    Put(owner, Wrap(std::move(step)), true);
  }
  /// The player has gone on to a search or a match since they asked for what comes now.
  static bool HasStartedNextMatch();
  /// Answers what the player has asked for: follows, or waits for the menu when they have gone on.
  template <class Step>
  static void Answer(const Alive& owner, Step step) {
    Put(owner, Wrap(std::move(step)), !HasStartedNextMatch());
  }
  /// Something waits, or is still to be seen.
  static bool IsBusy();
  /// The same, but for what only greets: what the player has just done goes on.
  static bool HasFollowUps();
  /// A script isn't greeted until it says `greet`: what it taps would lie under news and gifts.
  static inline bool greetsInScripts = false;
  static inline Notice<> onEmpty;  ///< the last one has gone, and nothing waits

  void Create() override;
  void LateUpdate(float) override;
  int InitOrder() const override { return 7; }  ///< last: it keeps what the others still tell as they go
  void HideForMenu() override;
  void Destroy() override { Clear(); }

 private:
  struct Entry {
    std::shared_ptr<bool> owner;
    std::function<Shown()> open;
  };
  template <class Step>
  static std::function<Shown()> Wrap(Step step) {
    if constexpr (std::is_void_v<std::invoke_result_t<Step>>)
      return [step = std::move(step)]() mutable -> Shown { return step(), Shown(); };
    else
      return [step = std::move(step)]() mutable -> Shown { return step(); };
  }
  static void Put(const Alive& owner, std::function<Shown()> open, bool follows);
  static void Clear();
  static std::deque<Entry>* Next();

  static inline std::deque<Entry> followUps_, greetings_;
  Shown current_;
  bool ran_ = false;  // since the queue was empty
};
