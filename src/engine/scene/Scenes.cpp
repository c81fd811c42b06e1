#include "engine/scene/Scenes.h"

#include <algorithm>
#include <filesystem>

#include "engine/base/Log.h"
#include "engine/base/Loop.h"
#include "engine/scene/LayoutFormat.h"
#include "engine/scene/Resources.h"
#include "engine/scene/SceneRunner.h"

// ---- types

Types& types() {
  static Types& instance = *new Types;
  return instance;
}

void Types::addMaker(std::string_view name, Make make) {
  const auto at = std::lower_bound(makers_.begin(), makers_.end(), name, [](auto& m, auto n) { return m.first < n; });
  if (at != makers_.end() && at->first == name)
    at->second = make;
  else
    makers_.emplace(at, name, make);
}

Types::Make Types::find(std::string_view name) const {
  const auto at = std::lower_bound(makers_.begin(), makers_.end(), name, [](auto& m, auto n) { return m.first < n; });
  return at != makers_.end() && at->first == name ? at->second : nullptr;
}

std::vector<std::string_view> Types::names() const {
  std::vector<std::string_view> names;
  for (auto& [name, make] : makers_) names.push_back(name);
  return names;
}

// ---- copies

namespace {
Node* bringIn(const std::shared_ptr<const LayoutPart>& part, Node* parent, bool active) {
  if (!part) return nullptr;
  return SceneRunner::instance().bringUp(buildLayout(part, parent), active);
}
}  // namespace

Node* instantiate(std::string_view path, Node* parent, bool active) { return bringIn(readLayout(path), parent, active); }
Node* instantiateSample(std::string_view path, Node* parent) { return bringIn(readLayout(path, nullptr, true), parent, true); }
Node* instantiateText(std::string_view json, Node* parent, bool active) {
  return bringIn(readLayoutText(json, "text"), parent, active);
}
Node* copy(Node& node, Node* parent) {
  return node.origin ? bringIn(node.origin, parent ? parent : node.parent(), true) : nullptr;
}
bool layoutExists(std::string_view path) {
  std::error_code error;
  return std::filesystem::exists(assetRoot() + "/layouts/" + std::string(path) + ".json", error);
}

// ---- scenes

Scenes& scenes() {
  static Scenes& instance = *new Scenes;
  return instance;
}

Node* Scenes::find(std::string_view path) const {
  const auto cut = std::min(path.find('/'), path.size());
  for (auto& root : roots_)
    if (root->name() == path.substr(0, cut)) {
      if (cut == path.size()) return root.get();
      if (Node* found = root->find(path.substr(cut + 1))) return found;
    }
  return nullptr;
}

void Scenes::loadOnTop(std::string_view path, const Alive& owner, std::function<void(float)> progress) {
  struct Load {
    std::string path;
    std::shared_ptr<const LayoutPart> part;
    int stage = 0;
  };
  auto load = std::make_shared<Load>(Load{std::string(path), nullptr, 0});
  loop().start(owner, [load, progress] {
    const auto tell = [&](float part) {
      if (progress) progress(part);
    };
    switch (load->stage++) {
      case 0: tell(0); return Wait::nextStep();
      case 1:
        load->part = readLayout(load->path);
        if (!load->part) {
          logLine(LogLevel::Error, "scenes", "no scene " + load->path);
          return Wait::done();
        }
        tell(0.5f);
        return Wait::nextStep();
      case 2:
        bringIn(load->part, nullptr, true);
        tell(1);
        return Wait::done();
    }
    return Wait::done();
  });
}

void Scenes::loadAlone(std::string_view path) {
  loop().atStepEnd(SceneRunner::instance(), [this, path = std::string(path)] {
    std::vector<Ref<Node>> old;
    for (auto& root : roots_)
      if (!root->keep) old.push_back(root.get());
    for (auto& root : old)
      if (root) root->destroy();
    if (!instantiate(path)) logLine(LogLevel::Error, "scenes", "no scene " + path);
  });
}

void Scenes::clear() {
  while (!roots_.empty()) roots_.back()->destroy();
  SceneRunner::instance().freeDead();
}

std::vector<std::string> checkLayout(std::string_view path) {
  std::vector<std::string> errors;
  const auto part = readLayout(path, &errors, true);
  if (!part) {
    if (errors.empty()) errors.push_back(std::string(path) + ".json: no such layout");
    return errors;
  }
  Node& node = buildLayout(part, nullptr, &errors);  // never brought up: no hook runs
  node.destroy();
  SceneRunner::instance().freeDead();
  return errors;
}
