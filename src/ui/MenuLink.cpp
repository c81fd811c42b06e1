#include "ui/MenuLink.h"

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
Place& place(std::string_view name) {
  static auto& places = *new std::map<std::string, Place, std::less<>>;
  const auto at = places.find(name);
  return at != places.end() ? at->second : places[std::string(name)];
}
std::vector<Ref<MenuLink>>& buttons() {
  static auto& buttons = *new std::vector<Ref<MenuLink>>;
  return buttons;
}
}  // namespace

void MenuLink::Register(ScreenName screen, std::function<void()> open) {
  place(screen.name()).open = std::move(open);
  UpdateSigns();
}
void MenuLink::Remove(ScreenName screen) {
  place(screen.name()).open = {};
  UpdateSigns();
}
bool MenuLink::Has(ScreenName screen) { return bool(place(screen.name()).open); }

void MenuLink::Enter(std::string_view name) {
  const auto open = place(name).open;  // a copy, because `open` may remove the link
  if (!open) return;                   // the offer or festival has just ended
  if (GameMgr::CanNextPanelShow()) open();
}

// ---- signs

void MenuLink::Badge(ScreenName screen, int number) {
  Badge(screen, number == 0 ? "" : number < 0 ? "!" : std::to_string(number));
}
void MenuLink::Badge(ScreenName screen, std::string_view sign) {
  place(screen.name()).badge = sign;
  UpdateSigns();
}
void MenuLink::Point(ScreenName screen, bool on) {
  place(screen.name()).pointed = on;
  UpdateSigns();
}
void MenuLink::Shine(ScreenName screen, bool on) {
  place(screen.name()).shines = on;
  UpdateSigns();
}

void MenuLink::UpdateSigns() {
  std::erase_if(buttons(), [](auto& button) { return !button; });
  for (const auto& button : std::vector(buttons())) button->ShowSigns();
}

void MenuLink::ShowSigns() {
  const Place& its = place(to);
  // A button that opens nothing has no badge and no effects.
  const bool online = its.open && !GameData::Instance().netData.playOnOffline;
  auto* button = node().get<UIBadgeButton>();
  if (button) button->SetText(online ? its.badge : "");
  // A plus button may open the same screen, but only the menu button gets a hand. The tutorial has
  // another hand.
  const bool lesson = GameMgr::Exists() && GameMgr::Instance().IsTutorialing();
  PointingHand::At(node(), online && its.pointed && button && !lesson);
  auto* light = node().get<FlowLightEffect>();
  if (!light && its.shines) {
    light = &node().add<FlowLightEffect>();
    light->interval = 4;
    light->Spread(0.5f + node().position().x / 800);
  }
  if (light) light->setEnabled(online && its.shines);
}

Node* MenuLink::FindButton(ScreenName screen) {
  for (const auto& button : buttons())
    if (button && button->to == screen.name() && button->node().activeInTree() &&
        button->node().get<UIBadgeButton>())
      return &button->node();
  return nullptr;
}

// ---- the button

void MenuLink::Create() {
  if (auto* button = node().get<Button>()) button->onClick.connect(*this, [this] { Enter(to); });
  buttons().push_back(this);
}

void MenuLink::Check(const LayoutFault& fault) {
  if (!to.empty() && !ScreenName::Known(to)) fault("to", "no such screen: " + to);
}
