#pragma once
#include "engine/tween/Tween.h"
#include "engine/ui/Label.h"

/// A player's speech bubble, under the avatar. Shows a phrase or an emoji for three seconds.
class PlayChatGroupCtr : public Component {
 public:
  FIELDS(Component, dsp, emojiSprite)
  Ref<Label> dsp;
  Ref<Sprite> emojiSprite;

  /// Does nothing if this game doesn't know the phrase.
  void Show(int chatId);
  void Hide();

 private:
  Tween hideTimer_;
};
