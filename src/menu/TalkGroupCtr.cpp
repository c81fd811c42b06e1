#include "menu/TalkGroupCtr.h"

#include <algorithm>

#include "engine/ui/UiTweens.h"

void TalkGroupCtr::Create() { SetItemVisible(bubble, false); }

void TalkGroupCtr::Talk(const std::string& line) {
  if (std::find(lines_.begin(), lines_.end(), line) != lines_.end()) return;
  lines_.push_back(line);
  if (!showing_) Next();
}

void TalkGroupCtr::Next() {
  showing_ = !lines_.empty();
  if (!showing_) return SetItemVisible(bubble, false);
  content->setText(lines_.front());
  lines_.pop_front();
  bubble->setAlpha(1);
  SetItemVisible(bubble, true);
  sequence(*this)
      .append(tween(*this, uniformScale(bubble->node()), 1.0f, 0.25f).from(0.6f).ease(Ease::BackOut))
      .wait(3)
      .append(tween(*this, alpha(*bubble), 0.0f, 0.5f))
      .then([this] { Next(); });
}
