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

/// The screen around the prize wheel: the lever, what is under the pointer, and what a turn takes.
class Slot3dUICtr : public SlideScreen {
 public:
  FIELDS(SlideScreen, spinner, title, background, winterAir, summerAir, festivalWheel, festivalRim, prizes,
         groups, freeSpinCntLabel, energy, energyBar, full, gem, ticket, price, coins, gems, won,
         betweenTurns)
  ACTIONS(SlideScreen, OnSpin, OnPull, OnInfo)

  Ref<Slot3dSpinner> spinner;
  Ref<Label> title;
  Ref<Sprite> background;
  Ref<Node> winterAir, summerAir;           ///< what falls or flies before a festival's place
  Ref<WheelModel> festivalWheel;            ///< wears the festival's colours
  Ref<Sprite> festivalRim;                  ///< and what lies on its upper rim
  std::array<Ref<PointedPrize>, 3> prizes;  ///< free, paid, festival: by spin type
  std::array<Ref<Node>, 3> groups;
  Ref<Label> freeSpinCntLabel;
  Ref<Node> energy;
  Ref<Widget> energyBar;  ///< how near the turn is that never wins little
  Ref<Node> full;         ///< the star shines: it is this turn
  Ref<Node> gem, ticket;  ///< on the button: what a turn takes
  Ref<Label> price;
  Ref<BalanceLabel> coins, gems;
  Ref<Sprite> won;                        ///< grows out of its field; the node around it stands there
  std::vector<Ref<Button>> betweenTurns;  ///< rest while a prize is to come: it would lie over what they open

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
  /// While the wheel still turns the record has its prize already: no counter gives it away.
  void KeepSecret(const RewardItem1& won);
  void ShowError(const char* title, const char* text);
  void ShowAward(const RewardItem1& won, const char* text, std::function<void()> then);
  void ShowHowToPay(int spinType);  ///< gems or festival spins are missing

  void OnSpin();  ///< the lever was pulled
  void OnPull() { spinner->Spin(); }
  void OnInfo();

 private:
  void Decorate();
  int type_ = 0;
  RewardItem1 hidden_;
  Tween growing_;
};
