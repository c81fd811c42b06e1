#include "engine/scene/SceneRunner.h"

#include <cstring>

#include "engine/base/ClassName.h"
#include "engine/base/Log.h"
#include "engine/base/Loop.h"

namespace {
std::string source(const Component& component, const char* hook) {
  return component.node().path() + " " + className(typeid(component)) + "." + hook;
}
}  // namespace

/// Does the same as `tryCall`, but builds the name of the source only when something was thrown.
template <class F>
bool SceneRunner::hook(Component& component, const char* name, F&& call) {
  try {
    call();
    return true;
  } catch (const EmptyReference& missing) {
    if (isPreview) {
      logLine(LogLevel::Info, source(component, name), missing.what() + std::string(": it sleeps"));
      component.enabled_ = false;
      setLive(component, false);
    } else {
      logException(source(component, name));
    }
  } catch (...) {
    logException(source(component, name));
  }
  return false;
}

SceneRunner& SceneRunner::instance() {
  static SceneRunner& runner = []() -> SceneRunner& {
    auto* made = new SceneRunner;
    made->attach();
    return *made;
  }();
  return runner;
}

void SceneRunner::attach() {
  loop().on(Loop::Phase::Update, *this, [this] { update(); });
  loop().on(Loop::Phase::LateUpdate, *this, [this] { lateUpdate(); });
  loop().on(Loop::Phase::StepEnd, *this, [this] { freeDead(); });
}

Node* SceneRunner::runFirstHooks(Node& node, bool active) {
  const Ref<Node> made = &node;
  // The node stays inactive while `Create` runs, so that no component is enabled and at once disabled again.
  // A `Create` may still hide its own node.
  node.held_ = true;
  if (!active) node.activeSelf_ = false;
  const size_t before = movedOut.size();
  createAll(node);
  for (size_t i = before; i < movedOut.size(); ++i)
    if (movedOut[i]) createAll(*movedOut[i]);
  std::vector<Ref<Node>> ready(movedOut.begin() + long(before), movedOut.end());
  movedOut.resize(before);
  ready.insert(ready.begin(), made);
  for (const auto& root : ready) {
    if (!root) continue;
    root->held_ = false;
    root->refreshActive();
  }
  return made.get();
}

void SceneRunner::create(Component& component) {
  if (component.created_ || !component.alive()) return;
  component.created_ = true;
  component.order_ = running_.size();
  running_.push_back(&component);
  live_.push_back(0);
  if (!hook(component, "Create", [&] { component.Create(); })) component.enabled_ = false;
}

void SceneRunner::createAll(Node& node) {
  // A hook may add or destroy nodes and components. Then go through this level again; `create` skips what it
  // has already created.
  uint32_t version;
  do {
    version = node.treeVersion_;
    for (size_t i = 0; i < node.components_.size() && version == node.treeVersion_; ++i)
      create(*node.components_[i]);
    for (size_t i = 0; i < node.children_.size() && version == node.treeVersion_; ++i)
      createAll(*node.children_[i]);
  } while (version != node.treeVersion_ && node.alive());
}

void SceneRunner::setLive(Component& component, bool live) {
  component.live_ = live;
  live_[component.order_] = live;
}

void SceneRunner::refresh(Component& component) {
  const bool live = component.enabled_ && component.created_ && component.node_->activeInTree_;
  if (live == component.live_ || !component.alive()) return;
  setLive(component, live);
  component.fresh_ = live;
  if (live)
    hook(component, "Enable", [&] { component.Enable(); });
  else
    hook(component, "Disable", [&] { component.Disable(); });
}

void SceneRunner::end(Component& component) {
  if (!component.alive()) return;
  if (component.live_) {
    setLive(component, false);
    hook(component, "Disable", [&] { component.Disable(); });
  }
  if (component.created_) {
    component.created_ = false;  // `Destroy` may call `destroy` again
    running_[component.order_] = nullptr;
    live_[component.order_] = 0;
    holes_ = true;
    hook(component, "Destroy", [&] { component.Destroy(); });
  }
  component.retire();
}

void SceneRunner::endAll(Node& node) {
  uint32_t version;
  do {  // hooks may remove siblings
    version = node.treeVersion_;
    for (size_t i = 0; i < node.components_.size() && version == node.treeVersion_; ++i)
      end(*node.components_[i]);
    for (size_t i = 0; i < node.children_.size() && version == node.treeVersion_; ++i)
      endAll(*node.children_[i]);
  } while (version != node.treeVersion_);
  node.retire();
}

template <class F>
void SceneRunner::forLive(F&& call) {
  for (size_t i = 0; i < live_.size(); ++i) {
    const void* next = std::memchr(&live_[i], 1, live_.size() - i);
    if (!next) return;
    i = size_t(static_cast<const uint8_t*>(next) - live_.data());
    call(*running_[i]);
  }
}

void SceneRunner::update() {
  forLive([&](Component& component) {
    component.fresh_ = false;
    if (component.started_) return;
    component.started_ = true;
    hook(component, "Start", [&] { component.Start(); });
  });
  const float dt = clockNow().dt;
  forLive([&](Component& component) {
    if (component.started_ && !component.fresh_) hook(component, "Update", [&] { component.Update(dt); });
  });
}

void SceneRunner::lateUpdate() {
  const float dt = clockNow().dt;
  forLive([&](Component& component) {
    if (component.started_ && !component.fresh_)
      hook(component, "LateUpdate", [&] { component.LateUpdate(dt); });
  });
}

void SceneRunner::freeDead() {
  if (holes_) {
    size_t kept = 0;
    for (Component* component : running_)
      if (component) {
        component->order_ = kept;
        live_[kept] = component->live_;
        running_[kept++] = component;
      }
    running_.resize(kept);
    live_.resize(kept);
    holes_ = false;
  }
  // Empty the lists first: a destructor may add to them.
  while (!deadComponents_.empty() || !deadNodes_.empty()) {
    auto components = std::move(deadComponents_);
    auto nodes = std::move(deadNodes_);
    deadComponents_.clear();
    deadNodes_.clear();
    for (auto& node : nodes) endAll(*node);  // ends whatever was added below the node after its end
  }
}
