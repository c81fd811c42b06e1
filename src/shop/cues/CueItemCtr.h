#pragma once
#include <vector>

#include "shop/cues/CueItem.h"
#include "ui/list/RowList.h"

/// A list of cues on cards. A quick tap turns a card to its back, the next touch on any card turns it
/// to its front again.
class CueItemCtr : public Component {
 public:
  FIELDS(Component, rows, rotatingDuration)
  Ref<RowList> rows;
  float rotatingDuration = 0.5f;  ///< seconds for half a turn

  void Show(std::vector<int> cueIds);
  void Refresh() { rows->Refresh(); }
  const std::vector<int>& Cues() const { return cues_; }

  /// Turns a card to its back. If a card already shows its back, only turns that card to its front.
  void ShowItemBack(int index);
  void ShowItemFront();
  bool outsideTouchShowsFront = false;  ///< a touch beside the cards also turns a card to its front
  void OnPress(bool down) override;

 private:
  void TurnCard(float from, float to);  ///< angles in degrees

  std::vector<int> cues_;
  int turnedCard_ = -1;  ///< index of the card that shows its back or is turning; -1: none
  float angle_ = 0;      ///< of the turned card, degrees
  Tween turnAnimation_;
};

/// A card of the list, with a front and a back.
class CueCard : public DragScroll {
 public:
  FIELDS(DragScroll, front, back, edge)
  Ref<CueItem> front;
  Ref<CueItemBack> back;
  Ref<Widget> edge;  ///< light that moves along the edge while the turning card is thin

  void UpdateUI(int cueId, float angle);
  void SetAngle(float angle);  ///< degrees about the long axis: 0 the front, 180 the back
  void OnPress(bool down) override;
  void OnClick() override;

 private:
  double pressTime_ = 0;  ///< in seconds
};
