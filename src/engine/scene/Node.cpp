/*
 * Keeps the tree of a scene, in which a node is owned by its parent's list of children or by the
 * list of roots. A change of activity is pushed down at once by `refreshActive`, which runs the
 * hooks through the SceneRunner. A change of position, rotation or scale only marks the world
 * matrices below as outdated, and `worldMatrix` computes them when asked. Hooks can change the
 * tree while it is being walked, so adding or removing an entry raises the `treeVersion_` of the
 * node whose list changed, and `refreshActive` compares it before each step.
 */
#include "engine/scene/Node.h"

#include <algorithm>
#include <cmath>
#include <glm/ext/matrix_transform.hpp>
#include <glm/ext/quaternion_trigonometric.hpp>
#include <glm/gtc/quaternion.hpp>

#include "engine/scene/SceneRunner.h"

Node& Node::create(std::string name, Node* parent) {
  auto owned = std::unique_ptr<Node>(new Node(std::move(name)));
  Node& node = *owned;
  node.parent_ = parent;
  // Set directly, without `refreshActive`: a new node has no components or children yet, so there
  // are no hooks to run.
  node.activeInTree_ = SceneRunner::instance().buildDepth == 0 && (!parent || parent->activeInTree_);
  auto& siblings = parent ? parent->children_ : scenes().roots_;
  siblings.push_back(std::move(owned));
  if (parent) ++parent->treeVersion_;
  return node;
}

Node::~Node() = default;

// ---- tree

std::unique_ptr<Node> Node::unlink() {
  auto& siblings = parent_ ? parent_->children_ : scenes().roots_;
  const auto at = std::find_if(siblings.begin(), siblings.end(), [&](auto& n) { return n.get() == this; });
  // `destroy` leaves `parent_` as it was, so a node that has been taken out is recognised by its
  // absence from the list.
  if (at == siblings.end()) return nullptr;
  auto owned = std::move(*at);
  siblings.erase(at);
  if (parent_) ++parent_->treeVersion_;
  return owned;
}

void Node::setParent(Node* parent, bool keepWorldTransform) {
  if (parent == parent_) return;
  // Starts at the new parent itself. Without this check the node would end up in a list that it
  // owns, cut off from the roots.
  for (const Node* ancestor = parent; ancestor; ancestor = ancestor->parent_)
    if (ancestor == this) throw std::logic_error("a node cannot be below itself: " + path());
  // Read before the move, because these values are computed through `parent_`.
  const Vec3 oldPosition = worldPosition();
  const Quat oldRotation = worldRotation();
  const Vec3 oldScale = worldScale();
  // When a `Create` moves a node out of a layout that is still being created, the node stays inactive until
  // the whole layout is ready.
  const auto isInUnfinishedLayout = [](const Node* node) {
    while (node && !node->isBeingBuilt_) node = node->parent_;
    return node != nullptr;
  };
  const bool leavesUnfinishedLayout = isInUnfinishedLayout(this) && !isInUnfinishedLayout(parent);
  auto owned = unlink();
  if (!owned) return;  // the node has been destroyed, so it is no longer in the tree
  if (leavesUnfinishedLayout) {
    // Keeps `refreshActive` below from enabling the node. `runFirstHooks` later goes through
    // `movedOutNodes`, creates what is still missing, clears the flag and refreshes the node.
    isBeingBuilt_ = true;
    SceneRunner::instance().movedOutNodes.push_back(this);
  }
  parent_ = parent;
  (parent ? parent->children_ : scenes().roots_).push_back(std::move(owned));
  if (parent) ++parent->treeVersion_;
  markWorldOutdated();
  if (keepWorldTransform) {
    const Vec3 parentScale = parent ? parent->worldScale() : Vec3(1);
    // A world scale of 3 below a parent scaled by 2 becomes 1.5. Below a parent scaled to 0 no
    // value fits, and 0 avoids infinity.
    const auto ratio = [](float a, float b) { return b != 0 ? a / b : 0; };
    setScale(Vec3(ratio(oldScale.x, parentScale.x), ratio(oldScale.y, parentScale.y),
                  ratio(oldScale.z, parentScale.z)));
    setWorldRotation(oldRotation);
    setWorldPosition(oldPosition);
  }
  // Comes last, so that the hooks it runs see the new parent and the final position.
  refreshActive();
}

void Node::destroy() {
  if (!alive()) return;
  auto& runner = SceneRunner::instance();
  // Outside a build, this runs `Disable` on the whole tree before `endTree` runs the first
  // `Destroy`.
  activeSelf_ = false;
  refreshActive();
  runner.endTree(*this);
  // A hook above may have destroyed this node in a nested call. Then `unlink` returns null, and
  // the node isn't handed over twice.
  if (auto owned = unlink()) runner.destroyLater(std::move(owned));
}

// ---- active

void Node::setActive(bool active) {
  if (activeSelf_ == active) return;
  activeSelf_ = active;
  refreshActive();
}

void Node::refreshActive() {
  // While a layout is being built, its nodes stay inactive.
  if (SceneRunner::instance().buildDepth) return;
  const bool active = activeSelf_ && !isBeingBuilt_ && (!parent_ || parent_->activeInTree_);
  // The nodes below take only this value from above, so if it is unchanged, the walk can end here.
  if (active == activeInTree_) return;
  // Set before the hooks run: `enableOrDisable` reads it, and a hook that calls `setActive` on
  // this node must compare with the new state.
  activeInTree_ = active;
  // A hook may add or remove components and children. Then the loops start again; they skip those that are up
  // to date.
  auto& runner = SceneRunner::instance();
  uint32_t version;
  do {
    version = treeVersion_;
    for (size_t i = 0; i < components_.size() && version == treeVersion_; ++i)
      runner.enableOrDisable(*components_[i]);
    for (size_t i = 0; i < children_.size() && version == treeVersion_; ++i) children_[i]->refreshActive();
  } while (version != treeVersion_ && alive());
}

