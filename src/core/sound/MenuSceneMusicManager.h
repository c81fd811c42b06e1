#pragma once
#include <functional>
#include <memory>

#include "core/base/ServiceModule.h"
#include "core/time/Timer.h"
#include "engine/base/Loop.h"
#include "engine/io/Sound.h"

/// The menu's music: a tune by chance, three times in a row, a pause of 5 to 10 seconds, then another.
class MenuSceneMusicManager : public ServiceModule<MenuSceneMusicManager>, public Alive {
 public:
  /// The player's setting; whoever keeps the settings fills it in.
  static inline std::function<bool()> IsMusicOn = [] { return true; };

  /// Goes on where it paused. With music off it falls silent. Both take half a second: no tune is cut.
  void PlayMusic();
  void PauseMusic();
  /// Beside the music, and only while music is on.
  void PlaySound(std::shared_ptr<const SoundClip> clip, float volume = 1);
  void StopSound();

 private:
  void Update();
  void PlayNextBgm();

  static constexpr float intvlLowerLimit = 5, intvlUpperLimit = 10;  // seconds
  std::unique_ptr<Voice> source, soundSource;
  bool canPlay = false;
  int currBgmPlayCnt = 1;
  Timer nextBgm;  // runs during the pause between tunes
  Handle work_;
};
