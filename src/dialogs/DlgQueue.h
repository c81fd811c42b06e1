#pragma once
#include <deque>
#include <functional>
#include <type_traits>

#include "core/base/Notice.h"
#include "ui/host/RootView.h"
#include "ui/panel/BasePanel.h"

/// Opens dialogs one after another, each when the previous dialog has closed.
///   DlgQueue::Add(*this, [] { return DlgPanelCtr::Open<VipInheritDlgCtr>(0.5f); });
/// A step is a function that opens a dialog and returns it. It can also return a function that tells whether
/// something else is still on the screen (such as a 3D box that opens), or nothing. If a step opens nothing,
/// the next step runs at once. A step is removed when its owner is destroyed, and all steps when the account
/// changes. Steps that are added while the game loads wait for its scene.
class DlgQueue : public Component, public RootView {
 public:
  /// What a step has opened. Converts to true while that is on the screen.
  class Opened {
   public:
    Opened() = default;
    Opened(std::nullptr_t) {}
    Opened(BasePanel* dialog)
        : isVisible_([dialog = Ref<BasePanel>(dialog)] { return dialog && dialog->M_IsVisible(); }) {}
    Opened(std::function<bool()> isVisible) : isVisible_(std::move(isVisible)) {}
    explicit operator bool() const { return isVisible_ && isVisible_(); }

   private:
    std::function<bool()> isVisible_;
  };

  /// Adds a dialog with news or a gift. It waits for the menu.
  template <class Step>
  static void Add(const Alive& owner, Step step) {
    Push(owner, Wrap(std::move(step)), /*isFollowUp=*/false);
  }
  /// Adds a dialog that belongs to what the player has just done. It opens before the dialogs of `Add`, and
  /// also during a match.
  template <class Step>
  static void AddFollowUpDialog(const Alive& owner, Step step) {
    Push(owner, Wrap(std::move(step)), /*isFollowUp=*/true);
  }
  /// Returns whether the player has started a search or a match since the request whose answer arrives now.
  static bool HasStartedNextMatch();
  /// Adds a dialog with the answer to a request of the player. Works as `AddFollowUpDialog` or, if the player
  /// has started a search or a match since the request, as `Add`.
  template <class Step>
  static void AddAnswerDialog(const Alive& owner, Step step) {
    Push(owner, Wrap(std::move(step)), /*isFollowUp=*/!HasStartedNextMatch());
  }
  /// Returns whether a dialog of the queue is open or waits.
  static bool IsBusy();
  /// Returns whether a dialog of the queue is open or a dialog of `AddFollowUpDialog` waits.
  static bool HasFollowUpDialogs();
  /// While a script runs, the dialogs of `Add` open only if this is true, because they would cover what the
  /// script taps. The script's command `greet` sets it.
  static inline bool opensNewsInScripts = false;
  static inline Notice<> onEmpty;  ///< the last dialog has closed, and no other dialog waits

  void Create() override;
  void LateUpdate(float) override;
  /// The views' `HideAtOnce` runs in this order. This view is last, because the others may add dialogs there.
  int InitOrder() const override { return 7; }
  void HideAtOnce() override;
  void Destroy() override { Clear(); }

 private:
  struct Entry {
    std::shared_ptr<bool> owner;  // false: the owner is destroyed
    std::function<Opened()> open;
  };
  template <class Step>
  static std::function<Opened()> Wrap(Step step) {
    if constexpr (std::is_void_v<std::invoke_result_t<Step>>)
      return [step = std::move(step)]() mutable -> Opened { return step(), Opened(); };
    else
      return [step = std::move(step)]() mutable -> Opened { return step(); };
  }
  static void Push(const Alive& owner, std::function<Opened()> open, bool isFollowUp);
  static void Clear();
  /// Returns the list whose first step is next; null if there are no steps.
  static std::deque<Entry>* NextList();

  // `followUps_` also open during a match, `menuSteps_` only in the menu. `HideAtOnce` moves the first to
  // the second.
  static inline std::deque<Entry> followUps_, menuSteps_;
  Opened current_;
  bool hasRunStep_ = false;  // since the last `onEmpty`
};
