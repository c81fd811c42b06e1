/*
 * Looks up nodes in the active scene tree by path, and tells whether a press would reach them and
 * what they show. A search splits the path into parts, visits the active nodes from the roots down
 * and compares the parts with each node and its parents, last part first. The press check then
 * picks a widget for the node, takes its point on the surface and asks the touch input which
 * widget is on top there. Nothing is cached, so each call sees the current tree.
 */
#include "engine/play/Shown.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>

#include "engine/base/Names.h"
#include "engine/draw/Renderer.h"
#include "engine/input/Touch.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Controls.h"

namespace {
// Empty parts are dropped: "/Shop//Buy" gives "Shop" and "Buy". The parts point into the caller's
// text, which must outlive them.
std::vector<std::string_view> splitPath(std::string_view path) {
  std::vector<std::string_view> parts;
  while (!path.empty()) {
    const size_t cut = std::min(path.find('/'), path.size());
    if (cut > 0) parts.push_back(path.substr(0, cut));
    path.remove_prefix(std::min(cut + 1, path.size()));
  }
  return parts;
}

/// Returns whether a node matches a part of a path, such as "Row" or "Row#2".
bool isNamed(const Node& node, std::string_view part) {
  const size_t sign = part.rfind('#');
  int wantedNumber = 0;
  if (sign != part.npos) std::from_chars(part.data() + sign + 1, part.data() + part.size(), wantedNumber);
  // Without a number after the last "#", or with 0, the whole part is compared as a plain name.
  if (wantedNumber == 0) return node.name() == part;
  if (node.name() != part.substr(0, sign)) return false;
  int number = 0;
  const auto& siblings = node.parent() ? node.parent()->children() : scenes().roots();
  for (auto& sibling : siblings) {
    // Only active siblings of the same name count. If the first of three rows is inactive, "Row#2"
    // is the third.
    number += sibling->name() == node.name() && sibling->activeSelf();
    if (sibling.get() == &node) break;
  }
  return number == wantedNumber;
}

/// Returns whether the path of a node ends with these parts.
bool pathEndsWith(const Node* node, const std::vector<std::string_view>& parts) {
  // Each part must match the direct parent of the one after it: "Shop/Buy" fits "Main/Shop/Buy",
  // but not "Shop/List/Buy".
  for (auto part = parts.rbegin(); part != parts.rend(); ++part, node = node->parent())
    if (!node || !isNamed(*node, *part)) return false;
  return true;
}

template <class Visit>
void visitActive(Node& node, Visit&& visit) {
  // An inactive node hides its whole branch, so its children needn't be visited.
  if (!node.activeInTree()) return;
  visit(node);
  for (auto& child : node.children()) visitActive(*child, visit);
}
template <class Visit>
void visitActive(Visit&& visit) {
  for (auto& root : scenes().roots()) visitActive(*root, visit);
}

/// Returns the paths of the five visible nodes whose names are most similar to `name`.
std::string similarPaths(std::string_view name) {
  std::vector<std::pair<int, std::string>> pathsByDistance;
  visitActive([&](Node& node) {
    // A name that contains the wanted text counts as one edit away, however long it is. Texts of
    // one or two letters are excluded, since they occur in too many names.
    const bool containsName = name.size() > 2 && node.name().find(name) != std::string::npos;
    pathsByDistance.emplace_back(containsName ? 1 : editDistance(name, node.name()), node.path());
  });
  // Equal distances are ordered by path, which keeps the message the same from run to run.
  std::sort(pathsByDistance.begin(), pathsByDistance.end());
  std::string text;
  for (size_t i = 0; i < std::min<size_t>(pathsByDistance.size(), 5); ++i)
    text += "\n    " + pathsByDistance[i].second;
  return text;
}
}  // namespace

std::vector<Node*> findAllShown(std::string_view path) {
  const auto parts = splitPath(path);
  std::vector<Node*> found;
  if (!parts.empty())
    visitActive([&](Node& node) {
      if (pathEndsWith(&node, parts)) found.push_back(&node);
    });
  return found;
}

Node* findShown(std::string_view path, std::string* why) {
  const std::vector<Node*> found = findAllShown(path);
  if (found.size() == 1) return found[0];
  if (why) {
    *why = std::string(path) + (found.empty() ? " is not shown; nearest:" : " is not the only one:");
    // Only the last part is compared for suggestions, so a wrong parent name still leads to the
    // right node.
    if (const auto parts = splitPath(path); found.empty() && !parts.empty())
      *why += similarPaths(parts.back());
    for (size_t i = 0; i < std::min<size_t>(found.size(), 8); ++i) *why += "\n    " + found[i]->path();
  }
  return nullptr;
}

