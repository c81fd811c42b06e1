/*
 * Plays sounds and music through a fake voice that records each start, and compares the records
 * with the expected clips, volumes and pitches. `SoundTest` writes a tiny wave file for each clip,
 * makes their folder the asset root and installs `FakeVoice` through `SoundManager::NewVoice`. A
 * request to `PlaySound2D` is started by a later `loop().step()`, so the tests step the loop
 * before they look at `started`. The records and `allClipsHaveEnded` are globals that the voices
 * share with the tests; the fixture resets both.
 */
#include <gtest/gtest.h>

#include "core/sound/MenuSceneMusicManager.h"
#include "core/sound/SoundManager.h"
#include "core/time/TimerScheduler.h"
#include "engine/scene/Resources.h"
#include "support/Folder.h"

namespace {
struct Case {
  int id;
  const char* clip;
  float volume = 1;                                       // requested
  // The pitch may differ from `pitch` by up to `pitchVariation` in both directions: 1.03 with
  // 0.011 allows 1.019 to 1.041.
  float playedVolume = 1, pitch = 1, pitchVariation = 0;  // expected
};
// Id 0 has three rows because its pitch depends on the requested volume: about 0.971 for 0.02, 1
// for 0.5 and 1.03 for 1. The ids 22 and 23 are played at 0.8 although 1 is requested.
const Case kCases[] = {{0, "bump_ball", 0.5f, 0.5f, 1, 0.01f},
                       {0, "bump_ball", 1, 1, 1.03f, 0.011f},
                       {0, "bump_ball", 0.02f, 0.02f, 0.971f, 0.01f},
                       {1, "bump_table", 0.2f, 0.2f, 1, 0.03f},
                       {2, "button_click", 1, 1, 1, 0.02f},
                       {3, "collect_coin"},
                       {4, "collect_gem"},
                       {5, "lose"},
                       {6, "match_success"},
                       {7, "matching", 1, 1, 1, 0.02f},
                       {8, "newCue"},
                       {9, "newTurn"},
                       {10, "open_box"},
                       {11, "open_cueFragment"},
                       {13, "pop_up"},
                       {14, "pot", 1, 1, 1, 0.03f},
                       {15, "shot_heavy", 1, 1, 1, 0.03f},
                       {16, "shot_light", 1, 1, 1, 0.03f},
                       {17, "shot_mid", 1, 1, 1, 0.03f},
                       {18, "win"},
                       {21, "timeLeft", 0.6f, 0.6f},
                       {22, "coinSplash", 1, 0.8f},
                       {23, "coinLight", 1, 0.8f, 1, 0.06f},
                       {27, "combo2"},
                       {28, "combo3"},
                       {29, "combo4"},
                       {30, "defaultPot"},
                       {31, "uncover1"},
                       {32, "uncover2"},
                       {33, "uncover3"},
                       {34, "openHamper"},
                       {35, "upgradeCue"},
                       {36, "upgradeCueOver"},
                       {37, "breakPiggy"},
                       {38, "winHamperCoin"},
                       {39, "foul"},
                       {40, "putBall", 1, 1, 1, 0.03f}};

/// The shortest wave file: 16 bit, mono, one sample.
std::string ShortestWaveFile() {
  // The text contains zero bytes, so its length must be given, or the string would end at the
  // first of them. 46 is a header of 44 bytes and one sample of 2 bytes.
  return std::string(
      "RIFF\x26\0\0\0WAVEfmt \x10\0\0\0\1\0\1\0\x80\xBB\0\0\0\x77\1\0\2\0\x10\0data\2\0\0\0\0\0", 46);
}

struct StartedSound {
  std::string clip;
  float volume, pitch;
};
std::vector<StartedSound> started;
// While this is true, each voice reports that it isn't playing, even right after its start.
bool allClipsHaveEnded = true;

struct FakeVoice : Voice {
  void setClip(std::shared_ptr<const SoundClip> clip) override { clip_ = clip; }
  const std::shared_ptr<const SoundClip>& clip() const override { return clip_; }
  void setVolume(float volume) override { volume_ = volume; }
  float volume() const override { return volume_; }
  void setPitch(float pitch) override { pitch_ = pitch; }
  // Records the volume and pitch at the moment of the start, so the manager must set both before
  // it calls `play`.
  void play() override { started.push_back({clip_->name, volume_, pitch_}); }
  void pause() override {}
  void stop() override {}
  bool playing() const override { return !allClipsHaveEnded; }
  void playOnce(std::shared_ptr<const SoundClip>, float, float) override {}
  std::shared_ptr<const SoundClip> clip_;
  float volume_ = 1, pitch_ = 1;
};

struct SoundTest : testing::Test {
  SoundTest() {
    loop().reset();
    TimerScheduler::Instance().ClearAll();
    SoundManager::NewVoice = [] { return std::make_unique<FakeVoice>(); };
    started.clear();
    allClipsHaveEnded = true;
    for (const Case& c : kCases) content.write("sounds/" + std::string(c.clip) + ".wav", ShortestWaveFile());
    for (const char* tune : {"lamplight", "mahogany", "midnight", "last_rack"})
      content.write("sounds/music_" + std::string(tune) + ".wav", ShortestWaveFile());
    setAssetRoot(content.path);
  }
  ~SoundTest() override { setAssetRoot(""); }
  // Members are initialized before the constructor's body runs, so the folder exists when the
  // clips are written to it.
  const Folder content;
  SoundManager& sounds = SoundManager::Instance();
};

TEST_F(SoundTest, EachSoundIdPlaysItsClipWithItsVolumeAndPitch) {
  for (const Case& c : kCases) {
    started.clear();
    sounds.PlaySound2D(c.id, c.volume);
    loop().step();
    ASSERT_EQ(started.size(), 1u) << c.id;
    EXPECT_EQ(started[0].clip, c.clip);
    EXPECT_FLOAT_EQ(started[0].volume, c.playedVolume) << c.clip;
    // The small addition allows for rounding in the rows whose variation is 0.
    EXPECT_NEAR(started[0].pitch, c.pitch, c.pitchVariation + 1e-5) << c.clip;
  }
  started.clear();
  // These ids lie below, in the gaps of and above the ids in `kCases`; they must be ignored.
  for (int idWithoutClip : {-1, 12, 19, 20, 24, 99}) sounds.PlaySound2D(idWithoutClip);
  loop().step();
  EXPECT_TRUE(started.empty());
}

TEST_F(SoundTest, OneSoundStartsPerStepAndThreeCanWait) {
  for (int id : {SoundManager::button_click_ID, SoundManager::collect_coin_ID, SoundManager::collect_gem_ID,
                 SoundManager::lose_ID})
    sounds.PlaySound2D(id);
  std::string countsPerStep;
  for (int i = 0; i < 5; ++i) {
    loop().step();
    // Each digit is the total so far: one sound starts in each of the first three steps, then no
    // more.
    countsPerStep += std::to_string(started.size());
  }
  EXPECT_EQ(countsPerStep, "12333");
  EXPECT_EQ(started.back().clip, "collect_gem") << "the fourth sound must be dropped";
  // While the sound setting is off, no sound starts.
  SoundManager::IsSoundOn = [] { return false; };
  // The setting is on again before the next step, so the request must already be dropped in this
  // call.
  sounds.PlaySound2D(SoundManager::button_click_ID);
  SoundManager::IsSoundOn = [] { return true; };
  loop().step();
  EXPECT_EQ(started.size(), 3u);
}

TEST_F(SoundTest, ALouderSoundReplacesTheSoftestThatWaits) {
  // The first three fill the queue. 0.9 takes the place of 0.1, the softest, and 0.05 is softer
  // than all that wait, so it is dropped. The order is then 0.3, 0.9, 0.2.
  for (float volume : {0.3f, 0.1f, 0.2f, 0.9f, 0.05f}) sounds.PlaySound2D(SoundManager::bump_ball_ID, volume);
  for (int i = 0; i < 4; ++i) loop().step();
  ASSERT_EQ(started.size(), 3u);
  EXPECT_FLOAT_EQ(started[0].volume, 0.3f);
  EXPECT_FLOAT_EQ(started[1].volume, 0.9f);
  EXPECT_FLOAT_EQ(started[2].volume, 0.2f);
}

TEST_F(SoundTest, EachComboHasItsClip) {
  for (auto [combo, clip] : {std::pair(1, "combo2"),
                             {2, "combo2"},
                             {3, "combo3"},
                             {4, "combo4"},
                             {15, "combo4"},
                             {16, "combo2"}}) {  // impossible with 15 object balls: plays the first clip
    started.clear();
    sounds.PlayComboSound(combo);
    loop().step();
    ASSERT_EQ(started.size(), 1u) << combo;
    EXPECT_EQ(started[0].clip, clip) << combo;
  }
}

TEST_F(SoundTest, ATunePlaysThreeTimesBeforeAPause) {
  const auto passSeconds = [](int seconds) {
    // Sixty steps make one second of game time.
    for (int i = 0; i < seconds * 60; ++i) loop().step();
  };
  auto& music = MenuSceneMusicManager::Instance();
  allClipsHaveEnded = false;
  music.PlayMusic();
  // `PlayMusic` starts the tune itself, without a step.
  ASSERT_EQ(started.size(), 1u);
  allClipsHaveEnded = true;  // from now on, every clip ends within one step
  for (int i = 0; i < 10; ++i) loop().step();
  ASSERT_EQ(started.size(), 3u);
  EXPECT_EQ(started[0].clip, started[2].clip);
  passSeconds(4);
  EXPECT_EQ(started.size(), 3u) << "the pause was shorter than 5 s";
  // This must be set before the pause ends. Otherwise the next tune would be repeated, and the
  // count would pass 4.
  allClipsHaveEnded = false;  // the next tune keeps playing
  // With the 4 s before, 11 s have passed, which is more than the longest pause.
  passSeconds(7);
  EXPECT_EQ(started.size(), 4u) << "the pause was longer than 10 s";
  music.PauseMusic();
  allClipsHaveEnded = true;
  // The tune has ended and 20 s exceed any pause, so a repetition or a new tune would show up
  // here.
  passSeconds(20);
  EXPECT_EQ(started.size(), 4u) << "a tune has started after PauseMusic";
}
}  // namespace
