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

/// Appends a number with its lowest byte first.
void append(std::string& bytes, int64_t value, int byteCount) {
  for (int i = 0; i < byteCount; ++i) bytes += char(value >> (8 * i));
}

constexpr int kRate = 8000, kBytesPerSample = 2;
constexpr size_t kHeaderBytes = 56;  // before the samples of `wave`

/// Returns a WAV file with one second of silence.
std::string wave(int channels = 1, int bitsPerSample = 16) {
  const int dataBytes = kRate * kBytesPerSample * channels;
  std::string bytes = "RIFF....WAVE";
  bytes += "LIST";  // a chunk of 3 bytes, and the byte that follows a chunk with an odd size
  append(bytes, 3, 4);
  bytes += "abc_";
  bytes += "fmt ";
  append(bytes, 16, 4);  // size of this chunk
  append(bytes, 1, 2);   // PCM
  append(bytes, channels, 2);
  append(bytes, kRate, 4);
  append(bytes, 0, 6);  // the game doesn't need these fields
  append(bytes, bitsPerSample, 2);
  bytes += "data";
  append(bytes, dataBytes, 4);
  return bytes + std::string(size_t(dataBytes), '\0');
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
  EXPECT_EQ(stereo->samples.size(), size_t(2 * kRate));
  const size_t halfOfTheSamples = kRate * kBytesPerSample / 2;
  EXPECT_DOUBLE_EQ(clipOf(wave().substr(0, kHeaderBytes + halfOfTheSamples))->seconds, 0.5)
      << "the existing half must be read";
  for (const auto& unsupported : {wave(/*channels=*/0), wave(/*channels=*/6), wave(1, /*bitsPerSample=*/24)})
    EXPECT_FALSE(clipOf(unsupported));
  for (size_t size = 0; size < kHeaderBytes + kBytesPerSample; ++size)
    EXPECT_FALSE(clipOf(wave().substr(0, size))) << "a file of " << size << " bytes has no complete sample";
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
  EXPECT_TRUE(voice->playing()) << "the clip must continue where it was paused";
  run(0.1);
  EXPECT_FALSE(voice->playing());
  EXPECT_EQ(takeStartedSounds(), std::vector<std::string>{"second"});

  voice->setPitch(2);
  voice->play();
  run(0.55);
  EXPECT_FALSE(voice->playing()) << "with a pitch of 2, the clip must last only half a second";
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
  const auto playAndExit = [&] {    // in a process of its own
    setenv("PULSE_SERVER", (std::string("unix:") + at.sun_path).c_str(), 1);
    setenv("ALSOFT_DRIVERS", "pulse", 1);
    alarm(20);  // ends the process if the game waits for the server
    soundServerTimeout = 0.1;
    openSound(/*silent=*/false);
    const auto voice = makeVoice();
    voice->setClip(clipOf(wave()));
    voice->play();
    run(0.5);
    // `closeSound` returns false while a call still waits for the sound server.
    const bool isCallPending = !closeSound();
    // Half of the clip is left, so the voice must still count as playing.
    std::_Exit(voice->playing() && isCallPending ? 0 : 1);
  };
  EXPECT_EXIT(playAndExit(), testing::ExitedWithCode(0), "the sound server doesn't answer");
  close(server);
}

TEST(Sounds, MusicIsNotDecodedAfterTheSoundDeviceIsLost) {
  const Folder folder;
  folder.write("openal.conf", "[general]\ndrivers=wave\n[wave]\nfile=/dev/full\n");
  const auto playAndExit = [&] {  // in a process of its own
    setenv("ALSOFT_CONF", (folder.path / "openal.conf").c_str(), 1);
    openSound(/*silent=*/false);
    const auto voice = makeVoice();
    voice->setClip(loadSound("assets/music/music_midnight.ogg"));
    voice->play();
    usleep(500000);  // the first output fails, and the device is lost
    const auto start = std::clock();
    run(10);
    // The sources of a lost device stop at once. If the game still refilled their buffers, it would decode
    // music in every step.
    const bool isFast = std::clock() - start < CLOCKS_PER_SEC / 2;
    std::_Exit(voice->playing() && isFast ? 0 : 1);
  };
  EXPECT_EXIT(playAndExit(), testing::ExitedWithCode(0), "");
}

}  // namespace
