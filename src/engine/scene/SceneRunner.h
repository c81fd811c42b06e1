#pragma once
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/scene/Scenes.h"

/// Runs the hooks of all components: `Create` and `Enable` when they are built, `Start`, `Update` and
/// `LateUpdate` in the loop's phases. At the end of each step, frees the nodes and components that were
/// destroyed.
class SceneRunner : public Alive {
 public:
  static SceneRunner& instance();
  /// Adds its hooks to the loop. Needed again after `Loop::reset`.
  void attach();

  /// Runs the hooks of a newly built tree: `Create` of all components, parents first, then `Enable` of those
  /// that are active. Returns null when a hook has destroyed the node.
  Node* runFirstHooks(Node& node, bool active);
  /// Runs `Create`. When it throws, the component is disabled.
  void create(Component& component);
  /// Runs `Enable` or `Disable` when the component's activity has changed.
  void enableOrDisable(Component& component);
  /// Runs `Disable` and `Destroy`, then empties all references to the component.
  void endComponent(Component& component);
  /// Ends all components of the node and of everything below it, and empties the references to these nodes.
  void endTree(Node& node);

  void destroyLater(std::unique_ptr<Node> node) { destroyedNodes_.push_back(std::move(node)); }
  void destroyLater(std::unique_ptr<Component> component) {
    destroyedComponents_.push_back(std::move(component));
  }
  void freeDestroyed();

  /// A single layout is shown without the game. A component that uses an empty reference is then disabled;
  /// otherwise it would throw in every step.
  bool isPreview = false;
  /// Above 0 while a layout is being built: no hooks run.
  int buildDepth = 0;
  /// Nodes that a `Create` has moved out of their layout. They become active together with the layout.
  std::vector<Ref<Node>> movedOutNodes;

 private:
  /// Runs a hook. Returns false when it threw.
  template <class F>
  bool runHook(Component& component, const char* name, F&& call);
  void createAll(Node& node);
  void setRunning(Component& component, bool isRunning);
  /// Calls `call` for each running component. A component that starts to run meanwhile is included if it is
  /// later in the order.
  template <class F>
  void forEachRunning(F&& call);
  void update();
  void lateUpdate();

  std::vector<Component*> components_;  // in order of creation; ended components are null until the step ends
  // 1 for each running component, by its index in components_. Most components don't run, because hidden
  // screens stay in memory. Without this list, the search for the running components would take longer than
  // the rest of a step.
  std::vector<uint8_t> isRunning_;
  bool hasGaps_ = false;  // components_ contains null
  std::vector<std::unique_ptr<Node>> destroyedNodes_;
  std::vector<std::unique_ptr<Component>> destroyedComponents_;
};
