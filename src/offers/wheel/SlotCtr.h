#pragma once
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
  static bool CanShowFestival();

  // ---- for the screen
  void Spin();  ///< the lever was pulled
  bool CanClose() const { return !IsSpinning(); }
  bool IsSpinning() const;
  void Hide();
  void ForceHide();  ///< what a turn wins is in the player's record, and told in the menu

  void Create() override;

 private:
  static void Open(int type);
  static int Next();
  void Bring(int type);
  Ref<Slot3dCtr> Wheel(int type) const;
  bool CanPay() const;
  void ResponseSpin(const CCSpinResponse& answer);
  void ShowAward();
  bool IsOver() const;
  void CheckSwitch();

  int status_ = 0;  // the wheel that is up, Var::SPIN_TYPE_...; 0: none
  int owed_ = 0;    // answers to come. They come in order: only the last one is for the turn that runs
  std::shared_ptr<const CCSpinResponse> responseSpin_;
};
