#pragma once
#include "engine/tween/Tween.h"
#include "engine/ui/Label.h"

/// What a player says, in a bubble under the face: a phrase or an emoji, for three seconds.
class PlayChatGroupCtr : public Component {
 public:
  FIELDS(Component, dsp, emojiSprite)
  Ref<Label> dsp;
  Ref<Sprite> emojiSprite;

  /// Nothing for a phrase that this game doesn't know.
  void Show(int chatId);
  void Hide();

 private:
  Tween end_;
};
