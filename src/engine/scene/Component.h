#pragma once
#include <memory>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/Ref.h"
#include "engine/scene/Fields.h"

class Panel;
class SceneDrawer;
class Widget;

/// Called with each fault that `Component::Check` finds.
using LayoutFault = std::function<void(std::string_view field, std::string_view what)>;

/// Gives a node behaviour. The components of a node are called in the order in which they were added.
class Component : public Alive {
 public:
  Node& node() const { return *node_; }
  bool enabled() const { return enabled_; }
  /// Switches only this component on or off; its node has an active flag of its own.
  void setEnabled(bool enabled);
  /// Returns whether the component is enabled and its node is active in the tree.
  bool active() const;
  /// Runs `Disable` and `Destroy` and empties all references before it returns. The memory is freed at the
  /// end of the step.
  void destroy();

  virtual void Create() {}  ///< once after creation, on inactive nodes too; parents first
  virtual void Enable() {}  ///< when it becomes active, inside the call that caused it
  virtual void Start() {}   ///< once, before the first `Update`
  virtual void Update(float dt) {}
  virtual void LateUpdate(float dt) {}
  virtual void Disable() {}
  virtual void Destroy() {}

  virtual void OnPress(bool down) {}
  /// Return true if something has moved with the finger: the press is then no longer a click. Return false if
  /// nothing has moved yet: the next call then includes this distance.
  virtual bool OnDrag(Vec2 pixels) { return false; }
  virtual void OnClick() {}

  // Drawing calls these for all active nodes in every frame: they are faster than a dynamic_cast.
  virtual Widget* asWidget() { return nullptr; }
  virtual Panel* asPanel() { return nullptr; }
  virtual SceneDrawer* asSceneDrawer() { return nullptr; }

  /// Reports faults that the fields alone don't show: a missing image, a text that doesn't fit. The layout
  /// check calls this twice, because sizes may depend on other components. It runs no other hooks.
  virtual void Check(const LayoutFault& fault) {}

  virtual void Fields(FieldVisitor& visit) {}   ///< defined by FIELDS
  virtual void Actions(ActionList& actions) {}  ///< defined by ACTIONS

 private:
  friend class Node;
  friend class SceneRunner;
  Node* node_ = nullptr;
  size_t index_ = 0;  // in SceneRunner::components_
  bool enabled_ = true;
  bool created_ = false, started_ = false;
  bool isRunning_ = false;    // `Enable` has been called, `Disable` not yet
  bool justEnabled_ = false;  // enabled since the last update phase began: updates begin with the next phase
};

/// Does the same as `node.components()`, but can be used here, where Node is only declared.
const std::vector<std::unique_ptr<Component>>& componentsOf(const Node& node);

template <class T>
T* findOn(Node& node) {
  for (auto& component : componentsOf(node))
    if (T* found = dynamic_cast<T*>(component.get()); found && component->alive()) return found;
  return nullptr;
}

#include "engine/scene/Node.h"  // FIELDS with a Ref<Node> needs the complete type
