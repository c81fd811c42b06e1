#pragma once
#include <deque>
#include <string>

#include "engine/tween/Tween.h"
#include "engine/ui/Label.h"

/// The lines that somebody says, one after the other, in a bubble beside their face.
class TalkGroupCtr : public Component {
 public:
  FIELDS(Component, bubble, content)
  Ref<Widget> bubble;
  Ref<Label> content;

  /// A line that waits already isn't said twice.
  void Talk(const std::string& line);
  bool IsShowing() const { return showing_; }

  void Create() override;

 private:
  void Next();
  std::deque<std::string> lines_;
  bool showing_ = false;
};
