#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/Math.h"
#include "engine/scene/Component.h"

/// Moves the nodes below its own by keys from a file, assets/animations/<clips>.json:
///   { "walk": { "seconds": 1.2, "loops": true, "bones": {
///       "hips/thighL": { "turn": [[0, 24, 0, 0], [0.6, -20, 0, 0]], "at": [[0, 0, 0.02, 0]] } } } }
/// A key is its time and three values: degrees, or units from the place that the layout gives. Between two,
/// the way is smooth. A bone that a clip does not name stands as in the layout.
class AnimationPlayer : public Component {
 public:
  FIELDS(Component, clips, first)
  std::string clips;
  std::string first;  ///< plays by itself

  /// From its beginning; its first pose shows in the next step.
  void play(const std::string& name);
  /// Glides from the present clip into another.
  void crossFade(const std::string& name, float seconds);
  void stop() { playing_.clear(); }                        ///< all stays as it is
  const std::string& playing() const { return playing_; }  ///< empty: none

  void Create() override;
  void Update(float dt) override;

 private:
  struct Key {
    float time;
    Vec3 value;
  };
  struct Bone {
    Ref<Node> node;
    std::vector<Key> turn, at;
  };
  struct Clip {
    float seconds = 1;
    bool loops = false;
    std::vector<Bone> bones;
  };
  struct Rest {
    Ref<Node> node;
    Vec3 at, turn;
  };
  static Vec3 valueAt(const std::vector<Key>& keys, const Clip& clip, float time);
  void read(const std::string& text);

  std::map<std::string, Clip> clips_;
  std::vector<Rest> rest_;  // every bone that some clip moves
  std::string playing_;
  float time_ = 0;
  // the pose that a cross-fade leaves
  std::vector<std::pair<Vec3, Quat>> from_;
  float fade_ = 0, faded_ = 0;
};
