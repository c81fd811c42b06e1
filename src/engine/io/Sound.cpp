#include "engine/io/Sound.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <cstring>
#include <filesystem>
#include <functional>
#include <future>
#include <optional>
#include <string_view>
#include <thread>
#include <utility>

#include "engine/base/Log.h"
#include "engine/base/Loop.h"
#include "engine/io/Files.h"

#define STB_VORBIS_HEADER_ONLY
#include <stb/stb_vorbis.h>

namespace {

struct Device {
  ALCdevice* device = nullptr;            // null: voices are silent but keep their timing
  bool isCallPending = false;             // a call to the sound server has not returned after the timeout
  std::vector<std::string> startedClips;  // for `takeStartedSounds`
};
Device& sound() {
  static Device& instance = *new Device;
  return instance;
}
bool hasDevice() { return sound().device != nullptr; }
/// Returns false when the sound server has ended. All sources stop at once then.
bool isConnected() {
  ALCint connected = 1;
  alcGetIntegerv(sound().device, ALC_CONNECTED, 1, &connected);
  return connected;
}

/// Makes a call to the sound server in a new thread, because the server may never answer, and a waiting call
/// can't be cancelled. Returns false after a timeout. Then the game must not use the device any more, because
/// the thread still does.
bool callWithTimeout(std::function<void()> call) {
  std::packaged_task<void()> task(std::move(call));
  const auto answer = task.get_future();
  std::thread(std::move(task)).detach();
  if (answer.wait_for(std::chrono::duration<double>(soundServerTimeout)) == std::future_status::ready)
    return true;
  logLine(LogLevel::Warning, "Sound", "the sound server doesn't answer; the game is silent from now on");
  sound().isCallPending = true;
  return false;
}

void recordStart(const SoundClip& clip) {
  constexpr size_t kMaxNames = 1000;  // only tests call `takeStartedSounds`, which clears the list
  auto& names = sound().startedClips;
  if (names.size() == kMaxNames) names.erase(names.begin(), names.begin() + kMaxNames / 2);
  names.push_back(clip.name);
}

ALenum formatOf(int channels) { return channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16; }

/// Returns a buffer of the sound device with the clip's samples. It is deleted together with the clip.
ALuint bufferOf(const SoundClip& clip) {
  if (!clip.deviceCopy) {
    auto* buffer = new ALuint(0);
    alGenBuffers(1, buffer);
    alBufferData(*buffer, formatOf(clip.channels), clip.samples.data(),
                 ALsizei(clip.samples.size() * sizeof(int16_t)), clip.rate);
    clip.deviceCopy = std::shared_ptr<void>(buffer, [](void* b) {
      alDeleteBuffers(1, static_cast<ALuint*>(b));
      delete static_cast<ALuint*>(b);
    });
  }
  return *static_cast<ALuint*>(clip.deviceCopy.get());
}

/// A source of the sound device. Its id is 0 when the device has no more sources; OpenAL ignores calls with
/// this id.
class Source {
 public:
  Source() {
    alGenSources(1, &id_);
    alGetError();  // clears the error that is set when the device has no more sources
  }
  Source(const Source&) = delete;
  Source& operator=(const Source&) = delete;
  ~Source() {
    if (!id_) return;
    alSourceStop(id_);
    alSourcei(id_, AL_BUFFER, 0);
    alDeleteSources(1, &id_);
  }
  operator ALuint() const { return id_; }
  ALint get(ALenum what) const {
    ALint value = 0;
    if (id_) alGetSourcei(id_, what, &value);
    return value;
  }

 private:
  ALuint id_ = 0;
};

/// Decodes music piece by piece into the buffers of a source.
class Stream {
 public:
  explicit Stream(const SoundClip& clip)
      : decoder_(stb_vorbis_open_filename(clip.file.c_str(), nullptr, nullptr)) {
    channels_ = clip.channels;
    rate_ = clip.rate;
    alGenBuffers(kBuffers, buffers_.data());
  }
  Stream(const Stream&) = delete;
  Stream& operator=(const Stream&) = delete;
  ~Stream() {
    alDeleteBuffers(kBuffers, buffers_.data());
    if (decoder_) stb_vorbis_close(decoder_);
  }

  /// Queues the first pieces. Call before the source plays.
  void fill(ALuint source) {
    for (const ALuint buffer : buffers_) queueNextPiece(source, buffer);
  }
  /// Replaces the pieces that have been played. When all pieces were played during a long step, the source
  /// has stopped and is started again.
  void refill(const Source& source) {
    for (int played = source.get(AL_BUFFERS_PROCESSED); played > 0; --played) {
      ALuint buffer = 0;
      alSourceUnqueueBuffers(source, 1, &buffer);
      queueNextPiece(source, buffer);
    }
    if (source.get(AL_SOURCE_STATE) == AL_STOPPED && source.get(AL_BUFFERS_QUEUED) > 0) alSourcePlay(source);
  }

