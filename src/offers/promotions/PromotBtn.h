#pragma once
#include "engine/tween/Tween.h"
#include "engine/ui/Controls.h"

/// The menu's button for the offers. It shows an offer with its time left, slides away, and returns with the
/// next offer.
class PromotBtn : public Component {
 public:
  FIELDS(Component, sign, mainSprite, timeLeftLabel, changeCurrPromotInterval, showPos, hidePos)
  Ref<Node> sign;  ///< the part that slides
  Ref<Sprite> mainSprite;
  Ref<Label> timeLeftLabel;
  float changeCurrPromotInterval = 10;  ///< seconds until the button shows the next offer
  Vec3 showPos{0, -40, 0}, hidePos{0, 90, 0};

  /// Returns the menu's button, or null.
  static PromotBtn* Instance() { return instance_.get(); }
  void Create() override;
  void Enable() override { SetItemVisible(sign, currPromotIdx_ >= 0); }
  void Update(float dt) override;

  /// Returns the index of the offer in `PromotionPanelCtr::Posters()`; -1: none.
  int CurrPromotIdx() const { return currPromotIdx_; }
  void OnOfferAdded();
  void OnOfferRemoved(int index);  ///< `index`: where the offer was in `PromotionPanelCtr::Posters()`
  void ClearAll();                 ///< call when all offers were removed

 private:
  void Show();
  void Hide(float duration, std::function<void()> onHidden = {});
  void GoNext();
  void UpdateUI();
  void UpdateTime();

  static inline Ref<PromotBtn> instance_;
  int currPromotIdx_ = -1;
  bool isOffline_ = false;
  float secondsSinceChange_ = 0;  ///< since the button last changed to another offer by itself
  float secondsSinceUpdate_ = 0;  ///< since the label with the time left was updated
  Tween slideAnimation_;
};
