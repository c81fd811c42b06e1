#pragma once
#include <memory>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/Ref.h"
#include "engine/scene/Fields.h"

class Panel;
class SceneDrawer;
class Widget;

using LayoutFault = std::function<void(std::string_view field, std::string_view what)>;

/// Behaviour on a node. The hooks run in the order that the layout file gives.
class Component : public Alive {
 public:
  Node& node() const { return *node_; }
  bool enabled() const { return enabled_; }
  /// The component's own switch, beside the node's active flag.
  void setEnabled(bool enabled);
  /// Enabled, and its node active in the tree.
  bool active() const;
  /// Runs `Disable` and `Destroy` and empties all references now; the memory goes at the end of the step.
  void destroy();

  virtual void Create() {}  ///< once, when made, also on inactive nodes; parents first
  virtual void Enable() {}  ///< became active in the tree, inside the call that caused it
  virtual void Start() {}   ///< before the first active step
  virtual void Update(float dt) {}
  virtual void LateUpdate(float dt) {}
  virtual void Disable() {}
  virtual void Destroy() {}

  virtual void OnPress(bool down) {}
  /// True: it goes with the finger, so that this press is no click any more. False: not yet, and the next
  /// call tells the whole way.
  virtual bool OnDrag(Vec2 pixels) { return false; }
  virtual void OnClick() {}

  // What drawing and touch look for on every node, every frame: cheaper than asking for the type.
  virtual Widget* asWidget() { return nullptr; }
  virtual Panel* asPanel() { return nullptr; }
  virtual SceneDrawer* asSceneDrawer() { return nullptr; }

  /// What the layout check finds besides wrong fields: a picture that does not exist, a text that does not
  /// fit. Called without any other hook; twice, for sizes may follow from other components.
  virtual void Check(const LayoutFault& fault) {}

  virtual void Fields(FieldVisitor& visit) {}
  virtual void Actions(ActionList& actions) {}

 private:
  friend class Node;
  friend class SceneRunner;
  Node* node_ = nullptr;
  size_t order_ = 0;  // place in the runner's list
  bool enabled_ = true;
  bool created_ = false, started_ = false;
  bool live_ = false;   // Enable ran and Disable did not yet
  bool fresh_ = false;  // became active since the last update phase: runs from the next one on
};

const std::vector<std::unique_ptr<Component>>& componentsOf(const Node& node);

template <class T>
T* findOn(Node& node) {
  for (auto& component : componentsOf(node))
    if (T* found = dynamic_cast<T*>(component.get()); found && component->alive()) return found;
  return nullptr;
}

#include "engine/scene/Node.h"  // FIELDS with a Ref<Node> wants it whole
