#pragma once
#include "engine/tween/Tween.h"
#include "engine/ui/Controls.h"

/// The menu's sign for the offers. It shows one with the time that is left, then slides away and comes back
/// with the next.
class PromotBtn : public Component {
 public:
  FIELDS(Component, sign, mainSprite, timeLeftLabel, changeCurrPromotInterval, showPos, hidePos)
  Ref<Node> sign;  ///< slides
  Ref<Sprite> mainSprite;
  Ref<Label> timeLeftLabel;
  float changeCurrPromotInterval = 10;  ///< seconds
  Vec3 showPos{0, -40, 0}, hidePos{0, 90, 0};

  /// The menu's one; null while there is none.
  static PromotBtn* Instance() { return instance_.get(); }
  void Create() override;
  void Enable() override { SetItemVisible(sign, currPromotIdx_ >= 0); }
  void Update(float dt) override;

  /// In the list of `PromotionPanelCtr`; -1: there is none.
  int CurrPromotIdx() const { return currPromotIdx_; }
  void Add();              ///< an offer was hung at the list's end
  void Remove(int index);  ///< one was taken down
  void ClearAll();

 private:
  void Show();
  void Hide(float duration, std::function<void()> then = {});
  void GoNext();
  void UpdateUI();
  void UpdateTime();

  static inline Ref<PromotBtn> instance_;
  int currPromotIdx_ = -1;
  bool isOffline_ = false;
  float shownFor_ = 0, second_ = 0;
  Tween slide_;
};
