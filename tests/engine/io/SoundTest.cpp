#include "engine/io/Sound.h"

#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <cstdlib>
#include <ctime>

#include "engine/base/Loop.h"
#include "support/Folder.h"

namespace {

void put(std::string& bytes, uint64_t value, int count) {
  for (int i = 0; i < count; ++i) bytes += char(value >> (8 * i));
}

/// One second of silence at 8 kHz.
std::string wave(int channels = 1, int bits = 16) {
  std::string bytes = "RIFF....WAVELIST";
  put(bytes, 3, 4);  // a chunk of odd length, with its padding byte
  bytes += "abc_fmt ";
  put(bytes, 16, 4);
  put(bytes, 1, 2);
  put(bytes, uint32_t(channels), 2);
  put(bytes, 8000, 4);
  put(bytes, 0, 6);
  put(bytes, uint32_t(bits), 2);
  bytes += "data";
  put(bytes, uint32_t(16000 * channels), 4);
  return bytes + std::string(size_t(16000 * channels), '\0');
}

std::shared_ptr<const SoundClip> clipOf(const std::string& bytes) {
  const Folder folder;
  folder.write("second.wav", bytes);
  return loadSound(folder.path / "second.wav");
}

void run(double seconds) {
  for (int i = 0; i < int(seconds * 60 + 0.5); ++i) loop().step();
}

TEST(Sounds, OnlyValidWaveFilesAreRead) {
  const auto mono = clipOf(wave()), stereo = clipOf(wave(2));
  ASSERT_TRUE(mono && stereo);
  EXPECT_DOUBLE_EQ(mono->seconds, 1);
  EXPECT_DOUBLE_EQ(stereo->seconds, 1);
  EXPECT_EQ(stereo->samples.size(), 16000u);
  EXPECT_DOUBLE_EQ(clipOf(wave().substr(0, 8056))->seconds, 0.5) << "the existing half must be read";
  for (const auto& broken : {std::string(), std::string("RIFF"), wave(0), wave(6), wave(1, 24)})
    EXPECT_FALSE(clipOf(broken));
  for (size_t size = 0; size < 58; ++size) EXPECT_FALSE(clipOf(wave().substr(0, size))) << size;
}

TEST(Sounds, AVoicePlaysItsFullLengthWithoutASoundDevice) {
  const auto clip = clipOf(wave());
  takeStartedSounds();
  const auto voice = makeVoice();
  voice->play();
  EXPECT_FALSE(voice->playing()) << "there is no clip to play";

  voice->setClip(clip);
  voice->play();
  run(0.5);
  voice->pause();
  run(3);
  EXPECT_FALSE(voice->playing());
  voice->play();
  run(0.45);
  EXPECT_TRUE(voice->playing()) << "must continue where it was paused";
  run(0.1);
  EXPECT_FALSE(voice->playing());
  EXPECT_EQ(takeStartedSounds(), std::vector<std::string>{"second"});

  voice->setPitch(2);
  voice->play();
  run(0.55);
  EXPECT_FALSE(voice->playing()) << "must play twice as fast, from the start";
  voice->play();
  voice->stop();
  EXPECT_FALSE(voice->playing());
  EXPECT_EQ(takeStartedSounds().size(), 2u);
}

TEST(Sounds, ASoundServerThatNeverAnswersDoesNotStopTheGame) {
  const Folder folder;
  sockaddr_un at{.sun_family = AF_UNIX, .sun_path = {}};
  (folder.path / "pulse").string().copy(at.sun_path, sizeof at.sun_path - 1);
  const int server = socket(AF_UNIX, SOCK_STREAM, 0);
  ASSERT_EQ(bind(server, reinterpret_cast<const sockaddr*>(&at), sizeof at), 0);
  ASSERT_EQ(listen(server, 1), 0);  // accepts the connection, but never answers
  const auto play = [&] {
    setenv("PULSE_SERVER", (std::string("unix:") + at.sun_path).c_str(), 1);
    setenv("ALSOFT_DRIVERS", "pulse", 1);
    alarm(20);
    soundServerTimeout = 0.1;
    openSound(false);
    const auto voice = makeVoice();
    voice->setClip(clipOf(wave()));
    voice->play();
    run(0.5);
    std::_Exit(voice->playing() && !closeSound() ? 0 : 1);
  };
  EXPECT_EXIT(play(), testing::ExitedWithCode(0), "the sound server doesn't answer");
  close(server);
}

TEST(Sounds, MusicIsNotDecodedAfterTheSoundDeviceIsLost) {
  const Folder folder;
  folder.write("openal.conf", "[general]\ndrivers=wave\n[wave]\nfile=/dev/full\n");
  const auto play = [&] {
    setenv("ALSOFT_CONF", (folder.path / "openal.conf").c_str(), 1);
    openSound(false);
    const auto voice = makeVoice();
    voice->setClip(loadSound("assets/music/music_midnight.ogg"));
    voice->play();
    usleep(500000);  // the first output fails, and the device is lost
    const auto before = std::clock();
    run(10);
    std::_Exit(voice->playing() && std::clock() - before < CLOCKS_PER_SEC / 2 ? 0 : 1);
  };
  EXPECT_EXIT(play(), testing::ExitedWithCode(0), "");
}

}  // namespace
