#include "engine/scene/SceneRunner.h"

#include <cstring>

#include "engine/base/ClassName.h"
#include "engine/base/Log.h"
#include "engine/base/Loop.h"

namespace {
std::string sourceName(const Component& component, const char* hook) {
  return component.node().path() + " " + className(typeid(component)) + "." + hook;
}
}  // namespace

/// Logs exceptions, as `tryCall` does, but builds the name of their source only when it is needed. In a
/// preview, also disables a component that has used an empty reference.
template <class F>
bool SceneRunner::runHook(Component& component, const char* name, F&& call) {
  try {
    call();
    return true;
  } catch (const EmptyReference& missing) {
    if (isPreview) {
      logLine(LogLevel::Info, sourceName(component, name),
              missing.what() + std::string(": the component is disabled"));
      component.enabled_ = false;
      setRunning(component, false);
    } else {
      logException(sourceName(component, name));
    }
  } catch (...) {
    logException(sourceName(component, name));
  }
  return false;
}

SceneRunner& SceneRunner::instance() {
  static SceneRunner& runner = []() -> SceneRunner& {
    auto* newRunner = new SceneRunner;
    newRunner->attach();
    return *newRunner;
  }();
  return runner;
}

void SceneRunner::attach() {
  loop().on(Loop::Phase::Update, *this, [this] { update(); });
  loop().on(Loop::Phase::LateUpdate, *this, [this] { lateUpdate(); });
  loop().on(Loop::Phase::StepEnd, *this, [this] { freeDestroyed(); });
}

Node* SceneRunner::runFirstHooks(Node& node, bool active) {
  const Ref<Node> builtNode = &node;
  // The node stays inactive while `Create` runs, because a `Create` may hide its node. Its components would
  // otherwise be enabled and at once disabled again.
  node.isBeingBuilt_ = true;
  if (!active) node.activeSelf_ = false;
  const size_t oldCount = movedOutNodes.size();  // this call may come from the `Create` of an outer layout
  createAll(node);
  for (size_t i = oldCount; i < movedOutNodes.size(); ++i)
    if (movedOutNodes[i]) createAll(*movedOutNodes[i]);
  std::vector<Ref<Node>> builtRoots(movedOutNodes.begin() + long(oldCount), movedOutNodes.end());
  movedOutNodes.resize(oldCount);
  builtRoots.insert(builtRoots.begin(), builtNode);
  for (const auto& root : builtRoots) {
    if (!root) continue;
    root->isBeingBuilt_ = false;
    root->refreshActive();
  }
  return builtNode.get();
}

void SceneRunner::create(Component& component) {
  if (component.created_ || !component.alive()) return;
  component.created_ = true;
  component.index_ = components_.size();
  components_.push_back(&component);
  isRunning_.push_back(0);
  if (!runHook(component, "Create", [&] { component.Create(); })) component.enabled_ = false;
}

void SceneRunner::createAll(Node& node) {
  // A hook may add or destroy nodes and components. Then the loops start again; `create` skips the components
  // that it has already created.
  uint32_t version;
  do {
    version = node.treeVersion_;
    for (size_t i = 0; i < node.components_.size() && version == node.treeVersion_; ++i)
      create(*node.components_[i]);
    for (size_t i = 0; i < node.children_.size() && version == node.treeVersion_; ++i)
      createAll(*node.children_[i]);
  } while (version != node.treeVersion_ && node.alive());
}

void SceneRunner::setRunning(Component& component, bool isRunning) {
  component.isRunning_ = isRunning;
  isRunning_[component.index_] = isRunning;
}

void SceneRunner::enableOrDisable(Component& component) {
  const bool isRunning = component.enabled_ && component.created_ && component.node_->activeInTree_;
  if (isRunning == component.isRunning_ || !component.alive()) return;
  setRunning(component, isRunning);
  component.justEnabled_ = isRunning;
  if (isRunning)
    runHook(component, "Enable", [&] { component.Enable(); });
  else
    runHook(component, "Disable", [&] { component.Disable(); });
}

void SceneRunner::endComponent(Component& component) {
  if (!component.alive()) return;
  if (component.isRunning_) {
    setRunning(component, false);
    runHook(component, "Disable", [&] { component.Disable(); });
  }
  if (component.created_) {
    component.created_ = false;  // `Destroy` may call `destroy` again
    components_[component.index_] = nullptr;
    isRunning_[component.index_] = 0;
    hasGaps_ = true;
    runHook(component, "Destroy", [&] { component.Destroy(); });
  }
  component.retire();
}

void SceneRunner::endTree(Node& node) {
  uint32_t version;
  do {  // starts again when a hook has removed a component or child
    version = node.treeVersion_;
    for (size_t i = 0; i < node.components_.size() && version == node.treeVersion_; ++i)
      endComponent(*node.components_[i]);
    for (size_t i = 0; i < node.children_.size() && version == node.treeVersion_; ++i)
      endTree(*node.children_[i]);
  } while (version != node.treeVersion_);
  node.retire();
}

template <class F>
void SceneRunner::forEachRunning(F&& call) {
  for (size_t i = 0; i < isRunning_.size(); ++i) {
    const void* next = std::memchr(&isRunning_[i], 1, isRunning_.size() - i);
    if (!next) return;
    i = size_t(static_cast<const uint8_t*>(next) - isRunning_.data());
    call(*components_[i]);
  }
}

void SceneRunner::update() {
  forEachRunning([&](Component& component) {
    component.justEnabled_ = false;
    if (component.started_) return;
    component.started_ = true;
    runHook(component, "Start", [&] { component.Start(); });
  });
  const float dt = clockNow().dt;
  // If an `Update` enables another component, the updates of that component begin in the next step.
  forEachRunning([&](Component& component) {
    if (component.started_ && !component.justEnabled_)
      runHook(component, "Update", [&] { component.Update(dt); });
  });
}

void SceneRunner::lateUpdate() {
  const float dt = clockNow().dt;
  forEachRunning([&](Component& component) {
    if (component.started_ && !component.justEnabled_)
      runHook(component, "LateUpdate", [&] { component.LateUpdate(dt); });
  });
}

void SceneRunner::freeDestroyed() {
  if (hasGaps_) {
    size_t kept = 0;
    for (Component* component : components_)
      if (component) {
        component->index_ = kept;
        isRunning_[kept] = component->isRunning_;
        components_[kept++] = component;
      }
    components_.resize(kept);
    isRunning_.resize(kept);
    hasGaps_ = false;
  }
  // Empty the lists first: a destructor may add to them.
  while (!destroyedComponents_.empty() || !destroyedNodes_.empty()) {
    auto components = std::move(destroyedComponents_);
    auto nodes = std::move(destroyedNodes_);
    destroyedComponents_.clear();
    destroyedNodes_.clear();
    // `Node::destroy` has already ended these nodes. End the children that were added to them since then.
    for (auto& node : nodes) endTree(*node);
  }
}
