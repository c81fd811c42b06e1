/*
 * Plays, repeats and fades the menu's tunes on one voice, with a second voice for single sounds.
 * Play and pause requests set `canPlay`, which gives the direction of the fade; the handler that
 * runs in each step moves the volume and decides when a tune repeats or the next one is due. The
 * handler uses the voice without a check, so the voice must exist before it is connected.
 */
#include "core/sound/MenuSceneMusicManager.h"

#include <iterator>

#include "core/sound/SoundManager.h"
#include "engine/base/Random.h"
#include "engine/scene/Resources.h"

namespace {
constexpr const char* kBgms[] = {"music_lamplight", "music_mahogany", "music_midnight", "music_last_rack"};
}

void MenuSceneMusicManager::PlayMusic() {
  if (!IsMusicOn()) return PauseMusic();
  canPlay = true;
  nextBgm.Stop();
  if (!source) source = SoundManager::NewVoice();
  // A pause between tunes leaves the old clip set, so that tune plays again here.
  if (source->clip())
    source->play();
  else
    PlayNextBgm();
  if (!update_.running()) update_ = loop().on(Loop::Phase::Update, *this, [this] { Update(); });
}

void MenuSceneMusicManager::PauseMusic() {
  canPlay = false;
  nextBgm.Stop();  // `Update` fades the tune out
}

void MenuSceneMusicManager::Update() {
  constexpr int kTimesPerTune = 3;
  constexpr float kFadeSeconds = 0.6f;
  const float change = clockNow().realDt / kFadeSeconds;
  source->setVolume(source->volume() + (canPlay ? change : -change));
  if (!canPlay) {
    if (source->volume() > 0) return;
    source->pause();
    return update_.stop();
  }
  if (source->playing() || nextBgm.IsActive() || !source->clip()) return;
  // The count starts at 1, so this branch runs at 1 and 2, which makes three plays.
  if (currBgmPlayCnt < kTimesPerTune) {
    ++currBgmPlayCnt;
    return source->play();
  }
  nextBgm =
      Timer::Start(*this, randomNumbers().range(intvlLowerLimit, intvlUpperLimit), [this] { PlayNextBgm(); });
}

void MenuSceneMusicManager::PlayNextBgm() {
  currBgmPlayCnt = 1;
  auto tune = findSound(kBgms[randomNumbers().range(0, int(std::size(kBgms)))]);
  // If the clip isn't found, the previous tune stays set and `Update` repeats it.
  if (!tune) return;
  source->setClip(std::move(tune));
  source->play();
}

void MenuSceneMusicManager::PlaySound(std::shared_ptr<const SoundClip> clip, float volume) {
  if (!clip || !IsMusicOn()) return;
  if (!soundSource) soundSource = SoundManager::NewVoice();
  soundSource->playOnce(std::move(clip), volume);
}

void MenuSceneMusicManager::StopSound() {
  if (soundSource) soundSource->stop();
}
