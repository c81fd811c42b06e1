#pragma once
#include "engine/ui/Widget.h"
#include "menu/BarsPanel.h"
#include "ui/drag/SimpleScrollDragPanel.h"

/// The strip of the home screen.
class MainGroupDragCtr : public SimpleScrollDragPanel {
 public:
  /// Centres the card at this position, coming from one card away.
  void Show(int position);
  void _Reset();

 private:
  void CheckPushBtn();
};

/// One way to play.
class MainGroupBtn : public ScrollItem {
 public:
  FIELDS(ScrollItem, mainGroupDragCtr, light_UISprite, bg_UISprite)
  enum Card {
    EightBall1V1 = 0,
    EIGHTBALL_TOUR = 1,
    NINEBALL1V1 = 2,
    MOREGAME = 4,
    VSOFFLINE_8BALL = 5,
    VSOFFLINE_9BALL = 6
  };

  Ref<MainGroupDragCtr> mainGroupDragCtr;
  Ref<Node> light_UISprite;  ///< while pressed
  Ref<Sprite> bg_UISprite;

  void Create() override;
  void Update(float dt) override;
  void OnPress(bool down) override;
  void OnDrag(Vec2 delta) override;
  void OnClick() override;
  void _Reset() override;

 private:
  bool IsOffline() const { return id == VSOFFLINE_8BALL || id == VSOFFLINE_9BALL; }
  bool isEnable = true;
};

/// The home screen: big cards, one for each way to play.
class MenuMainGroupCtr : public BarsPanel {
 public:
  FIELDS(BarsPanel, mainGroupDragCtr)
  Ref<MainGroupDragCtr> mainGroupDragCtr;

  void FirstShowIn(float duration);
  /// At once, centred on the card with this id.
  void ShowAt(int cardId);
  void UpdateUI_Out();

 protected:
  bool HasBackButton() const override { return false; }
  void Fill() override;

 private:
  bool first_ = false;
};
