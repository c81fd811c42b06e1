#pragma once
#include <functional>
#include <memory>
#include <nlohmann/json.hpp>
#include <string>
#include <vector>

#include "engine/scene/Scenes.h"

// A layout file is one node:
//
//   "name"        how references and scripts find it
//   "at"          [x, y] or [x, y, z]
//   "rotate"      degrees about z, or [pitch, yaw, roll]
//   "scale"       one number or three
//   "active"      false: arrives hidden
//   "layer"       name of a layer; inherited by everything below
//   "use"         another layout's path. The keys beside it replace its values, null takes one away.
//                 Children with names that it knows are merged into them, others are added; so are
//                 components by their type, the second of a type with the second.
//   "set"         { "path/to/child": { keys } }: the same for nodes deeper inside
//   "children"    [ nodes ], drawn and updated in this order
//   "components"  [ { "type": "ModeCard", field: value } ]
//   "show"        further overrides that only `--show` reads: sample data to look at the layout with
//
// Short forms for what nearly every node has are expanded by the interface: see engine/ui/UiTypes.h.
//
// Values: numbers, true/false, texts; [x, y]; colours "#rrggbb", "#rrggbbaa" or [r, g, b, a]; names of
// enumerations; curves [[time, value], ...]; references are paths from the component's node, a leading "/"
// starts at the scene's roots; callbacks are "Type.Operation" of the node or the nearest one above that has
// the type.

using Json = nlohmann::json;

/// A node of a layout, ready to be built any number of times.
struct LayoutPart {
  struct ComponentPart {
    std::string type;
    Types::Make make = nullptr;
    Json values;  ///< field name -> value
  };
  std::string file, name;
  Vec3 at{0}, euler{0}, scale{1};
  bool active = true;
  int layer = -1;
  std::vector<ComponentPart> components;
  std::vector<std::shared_ptr<const LayoutPart>> children;
};

/// A key of a node that stands for components. `main` is what a plain text or number means: "label": "Play"
/// is the same as "label": { "text": "Play" }. Keys with a main value reach `Shorthands` in their long form
/// only.
struct ShortForm {
  std::string name, main;
};
/// Turns a node's short forms ("sprite", "label", "size" ...) into components; `add(type, values)` appends
/// one.
using Shorthands =
    std::function<void(const Json& node, const std::function<void(std::string type, Json values)>& add)>;
void setShorthands(std::vector<ShortForm> forms, Shorthands expand);

std::string layoutFile(std::string_view path);
/// Parsed, with every "use" merged in. Null when there is no such file. `errors` gathers faults.
std::shared_ptr<const LayoutPart> readLayout(std::string_view path,
                                             std::vector<std::string>* errors = nullptr,
                                             bool withSamples = false);
std::shared_ptr<const LayoutPart> readLayoutText(std::string_view json, std::string file,
                                                 std::vector<std::string>* errors = nullptr);
/// The layouts that a file places in its own children, and reading one of them ahead: a scene loads them
/// little by little before it is built.
std::vector<std::string> layoutsUsedBy(std::string_view path);
void readAhead(const std::string& path);
/// Builds the nodes, fields and references; hooks do not run yet.
Node& buildLayout(const std::shared_ptr<const LayoutPart>& part, Node* parent,
                  std::vector<std::string>* errors = nullptr);
/// Forgets parsed files, so that a changed one is read again.
void forgetLayouts();
