#pragma once
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/scene/Scenes.h"

/// Brings components to life: runs `Start`, `Update` and `LateUpdate` in the loop's phases, and frees what
/// was destroyed at the end of the step.
class SceneRunner : public Alive {
 public:
  static SceneRunner& instance();
  /// Registers the phases with the loop; again after the loop was reset.
  void attach();

  /// Brings a built tree to life: `Create` for all, parents first, then `Enable` for what is active. Null
  /// when it destroyed itself on the way.
  Node* bringUp(Node& node, bool active);
  /// One whose `Create` fails is logged and switched off.
  void create(Component& component);
  /// Runs `Enable` or `Disable` when the component's activity has changed.
  void refresh(Component& component);
  /// `Disable` and `Destroy`; its references read empty afterwards.
  void end(Component& component);
  void endAll(Node& node);

  void bury(std::unique_ptr<Node> node) { deadNodes_.push_back(std::move(node)); }
  void bury(std::unique_ptr<Component> component) { deadComponents_.push_back(std::move(component)); }
  void freeDead();

  /// While one layout is looked at by itself: what misses something that stands around it in the game falls
  /// asleep instead of failing in every step.
  bool alone = false;
  /// While a layout is put together, no hooks run.
  int assembling = 0;
  /// Nodes that a `Create` moved elsewhere: they come to life with the layout that brought them.
  std::vector<Ref<Node>> movedOut;

 private:
  /// Runs one hook; false when it threw.
  template <class F>
  bool hook(Component& component, const char* name, F&& call);
  void createAll(Node& node);
  void setLive(Component& component, bool live);
  /// Goes through the live ones. Those that come to life on the way and stand further back are among them.
  template <class F>
  void forLive(F&& call);
  void update();
  void lateUpdate();

  std::vector<Component*> running_;  // in order of creation; ended ones are null until the end of the step
  // 1 for each of them that is live. Most are not, for what was shown once stays: asking them all would take
  // longer than the rest of a step.
  std::vector<uint8_t> live_;
  bool holes_ = false;
  std::vector<std::unique_ptr<Node>> deadNodes_;
  std::vector<std::unique_ptr<Component>> deadComponents_;
};
