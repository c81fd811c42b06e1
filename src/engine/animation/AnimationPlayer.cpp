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
  const auto keys = [](const nlohmann::json& list) {
    std::vector<Key> read;
    for (const auto& key : list) read.push_back({key.at(0), {key.at(1), key.at(2), key.at(3)}});
    return read;
  };
  const auto file = nlohmann::json::parse(text, nullptr, true, true);
  for (const auto& [name, told] : file.items()) {
    Clip& clip = clips_[name];
    clip.seconds = told.at("seconds");
    clip.loops = told.value("loops", false);
    for (const auto& [path, moves] : told.at("bones").items()) {
      Node* bone = node().find(path);
      if (!bone) throw std::runtime_error(clips + "/" + name + " moves " + path + ", which is not there");
      clip.bones.push_back({bone, keys(moves.value("turn", nlohmann::json::array())),
                            keys(moves.value("at", nlohmann::json::array()))});
      if (std::ranges::none_of(rest_, [&](const Rest& rest) { return rest.node == bone; }))
        rest_.push_back({bone, bone->position(), bone->euler()});
    }
  }
}

void AnimationPlayer::play(const std::string& name) {
  if (!clips_.contains(name)) throw std::invalid_argument("no animation " + name);
  playing_ = name;
  time_ = 0;
  fade_ = 0;
}

void AnimationPlayer::crossFade(const std::string& name, float seconds) {
  if (playing_ == name) return;
  std::vector<std::pair<Vec3, Quat>> from;
  for (const Rest& rest : rest_) from.emplace_back(rest.node->position(), rest.node->rotation());
  play(name);
  from_ = std::move(from);
  fade_ = seconds;
  faded_ = 0;
}

/// Returns the value of a smooth curve through all keys.
Vec3 AnimationPlayer::valueAt(const std::vector<Key>& keys, const Clip& clip, float time) {
  if (keys.empty()) return Vec3(0);
  const int count = int(keys.size());
  int next = 0;
  while (next < count && keys[size_t(next)].time <= time) ++next;
  const auto key = [&](int i) {  // beyond the ends: keys of the next or last loop, or the key at the end
    if (!clip.loops) return keys[size_t(std::clamp(i, 0, count - 1))];
    const int round = int(std::floor(float(i) / float(count)));
    Key found = keys[size_t(i - round * count)];
    found.time += float(round) * clip.seconds;
    return found;
  };
  const Key a = key(next - 2), b = key(next - 1), c = key(next), d = key(next + 1);
  const float span = c.time - b.time;
  if (span <= 0) return b.value;
  const float t = std::clamp((time - b.time) / span, 0.0f, 1.0f);
  const auto slope = [&](const Key& from, const Key& to) {
    return to.time > from.time ? (to.value - from.value) * (span / (to.time - from.time)) : Vec3(0);
  };
  const Vec3 out = slope(a, c), in = slope(b, d);
  const float t2 = t * t, t3 = t2 * t;
  return b.value * (2 * t3 - 3 * t2 + 1) + out * (t3 - 2 * t2 + t) + c.value * (3 * t2 - 2 * t3) +
         in * (t3 - t2);
}

void AnimationPlayer::Update(float dt) {
  if (playing_.empty()) return;
  const Clip& clip = clips_.at(playing_);
  for (const Rest& rest : rest_) {
    const auto bone =
        std::ranges::find_if(clip.bones, [&](const Bone& moved) { return moved.node == rest.node; });
    const bool moves = bone != clip.bones.end();
    rest.node->setPosition(rest.at + (moves ? valueAt(bone->at, clip, time_) : Vec3(0)));
    rest.node->setEuler(rest.turn + (moves ? valueAt(bone->turn, clip, time_) : Vec3(0)));
  }
  if (faded_ < fade_) {
    const float share = faded_ / fade_;
    for (size_t i = 0; i < rest_.size(); ++i) {
      Node& bone = *rest_[i].node;
      bone.setPosition(glm::mix(from_[i].first, bone.position(), share));
      bone.setRotation(glm::slerp(from_[i].second, bone.rotation(), share));
    }
    faded_ += dt;
  }
  time_ += dt;
  if (clip.loops) time_ = std::fmod(time_, clip.seconds);
}
