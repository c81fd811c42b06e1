#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/scene/Component.h"

/// Something that stands in a scene: a name, a place, children and components. A parent owns its children.
class Node final : public Alive {
 public:
  /// A new, active node without components; without a parent it is a root of the scene.
  static Node& create(std::string name, Node* parent = nullptr);
  ~Node() override;

  const std::string& name() const { return name_; }
  void setName(std::string name) { name_ = std::move(name); }

  // ---- tree
  Node* parent() const { return parent_; }
  /// In order of adding. Adding and removing while going through them is not allowed: copy first.
  const std::vector<std::unique_ptr<Node>>& children() const { return children_; }
  /// Keeps the place on the screen when `keepWorldPlace`, else the numbers of the local place.
  void setParent(Node* parent, bool keepWorldPlace = false);
  /// Hides and unlinks now; every reference to it and to all below reads empty in the next statement.
  void destroy();

  // ---- active
  bool activeSelf() const { return activeSelf_; }
  bool activeInTree() const { return activeInTree_; }
  /// Runs the `Enable` or `Disable` hooks of everything that changes inside this call, parents first.
  void setActive(bool active);

  // ---- layer: inherited unless the node sets its own
  int layer() const;
  int ownLayer() const { return layer_; }  ///< -1: inherited
  void setLayer(int layer);

  // ---- place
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
  /// Made by code: `Create` runs inside this call, `Enable` too when the node is active.
  template <class T>
  T& add() {
    return static_cast<T&>(adopt(std::make_unique<T>()));
  }
  template <class T>
  T& getOrAdd() {
    T* found = get<T>();
    return found ? *found : add<T>();
  }
  Component& adopt(std::unique_ptr<Component> component);

  // ---- finding: inactive nodes count
  /// By path of names below this node; "" is this node, ".." its parent, a leading "/" starts at the scene's
  /// roots.
  Node* find(std::string_view path) const;
  /// On this node or the nearest one above.
  template <class T>
  T* above() const {
    for (const Node* node = this; node; node = node->parent_)
      if (T* found = node->get<T>()) return found;
    return nullptr;
  }
  /// First on this node or below, in the order of the file.
  template <class T>
  T* below() const {
    if (T* found = get<T>()) return found;
    for (auto& child : children_)
      if (T* found = child->below<T>()) return found;
    return nullptr;
  }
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
  /// Names from the root to here, for logs and scripts.
  std::string path() const;

  /// A root that survives the load of the start-up scene.
  bool keep = false;
  /// Where the node came from in its layout file; `copy` builds from it.
  std::shared_ptr<const struct LayoutPart> origin;

 private:
  friend class SceneRunner;
  friend class Component;
  explicit Node(std::string name) : name_(std::move(name)) {}
  void placeChanged();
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
  bool held_ = false;  // while it is brought in: inactive whatever its own flag says
  mutable Mat4 world_{1};
  mutable bool worldStale_ = true;
  uint32_t treeVersion_ = 0;  // rises when children or components come or go
};

/// Sets a node and every descendant, when the node's own flag differs; otherwise nothing.
/// So a show also revives what was hidden inside, and callers hide parts again afterwards.
void SetItemVisible(Node* node, bool visible, bool all = true);
inline void SetItemVisible(Component* component, bool visible, bool all = true) {
  if (component) SetItemVisible(&component->node(), visible, all);
}
template <class T>
void SetItemVisible(const Ref<T>& target, bool visible, bool all = true) {
  SetItemVisible(target.get(), visible, all);
}
