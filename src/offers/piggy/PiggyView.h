#pragma once
#include <array>

#include "engine/ui/Particles.h"
#include "ui/panel/DlgPanel.h"

/// The page of the piggy bank: the pig with its coins, and the button that breaks it.
class PiggyView : public Page {
 public:
  FIELDS(Page, top, offer, pig, coins, twinkle, hammer, glow, flash, burst, chips, breakBtn, breakLabel,
         HammerFlyEndPos, HammerRotateAngle, HammerFlyTime, HammerBreakTime, HammerBreakCurve, MaxBright,
         Dura)
  ACTIONS(Page, OnBreak, OnInfo)
  Ref<Node> top, offer;    ///< head of the page; panel with the amount and the button
  Ref<Node> pig, twinkle;  ///< `twinkle`: sparkles on a bank that is at least half full
  Ref<Sprite> coins, hammer;
  Ref<Widget> glow, flash;  ///< light behind the pig, and over the whole page
  Ref<Particles> burst;     ///< coins that fly out of the pig
  Ref<Label> chips;         ///< amount and capacity: "12,500/20,000"
  Ref<Label> breakLabel;
  Ref<Button> breakBtn;

  Vec3 HammerFlyEndPos{-252, 14, 0};
  float HammerRotateAngle = 90;
  float HammerFlyTime = 1, HammerBreakTime = 1;  ///< seconds
  Curve HammerBreakCurve;
  float MaxBright = 10;  ///< brightness of the pig at the end of the animation
  float Dura = 2;        ///< seconds from the hit to the end

  void Create() override;
  void Refresh() override;
  void OnBreak();
  void OnInfo();

  /// Plays the animation: the hammer hits the pig, the page turns white and closes.
  void PlayBreak();
  bool IsBreaking() const { return isBreaking_; }

  void OnClose() override;
  bool IOnBackHide() override;
  void ForceHide() override;

 protected:
  void Init() override;

 private:
  void ShowCoins(float fill);
  void ShakePig(float progress);
  void ResetAnimation();  ///< stops the animation, and shows the whole pig

  float fillBeforeBreak_ = 0;  ///< how full the bank was when the player pressed the button: 0 to 1
  bool isBreaking_ = false;
  Vec3 pigPosition_{0};  ///< in the layout
  Tween breakAnimation_;
};

/// Lists the levels of the bank: capacity, most coins per match, and price. The player's level is
/// highlighted.
class PiggyInfoDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, rows)
  std::array<Ref<Node>, 7> rows;

 protected:
  void Init() override;
};

/// The menu's button for the piggy bank. After the server has switched the bank off, the button shows the
/// time until the bank disappears.
class UIPiggyBtn : public Component {
 public:
  FIELDS(Component, timeLabel)
  Ref<Label> timeLabel;

  void Enable() override { ShowTime(); }
  void Update(float dt) override;

 private:
  void ShowTime();
  float secondsSinceUpdate_ = 0;  ///< since the label was updated
};

/// A small pig beside the player's avatar, with the coins that this match adds to the bank. Tournaments show
/// no coins.
class PiggySign : public Component {
 public:
  FIELDS(Component, sign, share)
  Ref<Label> sign, share;  ///< the pig; the coins
  void Enable() override;
};