void SetItemVisible(Node* node, bool visible, bool withChildren) {
  if (!node || node->activeSelf() == visible) return;
  const auto setChildren = [&](auto& self, Node& parent) -> void {
    for (auto& child : parent.children()) {
      child->setActive(visible);  // runs no hooks, because `node` is inactive
      self(self, *child);
    }
  };
  // The children come first, so that the single `setActive` on `node` enables everything, parents
  // before children.
  if (visible && withChildren) setChildren(setChildren, *node);
  node->setActive(visible);
  // Here the children come last: `node` has already disabled everything below it, and only their
  // own flags are left to change.
  if (!visible && withChildren) setChildren(setChildren, *node);
}

// ---- layer

int Node::layer() const {
  // Only a negative value is inherited, so a node with its own layer 0 keeps it below a parent
  // with layer 3.
  for (const Node* node = this; node; node = node->parent_)
    if (node->layer_ >= 0) return node->layer_;
  return 0;
}
void Node::setLayer(int layer) { layer_ = layer; }

// ---- position, rotation and scale

void Node::markWorldOutdated() {
  if (isWorldOutdated_) return;  // then everything below is outdated too
  isWorldOutdated_ = true;
  for (auto& child : children_) child->markWorldOutdated();
}

void Node::setPosition(Vec3 local) {
  if (position_ == local) return;
  position_ = local;
  markWorldOutdated();
}
void Node::setRotation(const Quat& local) {
  if (rotation_ == local) return;
  rotation_ = local;
  markWorldOutdated();
}
void Node::setScale(Vec3 scale) {
  if (scale_ == scale) return;
  scale_ = scale;
  markWorldOutdated();
}

const Mat4& Node::worldMatrix() const {
  if (isWorldOutdated_) {
    // Scaling the columns means that a point is scaled first, then rotated, then moved. With scale
    // 2, 90 degrees about z and position (5, 0, 0), the point (1, 0, 0) becomes (2, 0, 0), (0, 2,
    // 0) and at last (5, 2, 0).
    Mat4 local = glm::mat4_cast(rotation_);
    local[0] *= scale_.x;
    local[1] *= scale_.y;
    local[2] *= scale_.z;
    local[3] = Vec4(position_, 1);
    // This call brings all nodes above up to date first. So an up-to-date node is never below an
    // outdated one, which the early return in `markWorldOutdated` relies on.
    world_ = parent_ ? parent_->worldMatrix() * local : local;
    isWorldOutdated_ = false;
  }
  return world_;
}

Vec3 Node::worldPosition() const { return Vec3(worldMatrix()[3]); }
Quat Node::worldRotation() const { return parent_ ? parent_->worldRotation() * rotation_ : rotation_; }
// Multiplies axis by axis and leaves rotations out: (2, 1, 1) above (3, 1, 1) gives (6, 1, 1),
// however the child is turned.
Vec3 Node::worldScale() const { return parent_ ? parent_->worldScale() * scale_ : scale_; }
void Node::setWorldPosition(Vec3 world) { setPosition(parent_ ? parent_->toLocal(world) : world); }
void Node::setWorldRotation(const Quat& world) {
  setRotation(parent_ ? glm::inverse(parent_->worldRotation()) * world : world);
}
Vec3 Node::toWorld(Vec3 point) const { return Vec3(worldMatrix() * Vec4(point, 1)); }
Vec3 Node::toLocal(Vec3 point) const {
  const Vec3 local(glm::inverse(worldMatrix()) * Vec4(point, 1));
  // A node scaled to 0 has no inverse. NaN would stay in every position that is computed from it.
  return std::isfinite(local.x + local.y + local.z) ? local : Vec3(0);
}

// ---- components and finding

Component& Node::adopt(std::unique_ptr<Component> component) {
  Component& added = *component;
  added.node_ = this;
  components_.push_back(std::move(component));
  ++treeVersion_;
  ++scenes().componentVersion_;
  auto& runner = SceneRunner::instance();
  // During a build the hooks have to wait; `createAll` catches up on `Create` later. Otherwise
  // `Create` comes first, because `enableOrDisable` ignores components that aren't created.
  if (!runner.buildDepth) {
    runner.create(added);
    runner.enableOrDisable(added);
  }
  return added;
}

// For `findOn` in Component.h, where Node is only declared.
const std::vector<std::unique_ptr<Component>>& componentsOf(const Node& node) { return node.components(); }

bool Node::isWithin(const Node& root) const {
  const Node* node = this;
  while (node && node != &root) node = node->parent_;
  return node != nullptr;
}

Node* Node::find(std::string_view path) const {
  if (path.starts_with('/')) return scenes().find(path.substr(1));
  const Node* node = this;
  while (node && !path.empty()) {
    const auto cut = std::min(path.find('/'), path.size());
    const auto name = path.substr(0, cut);
    // Removes the name and its slash: "a/b" leaves "b". The last name has no slash, and the limit
    // keeps the count within the text.
    path.remove_prefix(std::min(cut + 1, path.size()));
    // So "a//b", "a/./b" and "a/b/" all lead to the same node as "a/b".
    if (name.empty() || name == ".") continue;
    if (name == "..") {
      // Above a root this is null, which ends the loop and is returned as not found.
      node = node->parent_;
      continue;
    }
    const Node* next = nullptr;
    for (auto& child : node->children_)
      if (child->name_ == name) {
        next = child.get();
        break;
      }
    node = next;
  }
  return const_cast<Node*>(node);
}

std::string Node::path() const { return parent_ ? parent_->path() + "/" + name_ : name_; }
