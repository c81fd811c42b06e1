/*
 * Keeps the table of component types, turns layouts into node trees, and loads, searches, clears
 * and checks scenes. The functions that instantiate or copy pass a parsed layout part to
 * `buildLayout` and then to `SceneRunner`, which runs the first hooks. Both ways of loading a
 * scene end in `instantiate`: one reads the files in small portions first, the other replaces the
 * old roots at the end of a step. The layout check builds the same tree but skips the hooks, and
 * frees it before it returns.
 */
#include "engine/scene/Scenes.h"

#include <fmt/format.h>

#include <algorithm>
#include <filesystem>

#include "engine/base/Log.h"
#include "engine/base/Loop.h"
#include "engine/scene/LayoutFormat.h"
#include "engine/scene/Resources.h"
#include "engine/scene/SceneRunner.h"

// ---- types

Types& types() {
  // Never deleted, so it stays usable while other static objects are destroyed at exit.
  static Types& instance = *new Types;
  return instance;
}

namespace {
auto lowerBound(auto& entries, std::string_view name) {
  // Gives the first entry whose name isn't less than `name`, which may be a different name or the
  // end. Callers must compare the name themselves.
  return std::lower_bound(entries.begin(), entries.end(), name, [](auto& e, auto n) { return e.name < n; });
}
}  // namespace

// Inserts at the sorted position, which the binary search relies on. Adding a name again replaces
// its entry.
void Types::add(Entry entry) {
  const auto at = lowerBound(entries_, entry.name);
  if (at != entries_.end() && at->name == entry.name)
    *at = std::move(entry);
  else
    entries_.insert(at, std::move(entry));
}

// The pointer leads into the vector, so a later `add` can invalidate it.
const Types::Entry* Types::entry(std::string_view name) const {
  const auto at = lowerBound(entries_, name);
  return at != entries_.end() && at->name == name ? &*at : nullptr;
}
Types::Make Types::find(std::string_view name) const {
  const Entry* found = entry(name);
  return found ? found->make : nullptr;
}

// ---- building

namespace {
Node* buildAndRunHooks(const std::shared_ptr<const LayoutPart>& part, Node* parent, bool active) {
  if (!part) return nullptr;
  return SceneRunner::instance().runFirstHooks(buildLayout(part, parent), active);
}
}  // namespace

Node* instantiate(std::string_view path, Node* parent, bool active) {
  return buildAndRunHooks(readLayout(path), parent, active);
}
Node* instantiateSample(std::string_view path, Node* parent) {
  return buildAndRunHooks(readLayout(path, /*errors=*/nullptr, /*withSamples=*/true), parent,
                          /*active=*/true);
}
Node* instantiateText(std::string_view json, Node* parent, bool active) {
  return buildAndRunHooks(readLayoutText(json, "text"), parent, active);
}
Node* copy(Node& node, Node* parent) {
  // The parent of a root is null, so its copy becomes a root too.
  return buildAndRunHooks(node.layoutPart, parent ? parent : node.parent(), /*active=*/true);
}
bool layoutExists(std::string_view path) {
  // With an error code, `exists` doesn't throw; a failed query counts as "doesn't exist".
  std::error_code error;
  return std::filesystem::exists(layoutFile(path), error);
}

// ---- scenes

Scenes& scenes() {
  static Scenes& instance = *new Scenes;
  return instance;
}

