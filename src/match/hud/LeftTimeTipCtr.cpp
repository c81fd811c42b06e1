#include "match/hud/LeftTimeTipCtr.h"

#include <string>

#include "core/sound/SoundManager.h"
#include "engine/scene/Node.h"

void LeftTimeTipCtr::Show(int seconds, bool isSelf) {
  if (showing) return;
  showing = true;
  leftNum = seconds;
  node().setPosition(isSelf ? selfPos : oppoPos);
  SetItemVisible(&node(), true);
  Next();
}

void LeftTimeTipCtr::Next() {
  if (!showing) return;
  if (leftNum < 1) return Hide();
  constexpr float kShrink = 0.5f, kLarge = 2, kLower = -40;  // the large number fits on the screen there
  time_UILabel->setText(std::to_string(leftNum--));
  Node& number = time_UILabel->node();
  shrink_ = sequence(*this)
                .append(tween(*this, uniformScale(number), 1.0f, kShrink).from(kLarge))
                .join(tween(*this, localY(number), 0.0f, kShrink).from(kLower));
  next_ = after(*this, 1, [this] { Next(); });
  SoundManager::Instance().PlaySound2D(SoundManager::timeLeft_ID);
}

void LeftTimeTipCtr::Hide() {
  if (!showing) return;
  showing = false;
  shrink_.kill();
  next_.kill();
  SetItemVisible(&node(), false);
}