Widget* widgetOf(Node& node) {
  if (Widget* widget = node.get<Widget>()) return widget;
  Widget* first = nullptr;
  for (Widget* widget : node.allBelow<Widget>()) {
    if (!widget->active()) continue;
    if (widget->touch) return widget;
    // Kept as the fallback while the search goes on for a widget that takes touches.
    if (!first) first = widget;
  }
  return first;
}

// The checks go from the widget itself to what lies over it, and the first that fails gives the
// reason. A widget without `touch` passes when nothing at all takes the press, since a text need
// not react.
bool canTouch(Node& node, std::string* why) {
  const auto fail = [&](std::string text) {
    if (why) *why = node.path() + " " + std::move(text);
    return false;
  };
  const Widget* widget = widgetOf(node);
  if (!widget) return fail("has no widget");
  // Many touch areas have the alpha 0 on purpose.
  if (widget->shownAlpha() < 0.05f && widget->alpha() > 0) return fail("is not visible");
  const Vec2 at = Touch::pixelOf(*widget), surface = surfaceSize();
  if (at.x < 0 || at.y < 0 || at.x > surface.x || at.y > surface.y) return fail("is outside the screen");
  // Presses on a text or an image go to the nearest touchable node above it.
  const Node* owner = &widget->node();
  // Starts at the widget's own node. If no node up to the root takes touches, `owner` stays that
  // node.
  for (const Node* above = owner; above; above = above->parent())
    if (const Widget* area = above->get<Widget>(); area && area->touch) {
      owner = above;
      break;
    }
  const Widget* top = touch().widgetAt(at);
  // No widget takes a press here. That is an error only for a widget that should take it.
  if (!top) return widget->touch ? fail("takes no press: its panel cuts it off, or ignores presses") : true;
  // The widget on top may be the owner, something inside it, or another part of the node that was
  // asked for.
  if (top->node().isWithin(*owner) || top->node().isWithin(node)) return true;
  if (!widget->touch && owner->isWithin(top->node())) return true;  // a text on its button
  return fail("is covered by " + top->node().path());
}

std::string textOf(const Node& node) {
  // An input comes first, so that its own text is returned and not that of a label below it.
  if (const Input* input = node.get<Input>()) return input->text();
  const Label* label = node.get<Label>();
  if (!label)
    for (const Label* below : node.allBelow<Label>())
      if (below->active()) {
        label = below;
        break;
      }
  return label ? label->text : "";
}

float pixelsPerUnit() { return surfaceSize().y / UIRoot::kScreenHeight; }

std::string printTree(Node* from) {
  std::string text;
  // A lambda can't name itself, so it receives itself as `self` to call itself for the children.
  const auto print = [&](const auto& self, Node& node, int depth) -> void {
    if (!node.activeInTree()) return;
    const Widget* widget = node.get<Widget>();
    const Panel* panel = node.get<Panel>();
    // Leaves out the children too. A widget with alpha 0 that takes touches is still listed,
    // because it can be pressed.
    if ((widget && widget->alpha() <= 0 && !widget->touch) || (panel && panel->alpha <= 0)) return;
    text += std::string(size_t(depth) * 2, ' ') + node.name();
    if (const Label* label = node.get<Label>()) text += " \"" + label->text + "\"";
    if (const Input* input = node.get<Input>()) text += " typed \"" + input->text() + "\"";
    if (const Sprite* sprite = node.get<Sprite>()) text += " <" + sprite->spriteName + ">";
    if (const Toggle* toggle = node.get<Toggle>()) text += toggle->on ? " on" : " off";
    if (panel) text += " panel " + std::to_string(panel->drawDepth());
    if (widget && widget->touch) text += " *";
    if (widget) {
      // On a surface 800 pixels wide with 2 pixels per unit, pixel 500 becomes (500 - 400) / 2 =
      // 50.
      const Vec2 at = (Touch::pixelOf(*widget) - surfaceSize() / 2.0f) / pixelsPerUnit();
      text += fmt::format(" ({:.0f}, {:.0f})", at.x, at.y);
    }
    text += '\n';
    for (auto& child : node.children()) self(self, *child, depth + 1);
  };
  if (from)
    print(print, *from, 0);
  else
    for (auto& root : scenes().roots()) print(print, *root, 0);
  return text;
}