// "Menu/Top/Title" looks for "Top/Title" below a root named "Menu". Without a slash, the root
// itself is the result. Roots may share a name, so the search goes on when one of them lacks the
// rest of the path.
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
  constexpr size_t kFilesPerStep = 4;
  // Each call does one portion of the work. With 5 files, the first call reports 0 and reads 4
  // files, the second reports 0.8 * 4 / 5 = 0.64 and reads the last one, and the third builds the
  // scene and reports 1.
  loop().start(
      owner, [path = std::string(path), progress, files = layoutsUsedBy(path), next = size_t(0)]() mutable {
        const auto reportProgress = [&](float fraction) {
          if (progress) progress(fraction);
        };
        const bool isFirstCall = next == 0;  // reports 0, even if there are no files to read
        if (next < files.size() || isFirstCall) {
          constexpr float kFilesFraction = 0.8f;  // of the progress; the rest is for building the scene
          reportProgress(kFilesFraction * float(next) / float(std::max<size_t>(1, files.size())));
          // `next` also grows without files, because it must not be 0 in the second call.
          for (const size_t end = next + kFilesPerStep; next < end; ++next)
            if (next < files.size()) preloadLayout(files[next]);
          return Wait::nextStep();
        }
        if (!instantiate(path)) {
          logLine(LogLevel::Error, "scenes", "no scene " + path);
          return Wait::done();
        }
        reportProgress(1);
        return Wait::done();
      });
}

void Scenes::loadAlone(std::string_view path) {
  loop().atStepEnd(SceneRunner::instance(), [this, path = std::string(path)] {
    // Tested before anything is destroyed, so a wrong path leaves the current scenes in place.
    if (!layoutExists(path)) return logLine(LogLevel::Error, "scenes", "no scene " + path);
    // Destroying a root changes `roots_`, so the roots are collected first. They are held as `Ref`
    // because the hooks of one root may destroy another, whose reference is then empty.
    std::vector<Ref<Node>> oldRoots;
    for (auto& root : roots_)
      if (!root->survivesSceneChange) oldRoots.push_back(root.get());
    for (auto& root : oldRoots)
      if (root) root->destroy();
    instantiate(path);
  });
}

// The loop ends only because `destroy` takes the root out of `roots_`. Roots that a hook adds
// meanwhile are destroyed as well.
void Scenes::clear() {
  while (!roots_.empty()) roots_.back()->destroy();
  SceneRunner::instance().freeDestroyed();
}

// ---- the check

namespace {
void checkNode(Node& node, const std::string& file, std::vector<std::string>* errors) {
  for (auto& component : node.components())
    component->Check([&](std::string_view field, std::string_view what) {
      if (errors) errors->push_back(fmt::format("{}: {}: {}: {}", file, node.path(), field, what));
    });
  for (auto& child : node.children()) checkNode(*child, file, errors);
}
}  // namespace

std::vector<std::string> checkLayout(std::string_view path) {
  std::vector<std::string> errors;
  const auto part = readLayout(path, &errors, /*withSamples=*/true);
  if (!part) {
    // Only when reading gave no error of its own, so that a broken file isn't also reported as
    // missing.
    if (errors.empty()) errors.push_back(std::string(path) + ".json: no such layout");
    return errors;
  }
  Node& node = buildLayout(part, /*parent=*/nullptr, &errors);  // doesn't call `Create` and `Enable`
  checkNode(node, part->file, /*errors=*/nullptr);  // computes the sizes that the second pass needs
  checkNode(node, part->file, &errors);
  node.destroy();
  // Frees the tree now instead of at the end of the step, so that checking many layouts in a row
  // doesn't pile up their nodes.
  SceneRunner::instance().freeDestroyed();
  return errors;
}

std::vector<std::string> allLayouts() {
  std::vector<std::string> paths;
  for (const auto& folder : layoutFolders()) {
    const std::filesystem::path root = assetRoot() + "/" + folder;
    // For "UI/VsModeCard.json" below the folder, this gives "UI/VsModeCard", the form that
    // `instantiate` takes.
    for (const auto& entry : std::filesystem::recursive_directory_iterator(root))
      if (entry.path().extension() == ".json")
        paths.push_back(entry.path().lexically_relative(root).replace_extension());
  }
  // Directory iteration has no specified order.
  std::sort(paths.begin(), paths.end());
  return paths;
}

std::vector<std::string> checkAllLayouts() {
  std::vector<std::string> errors;
  for (const auto& path : allLayouts())
    for (auto& error : checkLayout(path)) errors.push_back(std::move(error));
  return errors;
}
