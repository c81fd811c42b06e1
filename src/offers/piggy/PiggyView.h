#pragma once
#include <array>

#include "engine/ui/Particles.h"
#include "ui/panel/DlgPanel.h"

/// The pig itself: its belly shows how much is in it, and a hammer waits.
class PiggyView : public Page {
 public:
  FIELDS(Page, top, offer, pig, coins, twinkle, hammer, glow, flash, burst, chips, breakBtn, breakLabel,
         HammerFlyEndPos, HammerRotateAngle, HammerFlyTime, HammerBreakTime, HammerBreakCurve, MaxBright,
         Dura)
  ACTIONS(Page, OnBreak, OnInfo)
  Ref<Node> top, offer, pig, twinkle;
  Ref<Sprite> coins, hammer;
  Ref<Widget> glow, flash;  ///< behind the pig, over everything
  Ref<Particles> burst;
  Ref<Label> chips, breakLabel;
  Ref<Button> breakBtn;

  Vec3 HammerFlyEndPos{-252, 14, 0};
  float HammerRotateAngle = 90;
  float HammerFlyTime = 1, HammerBreakTime = 1;  ///< seconds
  Curve HammerBreakCurve;
  float MaxBright = 10, Dura = 2;

  void Create() override;
  void Refresh() override;
  void OnBreak();
  void OnInfo();

  /// The hammer comes down, the pig glows until it is all white, and the page closes.
  void PlayBreak();
  bool Breaks() const { return breaks_; }

  void OnClose() override;
  bool IOnBackHide() override;
  void ForceHide() override;

 protected:
  void Init() override;

 private:
  void ShowCoins(float fill);
  void Shake(float part);
  void Rest();

  float fill_ = 0;  ///< when the player last pressed
  bool breaks_ = false;
  Vec3 pigAt_{0};
  Tween break_;
};

/// What each level of the bank holds and costs; the player's own is lit.
class PiggyInfoDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, rows)
  std::array<Ref<Node>, 7> rows;

 protected:
  void Init() override;
};

/// The menu's way to the bank. Once that closes for good, it says when.
class UIPiggyBtn : public Component {
 public:
  FIELDS(Component, timeLabel)
  Ref<Label> timeLabel;

  void Enable() override { ShowTime(); }
  void Update(float dt) override;

 private:
  void ShowTime();
  float since_ = 0;
};

/// A small pig beside the player, with the coins that this match puts into the bank.
class PiggySign : public Component {
 public:
  FIELDS(Component, sign, share)
  Ref<Label> sign, share;
  void Enable() override;
};
