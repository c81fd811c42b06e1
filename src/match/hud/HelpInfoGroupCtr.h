#pragma once
#include <array>

#include "engine/tween/Tween.h"
#include "engine/ui/Widget.h"

/// Tips at the controls: all at once when the player asks, and one at a time on the first own turns.
class HelpInfoGroupCtr : public Component {
 public:
  FIELDS(Component, items, boxCollider)
  ACTIONS(Component, HideOut)
  std::array<Ref<Widget>, 5> items;  ///< by tip id: fine aim, spin, opponent, chat, leave
  Ref<Node> boxCollider;             ///< takes the press that closes the overlay

  void _Reset();
  void ShowIn();  ///< all of them
  void HideOut();
  void ShowTip();  ///< the next first-time tip; never at the first occasion of a match
  void HideTip();
  /// The player used a control: its tip goes at once.
  void HandleCurTip(int tipId);
  bool ShowInRoundStart() const;
  void Update(float dt) override;

 private:
  void OnNext();
  int curTipId = -1;
  bool armed = false;  // the first occasion has passed
  float showTime = 0;
  Tween flash_;
};
