/*
 * Simulates short-lived sprites and turns them into quads for the painter. `Update` first moves
 * the flying particles and removes the expired ones, then adds new ones while the emitter plays;
 * `Paint` only reads the result. Since the movement does not depend on `playing_`, particles fly
 * on after `stop`.
 */
#include "engine/ui/Particles.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/trigonometric.hpp>

#include "engine/scene/Node.h"
#include "engine/ui/Painter.h"

template <class Work>
void Particles::forEach(bool withChildren, Work&& work) {
  if (!withChildren) return work(*this);
  for (Particles* emitter : node().allBelow<Particles>()) work(*emitter);
}

void Particles::play(bool withChildren) {
  forEach(withChildren, [](Particles& emitter) {
    emitter.playing_ = true;
    // A negative start time counts the delay down. With no delay it is 0, which the first `Update`
    // still treats as the beginning.
    emitter.time_ = -emitter.delay;
    emitter.pendingCount_ = 0;
    // Estimates how many fly at once: burst 10, rate 20, life 2 and spread 0.5 reserve 10 + 60 +
    // 2. If overlapping bursts exceed this, the vector grows.
    emitter.particles_.reserve(size_t(emitter.burst) +
                               size_t(emitter.rate * emitter.life * (1 + emitter.lifeSpread)) + 2);
  });
}
void Particles::stop(bool withChildren) {
  forEach(withChildren, [](Particles& emitter) { emitter.playing_ = false; });
}
void Particles::clear(bool withChildren) {
  forEach(withChildren, [](Particles& emitter) {
    emitter.playing_ = false;
    emitter.particles_.clear();
  });
}

void Particles::Enable() {
  if (playAtStart) play(/*withChildren=*/false);
}

void Particles::Update(float dt) {
  if (dt <= 0) return;
  // The power makes drag independent of the frame rate: with drag 0.5, two steps of 0.5 s keep
  // 0.71 each, together 0.5. The clamp keeps the base from going negative.
  const float keptSpeed = std::pow(1 - std::clamp(drag, 0.0f, 1.0f), dt);
  for (Particle& particle : particles_) {
    particle.age += dt;
    particle.speed.y -= gravity * dt;
    particle.speed *= keptSpeed;
    particle.at += particle.speed * dt;
    particle.angle += particle.turn * dt;
  }
  std::erase_if(particles_, [](const Particle& particle) { return particle.age >= particle.life; });
  if (!playing_) return;

  const float before = time_;
  time_ += dt;
  if (time_ <= 0) return;
  if (before <= 0)
    for (int i = 0; i < burst; ++i) add(/*age=*/0);
  pendingCount_ += rate * std::min(dt, time_);  // `time_` is shorter if the delay ended within this step
  // The fraction stays for the next step: rate 30 and 0.05 s give 1.5, so one particle now and 0.5
  // carried over.
  for (; pendingCount_ >= 1; --pendingCount_) add(pendingCount_ / std::max(rate, 1.0f));
  if (time_ < duration) return;
  playing_ = loop;
  // With `loop`, time 0 makes the next step fire the burst again, without repeating `delay`.
  time_ = 0;
}

float Particles::randomBetween(float from, float to) {
  // Unsigned overflow wraps, as this generator needs. The upper 24 bits fit a float exactly, so
  // the factor stays below 1.
  seed_ = seed_ * 1664525 + 1013904223;
  return from + (to - from) * float(seed_ >> 8) / float(1 << 24);
}

void Particles::add(float age) {
  const float launchAngle = glm::radians(angle + randomBetween(-spread, spread));
  const float launchSpeed = speed * (1 + randomBetween(-speedSpread, speedSpread));
  Vec3 direction{std::sin(launchAngle), std::cos(launchAngle), 0};
  if (allAround) {
    constexpr float kFullTurn = 6.2831853f;
    const float turned = randomBetween(0, kFullTurn);  // around the vertical axis
    direction = {direction.x * std::cos(turned), direction.y, direction.x * std::sin(turned)};
  }
  const Rect area = localRect();
  const Vec3 at{area.x + area.w * randomBetween(0, 1), area.y + area.h * randomBetween(0, 1), 0};
  // The start is moved along the launch direction by `age`; gravity and drag act only from the
  // next step on.
  particles_.push_back({at + direction * launchSpeed * age, direction * launchSpeed, age,
                        life * (1 + randomBetween(-lifeSpread, lifeSpread)), /*angle=*/0,
                        randomBetween(-turn, turn)});
}

void Particles::Paint(Painter& painter, float alpha) {
  if (particles_.empty()) return;
  const auto art = atlases().find(spriteName);
  if (!art.sprite) return;
  const AtlasSprite& sprite = *art.sprite;
  const Texture& texture = *art.atlas->page(sprite.page);
  const float scale = node().worldScale().x, longerSide = std::max(sprite.size.x, sprite.size.y);
  for (const Particle& particle : particles_) {
    const float t = particle.age / particle.life;
    const float unit = glm::mix(startSize, endSize, t) * scale / longerSide;  // world length of an art unit
    const Color& a = startColor;
    const Color& b = endColor;
    const Color tint{glm::mix(a.r, b.r, t) * color.r, glm::mix(a.g, b.g, t) * color.g,
                     glm::mix(a.b, b.b, t) * color.b, glm::mix(a.a, b.a, t) * color.a * alpha};
    const float angle = glm::radians(particle.angle), cosine = std::cos(angle) * unit,
                sine = std::sin(angle) * unit;
    // Both axes lie in the camera's plane, so the sprite faces the camera; a positive angle turns
    // it clockwise.
    const Vec3 x = painter.right() * cosine - painter.up() * sine;
    const Vec3 y = painter.right() * sine + painter.up() * cosine;
    // Only the visible part of a sprite is in the atlas. Place it relative to the middle of the whole sprite.
    const Rect& trimmed = sprite.trimmed;
    const Rect& uv = sprite.uv;
    // A sprite 32 wide whose visible part begins at 4 gets a `left` of -12.
    const float left = trimmed.x - sprite.size.x / 2, bottom = trimmed.y - sprite.size.y / 2;
    const Vec3 corner = node().toWorld(particle.at) + x * left + y * bottom;
    const Vec3 width = x * trimmed.w, height = y * trimmed.h;
    const Painter::Quad quad{{{corner, {uv.x, uv.y}},
                              {corner + height, {uv.x, uv.y + uv.h}},
                              {corner + width + height, {uv.x + uv.w, uv.y + uv.h}},
                              {corner + width, {uv.x + uv.w, uv.y}}}};
    glow ? painter.light(texture, quad, tint) : painter.picture(texture, quad, tint);
  }
}
