/*
 * Registers the engine's components by type name and turns the short keys of a layout node into
 * full components. addEngineTypes fills types() and passes expandShortForms to the layout format,
 * together with the field that a plain value sets. For a node, the expander first gathers the keys
 * that belong to its widget, then hands each finished component to the callback `add`.
 * findWidgetType looks names up in types(), so the types are registered before the expander is.
 */
#include "engine/ui/UiTypes.h"

#include "engine/animation/AnimationPlayer.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Casts.h"
#include "engine/draw/Solid.h"
#include "engine/physics/RigidBody.h"
#include "engine/scene/LayoutFormat.h"
#include "engine/ui/Controls.h"
#include "engine/ui/FitText.h"
#include "engine/ui/Label.h"
#include "engine/ui/LongText.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Particles.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/SideBySide.h"
#include "engine/ui/UiTweens.h"
#include "engine/ui/Widget.h"

namespace {
using Add = std::function<void(std::string, Json)>;

// Moves a value to another key, replacing what is there. Without `from`, nothing changes.
void rename(Json& values, const char* from, const char* to) {
  if (const auto it = values.find(from); it != values.end()) {
    values[to] = *it;
    values.erase(from);
  }
}

/// Returns the type of the first widget in a node's "components"; empty if there is none. This component gets
/// the node's "size", "depth" and so on.
std::string findWidgetType(const Json& node) {
  const auto components = node.find("components");
  if (components == node.end()) return {};
  for (const auto& component : *components) {
    const std::string type = component.value("type", "");
    // An unknown type is skipped. A component is made just to ask asWidget, so subclasses such as
    // Sprite count as widgets too.
    if (const auto make = types().find(type); make && make()->asWidget()) return type;
  }
  return {};
}

void expandShortForms(const Json& node, const Add& add) {
  const auto find = [&](const char* key) -> const Json* {
    // A key with the value null counts as absent.
    const auto it = node.find(key);
    return it == node.end() || it->is_null() ? nullptr : &*it;
  };
  Json widget = Json::object();
  for (const char* key : {"size", "pivot", "depth", "color", "touch", "touchSize"})
    if (const Json* value = find(key)) widget[key] = *value;
  // Widget::Create writes alphaAtStart into color.a, so this alpha wins over one given in "color".
  if (const Json* alpha = find("alpha")) widget["alphaAtStart"] = *alpha;
  // Keys inside the short form replace the node's own keys of the same name. `widget` is moved
  // out, so this may run only once per node; the else-if chain below sees to that.
  const auto addWidget = [&](const char* type, Json values) {
    widget.update(values);
    add(type, std::move(widget));
  };
  if (const Json* sprite = find("sprite")) {
    Json values = *sprite;
    rename(values, "name", "spriteName");
    addWidget("Sprite", std::move(values));
  } else if (const Json* label = find("label")) {
    Json values = *label;
    // Inside "label", "size" means the font size. Under its old name it would replace the widget's
    // size in addWidget.
    rename(values, "size", "fontSize");
    addWidget("Label", std::move(values));
  } else if (const Json* picture = find("picture")) {
    addWidget("Picture", *picture);
  } else if (!widget.empty()) {
    const std::string widgetType = findWidgetType(node);
    addWidget(widgetType.empty() ? "Widget" : widgetType.c_str(), Json::object());
  }
  if (const Json* panel = find("panel")) {
    Json values = *panel;
    // A depth in quotes, such as "+1", is relative to the panel around this panel.
    if (const auto depth = values.find("depth"); depth != values.end() && depth->is_string()) {
      // stoi accepts the sign: "+1" gives 1 and "-2" gives -2. A depth without quotes stays in
      // "depth".
      values["above"] = std::stoi(depth->get<std::string>());
      values.erase("depth");
    }
    add("Panel", std::move(values));
  }
  if (const Json* button = find("button")) add("Button", *button);
  if (const Json* anchor = find("anchor")) add("Anchor", *anchor);
  if (const Json* scroll = find("scroll")) add("ScrollView", *scroll);
  if (const Json* grid = find("grid")) add("Grid", *grid);
}
}  // namespace

void addEngineTypes() {
  TYPES(types(), Camera, BoxVolume, SphereVolume, Widget, Sprite, Picture, Label, Panel, UIRoot, Anchor,
        Button, Toggle, Slider, Input, Grid, ScrollView, DragScroll, ScrollBar, FitText, LongText, SideBySide,
        PlacedTween, TweenGroup, Particles, Solid, RigidBody, BodyJoint, AnimationPlayer)
  // The short forms, each with the field that a plain value sets: "sprite": "star" sets "name".
  setShortForms({{"size", ""},
                 {"pivot", ""},
                 {"depth", ""},
                 {"color", ""},
                 {"alpha", ""},
                 {"touch", ""},
                 {"touchSize", ""},
                 {"sprite", "name"},
                 {"label", "text"},
                 {"picture", ""},
                 {"panel", "depth"},
                 {"button", "click"},
                 {"anchor", ""},
                 {"scroll", "vertical"},
                 {"grid", "cell"}},
                expandShortForms);
}
