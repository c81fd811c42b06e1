#pragma once
#include <algorithm>
#include <map>

#include "offers/wheel/Slot3dCtr.h"
#include "offers/wheel/Slot3dUICtr.h"
#include "proto/wheels.fwd.h"

/// Which prize wheel is up, what a turn takes, and what the server says to it. There are three: the free one
/// while one has free spins, then a festival's, else the one that takes gems.
class SlotCtr : public Component {
 public:
  FIELDS(Component, slotUICtr, slotFree, slotPay, slotFestival)
  Ref<Slot3dUICtr> slotUICtr;
  Ref<Slot3dCtr> slotFree, slotPay, slotFestival;

  static void Show();
  static void ShowPay();  ///< that one, whatever free spins there are

  // ---- for the screen
  void Spin();  ///< the lever was pulled
  bool CanClose() const { return !IsSpinning(); }
  bool IsSpinning() const;
  /// Turns of that wheel whose answers are to come: the player's record still has what they take.
  int PendingSpins(int type) const {
    return int(std::ranges::count(pendingSpins_, type, &SpinsByRequest::value_type::second));
  }
  void Hide();
  void ForceHide();  ///< what a turn wins is in the player's record, and told in the menu
  void MarkAsShown() { responseSpin_ = nullptr; }  ///< the prize's dialog has opened

  void Create() override;

 private:
  using SpinsByRequest = std::map<int, int>;
  static void Open(int type);
  int Next() const;
  bool CanShowFestival() const;
  int Spins(int type) const;  // left, for the free wheel or a festival's
  void Bring(int type);
  Ref<Slot3dCtr> Wheel(int type) const;
  bool CanPay() const;
  /// `asked`: the number of its request; 0: so late that it is the oldest one's.
  void ResponseSpin(const CCSpinResponse& answer, int asked);
  void ShowAward();
  bool IsOver() const;
  void CheckSwitch();

  int status_ = 0;  // the wheel that is up, Var::SPIN_TYPE_...; 0: none
  // The wheels of the turns whose answers are to come, by request: only the last one is for the turn that
  // runs
  SpinsByRequest pendingSpins_;
  std::shared_ptr<const CCSpinResponse> responseSpin_;
};
