#include "ui/effects/PointingHand.h"

#include <algorithm>
#include <vector>

#include "engine/scene/Scenes.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Widget.h"

namespace {
/// The hands that are shown, in the order in which they appeared.
std::vector<Ref<PointingHand>>& hands() {
  static auto& hands = *new std::vector<Ref<PointingHand>>;
  return hands;
}
}  // namespace

void PointingHand::ShowOnlyNewest() {
  std::erase_if(hands(), [](auto& hand) { return !hand; });
  for (const auto& hand : hands())
    if (auto* panel = hand->node().get<Panel>()) panel->alpha = hand == hands().back() ? 1 : 0;
}

void PointingHand::SetVisible(Node& target, bool on, bool fromAbove) {
  Node* hand = target.find("pointingHand");
  if (!hand && !on) return;
  if (!hand) {
    hand = instantiate("menu/PointingHand", &target, /*active=*/false);
    if (!hand) return;
    hand->setName("pointingHand");
    hand->getOrAdd<Panel>().above = 1;  // drawn above the neighbours
    hand->add<PointingHand>();
  }
  hand->get<PointingHand>()->on_ = on;
  hand->get<PointingHand>()->fromAbove_ = fromAbove;
  SetItemVisible(hand, on);
}

void PointingHand::Enable() {
  if (!on_) return node().setActive(false);         // showing the screen has activated the hand
  constexpr float kDistance = 22, kSeconds = 0.8f;  // of the hand's movement
  const Node& target = *node().parent();
  const Widget* widget = target.get<Widget>();
  const Vec2 half = widget ? widget->size * 0.5f : Vec2(0);
  // Distance of the fingertip from the edges. It is larger at the side, where a neighbour may be.
  const Vec2 inset{std::min(half.x / 2, 22.0f), 12};
  // The hand touches a corner from outside, so that the text of the target stays readable. In the lower
  // quarter of the screen, there is only space above the target.
  constexpr float kLowerQuarter = -0.5f;  // its upper end: world units, the screen reaches from -1 to 1
  const float up =
      fromAbove_ || target.worldPosition().y < kLowerQuarter ? 1.0f : -1.0f;  // 1: from above, -1: from below
  const Vec3 tip{half.x - inset.x, up * std::max(half.y - inset.y, 0.0f), 0};
  const Vec3 diagonal = Vec3(1, up, 0) * 0.7f;  // about 1 long
  node().setEuler({0, 0, up > 0 ? 135.0f : 45.0f});
  bobbing_ = tween(*this, localPosition(node()), tip, kSeconds).from(tip + diagonal * kDistance);
  bobbing_.loops(Tween::kEndless);
  hands().push_back(this);
  ShowOnlyNewest();
}

void PointingHand::Disable() {
  bobbing_.kill();
  std::erase(hands(), Ref<PointingHand>(this));
  ShowOnlyNewest();
}
