#pragma once
#include "engine/ui/Widget.h"

/// Draws many small sprites that fly: coins, sparks, confetti. They are drawn among the widgets, at this
/// widget's depth. On a layer that a 3D camera sees, they are part of the 3D scene and face the camera.
/// There, too, one of the nodes above them must have a `Panel`. Lengths are in the units of the node.
class Particles : public Widget {
 public:
  FIELDS(Widget, spriteName, playAtStart, loop, delay, duration, burst, rate, life, lifeSpread, speed,
         speedSpread, angle, spread, allAround, gravity, drag, startSize, endSize, turn, startColor, endColor,
         glow)

  std::string spriteName;
  bool playAtStart = true;  ///< each time the node becomes active
  bool loop = false;        ///< starts again after `duration`
  float delay = 0;          ///< seconds before the first particles
  float duration = 1;       ///< seconds in which new particles appear
  int burst = 0;            ///< number of particles that appear at once at the beginning
  float rate = 0;           ///< number of particles that appear per second during `duration`

  float life = 1, lifeSpread = 0;         ///< seconds; the spread is relative, 0 to 1
  float speed = 100, speedSpread = 0.3f;  ///< units/s at the start; the spread is relative, 0 to 1
  float angle = 0;                        ///< direction at the start, degrees: 0 is up, 90 right
  float spread = 180;                     ///< largest deviation from `angle` to either side, degrees
  bool allAround = false;              ///< the particles also fly towards the camera and away from it: for 3D
  float gravity = 0;                   ///< downwards, units/s²
  float drag = 0;                      ///< fraction of the speed that is lost each second
  float startSize = 16, endSize = 16;  ///< length of the sprite's longer side
  float turn = 0;                      ///< fastest rotation in either direction, degrees/s
  Color startColor, endColor{1, 1, 1, 0};
  bool glow = false;  ///< additive blending

  /// Starts from the beginning, after `delay`. Particles appear anywhere in the widget's rectangle, or at the
  /// node if its size is 0. `withChildren`: also starts the Particles below this node.
  void play(bool withChildren = true);
  /// Adds no more particles. Those that are already flying continue to their end.
  void stop(bool withChildren = true);
  void clear(bool withChildren = true);  ///< removes all particles at once
  bool playing() const { return playing_; }
  size_t flyingCount() const { return particles_.size(); }

  void Enable() override;
  void Disable() override { clear(/*withChildren=*/false); }
  void Update(float dt) override;
  void Paint(Painter& painter, float alpha) override;
  bool drawsOnlyInside() const override { return false; }

 private:
  struct Particle {
    Vec3 at, speed;
    float age, life, angle, turn;
  };
  template <class Work>
  void forEach(bool withChildren, Work&& work);
  void add(float age);  ///< `age`: seconds since the particle should have appeared
  float randomBetween(float from, float to);

  std::vector<Particle> particles_;
  bool playing_ = false;
  float time_ = 0;          // s since the start of the emission; negative during `delay`
  float pendingCount_ = 0;  // particles that `rate` still has to add, with a fraction
  uint32_t seed_ = 1;       // of separate random numbers, so that effects don't change the course of the game
};
