#pragma once

#include <string_view>

namespace pool {

enum class LogLevel { Info, Warning, Error };

/// What a PoolRule and its PoolTable need from the match. The defaults are for an offline table without
/// sounds, for example to check a shot.
class PoolContext {
 public:
  virtual ~PoolContext() = default;

  /// Returns whether this is an online match. Online, the match sends the facts of a shot first, and then
  /// clears them with VSRule::SetStateToNextRound. Offline, the rule clears them as soon as it has judged the
  /// shot.
  virtual bool IsNet() const { return false; }

  /// The sounds of a shot. SoundManager has the same numbers.
  enum Clip {
    kBallOnBall = 0,
    kBallOnCushion = 1,
    kBallInPocket = 14,
    kHardStroke = 15,
    kSoftStroke = 16,
    kFirmStroke = 17
  };
  /// Plays a sound with a volume from 0 to 1.
  virtual void PlaySound(int clip, float volume) {}

  virtual void Log(LogLevel level, std::string_view text) {}
};

}  // namespace pool
