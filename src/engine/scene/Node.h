#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/scene/Component.h"

/// An object in a scene, with a name, a position, children and components. A parent owns its children.
class Node final : public Alive {
 public:
  /// Creates an active node without components. Without a parent it becomes a root of the scene.
  static Node& create(std::string name, Node* parent = nullptr);
  ~Node() override;

  const std::string& name() const { return name_; }
  void setName(std::string name) { name_ = std::move(name); }

  // ---- tree
  Node* parent() const { return parent_; }
  /// In the order in which they were added. A loop over this list must not add or remove children.
  const std::vector<std::unique_ptr<Node>>& children() const { return children_; }
  /// With `keepWorldTransform`, the node's position, rotation and scale in the scene stay the same. Otherwise
  /// those relative to the parent stay the same.
  void setParent(Node* parent, bool keepWorldTransform = false);
  /// Hides the node and removes it from the tree. References to it and to everything below it are empty when
  /// the call returns.
  void destroy();

  // ---- active
  bool activeSelf() const { return activeSelf_; }
  bool activeInTree() const { return activeInTree_; }
  /// Runs the `Enable` or `Disable` hooks of all components that change, parents first, before it returns.
  void setActive(bool active);

  // ---- layer: inherited unless the node sets its own
  int layer() const;
  int ownLayer() const { return layer_; }  ///< -1: inherited
  void setLayer(int layer);

  // ---- position, rotation and scale, relative to the parent
  Vec3 position() const { return position_; }
  void setPosition(Vec3 local);
  void setX(float x) { setPosition({x, position_.y, position_.z}); }
  void setY(float y) { setPosition({position_.x, y, position_.z}); }
  void setZ(float z) { setPosition({position_.x, position_.y, z}); }
  Quat rotation() const { return rotation_; }
  void setRotation(const Quat& local);
  Vec3 euler() const { return toEuler(rotation_); }
  void setEuler(Vec3 degrees) { setRotation(fromEuler(degrees)); }
  Vec3 scale() const { return scale_; }
  void setScale(Vec3 scale);
  void setScale(float uniform) { setScale(Vec3(uniform)); }

  // ---- position, rotation and scale in the scene
  Vec3 worldPosition() const;
  void setWorldPosition(Vec3 world);
  Quat worldRotation() const;
  void setWorldRotation(const Quat& world);
  Vec3 worldScale() const;
  Vec3 toWorld(Vec3 localPoint) const;
  Vec3 toLocal(Vec3 worldPoint) const;
  Vec3 forward() const { return worldRotation() * Vec3(0, 0, 1); }
  Vec3 right() const { return worldRotation() * Vec3(1, 0, 0); }
  Vec3 up() const { return worldRotation() * Vec3(0, 1, 0); }
  const Mat4& worldMatrix() const;

  // ---- components
  const std::vector<std::unique_ptr<Component>>& components() const { return components_; }
  template <class T>
  T* get() const {
    return findOn<T>(const_cast<Node&>(*this));
  }
  /// Adds a component. Runs its `Create` before returning, and its `Enable` when the node is active.
  template <class T>
  T& add() {
    return static_cast<T&>(adopt(std::make_unique<T>()));
  }
  Component& adopt(std::unique_ptr<Component> component);  ///< like `add`, for an existing component
  template <class T>
  T& getOrAdd() {
    T* found = get<T>();
    return found ? *found : add<T>();
  }

  // ---- finding, inactive nodes included
  bool isWithin(const Node& root) const;  ///< this node is `root` or below it
  /// Finds a node by its path from this node, such as "window/play". "" is this node, ".." its parent. A path
  /// with a leading "/" starts at the scene's roots.
  Node* find(std::string_view path) const;
  /// Returns the component of type T of this node, or else of the nearest node above it.
  template <class T>
  T* above() const {
    for (const Node* node = this; node; node = node->parent_)
      if (T* found = node->get<T>()) return found;
    return nullptr;
  }
  /// Returns the first component of type T on this node or below it, in the order of the layout file.
  template <class T>
  T* below() const {
    if (T* found = get<T>()) return found;
    for (auto& child : children_)
      if (T* found = child->below<T>()) return found;
    return nullptr;
  }
  /// Adds all components of type T on this node and below it to `into`.
  template <class T>
  void allBelow(std::vector<T*>& into) const {
    for (auto& component : components_)
      if (T* found = dynamic_cast<T*>(component.get()); found && component->alive()) into.push_back(found);
    for (auto& child : children_) child->allBelow(into);
  }
  template <class T>
  std::vector<T*> allBelow() const {
    std::vector<T*> all;
    allBelow(all);
    return all;
  }
  /// Returns the names from the root to this node, for logs and scripts.
  std::string path() const;

  /// Only for a root: `Scenes::loadAlone` doesn't destroy it.
  bool survivesSceneChange = false;
  /// The part of the layout that the node was built from. `copy` builds another node from it.
  std::shared_ptr<const struct LayoutPart> layoutPart;

 private:
  friend class SceneRunner;
  friend class Component;
  explicit Node(std::string name) : name_(std::move(name)) {}
  void markWorldOutdated();
  void refreshActive();
  std::unique_ptr<Node> unlink();

  std::string name_;
  Node* parent_ = nullptr;
  std::vector<std::unique_ptr<Node>> children_;
  std::vector<std::unique_ptr<Component>> components_;
  Vec3 position_{0}, scale_{1};
  Quat rotation_{1, 0, 0, 0};
  int layer_ = -1;
  bool activeSelf_ = true, activeInTree_ = false;
  // `Create` hasn't run for the whole layout of this node yet. The node is inactive until then, even if
  // activeSelf_ is true.
  bool isBeingBuilt_ = false;
  mutable Mat4 world_{1};
  mutable bool isWorldOutdated_ = true;
  uint32_t treeVersion_ = 0;  // changes when children or components are added or removed
};

/// Shows or hides a node and, with `withChildren`, everything below it. Does nothing when the node's
/// `activeSelf` has this value already. Showing a node also shows the nodes that were hidden below it: the
/// caller has to hide them again.
void SetItemVisible(Node* node, bool visible, bool withChildren = true);
inline void SetItemVisible(Component* component, bool visible, bool withChildren = true) {
  if (component) SetItemVisible(&component->node(), visible, withChildren);
}
template <class T>
void SetItemVisible(const Ref<T>& target, bool visible, bool withChildren = true) {
  SetItemVisible(target.get(), visible, withChildren);
}
