/*
 * Plays queued messages one at a time: `Talk` starts the chain only when it is idle, and the end
 * of each animation calls `ShowNext` again until the queue is empty.
 */
#include "menu/TalkGroupCtr.h"

#include <algorithm>

#include "engine/ui/UiTweens.h"

void TalkGroupCtr::Create() { SetItemVisible(bubble, false); }

void TalkGroupCtr::Talk(const std::string& message) {
  // The message on display has already left the queue, so its repetition is accepted.
  if (std::find(messages_.begin(), messages_.end(), message) != messages_.end()) return;
  messages_.push_back(message);
  if (!isShowing_) ShowNext();
}

void TalkGroupCtr::ShowNext() {
  isShowing_ = !messages_.empty();
  if (!isShowing_) return SetItemVisible(bubble, false);
  content->setText(messages_.front());
  messages_.pop_front();
  bubble->setAlpha(1);
  SetItemVisible(bubble, true);
  sequence(*this)
      .append(tween(*this, uniformScale(bubble->node()), 1.0f, 0.25f).from(0.6f).ease(Ease::BackOut))
      .wait(3)
      .append(tween(*this, alpha(*bubble), 0.0f, 0.5f))
      .then([this] { ShowNext(); });
}
