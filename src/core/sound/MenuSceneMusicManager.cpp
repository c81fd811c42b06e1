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
  if (source->clip())
    source->play();
  else
    PlayNextBgm();
  if (!work_.running()) work_ = loop().on(Loop::Phase::Update, *this, [this] { Update(); });
}

void MenuSceneMusicManager::PauseMusic() {
  canPlay = false;
  nextBgm.Stop();  // `Update` fades the tune out
}

void MenuSceneMusicManager::Update() {
  constexpr int kTimesInARow = 3;
  constexpr float kFade = 0.6f;
  source->setVolume(source->volume() + (canPlay ? 1 : -1) * clockNow().realDt / kFade);
  if (!canPlay) {
    if (source->volume() > 0) return;
    source->pause();
    return work_.stop();
  }
  if (source->playing() || nextBgm.IsActive() || !source->clip()) return;
  if (currBgmPlayCnt < kTimesInARow) {
    ++currBgmPlayCnt;
    return source->play();
  }
  nextBgm =
      Timer::Start(*this, randomNumbers().range(intvlLowerLimit, intvlUpperLimit), [this] { PlayNextBgm(); });
}

void MenuSceneMusicManager::PlayNextBgm() {
  currBgmPlayCnt = 1;
  auto tune = findSound(kBgms[randomNumbers().range(0, int(std::size(kBgms)))]);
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
