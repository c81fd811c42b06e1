/*
 * Turns requests for sounds into playback in two stages. A request by id or name is looked up in a
 * table that limits its volume and varies its pitch, then joins a short waiting list; a handler
 * late in each step gives the first waiting sound to a voice that isn't playing. Both stages share
 * the list and its count, and only the slots below the count hold waiting sounds. The sound
 * setting is checked when a request arrives, so sounds that already wait still start after it is
 * switched off.
 */
#include "core/sound/SoundManager.h"

#include <algorithm>

#include "core/log/Debuger.h"
#include "engine/base/Random.h"
#include "engine/scene/Resources.h"

namespace {
/// The highest volume of each clip, and how much its pitch varies. Clips with a melody don't vary.
struct Mix {
  int id;
  const char* clip;
  float maxVolume = 1;
  float pitchVariation = 0;
};
using S = SoundManager;
// Found by searching, so the order of the rows doesn't matter. Ids with two names share a row:
// `treasure_ID` plays "timeLeft".
constexpr Mix kMix[] = {
    {S::bump_ball_ID, "bump_ball", 1, 0.01f},
    {S::bump_table_ID, "bump_table", 1, 0.03f},
    {S::button_click_ID, "button_click", 1, 0.02f},
    {S::collect_coin_ID, "collect_coin"},
    {S::collect_gem_ID, "collect_gem"},
    {S::lose_ID, "lose"},
    {S::match_success_ID, "match_success"},
    {S::matching_ID, "matching", 1, 0.02f},
    {S::newCue_ID, "newCue"},
    {S::newTurn_ID, "newTurn"},
    {S::open_box_ID, "open_box"},
    {S::open_cueFragment_ID, "open_cueFragment"},
    {S::pop_up_ID, "pop_up"},
    {S::pot_ID, "pot", 1, 0.03f},
    {S::shot_heavy_ID, "shot_heavy", 1, 0.03f},
    {S::shot_light_ID, "shot_light", 1, 0.03f},
    {S::shot_mid_ID, "shot_mid", 1, 0.03f},
    {S::win_ID, "win"},
    {S::timeLeft_ID, "timeLeft"},
    {S::coinSplash_ID, "coinSplash", 0.8f},
    {S::coinLight_ID, "coinLight", 0.8f, 0.06f},
    {S::combo2_ID, "combo2"},
    {S::combo3_ID, "combo3"},
    {S::combo4_ID, "combo4"},
    {S::defaultPot_ID, "defaultPot"},
    {S::uncover1, "uncover1"},
    {S::uncover2, "uncover2"},
    {S::uncover3, "uncover3"},
    {S::openHamper, "openHamper"},
    {S::upgradeCue, "upgradeCue"},
    {S::upgradeCueOver, "upgradeCueOver"},
    {S::breakPiggy, "breakPiggy"},
    {S::winHamperCoin, "winHamperCoin"},
    {S::foul_ID, "foul"},
    {S::putBall_ID, "putBall", 1, 0.03f},
};
}  // namespace

void SoundManager::PlaySound2D(int audioClipId, float volume, float pitch) {
  if (!IsSoundOn()) return;
  const Mix* mix =
      std::find_if(std::begin(kMix), std::end(kMix), [&](const Mix& m) { return m.id == audioClipId; });
  std::shared_ptr<const SoundClip> clip;
  if (mix != std::end(kMix)) {
    clips_.resize(std::max(clips_.size(), size_t(audioClipId) + 1));
    // A clip that wasn't found stays null here, so the next request searches for it again.
    if (!clips_[size_t(audioClipId)]) clips_[size_t(audioClipId)] = findSound(mix->clip);
    clip = clips_[size_t(audioClipId)];
  }
  // Also protects the uses of `mix` below: an id without a row leaves `clip` null and ends here.
  if (!clip) return Debuger::LogWarning("SoundManager", "play2D, the audio clip {} is null", audioClipId);

  // When balls hit each other, a louder sound has a higher pitch.
  if (audioClipId == bump_ball_ID) pitch *= 0.97f + 0.06f * std::clamp(volume, 0.f, 1.f);
  // A variation of 0.03 gives a factor between 0.97 and 1.03.
  pitch *= randomNumbers().range(1 - mix->pitchVariation, 1 + mix->pitchVariation);
  PlaySound2D(std::move(clip), std::min(volume, mix->maxVolume), pitch);
}

void SoundManager::PlaySound2D(std::string_view clip) {
  const Mix* mix =
      std::find_if(std::begin(kMix), std::end(kMix), [&](const Mix& m) { return m.clip == clip; });
  // Goes through the id where there is one, so that the table's limits apply. Other clips play at
  // full volume and normal pitch.
  mix != std::end(kMix) ? PlaySound2D(mix->id) : PlaySound2D(findSound(clip));
}

void SoundManager::PlaySound2D(std::shared_ptr<const SoundClip> clip, float volume, float pitch) {
  if (!clip || !IsSoundOn()) return;
  auto slot = waitPlaySoundData2Ds.begin() + waitingCount_;
  if (waitingCount_ < MAX_NUM) {
    ++waitingCount_;
  } else {
    // The new sound takes over the place of the softest, not the end of the list: with 0.5, 0.8
    // and 1 waiting, 0.6 replaces 0.5 and starts first. At equal volume the waiting sound stays.
    slot = std::ranges::min_element(waitPlaySoundData2Ds, {}, &PlaySoundData::volume);
    if (slot->volume >= volume) return;
  }
  *slot = {std::move(clip), volume, pitch};
  if (!update_.running()) update_ = loop().on(Loop::Phase::LateUpdate, *this, [this] { StartNextSound(); });
}

void SoundManager::PlayComboSound(int combo) {
  constexpr int kMaxCombo = 15;  // balls that can be potted, without the cue ball
  if (combo == 3) return PlaySound2D(combo3_ID);
  // The combos from 4 to kMaxCombo share a sound. All other numbers have the sound for 2.
  PlaySound2D(combo >= 4 && combo <= kMaxCombo ? combo4_ID : combo2_ID);
}

void SoundManager::StartNextSound() {
  if (waitingCount_ == 0) return;
  Voice* source = GetFreeSource2D();
  // While no voice is free, the sound keeps its place and is tried again in the next step.
  if (!source) return;
  PlaySoundData& next = waitPlaySoundData2Ds[0];
  source->setClip(std::move(next.clip));
  source->setVolume(next.volume);
  source->setPitch(next.pitch);
  source->play();
  // Closes the gap at the front to keep the order; the count then excludes the last slot.
  std::move(waitPlaySoundData2Ds.begin() + 1, waitPlaySoundData2Ds.end(), waitPlaySoundData2Ds.begin());
  --waitingCount_;
}

Voice* SoundManager::GetFreeSource2D() {
  // Enough for a break or a rain of coins, which start a sound in each step.
  constexpr size_t kMaxSources = 24;
  for (auto& source : source2Ds)
    if (!source->playing()) return source.get();
  return source2Ds.size() < kMaxSources ? source2Ds.emplace_back(NewVoice()).get() : nullptr;
}
