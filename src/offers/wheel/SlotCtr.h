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
  /// Returns the turns of a wheel that the server hasn't answered yet. The player's record doesn't include
  /// their price yet.
  int PendingSpins(int type) const {
    return int(std::ranges::count(pendingSpins_, type, &SpinsByRequest::value_type::second));
  }
  void Hide();
  void ForceHide();  ///< hides at once; a prize that wasn't shown yet is shown in the menu
  void MarkAsShown() { responseSpin_ = nullptr; }  ///< call when the prize's dialog has opened

  void Create() override;

 private:
  using SpinsByRequest = std::map<int, int>;
  static void Open(int type);
  int Next() const;
  bool CanShowFestival() const;
  int Spins(int type) const;  // spins left for the free wheel or a festival's wheel
  void Bring(int type);
  Ref<Slot3dCtr> Wheel(int type) const;
  bool CanPay() const;
  /// `asked`: the number of the request that is answered. 0: the answer is so late that its request is
  /// unknown; then it belongs to the oldest request.
  void ResponseSpin(const CCSpinResponse& answer, int asked);
  void ShowAward();
  bool IsOver() const;
  void CheckSwitch();

  int status_ = 0;  // the wheel that is shown, Var::SPIN_TYPE_...; 0: none
  // The turns that the server hasn't answered yet: request number and spin type. Only the last can be the
  // turn that is shown.
  SpinsByRequest pendingSpins_;
  std::shared_ptr<const CCSpinResponse> responseSpin_;
};
