#pragma once
#include "engine/ui/Widget.h"

/// A shower of small pictures: coins, sparks, confetti. Lies among the widgets at its depth; on a layer that
/// a 3D camera sees (with a panel above it), it stands in the scene and faces the camera. Lengths are those
/// of its node.
class Particles : public Widget {
 public:
  FIELDS(Widget, spriteName, playAtStart, loop, delay, duration, burst, rate, life, lifeSpread, speed,
         speedSpread, angle, spread, allAround, gravity, drag, startSize, endSize, turn, startColor, endColor,
         glow)

  std::string spriteName;
  bool playAtStart = true;  ///< whenever it is shown
  bool loop = false;        ///< begins anew when `duration` is over
  float delay = 0;          ///< before the first ones, each time it is played; seconds
  float duration = 1;       ///< of giving out new ones
  int burst = 0;            ///< how many come at once, at the beginning
  float rate = 0;           ///< how many come each second after that

  float life = 1, lifeSpread = 0;  ///< seconds; the spread is a part of it, 0 to 1
  float speed = 100, speedSpread = 0.3f;
  float angle = 0, spread = 180;  ///< degrees: where they fly, 0 is up and 90 right, and how far to each side
  bool allAround = false;         ///< also toward the camera and away: for 3D
  float gravity = 0;              ///< pulls down, units each second squared
  float drag = 0;                 ///< part of the speed that is lost each second
  float startSize = 16, endSize = 16;
  float turn = 0;  ///< degrees each second, to either side
  Color startColor, endColor{1, 1, 1, 0};
  bool glow = false;  ///< adds its light to what is there

  /// They come out of `size`, or of the middle when that is 0.
  void play(bool withChildren = true);
  /// No new ones; those that fly end as they would.
  void stop(bool withChildren = true);
  void clear(bool withChildren = true);
  bool playing() const { return playing_; }
  size_t flying() const { return all_.size(); }

  void Enable() override;
  void Disable() override { clear(false); }
  void Update(float dt) override;
  void Paint(Painter& painter, float alpha) override;
  bool staysInside() const override { return false; }

 private:
  struct One {
    Vec3 at, speed;
    float age, life, angle, turn;
  };
  template <class Do>
  void each(bool withChildren, Do&& work);
  void add(float age);
  float chance(float from, float to);

  std::vector<One> all_;
  bool playing_ = false;
  float time_ = 0, owed_ = 0;
  uint32_t seed_ = 1;  // its own: the game's chance is not touched by what only looks good
};
