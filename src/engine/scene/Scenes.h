#pragma once
#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "engine/scene/Node.h"

// Layouts are found by resource path without extension: "UI/VsModeCard" is assets/layouts/UI/VsModeCard.json.

/// Builds a layout under `parent`, or as a root of the scene. The order is: all nodes and components, their
/// fields and references, `Create` (parents first), `Enable` (where active). With `active` = false, the node
/// stays hidden. Returns null when there is no such layout (this isn't logged), when its file can't be read,
/// or when `Create` or `Enable` has destroyed the node.
Node* instantiate(std::string_view path, Node* parent = nullptr, bool active = true);
/// Builds a layout with its sample data, to look at it without the game.
Node* instantiateSample(std::string_view path, Node* parent = nullptr);
/// Builds a layout from its text; for tests and downloaded layouts.
Node* instantiateText(std::string_view json, Node* parent = nullptr, bool active = true);
/// Builds the node again from its part of the layout, beside the node or under `parent`. Changes that were
/// made to the node since it was built are not copied. Returns null for a node that no layout describes.
Node* copy(Node& node, Node* parent = nullptr);
bool layoutExists(std::string_view path);

/// Component types by the names that layouts use. Each folder has a function that adds its types:
///   void addMenuTypes() { TYPES(types(), VsModeCardBtn, TopGroupCtr) }
class Types {
 public:
  using Make = std::unique_ptr<Component> (*)();
  struct Entry {
    std::string name;
    Make make = nullptr;                     ///< null for an abstract class
    bool (*is)(const Component&) = nullptr;  ///< also true for derived types
  };
  template <class T>
  void add(std::string_view name) {
    Entry entry{std::string(name), nullptr,
                [](const Component& c) { return dynamic_cast<const T*>(&c) != nullptr; }};
    if constexpr (!std::is_abstract_v<T>)
      entry.make = [] { return std::unique_ptr<Component>(std::make_unique<T>()); };
    add(std::move(entry));
  }
  const Entry* entry(std::string_view name) const;  ///< null for an unknown type
  /// Returns the function that creates a component of this type; null for an unknown or abstract type.
  Make find(std::string_view name) const;

 private:
  void add(Entry entry);
  std::vector<Entry> entries_;  // sorted by name
};
Types& types();
#define ENGINE_TYPE(type) list.add<type>(#type);
#define TYPES(types, ...)                 \
  {                                       \
    auto& list = types;                   \
    ENGINE_EACH(ENGINE_TYPE, __VA_ARGS__) \
  }

/// The loaded scenes. Their roots are in order of loading.
class Scenes {
 public:
  const std::vector<std::unique_ptr<Node>>& roots() const { return roots_; }
  /// Loads a scene over several frames and adds it to the loaded scenes, unless `owner` is destroyed
  /// meanwhile. Calls `progress` with 0 to 1, and with exactly 1 when the scene is ready.
  void loadOnTop(std::string_view path, const Alive& owner,
                 std::function<void(float progress)> progress = {});
  /// At the end of the step, destroys all scenes except roots with `survivesSceneChange`, then loads the
  /// layout.
  void loadAlone(std::string_view path);
  /// Destroys everything at once; for tests, for previews that are loaded again, and for the end of the
  /// program.
  void clear();

  /// Returns the first component of a type in all scenes, inactive ones included. Remembers the result, so it
  /// may be called often.
  template <class T>
  T* first() const {
    static Ref<T> last;
    static uint32_t versionWithout = 0;  // componentVersion_ when the last search found nothing
    if (last || versionWithout == componentVersion_) return last.get();
    for (auto& root : roots_)
      if (T* found = root->below<T>()) {
        last = found;
        return found;
      }
    versionWithout = componentVersion_;
    return nullptr;
  }
  template <class T>
  std::vector<T*> all() const {
    std::vector<T*> found;
    for (auto& root : roots_) root->allBelow(found);
    return found;
  }
  /// Returns the active components of a type. Much faster than `all`, because most nodes belong to hidden
  /// screens.
  template <class T>
  std::vector<T*> active() const {
    std::vector<T*> found;
    for (auto& root : roots_) addActive(*root, found);
    return found;
  }
  Node* find(std::string_view path) const;

 private:
  friend class SceneRunner;
  friend class Node;
  template <class T>
  static void addActive(const Node& node, std::vector<T*>& found) {
    if (!node.activeInTree()) return;
    for (auto& component : node.components())
      if (T* match = dynamic_cast<T*>(component.get()); match && component->enabled() && component->alive())
        found.push_back(match);
    for (auto& child : node.children()) addActive(*child, found);
  }

  std::vector<std::unique_ptr<Node>> roots_;
  uint32_t componentVersion_ = 1;  // changes with every component that is added
};
Scenes& scenes();

/// Returns the paths of all built-in layouts, sorted. After `includePackages` (see Resources.h), also those
/// of the packages.
std::vector<std::string> allLayouts();
/// Checks a layout and returns its faults: an unknown type, field, sprite, sound or callback, a missing
/// required reference, a wrong array length, a text that doesn't fit. Each fault names the file, node and
/// field.
std::vector<std::string> checkLayout(std::string_view path);
std::vector<std::string> checkAllLayouts();
