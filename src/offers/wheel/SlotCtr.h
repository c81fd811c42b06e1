#pragma once
#include <algorithm>
#include <map>

#include "offers/wheel/Slot3dCtr.h"
#include "offers/wheel/Slot3dUICtr.h"
#include "proto/wheels.fwd.h"

/// Chooses the prize wheel, checks the price of a turn, and handles the server's answers. There are three
/// wheels: the free wheel while the player has free spins, then a festival's wheel, otherwise the wheel that
/// costs gems.
class SlotCtr : public Component {
 public:
  FIELDS(Component, slotUICtr, slotFree, slotPay, slotFestival)
  Ref<Slot3dUICtr> slotUICtr;
  Ref<Slot3dCtr> slotFree, slotPay, slotFestival;

  static void Show();
  static void ShowPay();  ///< the wheel that costs gems, even if the player has free spins

  // ---- for the screen
  void Spin();  ///< the player has pulled the lever
  bool CanClose() const { return !IsSpinning(); }
  bool IsSpinning() const;
  /// Returns how many turns of a wheel the server hasn't answered yet. Their price isn't subtracted in the
  /// player's record yet.
  int PendingSpins(int type) const {
    return int(std::ranges::count(pendingSpins_, type, &SpinsByRequest::value_type::second));
  }
  void Hide();
  void ForceHide();  ///< hides at once; a prize that wasn't shown yet is shown in the menu
  void MarkAsShown() { unshownAnswer_ = nullptr; }  ///< call when the prize's dialog has opened

  void Create() override;

 private:
  using SpinsByRequest = std::map<int, int>;
  static void OpenScreen(int type);
  int NextWheel() const;
  bool CanShowFestival() const;
  int SpinsLeft(int type) const;  // only for the free wheel and the festival's wheel
  void ShowWheel(int type);
  Ref<Slot3dCtr> Wheel(int type) const;
  bool CanPay() const;
  /// `request`: the number of the request that is answered. 0: the answer is so late that its request is
  /// unknown. Then it counts as the answer to the oldest request.
  void ResponseSpin(const CCSpinResponse& answer, int request);
  void ShowAward();
  bool MustSwitchWheel() const;
  void SwitchWheelIfNeeded();

  int shownWheel_ = 0;  // the wheel that is shown, Var::SPIN_TYPE_...; 0: none
  // The spin types of the turns that the server hasn't answered yet, by request number. Only the last of them
  // can be the turn on the screen.
  SpinsByRequest pendingSpins_;
  std::shared_ptr<const CCSpinResponse> unshownAnswer_;  // contains a prize that the player hasn't seen yet
};
