#include "engine/ui/UiTypes.h"

#include "engine/draw/Camera.h"
#include "engine/draw/Casts.h"
#include "engine/scene/LayoutFormat.h"
#include "engine/ui/Controls.h"
#include "engine/ui/FitText.h"
#include "engine/ui/Label.h"
#include "engine/ui/Panel.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/SideBySide.h"
#include "engine/ui/UiTweens.h"
#include "engine/ui/Widget.h"

namespace {
/// The long form of a short one: "x" becomes { key: "x" }.
Json longForm(const Json& value, const char* key) {
  if (value.is_object()) return value;
  return Json{{key, value}};
}
void rename(Json& values, const char* from, const char* to) {
  if (const auto it = values.find(from); it != values.end()) {
    values[to] = *it;
    values.erase(from);
  }
}

void expand(const Json& node, const std::function<void(std::string, Json)>& add) {
  const char* widgetKeys[] = {"size", "pivot", "depth", "color", "touch", "touchSize"};
  Json widget = Json::object();
  for (const char* key : widgetKeys)
    if (const auto it = node.find(key); it != node.end()) widget[key] = *it;
  const auto pick = [&](const char* type, Json values) {
    Json merged = widget;
    merged.update(values);
    if (const auto it = node.find("alpha"); it != node.end()) merged["alphaAtStart"] = *it;
    add(type, std::move(merged));
  };
  if (const auto sprite = node.find("sprite"); sprite != node.end()) {
    Json values = longForm(*sprite, "name");
    rename(values, "name", "spriteName");
    pick("Sprite", std::move(values));
  } else if (const auto label = node.find("label"); label != node.end()) {
    Json values = longForm(*label, "text");
    rename(values, "size", "fontSize");
    pick("Label", std::move(values));
  } else if (const auto picture = node.find("picture"); picture != node.end()) {
    Json values = longForm(*picture, "texture");
    rename(values, "texture", "textureName");
    pick("Picture", std::move(values));
  } else if (node.contains("size") || node.contains("touch")) {
    pick("Widget", Json::object());
  }
  if (const auto panel = node.find("panel"); panel != node.end()) {
    Json values = longForm(*panel, "depth");
    if (const auto depth = values.find("depth"); depth != values.end() && depth->is_string()) {
      values["above"] = std::stoi(depth->get<std::string>());
      values.erase("depth");
    }
    add("Panel", std::move(values));
  }
  if (const auto it = node.find("button"); it != node.end()) {
    Json values = it->is_boolean() ? Json::object() : longForm(*it, "click");
    add("Button", std::move(values));
  }
  if (const auto it = node.find("anchor"); it != node.end()) add("Anchor", *it);
  if (const auto it = node.find("scroll"); it != node.end()) add("ScrollView", *it);
  if (const auto it = node.find("grid"); it != node.end()) add("Grid", *it);
}
}  // namespace

void addEngineTypes() {
  TYPES(types(), Camera, BoxVolume, SphereVolume, Widget, Sprite, Picture, Label, Panel, UIRoot, Anchor, Button, Toggle,
        Slider, Input, Grid, ScrollView, DragScroll, ScrollBar, FitText, SideBySide,
        PlacedTween, TweenGroup)
  setShorthands({"size", "pivot", "depth", "color", "alpha", "touch", "touchSize", "sprite", "label", "picture", "panel",
                 "button", "anchor", "scroll", "grid"},
                expand);
}
