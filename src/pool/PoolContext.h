#pragma once

#include <string_view>

namespace pool {

enum class LogLevel { Info, Warning, Error };

/// What a rule and its table ask of the match around them. The defaults serve an offline table that nobody
/// hears, such as one that checks a shot.
class PoolContext {
 public:
  virtual ~PoolContext() = default;

  /// In a networked match the facts of a shot stay until the match clears them (VSRule::SetStateToNextRound),
  /// because it still has to send them. Offline the rule clears them as soon as it has judged the shot.
  virtual bool IsNet() const { return false; }

  /// Volume 0 to 1. Clip 0 ball on ball, 1 cushion, 14 a ball in its pocket, 16, 17 and 15 the stroke:
  /// soft, firm and hard.
  virtual void PlaySound(int clip, float volume) {}

  virtual void Log(LogLevel level, std::string_view text) {}
};

}  // namespace pool
