/*
 * Runs a countdown as a chain of one-second steps: Show starts it, ShowNextNumber schedules its
 * own next call, and Hide kills both tweens to break the chain.
 */
#include "match/hud/LeftTimeTipCtr.h"

#include <string>

#include "core/sound/SoundManager.h"
#include "engine/scene/Node.h"

void LeftTimeTipCtr::Show(int seconds, bool isSelf) {
  // A call during a countdown changes neither the number nor the side.
  if (showing) return;
  showing = true;
  leftNum = seconds;
  node().setPosition(isSelf ? selfPos : oppoPos);
  SetItemVisible(&node(), true);
  ShowNextNumber();
}

void LeftTimeTipCtr::ShowNextNumber() {
  if (!showing) return;
  // After Show(5) the numbers 5 to 1 appear, and the sixth call, one second after the 1, ends
  // here.
  if (leftNum < 1) return Hide();
  constexpr float kShrinkTime = 0.5f, kStartScale = 2,
                  kStartY = -40;  // below the avatar, so that the large number fits on the screen
  time_UILabel->setText(std::to_string(leftNum--));
  Node& number = time_UILabel->node();
  shrink_ = sequence(*this)
                .append(tween(*this, uniformScale(number), 1.0f, kShrinkTime).from(kStartScale))
                .join(tween(*this, localY(number), 0.0f, kShrinkTime).from(kStartY));
  next_ = after(*this, 1, [this] { ShowNextNumber(); });
  SoundManager::Instance().PlaySound2D(SoundManager::timeLeft_ID);
}

void LeftTimeTipCtr::Hide() {
  if (!showing) return;
  showing = false;
  shrink_.kill();
  next_.kill();
  SetItemVisible(&node(), false);
}