 private:
  static constexpr int kBuffers = 4;  // half a second each; together longer than any step that loads a scene

  void queueNextPiece(ALuint source, ALuint buffer) {
    if (!decoder_) return;
    samples_.resize(size_t(rate_ / 2 * channels_));  // half a second
    size_t count = 0;
    while (count < samples_.size()) {
      const int frames = stb_vorbis_get_samples_short_interleaved(
          decoder_, channels_, samples_.data() + count, int(samples_.size() - count));
      if (frames <= 0) break;
      count += size_t(frames * channels_);
    }
    if (count == 0) return;
    alBufferData(buffer, formatOf(channels_), samples_.data(), ALsizei(count * sizeof(int16_t)), rate_);
    alSourceQueueBuffers(source, 1, &buffer);
  }

  stb_vorbis* decoder_;
  int channels_ = 2, rate_ = 48000;
  std::array<ALuint, kBuffers> buffers_{};
  std::vector<int16_t> samples_;
};

class SoundVoice : public Voice {
 public:
  void setClip(std::shared_ptr<const SoundClip> clip) override {
    reset();
    clip_ = std::move(clip);
  }
  const std::shared_ptr<const SoundClip>& clip() const override { return clip_; }

  void setVolume(float volume) override {
    volume_ = std::clamp(volume, 0.f, 1.f);
    if (source_) alSourcef(*source_, AL_GAIN, volume_);
  }
  float volume() const override { return volume_; }

  void setPitch(float pitch) override {
    position_ = position();
    positionTime_ = clockNow().real;
    pitch_ = std::clamp(pitch, 0.1f, 4.f);
    if (source_) alSourcef(*source_, AL_PITCH, pitch_);
  }

  void play() override {
    if (!clip_ || playing()) return;
    const bool isPaused = !running_ && position_ > 0;
    if (!isPaused) {
      reset();
      recordStart(*clip_);
    }
    running_ = true;
    positionTime_ = clockNow().real;
    if (!hasDevice()) return;
    if (!source_) createSource();
    alSourcePlay(*source_);
  }
  void pause() override {
    if (!playing()) return;
    position_ = position();
    running_ = false;
    if (source_) alSourcePause(*source_);
  }
  void stop() override {
    reset();
    oneShots_.clear();
  }
  bool playing() const override { return running_ && position() < clip_->seconds; }

  void playOnce(std::shared_ptr<const SoundClip> clip, float volume, float pitch) override {
    if (!clip) return;
    recordStart(*clip);
    std::erase_if(oneShots_,
                  [](auto& oneShot) { return oneShot->source.get(AL_SOURCE_STATE) != AL_PLAYING; });
    if (!hasDevice() || clip->samples.empty()) return;
    auto oneShot = std::make_unique<OneShot>();
    alSourcei(oneShot->source, AL_BUFFER, ALint(bufferOf(*clip)));
    alSourcef(oneShot->source, AL_GAIN, volume_ * std::clamp(volume, 0.f, 1.f));
    alSourcef(oneShot->source, AL_PITCH, std::clamp(pitch, 0.1f, 4.f));
    alSourcePlay(oneShot->source);
    oneShot->clip = std::move(clip);
    oneShots_.push_back(std::move(oneShot));
  }

 private:
  struct OneShot {
    std::shared_ptr<const SoundClip> clip;
    Source source;  // destroyed before the clip, whose buffer it uses
  };

  double position() const {
    return running_ ? position_ + (clockNow().real - positionTime_) * pitch_ : position_;
  }
  void reset() {
    source_.reset();
    stream_.reset();
    refillHook_.stop();
    running_ = false;
    position_ = 0;
  }
  void createSource() {
    source_.emplace();
    alSourcef(*source_, AL_GAIN, volume_);
    alSourcef(*source_, AL_PITCH, pitch_);
    if (!clip_->samples.empty()) {
      alSourcei(*source_, AL_BUFFER, ALint(bufferOf(*clip_)));
      return;
    }
    stream_.emplace(*clip_);
    stream_->fill(*source_);
    refillHook_ = loop().on(Loop::Phase::StepEnd, owner_, [this] {
      if (running_ && isConnected()) stream_->refill(*source_);
    });
  }

