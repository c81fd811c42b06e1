#pragma once
#include <functional>
#include <memory>

#include "core/base/ServiceModule.h"
#include "core/time/Timer.h"
#include "engine/base/Loop.h"
#include "engine/io/Sound.h"

/// Plays the menu's music: a random tune three times in a row, a pause of 5 to 10 seconds, then the next.
class MenuSceneMusicManager : public ServiceModule<MenuSceneMusicManager>, public Alive {
 public:
  /// Returns whether the player has switched music on. The game sets this function when it starts.
  static inline std::function<bool()> IsMusicOn = [] { return true; };

  /// Starts the music at full volume, or fades it in where it was paused. If the setting is off, pauses the
  /// music.
  void PlayMusic();
  void PauseMusic();  ///< fades the music out first
  /// Plays a sound beside the music, but only if the music setting is on.
  void PlaySound(std::shared_ptr<const SoundClip> clip, float volume = 1);
  void StopSound();

 private:
  void Update();
  void PlayNextBgm();

  static constexpr float intvlLowerLimit = 5, intvlUpperLimit = 10;  // seconds
  std::unique_ptr<Voice> source, soundSource;
  bool canPlay = false;    // false: the music fades out, or is paused
  int currBgmPlayCnt = 1;  // how many times the current tune has started
  Timer nextBgm;           // runs during the pause between tunes
  Handle update_;
};
