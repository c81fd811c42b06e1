#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

/// A short sound in memory, or music that is read from its file while it plays.
struct SoundClip {
  std::string name;
  int rate = 48000;  ///< samples per second, in each channel
  int channels = 1;
  std::vector<int16_t> samples;  ///< empty: the clip is read from `file` while it plays
  std::string file;
  double seconds = 0;
  mutable std::shared_ptr<void> deviceCopy;  ///< the sound device's copy; empty until the clip first plays
};
/// Loads a WAV file into memory, or prepares an Ogg file for streaming. Returns null when the file can't be
/// read.
std::shared_ptr<const SoundClip> loadSound(const std::string& file);

/// Plays one main clip, and short clips at the same time (`playOnce`). Without a sound device, a clip is
/// silent but still takes as long as usual.
class Voice {
 public:
  virtual ~Voice() = default;
  /// Stops the current main clip, and sets the clip that `play` starts.
  virtual void setClip(std::shared_ptr<const SoundClip> clip) = 0;
  virtual const std::shared_ptr<const SoundClip>& clip() const = 0;
  virtual void setVolume(float volume) = 0;  ///< 0 to 1
  virtual float volume() const = 0;
  virtual void setPitch(float pitch) = 0;  ///< playback speed; 1: unchanged
  /// Plays the clip from its start, or from where it was paused. Does nothing while the clip plays.
  virtual void play() = 0;
  virtual void pause() = 0;
  virtual void stop() = 0;           ///< also stops the clips of `playOnce`
  virtual bool playing() const = 0;  ///< false when the clip is paused or over
  /// Plays a short clip beside the main clip, not music. `volume` is relative to the volume of this voice.
  virtual void playOnce(std::shared_ptr<const SoundClip> clip, float volume = 1, float pitch = 1) = 0;
};
std::unique_ptr<Voice> makeVoice();

/// Timeout for calls to the sound server, in seconds. After a timeout, the game continues without sound.
inline double soundServerTimeout = 3;
/// Opens the sound device, unless `silent`. Without a device, voices are silent but keep their timing.
void openSound(bool silent);
/// Closes the sound device at the end of the program. Returns false when a call still waits for the sound
/// server. The program must then end with _Exit, because it would crash if the call continued during the
/// normal cleanup.
bool closeSound();
/// Pauses or resumes all sounds, when the window is hidden or shown again.
void setSoundPaused(bool paused);
/// Returns the names of the clips that were started since the last call; for tests.
std::vector<std::string> takeStartedSounds();