  std::shared_ptr<const SoundClip> clip_;
  float volume_ = 1, pitch_ = 1;
  bool running_ = false;
  // The clip was at `position_` (seconds) at the real time `positionTime_`. A paused clip stays at
  // `position_`.
  double position_ = 0, positionTime_ = 0;
  std::optional<Stream> stream_;
  std::optional<Source> source_;  // destroyed before the stream, whose buffers it uses
  std::vector<std::unique_ptr<OneShot>> oneShots_;
  Handle refillHook_;
  Alive owner_;
};

template <class T>
T valueAt(std::string_view bytes, size_t at) {
  T value{};
  std::memcpy(&value, bytes.data() + at, sizeof value);
  return value;
}

/// Reads 16-bit PCM with one or two channels. Returns false for anything else.
bool readWav(std::string_view bytes, SoundClip& clip) {
  if (bytes.size() < 12 || !bytes.starts_with("RIFF") || bytes.substr(8, 4) != "WAVE") return false;
  bool hasValidFormat = false;
  // Each chunk starts with its id (4 bytes) and its size (4 bytes).
  for (size_t at = 12; at + 8 <= bytes.size();) {
    const auto chunkId = bytes.substr(at, 4);
    const size_t size = std::min<size_t>(valueAt<uint32_t>(bytes, at + 4), bytes.size() - at - 8);
    if (chunkId == "fmt " && size >= 16) {
      // The content: encoding, channels (2 bytes each), samples per second (4), 6 bytes that aren't needed,
      // and bits per sample (2).
      constexpr int kPcm = 1;
      const int encoding = valueAt<uint16_t>(bytes, at + 8),
                bitsPerSample = valueAt<uint16_t>(bytes, at + 22);
      clip.channels = valueAt<uint16_t>(bytes, at + 10);
      clip.rate = valueAt<int32_t>(bytes, at + 12);
      hasValidFormat = encoding == kPcm && bitsPerSample == 16 &&
                       (clip.channels == 1 || clip.channels == 2) && clip.rate >= 4000 && clip.rate <= 192000;
    } else if (chunkId == "data" && hasValidFormat) {
      const size_t frames = size / 2 / size_t(clip.channels);
      clip.samples.resize(frames * size_t(clip.channels));
      if (frames > 0) std::memcpy(clip.samples.data(), bytes.data() + at + 8, clip.samples.size() * 2);
      clip.seconds = double(frames) / clip.rate;
      return frames > 0;
    }
    at += 8 + size + size % 2;  // a byte follows a chunk with an odd size
  }
  return false;
}

bool readOggHeader(const std::string& file, SoundClip& clip) {
  stb_vorbis* decoder = stb_vorbis_open_filename(file.c_str(), nullptr, nullptr);
  if (!decoder) return false;
  const stb_vorbis_info info = stb_vorbis_get_info(decoder);
  clip.rate = int(info.sample_rate);
  clip.channels = std::min(info.channels, 2);
  clip.seconds = double(stb_vorbis_stream_length_in_seconds(decoder));
  clip.file = file;
  stb_vorbis_close(decoder);
  return clip.seconds > 0;
}

}  // namespace

std::shared_ptr<const SoundClip> loadSound(const std::string& file) {
  auto clip = std::make_shared<SoundClip>();
  clip->name = std::filesystem::path(file).stem().string();
  const bool isRead =
      file.ends_with(".ogg") ? readOggHeader(file, *clip) : readWav(readFile(file).value_or(""), *clip);
  if (isRead) return clip;
  logLine(LogLevel::Warning, "Sound", file + " cannot be read");
  return nullptr;
}

std::unique_ptr<Voice> makeVoice() { return std::make_unique<SoundVoice>(); }

void openSound(bool silent) {
  if (silent || hasDevice()) return;
  struct Opened {  // shared with the thread, which may outlive this function
    ALCdevice* device = nullptr;
    ALCcontext* context = nullptr;
  };
  const auto opened = std::make_shared<Opened>();
  const bool inTime = callWithTimeout([opened] {
    opened->device = alcOpenDevice(nullptr);
    if (opened->device) opened->context = alcCreateContext(opened->device, nullptr);
  });
  if (!inTime) return;
  const auto [device, context] = *opened;
  if (!context || !alcMakeContextCurrent(context)) {
    if (context) alcDestroyContext(context);
    if (device) alcCloseDevice(device);
    return logLine(LogLevel::Info, "Sound", "there is no sound device");
  }
  sound().device = device;
}

bool closeSound() {
  if (hasDevice()) {
    ALCcontext* context = alcGetCurrentContext();
    alcMakeContextCurrent(nullptr);
    callWithTimeout([context, device = std::exchange(sound().device, nullptr)] {
      alcDestroyContext(context);
      alcCloseDevice(device);
    });
  }
  return !sound().isCallPending;
}

void setSoundPaused(bool paused) {
  if (!hasDevice()) return;
  static const auto pause = LPALCDEVICEPAUSESOFT(alcGetProcAddress(sound().device, "alcDevicePauseSOFT"));
  static const auto resume = LPALCDEVICERESUMESOFT(alcGetProcAddress(sound().device, "alcDeviceResumeSOFT"));
  if (!pause || !resume) return;
  if (callWithTimeout([call = paused ? pause : resume, device = sound().device] { call(device); })) return;
  alcMakeContextCurrent(nullptr);
  sound().device = nullptr;
}

std::vector<std::string> takeStartedSounds() { return std::exchange(sound().startedClips, {}); }
