#pragma once
#include "engine/base/Loop.h"
#include "engine/draw/Solid.h"
#include "engine/io/Sound.h"
#include "engine/physics/RigidBody.h"
#include "engine/ui/Label.h"
#include "net/NetSocketMgr.h"

// Small components for trying out the engine and the connection.

/// A button that connects to the next server of a list at each press. A second button opens the share dialog.
class ChangeSeverBtn : public Component {
 public:
  FIELDS(Component, server_UILabel, servers)
  ACTIONS(Component, OnChangeSever, OnTestShare)
  Ref<Label> server_UILabel;
  std::vector<std::string> servers;  ///< host:port

  void Start() override;
  void OnChangeSever();
  void OnTestShare();

 private:
  size_t state = 0;  // index in `servers` for the next press
};

/// Shows about once a second how long it takes to connect to an address.
class PingTest : public Component {
 public:
  FIELDS(Component, ip, label)
  std::string ip;  ///< host:port
  Ref<Label> label;

  void Start() override;

 private:
  Wait Ping();
  NetSocketMgr connection_;
  double startTime_ = 0;
  bool isPinging = false;
};

/// Compares a new list of countries with the old list, and shows the names that only one of them contains.
class CountryDiff : public Component {
 public:
  FIELDS(Component, label)
  ACTIONS(Component, OnDiff)
  Ref<Label> label;
  void OnDiff();
};

/// Draws a square of two triangles.
class MeshDemo : public SceneDrawer {
 public:
  FIELDS(SceneDrawer, drawOrder)
  void Draw(const Camera& camera) override;

 private:
  std::unique_ptr<GpuMesh> mesh_;
  int device_ = 0;  // the `graphicsDevice` that `mesh_` belongs to
};

/// Flashes `thing` in red, and shows a changing vector on `label`.
class TestDotween : public Component {
 public:
  FIELDS(Component, thing, label)
  Ref<Solid> thing;
  Ref<Label> label;
  void Start() override;

 private:
  Vec3 myVector{0};
};

/// Turns the node's rigid body: at a fixed speed around its centre, or by a torque around `centerPot`.
class TestForce : public Component {
 public:
  FIELDS(Component, roateAtCenter, centerPot)
  bool roateAtCenter = false;
  Maybe<Node> centerPot;
  void Create() override;
  void Update(float dt) override;
};

/// Plays a sound at each press.
class TestMusic : public Component {
 public:
  FIELDS(Component, sound)
  ACTIONS(Component, OnPlay)
  std::string sound;
  void OnPlay();

 private:
  std::unique_ptr<Voice> source_;
};

/// Shows how many balls 8-ball has, according to the C interface of the rules.
class WrapperTest : public Component {
 public:
  FIELDS(Component, label)
  Ref<Label> label;
  void Create() override;
};
