#pragma once
#include "engine/ui/Controls.h"

struct CueData;

/// The one thing that can be done with a cue now: use it, buy it, make it of its four pieces, or look for
/// them.
class CueBuyBtn : public Component {
 public:
  FIELDS(Component, price, priceIcon, amount, word, box, boxIcon, lock, lockLevel, lockIcon, lockAmount)
  Ref<Node> price, box, lock;  ///< one of them shows, or the word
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
