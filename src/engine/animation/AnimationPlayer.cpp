/*
 * Moves scene nodes along keyframes that are read from a JSON file. Loading stores the clips and,
 * once for each bone that they move, its pose in the layout. Each update writes that pose plus the
 * clip's offsets at the current time, so offsets don't add up from step to step. A cross-fade
 * saves the current pose, and the updates then blend from it into the new clip's pose.
 */
#include "engine/animation/AnimationPlayer.h"

#include <algorithm>
#include <cmath>
#include <glm/gtc/quaternion.hpp>
#include <nlohmann/json.hpp>
#include <stdexcept>

#include "engine/io/Files.h"
#include "engine/scene/Node.h"
#include "engine/scene/Resources.h"

void AnimationPlayer::Create() {
  if (clips.empty()) return;
  const auto text = readFile(assetRoot() + "/animations/" + clips + ".json");
  if (!text) throw std::runtime_error("no animations " + clips);
  read(*text);
  if (!first.empty()) play(first);
}

void AnimationPlayer::read(const std::string& text) {
  const auto readKeys = [](const nlohmann::json& list) {
    std::vector<Key> keys;
    for (const auto& key : list) keys.push_back({key.at(0), {key.at(1), key.at(2), key.at(3)}});
    return keys;
  };
  const auto file = nlohmann::json::parse(text, nullptr, /*allow_exceptions=*/true, /*ignore_comments=*/true);
  for (const auto& [name, data] : file.items()) {
    Clip& clip = clips_[name];
    clip.seconds = data.at("seconds");
    clip.loops = data.value("loops", false);
    for (const auto& [path, boneKeys] : data.at("bones").items()) {
      Node* bone = node().find(path);
      if (!bone) throw std::runtime_error(clips + "/" + name + " moves " + path + ", which doesn't exist");
      clip.bones.push_back({bone, readKeys(boneKeys.value("turn", nlohmann::json::array())),
                            readKeys(boneKeys.value("at", nlohmann::json::array()))});
      // Several clips may move the same bone, but it gets one rest pose.
      if (std::ranges::none_of(restPoses_, [&](const RestPose& rest) { return rest.node == bone; }))
        restPoses_.push_back({bone, bone->position(), bone->euler()});
    }
  }
}

void AnimationPlayer::play(const std::string& name) {
  if (!clips_.contains(name)) throw std::invalid_argument("no animation " + name);
  playing_ = name;
  time_ = 0;
  fadeSeconds_ = 0;
}

void AnimationPlayer::crossFade(const std::string& name, float seconds) {
  if (playing_ == name) return;
  // Entry i belongs to `restPoses_[i]`; `Update` pairs them by index.
  std::vector<std::pair<Vec3, Quat>> currentPose;
  for (const RestPose& rest : restPoses_)
    currentPose.emplace_back(rest.node->position(), rest.node->rotation());
  // Must come before the fade is set, because `play` sets `fadeSeconds_` to 0, which ends a
  // running fade.
  play(name);
  fadeStart_ = std::move(currentPose);
  fadeSeconds_ = seconds;
  fadeTime_ = 0;
}

/// Returns the value of a smooth curve through all keys: a cubic Hermite spline, whose slope at each key is
/// that of the line between its neighbours.
Vec3 AnimationPlayer::valueAt(const std::vector<Key>& keys, const Clip& clip, float time) {
  if (keys.empty()) return Vec3(0);
  const int count = int(keys.size());
  // Ends at the first key later than `time`. With keys at 0 and 0.6 in a loop of 1.2 seconds, time
  // 0.9 gives 2: b is the key at 0.6, c is the first key moved to 1.2, and t is 0.5.
  int next = 0;
  while (next < count && keys[size_t(next)].time <= time) ++next;
  // Returns a key also for indices before the first key and after the last. A clip that loops takes it from
  // the previous or next loop. Any other clip repeats its first or last key.
  const auto key = [&](int i) {
    if (!clip.loops) return keys[size_t(std::clamp(i, 0, count - 1))];
    // Rounds down also for negative indices: with two keys, -1 gives loop -1 and thus the last
    // key, one loop earlier.
    const int loop = int(std::floor(float(i) / float(count)));
    Key found = keys[size_t(i - loop * count)];
    found.time += float(loop) * clip.seconds;
    return found;
  };
  // The time is between b and c. a and d only affect the slope.
  const Key a = key(next - 2), b = key(next - 1), c = key(next), d = key(next + 1);
  const float span = c.time - b.time;
  // Without a loop, b and c are the same key before the first key and after the last, so the value
  // stays constant there.
  if (span <= 0) return b.value;
  const float t = std::clamp((time - b.time) / span, 0.0f, 1.0f);
  const auto slope = [&](const Key& from, const Key& to) {
    return to.time > from.time ? (to.value - from.value) * (span / (to.time - from.time)) : Vec3(0);
  };
  const Vec3 slopeB = slope(a, c), slopeC = slope(b, d);
  const float t2 = t * t, t3 = t2 * t;
  return b.value * (2 * t3 - 3 * t2 + 1) + slopeB * (t3 - 2 * t2 + t) + c.value * (3 * t2 - 2 * t3) +
         slopeC * (t3 - t2);
}

void AnimationPlayer::Update(float dt) {
  if (playing_.empty()) return;
  const Clip& clip = clips_.at(playing_);
  // Includes bones that the playing clip doesn't name, so that they return to the layout after
  // another clip moved them.
  for (const RestPose& rest : restPoses_) {
    const auto bone =
        std::ranges::find_if(clip.bones, [&](const Bone& candidate) { return candidate.node == rest.node; });
    const bool isMoved = bone != clip.bones.end();
    rest.node->setPosition(rest.position + (isMoved ? valueAt(bone->positions, clip, time_) : Vec3(0)));
    rest.node->setEuler(rest.euler + (isMoved ? valueAt(bone->rotations, clip, time_) : Vec3(0)));
  }
  // The first update of a fade has progress 0 and shows exactly the saved pose. A fade of 0
  // seconds skips this block, and with it the division by 0.
  if (fadeTime_ < fadeSeconds_) {
    const float progress = fadeTime_ / fadeSeconds_;
    for (size_t i = 0; i < restPoses_.size(); ++i) {
      Node& bone = *restPoses_[i].node;
      bone.setPosition(glm::mix(fadeStart_[i].first, bone.position(), progress));
      bone.setRotation(glm::slerp(fadeStart_[i].second, bone.rotation(), progress));
    }
    fadeTime_ += dt;
  }
  time_ += dt;
  // A clip without a loop keeps counting, and `valueAt` holds its last key.
  if (clip.loops) time_ = std::fmod(time_, clip.seconds);
}
