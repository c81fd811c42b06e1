/*
 * Connects menu buttons to the functions that open screens, through a table keyed by door name.
 * The table holds each door's function and signs, so either can be set before a button exists; a
 * button reads them when enabled, and every change refreshes all buttons. A press looks the
 * function up again at that moment.
 */
#include "ui/MenuDoor.h"

#include <map>
#include <vector>

#include "data/GameData.h"
#include "data/NetData.h"
#include "engine/ui/Controls.h"
#include "ui/GameMgr.h"
#include "ui/UIBadgeButton.h"
#include "ui/effects/FlowLightEffect.h"
#include "ui/effects/PointingHand.h"

namespace {
struct Place {
  std::function<void()> open;
  std::string badge;
  bool pointed = false, shines = false;
};
// Creates an empty entry for a name not seen before. References stay valid, since a map doesn't
// move its entries.
Place& place(std::string_view name) {
  static auto& places = *new std::map<std::string, Place, std::less<>>;
  const auto at = places.find(name);
  return at != places.end() ? at->second : places[std::string(name)];
}
std::vector<Ref<MenuDoor>>& buttons() {
  static auto& buttons = *new std::vector<Ref<MenuDoor>>;
  return buttons;
}
}  // namespace

void MenuDoor::Hang(Door door, std::function<void()> open) {
  place(door.name()).open = std::move(open);
  UpdateSigns();
}
void MenuDoor::Remove(Door door) {
  // The signs stay in the entry and show again if the door is hung again.
  place(door.name()).open = {};
  UpdateSigns();
}
bool MenuDoor::Has(Door door) { return bool(place(door.name()).open); }

void MenuDoor::Enter(std::string_view name) {
  const auto open = place(name).open;  // a copy: it may take its own door away
  if (!open) return;                   // an offer, or a festival, that ended under the finger
  // A press while a panel slides in is dropped, not kept for later.
  if (GameMgr::CanNextPanelShow()) open();
}

// ---- signs

void MenuDoor::Badge(Door door, int number) {
  // Any negative number gives "!", and 3 gives "3".
  Badge(door, number == 0 ? "" : number < 0 ? "!" : std::to_string(number));
}
void MenuDoor::Badge(Door door, std::string_view sign) {
  place(door.name()).badge = sign;
  UpdateSigns();
}
void MenuDoor::Point(Door door, bool on) {
  place(door.name()).pointed = on;
  UpdateSigns();
}
void MenuDoor::Shine(Door door, bool on) {
  place(door.name()).shines = on;
  UpdateSigns();
}

void MenuDoor::UpdateSigns() {
  std::erase_if(buttons(), [](auto& button) { return !button; });
  // Iterates over a copy, so a button created meanwhile can't invalidate the loop.
  for (const auto& button : std::vector(buttons())) button->ShowSigns();
}

void MenuDoor::ShowSigns() {
  const Place& its = place(to);
  // Nothing calls to a door that is not there.
  const bool online = its.open && !GameData::Instance().netData.playOnOffline;
  auto* button = node().get<UIBadgeButton>();
  if (button) button->Say(online ? its.badge : "");
  // A small plus may lead there too: one hand will do. The lesson has its own.
  const bool lesson = GameMgr::Exists() && GameMgr::Instance().IsTutorialing();
  PointingHand::At(node(), online && its.pointed && button && !lesson);
  auto* light = node().get<FlowLightEffect>();
  // The effect is added when first needed, then only switched on and off.
  if (!light && its.shines) {
    light = &node().add<FlowLightEffect>();
    light->interval = 4;
    // The value depends on the horizontal position, so neighbours differ: x -200 gives 0.25, x 200
    // gives 0.75.
    light->Spread(0.5f + node().position().x / 800);
  }
  if (light) light->setEnabled(online && its.shines);
}

// Skips buttons without a `UIBadgeButton`, even if they lead to the same door.
Node* MenuDoor::ButtonTo(Door door) {
  for (const auto& button : buttons())
    if (button && button->to == door.name() && button->node().activeInTree() &&
        button->node().get<UIBadgeButton>())
      return &button->node();
  return nullptr;
}

// ---- the button

void MenuDoor::Create() {
  if (auto* button = node().get<Button>()) button->onClick.connect(*this, [this] { Enter(to); });
  buttons().push_back(this);
}

void MenuDoor::Check(const LayoutFault& fault) {
  // `to` is a plain string, so the compile-time check of `Door` doesn't cover it. An empty name is
  // accepted.
  if (!to.empty() && !Door::Known(to)) fault("to", "no such door: " + to);
}
