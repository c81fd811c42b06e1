#pragma once
#include "engine/base/Loop.h"
#include "engine/draw/Solid.h"
#include "engine/io/Sound.h"
#include "engine/physics/RigidBody.h"
#include "engine/ui/Label.h"
#include "net/NetSocketMgr.h"

// Small things to try the engine and the line with. Each says on its label what it has found.

/// Takes turns between two servers and connects.
class ChangeSeverBtn : public Component {
 public:
  FIELDS(Component, server_UILabel, servers)
  ACTIONS(Component, OnChangeSever, OnTestShare)
  Ref<Label> server_UILabel;
  std::vector<std::string> servers;  ///< host:port; this machine's, then the players'

  void Start() override;
  void OnChangeSever();
  void OnTestShare();

 private:
  size_t state = 0;
};

/// Measures once a second how long a connection to an address takes.
class PingTest : public Component {
 public:
  FIELDS(Component, ip, label)
  std::string ip;  ///< host:port
  Ref<Label> label;

  void Start() override;

 private:
  Wait Ping();
  NetSocketMgr line_;
  double begun_ = 0;
  bool isPinging = false;
};

/// Which names of a new list of countries the old one lacks, and the other way round.
class CountryDiff : public Component {
 public:
  FIELDS(Component, label)
  ACTIONS(Component, OnDiff)
  Ref<Label> label;
  void OnDiff();
};

/// A square of two triangles.
class MeshDemo : public SceneDrawer {
 public:
  FIELDS(SceneDrawer, drawOrder)
  void Draw(const Camera& camera) override;

 private:
  std::unique_ptr<GpuMesh> mesh_;
  int device_ = 0;
};

/// Flashes its solid thing red, and a vector along.
class TestDotween : public Component {
 public:
  FIELDS(Component, thing, label)
  Ref<Solid> thing;
  Ref<Label> label;
  void Start() override;

 private:
  Vec3 myVector{0};
};

/// Turns its body: round its middle, or by a torque round another point.
class TestForce : public Component {
 public:
  FIELDS(Component, roateAtCenter, centerPot)
  bool roateAtCenter = false;
  Maybe<Node> centerPot;
  void Create() override;
  void Update(float dt) override;
};

/// A sound by a press.
class TestMusic : public Component {
 public:
  FIELDS(Component, sound)
  ACTIONS(Component, OnPlay)
  std::string sound;
  void OnPlay();

 private:
  std::unique_ptr<Voice> source_;
};

/// Tells how many balls the rules of 8-ball know.
class WrapperTest : public Component {
 public:
  FIELDS(Component, label)
  Ref<Label> label;
  void Create() override;
};
