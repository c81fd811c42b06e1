#pragma once
#include "engine/ui/Controls.h"

struct CueData;

/// The main button of a cue. Depending on the player's possessions, it equips the cue, buys it, makes it from
/// its four pieces, or opens the dialog with the boxes that contain the pieces.
class CueBuyBtn : public Component {
 public:
  FIELDS(Component, price, priceIcon, amount, word, box, boxIcon, lock, lockLevel, lockIcon, lockAmount)
  Ref<Node> price, box, lock;  ///< at most one is visible; if none is, `word` is visible
  Ref<Sprite> priceIcon, boxIcon, lockIcon;
  Ref<Label> amount, word, lockLevel, lockAmount;

  void Create() override;
  void UpdateUI(const CueData& cue);

 private:
  enum class State { Use, InUse, Buy, Locked, Compose, GetBox };
  static State StateOf(const CueData& cue);
  void OnBtnResponse();

  int cueId_ = 0;
};
