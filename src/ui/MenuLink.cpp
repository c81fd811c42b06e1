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
/// What the game knows about a screen: how to open it, and what its buttons show.
struct ScreenLink {
  std::function<void()> open;
  std::string badge;
  bool hasHand = false, isShining = false;
};
ScreenLink& linkOf(std::string_view name) {
  static auto& links = *new std::map<std::string, ScreenLink, std::less<>>;
  const auto at = links.find(name);
  return at != links.end() ? at->second : links[std::string(name)];
}
std::vector<Ref<MenuLink>>& buttons() {
  static auto& buttons = *new std::vector<Ref<MenuLink>>;
  return buttons;
}
}  // namespace

void MenuLink::Register(ScreenName screen, std::function<void()> open) {
  linkOf(screen.name()).open = std::move(open);
  UpdateBadgesAndEffects();
}
void MenuLink::Remove(ScreenName screen) {
  linkOf(screen.name()).open = {};
  UpdateBadgesAndEffects();
}
bool MenuLink::IsRegistered(ScreenName screen) { return bool(linkOf(screen.name()).open); }

void MenuLink::OpenByName(std::string_view name) {
  const auto open = linkOf(name).open;  // a copy, because `open` may remove the link
  if (!open) return;                    // the offer or festival has just ended
  if (GameMgr::CanNextPanelShow()) open();
}

// ---- badges and effects

void MenuLink::SetBadge(ScreenName screen, int number) {
  SetBadge(screen, number == 0 ? "" : number < 0 ? "!" : std::to_string(number));
}
void MenuLink::SetBadge(ScreenName screen, std::string_view sign) {
  linkOf(screen.name()).badge = sign;
  UpdateBadgesAndEffects();
}
void MenuLink::ShowPointingHand(ScreenName screen, bool on) {
  linkOf(screen.name()).hasHand = on;
  UpdateBadgesAndEffects();
}
void MenuLink::SetShining(ScreenName screen, bool on) {
  linkOf(screen.name()).isShining = on;
  UpdateBadgesAndEffects();
}

void MenuLink::UpdateBadgesAndEffects() {
  std::erase_if(buttons(), [](auto& button) { return !button; });
  for (const auto& button : std::vector(buttons())) button->ShowBadgeAndEffects();
}

void MenuLink::ShowBadgeAndEffects() {
  const ScreenLink& link = linkOf(to);
  const bool isUsable = link.open && !GameData::Instance().netData.playOnOffline;
  auto* button = node().get<UIBadgeButton>();
  if (button) button->SetText(isUsable ? link.badge : "");
  // Only the buttons of the menu have a UIBadgeButton. Other buttons that open the same screen, such as a
  // plus button, get no hand. The tutorial shows its own hand.
  const bool isTutorialOn = GameMgr::Exists() && GameMgr::Instance().IsTutorialing();
  PointingHand::SetVisible(node(), isUsable && link.hasHand && button && !isTutorialOn);
  auto* light = node().get<FlowLightEffect>();
  if (!light && link.isShining) {
    light = &node().add<FlowLightEffect>();
    light->interval = 4;
    // The buttons shine one after the other, from the right edge of the screen to the left edge.
    constexpr float kScreenWidth = 800;
    light->StartAt(0.5f + node().position().x / kScreenWidth);
  }
  if (light) light->setEnabled(isUsable && link.isShining);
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
  if (auto* button = node().get<Button>()) button->onClick.connect(*this, [this] { OpenByName(to); });
  buttons().push_back(this);
}

void MenuLink::Check(const LayoutFault& fault) {
  if (!to.empty() && !ScreenName::IsKnown(to)) fault("to", "no such screen: " + to);
}
