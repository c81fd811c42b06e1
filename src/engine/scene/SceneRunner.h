#pragma once
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/scene/Scenes.h"

/// Runs the hooks of all components: `Create` and `Enable` when they are built, `Start`, `Update` and
/// `LateUpdate` in the loop's phases. Frees what was destroyed at the end of the step.
class SceneRunner : public Alive {
 public:
  static SceneRunner& instance();
  /// Adds its hooks to the loop. Needed again after `Loop::reset`.
  void attach();

  /// Runs the hooks of a newly built tree: `Create` of all components, parents first, then `Enable` of the
  /// active ones. Returns null when a hook has destroyed the node.
  Node* runFirstHooks(Node& node, bool active);
  /// Runs `Create`. When it throws, the component is disabled.
  void create(Component& component);
  /// Runs `Enable` or `Disable` when the component's activity has changed.
  void refresh(Component& component);
  /// Runs `Disable` and `Destroy`, then empties all references to the component.
  void end(Component& component);
  void endAll(Node& node);

  void destroyLater(std::unique_ptr<Node> node) { deadNodes_.push_back(std::move(node)); }
  void destroyLater(std::unique_ptr<Component> component) { deadComponents_.push_back(std::move(component)); }
  void freeDead();

  /// Set while a single layout is shown without the game. A component that uses an empty reference is then
  /// disabled; otherwise it would throw in every step.
  bool isPreview = false;
  /// Above 0 while a layout is being built: no hooks run.
  int assembling = 0;
  /// Nodes that a `Create` has moved out of their layout. They become active together with the layout.
  std::vector<Ref<Node>> movedOut;

 private:
  /// Runs one hook; false when it threw.
  template <class F>
  bool hook(Component& component, const char* name, F&& call);
  void createAll(Node& node);
  void setLive(Component& component, bool live);
  /// Calls `call` for each live component, also for those that become live during the loop and come later in
  /// the order.
  template <class F>
  void forLive(F&& call);
  void update();
  void lateUpdate();

  std::vector<Component*> running_;  // in order of creation; ended components are null until the step ends
  // 1 for each component in running_ that is live. Most are not, because hidden screens are kept: asking each
  // component would take longer than the rest of a step.
  std::vector<uint8_t> live_;
  bool holes_ = false;
  std::vector<std::unique_ptr<Node>> deadNodes_;
  std::vector<std::unique_ptr<Component>> deadComponents_;
};
