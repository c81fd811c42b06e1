#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/Math.h"
#include "engine/scene/Component.h"

/// Animates the nodes below its node. The clips are in assets/animations/<clips>.json:
///   { "walk": { "seconds": 1.2, "loops": true, "bones": {
///       "hips/thighL": { "turn": [[0, 24, 0, 0], [0.6, -20, 0, 0]], "at": [[0, 0, 0.02, 0]] } } } }
/// Each keyframe, such as [0.6, -20, 0, 0], has a time in seconds and three values: degrees for "turn", scene
/// units for "at". The values are added to the rotation and position that the node has in the layout, and
/// change smoothly between the keyframes.
/// Bones that a clip doesn't name stay as in the layout.
class AnimationPlayer : public Component {
 public:
  FIELDS(Component, clips, first)
  std::string clips;  ///< name of the file with the clips
  std::string first;  ///< clip that plays at the start

  /// Plays a clip from its beginning. The next `Update` sets the first pose.
  void play(const std::string& name);
  /// Changes smoothly from the current pose to another clip. Does nothing when that clip is already playing.
  void crossFade(const std::string& name, float seconds);
  void stop() { playing_.clear(); }                        ///< keeps the current pose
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
    std::vector<Key> rotations, positions;
  };
  struct Clip {
    float seconds = 1;
    bool loops = false;
    std::vector<Bone> bones;
  };
  struct RestPose {
    Ref<Node> node;
    Vec3 position, euler;
  };
  static Vec3 valueAt(const std::vector<Key>& keys, const Clip& clip, float time);
  void read(const std::string& text);

  std::map<std::string, Clip> clips_;
  std::vector<RestPose> restPoses_;  // for each bone that a clip moves: its pose in the layout
  std::string playing_;
  float time_ = 0;
  std::vector<std::pair<Vec3, Quat>> fadeStart_;  // pose of each bone at the start of a cross-fade
  float fadeSeconds_ = 0, fadeTime_ = 0;          // duration of the cross-fade; time since its start
};
