#pragma once
#include <deque>
#include <string>

#include "engine/tween/Tween.h"
#include "engine/ui/Label.h"

/// Shows a player's chat messages one after the other, in a bubble beside the player's face.
class TalkGroupCtr : public Component {
 public:
  FIELDS(Component, bubble, content)
  Ref<Widget> bubble;
  Ref<Label> content;

  /// Adds a message, unless the same message is already waiting.
  void Talk(const std::string& message);
  bool IsShowing() const { return isShowing_; }

  void Create() override;

 private:
  void ShowNext();
  std::deque<std::string> messages_;
  bool isShowing_ = false;
};
