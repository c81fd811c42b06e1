#include "engine/ui/Particles.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/trigonometric.hpp>

#include "engine/scene/Node.h"
#include "engine/ui/Painter.h"

template <class Do>
void Particles::each(bool withChildren, Do&& work) {
  if (!withChildren) return work(*this);
  for (Particles* one : node().allBelow<Particles>()) work(*one);
}

void Particles::play(bool withChildren) {
  each(withChildren, [](Particles& one) {
    one.playing_ = true;
    one.time_ = -one.delay;
    one.owed_ = 0;
    one.all_.reserve(size_t(one.burst) + size_t(one.rate * one.life * (1 + one.lifeSpread)) + 2);
  });
}
void Particles::stop(bool withChildren) {
  each(withChildren, [](Particles& one) { one.playing_ = false; });
}
void Particles::clear(bool withChildren) {
  each(withChildren, [](Particles& one) {
    one.playing_ = false;
    one.all_.clear();
  });
}

void Particles::Enable() {
  if (playAtStart) play(false);
}

void Particles::Update(float dt) {
  if (dt <= 0) return;
  const float kept = std::pow(1 - std::clamp(drag, 0.0f, 1.0f), dt);
  for (One& one : all_) {
    one.age += dt;
    one.speed.y -= gravity * dt;
    one.speed *= kept;
    one.at += one.speed * dt;
    one.angle += one.turn * dt;
  }
  std::erase_if(all_, [](const One& one) { return one.age >= one.life; });
  if (!playing_) return;

  const float before = time_;
  time_ += dt;
  if (time_ <= 0) return;
  if (before <= 0)
    for (int i = 0; i < burst; ++i) add(0);
  owed_ += rate * std::min(dt, time_);
  for (; owed_ >= 1; --owed_) add(owed_ / std::max(rate, 1.0f));
  if (time_ < duration) return;
  playing_ = loop;
  time_ = 0;
}

float Particles::chance(float from, float to) {
  seed_ = seed_ * 1664525 + 1013904223;
  return from + (to - from) * float(seed_ >> 8) / float(1 << 24);
}

void Particles::add(float age) {
  const float way = glm::radians(angle + chance(-spread, spread)),
              fast = speed * (1 + chance(-speedSpread, speedSpread));
  Vec3 direction{std::sin(way), std::cos(way), 0};
  if (allAround) {
    const float round = chance(0, 6.2831853f);
    direction = {direction.x * std::cos(round), direction.y, direction.x * std::sin(round)};
  }
  const Rect from = localRect();
  const Vec3 at{from.x + from.w * chance(0, 1), from.y + from.h * chance(0, 1), 0};
  all_.push_back({at + direction * fast * age, direction * fast, age,
                  life * (1 + chance(-lifeSpread, lifeSpread)), 0, chance(-turn, turn)});
}

void Particles::Paint(Painter& painter, float alpha) {
  if (all_.empty()) return;
  const auto found = atlases().find(spriteName);
  if (!found.sprite) return;
  const AtlasSprite& s = *found.sprite;
  const Texture& texture = *found.atlas->page(s.page);
  const float scale = node().worldScale().x, height = std::max(s.size.x, s.size.y);
  for (const One& one : all_) {
    const float t = one.age / one.life, size = glm::mix(startSize, endSize, t) * scale / height;
    const Color& a = startColor;
    const Color& b = endColor;
    const Color tint{glm::mix(a.r, b.r, t) * color.r, glm::mix(a.g, b.g, t) * color.g,
                     glm::mix(a.b, b.b, t) * color.b, glm::mix(a.a, b.a, t) * color.a * alpha};
    const float turned = glm::radians(one.angle), c = std::cos(turned) * size, d = std::sin(turned) * size;
    const Vec3 x = painter.right() * c - painter.up() * d, y = painter.right() * d + painter.up() * c;
    // Only the visible part of a sprite is in the atlas. Place it relative to the middle of the whole sprite.
    const float left = s.trimmed.x - s.size.x / 2, low = s.trimmed.y - s.size.y / 2;
    const Vec3 corner = node().toWorld(one.at) + x * left + y * low, w = x * s.trimmed.w, h = y * s.trimmed.h;
    const Painter::Quad quad{{{corner, {s.uv.x, s.uv.y}},
                              {corner + h, {s.uv.x, s.uv.y + s.uv.h}},
                              {corner + w + h, {s.uv.x + s.uv.w, s.uv.y + s.uv.h}},
                              {corner + w, {s.uv.x + s.uv.w, s.uv.y}}}};
    glow ? painter.light(texture, quad, tint) : painter.picture(texture, quad, tint);
  }
}
