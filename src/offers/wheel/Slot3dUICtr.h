#pragma once
#include <array>
#include <vector>

#include "dialogs/rewards/RewardItem1.h"
#include "engine/ui/Controls.h"
#include "offers/wheel/PointedPrize.h"
#include "offers/wheel/Slot3dSpinner.h"
#include "offers/wheel/WheelModel.h"
#include "ui/BalanceLabel.h"
#include "ui/panel/SlideScreen.h"

struct SlotData;

/// The screen of the prize wheel: the lever, the prize under the pointer, and the price of a turn.
class Slot3dUICtr : public SlideScreen {
 public:
  FIELDS(SlideScreen, spinner, title, background, winterAir, summerAir, festivalWheel, festivalRim, prizes,
         groups, freeSpinCntLabel, energy, energyBar, full, gem, ticket, price, coins, gems, won,
         betweenTurns)
  ACTIONS(SlideScreen, OnSpin, OnPull, OnInfo)

  Ref<Slot3dSpinner> spinner;
  Ref<Label> title;
  Ref<Sprite> background;
  Ref<Node> winterAir, summerAir;  ///< particles in front of a festival's background
  Ref<WheelModel> festivalWheel;   ///< has the festival's colors
  Ref<Sprite> festivalRim;         ///< decoration on the upper rim of the festival's wheel
  /// The prize under the pointer, and the other controls of a wheel. The index is the spin type - 1.
  std::array<Ref<PointedPrize>, 3> prizes;
  std::array<Ref<Node>, 3> groups;
  Ref<Label> freeSpinCntLabel;
  Ref<Node> energy;       ///< contains `energyBar`; only for the free wheel
  Ref<Widget> energyBar;  ///< progress to the free spin that always wins a better prize
  Ref<Node> full;         ///< shines when the bar is full: the next free spin wins a better prize
  Ref<Node> gem, ticket;  ///< icons on the button: what a turn costs
  Ref<Label> price;       ///< gems for a turn; for the festival's wheel: how many spins the player has
  Ref<BalanceLabel> coins, gems;
  Ref<Sprite> won;  ///< the won prize, which grows out of its field
  /// Buttons that are disabled while the wheel turns or the prize appears, because the prize would cover the
  /// screens that they open.
  std::vector<Ref<Button>> betweenTurns;

  void ShowIn(float duration) override;
  void HideOut(float duration) override;
  void HideOver() override;
  void ForceHide() override;
  bool IOnBackHide() override;
  bool HasCameras() const override { return true; }
  void Refresh() override;
  void Update(float) override;

  void ShowControls(int spinType);
  void UpdatePointing(const SlotData& row);
  /// Subtracts the prize from the balances on this screen until its dialog has closed. The player's record
  /// already includes the prize while the wheel still turns.
  void HidePrizeFromBalances(const RewardItem1& won);
  void ShowError(const char* title, const char* text);
  void ShowAward(const RewardItem1& award, const char* text, std::function<void()> onClosed);
  void ShowHowToPay(int spinType);  ///< call when gems or festival spins are missing

  void OnSpin();                      ///< called by the pulled lever: starts a turn if the player can pay
  void OnPull() { spinner->Spin(); }  ///< called by the button: pulls the lever, which then calls `OnSpin`
  void OnInfo();

 private:
  void ApplyFestivalLook();
  int spinType_ = 0;  ///< of the visible wheel, Var::SPIN_TYPE_...
  RewardItem1 hiddenPrize_;
  Tween prizeAnimation_;
};
