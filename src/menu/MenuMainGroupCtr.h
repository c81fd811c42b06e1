#pragma once
#include "menu/BarsPanel.h"
#include "menu/CardStrip.h"

/// The strip of cards on the home screen.
class MainGroupDragCtr : public CardStrip {
 public:
  static constexpr float kSpringStrength = 12;

  void Show(int position);    ///< moves the card at this position to the middle
  void ShowSelected();        ///< shows the strip as the player has left it
  void ShowCard(int cardId);  ///< `cardId`: MainGroupBtn::Card
  void _Reset();

 private:
  /// Leaves out the cards for adverts and other games while they have nothing to show.
  void UpdateCards();
};

/// A card of the home screen: a kind of match, an advert or more games.
class MainGroupBtn : public ScrollItem {
 public:
  FIELDS(ScrollItem, mainGroupDragCtr, light_UISprite, bg_UISprite)
  enum Card {
    EightBall1V1 = 0,
    EIGHTBALL_TOUR = 1,
    NINEBALL1V1 = 2,
    ADVERT = 3,
    MOREGAME = 4,
    VSOFFLINE_8BALL = 5,
    VSOFFLINE_9BALL = 6
  };

  Ref<MainGroupDragCtr> mainGroupDragCtr;
  Ref<Node> light_UISprite;  ///< shown while pressed
  Ref<Sprite> bg_UISprite;

  void Create() override;
  void Update(float dt) override;
  void OnPress(bool down) override;
  bool OnDrag(Vec2 delta) override;
  void OnClick() override;
  void _Reset() override;

 private:
  bool IsOffline() const { return id == VSOFFLINE_8BALL || id == VSOFFLINE_9BALL; }
  bool isEnable = true;  // false: the card needs a connection, and there is none
};

/// The home screen: big cards, one for each way to play.
class MenuMainGroupCtr : public BarsPanel {
 public:
  FIELDS(BarsPanel, mainGroupDragCtr, moreGameTip_UISprite)
  Ref<MainGroupDragCtr> mainGroupDragCtr;
  Ref<Node> moreGameTip_UISprite;  ///< shown online, until the player has opened the other games

  /// For `MenuPanelCtr::FirstShow`: starts at the first card. Unlike `ShowIn`, doesn't open another screen by
  /// itself, such as the daily bonus or an offer.
  void FirstShowIn(float duration);
  /// Shows the screen at once, with this card in the middle. `cardId`: MainGroupBtn::Card.
  void ShowAt(int cardId);
  void UpdateUI_Out();  ///< call when coins, gems, items or a data table changed
  void HideMoreGameTip() { SetItemVisible(moreGameTip_UISprite, false); }

 protected:
  bool HasBackButton() const override { return false; }
  void Fill() override;

 private:
  void UpdateMoreGameTip();
  bool isFirstShow_ = false;  // during `FirstShowIn`
};
