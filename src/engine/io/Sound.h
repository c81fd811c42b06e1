#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

/// A short sound in memory, or a tune that is streamed while it plays.
struct SoundClip {
  std::string name;
  int rate = 48000, channels = 1;
  std::vector<int16_t> samples;  ///< empty: streamed from `file`
  std::string file;
  double seconds = 0;
};
std::shared_ptr<const SoundClip> loadSound(const std::string& file);

/// One voice. Without a sound device it still runs its time.
class Voice {
 public:
  virtual ~Voice() = default;
  virtual void setClip(std::shared_ptr<const SoundClip> clip) = 0;
  virtual const std::shared_ptr<const SoundClip>& clip() const = 0;
  virtual void setVolume(float volume) = 0;
  virtual float volume() const = 0;
  virtual void setPitch(float pitch) = 0;
  virtual void setLoop(bool loop) = 0;
  virtual void play() = 0;
  virtual void pause() = 0;
  virtual void stop() = 0;
  virtual bool playing() const = 0;  ///< false when paused or over
  /// Beside what this voice plays.
  virtual void playOnce(std::shared_ptr<const SoundClip> clip, float volume = 1, float pitch = 1) = 0;
};
std::unique_ptr<Voice> makeVoice();
/// Opens the device; without one (or when `silent`) voices only keep time.
void openSound(bool silent);
void stepSound();
/// Names of clips started since the last call, for tests and scripts.
std::vector<std::string> soundsStarted();
