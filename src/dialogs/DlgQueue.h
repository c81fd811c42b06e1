#pragma once
#include <deque>
#include <functional>
#include <type_traits>

#include "core/base/Notice.h"
#include "ui/host/RootView.h"
#include "ui/panel/BasePanel.h"

/// Opens dialogs one after another, each when the previous dialog has closed.
///   DlgQueue::Add(*this, [] { return DlgPanelCtr::Open<VipInheritDlgCtr>(0.5f); });
/// A step returns the dialog that it has opened, or a function that tells whether something else is still on
/// the screen (such as the 3D box), or nothing. If a step opens nothing, the next step runs at once. A step
/// is dropped when its owner is destroyed, and all steps are dropped when the player logs out. Steps that are
/// added while the game loads wait for its scene.
class DlgQueue : public Component, public RootView {
 public:
  /// What a step has opened. True while it is on the screen.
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

  /// Adds a dialog with news or a gift. It waits for the menu.
  template <class Step>
  static void Add(const Alive& owner, Step step) {
    Put(owner, Wrap(std::move(step)), false);
  }
  /// Adds a dialog that continues what the player has just done. It opens before the dialogs of `Add`, and
  /// also during a match.
  template <class Step>
  static void Follow(const Alive& owner, Step step) {
    Put(owner, Wrap(std::move(step)), true);
  }
  /// Returns whether the player has started a search or a match since the request whose answer arrives now.
  static bool HasStartedNextMatch();
  /// Adds a dialog with the answer to a request of the player: as `Follow` does, or as `Add` does if the
  /// player has started a search or a match meanwhile.
  template <class Step>
  static void Answer(const Alive& owner, Step step) {
    Put(owner, Wrap(std::move(step)), !HasStartedNextMatch());
  }
  /// Returns whether a dialog of the queue is open or waits.
  static bool IsBusy();
  /// Returns whether a dialog of the queue is open or a dialog of `Follow` waits.
  static bool HasFollowUps();
  /// Whether the dialogs of `Add` also open while a script runs. They would cover what the script taps, so
  /// they wait for its command `greet`.
  static inline bool greetsInScripts = false;
  static inline Notice<> onEmpty;  ///< the last dialog has closed, and none waits

  void Create() override;
  void LateUpdate(float) override;
  /// Last, because other views may still add dialogs in their `HideForMenu`, which runs in the same order.
  int InitOrder() const override { return 7; }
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
  bool ran_ = false;  // a step has run since the last `onEmpty`
};
