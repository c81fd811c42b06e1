#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

/// A short sound in memory, or a tune that is streamed while it plays.
struct SoundClip {
  std::string name;
  int rate = 48000, channels = 1;
  std::vector<int16_t> samples;  ///< empty: streamed from `file`
  std::string file;
  double seconds = 0;
  mutable std::shared_ptr<void> deviceCopy;  ///< made by the first voice that plays it
};
/// A WAV file is read whole, an Ogg file is streamed. Nothing when it cannot be read.
std::shared_ptr<const SoundClip> loadSound(const std::string& file);

/// One voice. Without a sound device it still runs its time, by the real clock.
class Voice {
 public:
  virtual ~Voice() = default;
  /// Stops what plays.
  virtual void setClip(std::shared_ptr<const SoundClip> clip) = 0;
  virtual const std::shared_ptr<const SoundClip>& clip() const = 0;
  virtual void setVolume(float volume) = 0;  ///< 0 to 1
  virtual float volume() const = 0;
  virtual void setPitch(float pitch) = 0;  ///< playback speed, 1 is the clip's own
  /// From the start, or from where it was paused. A clip that plays just goes on.
  virtual void play() = 0;
  virtual void pause() = 0;
  virtual void stop() = 0;           ///< with what `playOnce` started
  virtual bool playing() const = 0;  ///< false when paused or over
  /// Beside what this voice plays, at a share of its volume.
  virtual void playOnce(std::shared_ptr<const SoundClip> clip, float volume = 1, float pitch = 1) = 0;
};
std::unique_ptr<Voice> makeVoice();

/// Seconds that the sound server has for an answer; without one the game goes on silently.
inline double soundPatience = 3;
/// Opens the device. Before that, without one, or when `silent`, voices only keep time.
void openSound(bool silent);
/// At the end of the program; voices that are left only keep time. False while a call still waits for the
/// sound server: should it wake up while the libraries are being torn down, the program would crash.
bool closeSound();
/// The whole device falls silent while the window is away, and goes on where it was.
void holdSound(bool hold);
/// Names of clips started since the last call, for tests and scripts.
std::vector<std::string> soundsStarted();
