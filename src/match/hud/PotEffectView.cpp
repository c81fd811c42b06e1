/*
 * Turns the facts of a shot into a queue of praise texts and plays them one at a time, styled by
 * the shooter's cue. ShowNextAnim alone starts a text. ShowPots, the end of an animation and each
 * Update call it, and it does nothing while `showing_` is set, so extra calls do no harm. The cue
 * is looked up when a text starts, not when it is queued. The pocket effects bypass the queue.
 */
#include "match/hud/PotEffectView.h"

#include <algorithm>
#include <string>
#include <utility>

#include "core/sound/SoundManager.h"
#include "data/tables/items/CueData.h"
#include "engine/input/Touch.h"
#include "engine/scene/Resources.h"
#include "engine/ui/UiTweens.h"

namespace {
enum Level { Basic, Advanced, Super };
constexpr Color kColors[] = {  // by level
    {0.8117647f, 1, 0.7843137f, 1},
    {1, 0.8f, 0.9294118f, 1},
    {1, 0.9411765f, 0.7372549f, 1}};
}  // namespace

void PotEffectView::Init() {
  queue_.clear();
  animation_.kill();
  Hide();
}

void PotEffectView::OnChangeCue(bool isSelf, int cueId) {
  Cue& cue = cues_[isSelf ? 0 : 1];
  const CueData* row = CueData::GetCueDataById(cueId);
  if (!row) {
    cue = {};  // unknown cue: clear the effects of the previous cue
    return;
  }
  // Keeps the level a valid index into `kColors`: a 5 in the table becomes 2.
  cue.level = std::clamp(row->m_PotEffLevel, int(Basic), int(Super));
  constexpr int kLabelEffect = 1, kPocketEffect = 2;  // flags in the table of cues
  cue.labelEffect = row->m_Performance & kLabelEffect;
  cue.pocketEffect = row->m_Performance & kPocketEffect;
  cue.potSound = cue.labelEffect ? findSound("cuePot" + std::to_string(cue.level)) : nullptr;
  // Musical intervals, so that the sounds of both players' cues are in tune with each other.
  constexpr float kPitches[] = {1, 9 / 8.0f, 5 / 4.0f, 3 / 4.0f, 5 / 6.0f};
  // A cue keeps its pitch: id 7 gives index 2, so 5/4.
  cue.soundPitch = kPitches[size_t(cueId) % std::size(kPitches)];
}

void PotEffectView::ShowPots(const pool::RoundState& state) {
  constexpr int kNoCombo = 0;
  const bool self = state.IsSelfRound();
  // One shot can queue several texts. With nInOne 2, a bank shot and combo 3, they are 2 IN 1,
  // BANK SHOT, COMBO 3.
  if (state.nInOne >= 2) queue_.push_back({std::to_string(state.nInOne) + " IN 1", kNoCombo, self});
  if (state.combineShot) queue_.push_back({"COMBINATION SHOT", kNoCombo, self});
  if (state.bankShot) queue_.push_back({"BANK SHOT", kNoCombo, self});
  if (state.combo > 1) queue_.push_back({"COMBO " + std::to_string(state.combo), state.combo, self});
  ShowNextAnim();
}

void PotEffectView::ShowNextAnim() {
  // An empty `mustWait` must not be called, because std::function would throw. While it returns
  // true, the text stays queued and Update tries again.
  if (showing_ || queue_.empty() || (mustWait && mustWait())) return;
  const Praise praise = queue_.front();
  queue_.pop_front();
  const Cue& cue = cues_[praise.isSelf ? 0 : 1];
  showing_ = true;
  label->setText(praise.text);
  label->color = kColors[cue.level];
  SetItemVisible(label, true);
  SetItemVisible(background, cue.level == Super);
  if (cue.labelEffect) sparks->play();
  auto& sound = SoundManager::Instance();
  if (praise.combo)
    sound.PlayComboSound(praise.combo);
  else if (cue.potSound)
    sound.PlaySound2D(cue.potSound, 1, cue.soundPitch);
  else
    sound.PlaySound2D(SoundManager::defaultPot_ID);
  // The previous text may have left the label up to 45 units higher.
  label->node().setY(0);
  animation_.kill();
  animation_ = sequence(*this);
  // The whole sequence takes one second: 0.3 to shrink into place, 0.35 at rest, 0.35 to rise and
  // fade.
  animation_.append(tween(*this, uniformScale(label->node()), 1.0f, 0.3f).from(2.2f).ease(Ease::BackOut));
  animation_.join(tween(*this, alpha(*label), 1.0f, 0.1f).from(0.0f));
  animation_.wait(0.35f);
  animation_.append(tween(*this, localPosition(label->node()), Vec3(0, 45, 0), 0.35f).ease(Ease::SineIn));
  animation_.join(tween(*this, alpha(*label), 0.0f, 0.35f));
  animation_.then([this] {
    // Must come first: it clears `showing_`, or ShowNextAnim would return at once.
    Hide();
    ShowNextAnim();
  });
}

void PotEffectView::Hide() {
  showing_ = false;
  SetItemVisible(label, false);
  SetItemVisible(background, false);
}

/// Shows the next text when it is time. A touch ends only the text that is shown, not the waiting texts.
void PotEffectView::Update(float) {
  const bool isTouched = touch().isDown();
  const bool isNewTouch = isTouched && !wasTouched_;
  // Recorded even when no text is shown, so a finger that is already down when a text starts
  // doesn't end it.
  wasTouched_ = isTouched;
  if (showing_ && isNewTouch) {
    animation_.kill();
    Hide();
  }
  ShowNextAnim();
}

void PotEffectView::ShowBallInHoleEffect(bool isSelf, Vec2 position) {
  if (cues_[isSelf ? 0 : 1].pocketEffect) PlayBurst(position);
}

void PotEffectView::ShowTutorialEffect(Vec2 position) {
  PlayBurst(position);
  light->setPosition(burst->node().position());
  SetItemVisible(light, false);
  SetItemVisible(light, true);                      // its animation starts when it becomes visible
  SoundManager::Instance().PlaySound2D("cuePot2");  // the sound of the best cues
}

void PotEffectView::PlayBurst(Vec2 position) {
  // Makes the position relative to this node: with the node at (0, 100), a pocket at (300, 200)
  // gives (300, 100).
  burst->node().setPosition(Vec3(position, 0) - node().position());
  burst->play();
}
