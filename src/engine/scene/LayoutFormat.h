#pragma once
#include <functional>
#include <memory>
#include <nlohmann/json.hpp>
#include <string>
#include <vector>

#include "engine/scene/Scenes.h"

// A layout file describes a node and everything below it:
//
//   "name"        how references and scripts find the node
//   "at"          position relative to the parent: [x, y] or [x, y, z]
//   "rotate"      degrees about z, or [pitch, yaw, roll]
//   "scale"       a number, [x, y] or [x, y, z]
//   "active"      false: the node starts hidden
//   "layer"       name of a layer; everything below inherits it
//   "use"         path of another layout, which is placed here. The keys beside "use" replace its values;
//                 null removes a value. Children are merged with the children of the same name, components
//                 with the components of the same type. If there are several, the second is merged with the
//                 second. Children and components without a match are added.
//   "set"         { "path/to/child": { keys } }: changes nodes deeper inside in the same way
//   "children"    [ nodes ], drawn and updated in this order
//   "components"  [ { "type": "ModeCard", field: value } ]
//   "show"        sample data: like "set", but only where a layout is shown without the game, and in the
//                 layout check
//   "//"          a comment
//
// engine/ui/UiTypes.h adds short forms for common components, such as "label".
//
// Fields take numbers, true and false, texts, [x, y], and for
//
//   colours       "#rrggbb", "#rrggbbaa" or [r, g, b, a]
//   enumerations  the name of a value
//   curves        [[time, value], ...]
//   references    a path from the component's node; a leading "/" starts at the scene's roots
//   callbacks     "Type.Operation": of this node, or of the nearest node above it that has the type

using Json = nlohmann::json;

/// A node of a layout. It can be built any number of times.
struct LayoutPart {
  struct ComponentPart {
    std::string type;
    Types::Make make = nullptr;
    Json values;  ///< field name -> value
  };
  std::string file, name;
  Vec3 at{0}, euler{0}, scale{1};
  bool active = true;
  int layer = -1;  ///< -1: inherited
  std::vector<ComponentPart> components;
  std::vector<std::shared_ptr<const LayoutPart>> children;
};

/// A key of a layout node that is short for a component or its fields, such as "label" or "size".
struct ShortForm {
  std::string name;
  /// The field that a plain value sets: for "label" it is "text", because "label": "Play" means
  /// "label": { "text": "Play" }, and the ShortFormExpander gets this object. "": there is no such field, and
  /// the ShortFormExpander gets the plain value, as for "size".
  std::string mainField;
};
/// Turns the short forms of a node into components, and calls `add(type, values)` for each.
using ShortFormExpander =
    std::function<void(const Json& node, const std::function<void(std::string type, Json values)>& add)>;
void setShortForms(std::vector<ShortForm> forms, ShortFormExpander expand);

/// Returns the file name of a layout, with its folder. The file may not exist.
std::string layoutFile(std::string_view path);
/// Reads a layout and merges in every "use", and the sample data of "show" if `withSamples`. Returns null
/// when the file doesn't exist or can't be read. Faults are added to `errors`, or logged when it is null.
std::shared_ptr<const LayoutPart> readLayout(std::string_view path,
                                             std::vector<std::string>* errors = nullptr,
                                             bool withSamples = false);
/// Like `readLayout`, but gets the layout's text. `file` names the layout in messages about faults.
std::shared_ptr<const LayoutPart> readLayoutText(std::string_view json, std::string file,
                                                 std::vector<std::string>* errors = nullptr);
/// Returns the layouts that the children of a layout's top node "use".
std::vector<std::string> layoutsUsedBy(std::string_view path);
/// Reads a layout into the cache. A scene reads its layouts over several frames before it is built.
void preloadLayout(const std::string& path);
/// Creates the nodes and components and sets their fields and references. Doesn't call `Create`, `Enable` and
/// the other hooks of the components.
Node& buildLayout(const std::shared_ptr<const LayoutPart>& part, Node* parent,
                  std::vector<std::string>* errors = nullptr);
/// Clears the caches, so that changed files are read again.
void clearLayoutCaches();
