#include "ui/effects/PointingHand.h"

#include <vector>

#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Widget.h"

namespace {
/// Those that are up, in the order in which they came.
std::vector<Ref<PointingHand>>& hands() {
  static auto& hands = *new std::vector<Ref<PointingHand>>;
  return hands;
}
}  // namespace

bool PointingHand::LeadsToTable() {
  const PlayerData& player = GameData::Instance().playerData;
  return player.statis_8ball.PlayCount() + player.statis_9ball.PlayCount() == 0;
}

void PointingHand::ShowLast() {
  std::erase_if(hands(), [](auto& hand) { return !hand; });
  for (const auto& hand : hands())
    if (auto* panel = hand->node().get<Panel>()) panel->alpha = hand == hands().back() ? 1 : 0;
}

void PointingHand::At(Node& target, bool on, From from) {
  Node* hand = target.find("pointingHand");
  if (!hand && !on) return;
  if (!hand) {
    hand = instantiate("menu/PointingHand", &target, false);
    if (!hand) return;
    hand->setName("pointingHand");
    hand->getOrAdd<Panel>().above = 1;  // over the neighbours
    hand->add<PointingHand>();
  }
  hand->get<PointingHand>()->on_ = on;
  hand->get<PointingHand>()->from_ = from;
  SetItemVisible(hand, on);
}

void PointingHand::Enable() {
  if (!on_) return node().setActive(false);  // whoever showed the bar revived it
  constexpr float kWay = 22, kSeconds = 0.8f;
  const Node& target = *node().parent();
  const Widget* widget = target.get<Widget>();
  const Vec2 half = widget ? widget->size * 0.5f : Vec2(0);
  if (from_ == From::Right) {
    node().setPosition({0, 0, 0});
    node().setEuler({0, 0, 90});
    bobbing_ = tween(*this, localX(node()), half.x, kSeconds).from(half.x + kWay).loops(-1);
  } else {
    // At the lower edge of the screen there is only room above.
    const float side = from_ == From::Above || target.worldPosition().y < -0.5f ? 1.0f : -1.0f;
    const float at = side * half.y * 0.6f;
    // What stands over the target shall be read all the same.
    node().setX(from_ == From::Above ? half.x * 1.4f : 0);
    node().setEuler({0, 0, side > 0 ? 180.0f : 0.0f});
    bobbing_ = tween(*this, localY(node()), at, kSeconds).from(at + side * kWay).loops(-1);
  }
  hands().push_back(this);
  ShowLast();
}

void PointingHand::Disable() {
  bobbing_.kill();
  std::erase(hands(), Ref<PointingHand>(this));
  ShowLast();
}
