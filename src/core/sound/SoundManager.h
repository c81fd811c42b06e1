#pragma once
#include <array>
#include <functional>
#include <memory>
#include <vector>

#include "core/base/ServiceModule.h"
#include "engine/base/Loop.h"
#include "engine/io/Sound.h"

/// Plays the short sounds. At most one sound starts in each step, and up to three wait. If a fourth is
/// requested, the softest of the four is dropped.
class SoundManager : public ServiceModule<SoundManager>, public Alive {
 public:
  // Some ids have two names.
  static constexpr int bump_ball_ID = 0, bump_table_ID = 1, button_click_ID = 2, collect_coin_ID = 3,
                       collect_gem_ID = 4, lose_ID = 5, match_success_ID = 6, matching_ID = 7, newCue_ID = 8,
                       newTurn_ID = 9, open_box_ID = 10, open_cueFragment_ID = 11, pop_up_ID = 13,
                       pot_ID = 14, shot_heavy_ID = 15, shot_light_ID = 16, shot_mid_ID = 17, win_ID = 18,
                       timeLeft_ID = 21, treasure_ID = 21, coinSplash_ID = 22, countdown_ID = 22,
                       coinLight_ID = 23, endlessRlt_ID = 23, combo2_ID = 27, combo3_ID = 28, combo4_ID = 29,
                       defaultPot_ID = 30, uncover1 = 31, uncover2 = 32, uncover3 = 33, openHamper = 34,
                       upgradeCue = 35, upgradeCueOver = 36, breakPiggy = 37, winHamperCoin = 38,
                       foul_ID = 39, putBall_ID = 40;
  static constexpr int bullFight_ID = 12, recover_ID = 19, success_ID = 20;  ///< these have no clip
  static constexpr size_t MAX_NUM = 3;                                       ///< sounds that can wait

  /// Returns whether the player has switched sound on. The game sets this function when it starts.
  static inline std::function<bool()> IsSoundOn = [] { return true; };

  static inline std::function<std::unique_ptr<Voice>()> NewVoice = makeVoice;  ///< tests replace it

  /// Plays the sound with this id. `volume`: 0 to 1. Some clips have a lower maximum volume, and some vary a
  /// little in pitch. When balls hit each other, a louder sound also has a higher pitch.
  void PlaySound2D(int audioClipId, float volume = 1, float pitch = 1);
  void PlaySound2D(std::shared_ptr<const SoundClip> clip, float volume = 1, float pitch = 1);
  /// Plays a sound by the name of its clip.
  void PlaySound2D(std::string_view clip);
  /// Plays the sound for this number of pots or rewards in a row.
  void PlayComboSound(int combo);

 private:
  struct PlaySoundData {
    std::shared_ptr<const SoundClip> clip;
    float volume = 1, pitch = 1;
  };
  void StartNextSound();
  Voice* GetFreeSource2D();

  std::array<PlaySoundData, MAX_NUM> waitPlaySoundData2Ds;  // in the order in which they start
  size_t waitingCount_ = 0;                                 // sounds in `waitPlaySoundData2Ds`
  std::vector<std::unique_ptr<Voice>> source2Ds;
  std::vector<std::shared_ptr<const SoundClip>> clips_;  // by id; loaded when first used
  Handle update_;
};
