/*
 * Builds a row of slots on each side of the middle and shows balls in them. Create makes the nodes
 * once, and the other methods only change the icons' image, visibility and colour. They use the
 * icons without a check, so Create must run first.
 */
#include "match/hud/BallSlotMgr.h"

#include <string>

#include "engine/scene/Node.h"

namespace {
constexpr float kFirstX = 107, kSlotDistance = 26, kHoleSize = 25, kBallSize = 23;  // design units
constexpr Color kDark{0.5490196f, 0.5490196f, 0.5490196f, 1}, kBright{1, 1, 1, 1};

Sprite& addSprite(Node& parent, const char* name, const char* art, float size, int depth) {
  auto& sprite = Node::create(name, &parent).add<Sprite>();
  sprite.setSprite(art);
  sprite.size = {size, size};
  sprite.depth = depth;
  return sprite;
}
}  // namespace

void BallSlotMgr::Create() {
  for (int k = 0; k < kSlots; ++k) {
    Node& slot = Node::create("slot" + std::to_string(k), &node());
    const float distanceFromMiddle = kFirstX + kSlotDistance * float(k % kSlotsPerPlayer);
    // Both rows count outward from the middle: slot 0 is at -107 and slot 6 at -263, slot 7 at 107
    // and slot 13 at 263.
    slot.setX(k < kSlotsPerPlayer ? -distanceFromMiddle : distanceFromMiddle);
    addSprite(slot, "hole", "kit:ball_slot", kHoleSize, /*depth=*/2);
    m_BallSlots[size_t(k)].icon = &addSprite(slot, "icon", /*art=*/"", kBallSize, /*depth=*/3);
  }
  ClearSlot();
}

void BallSlotMgr::FillBall(int id, int ballId) {
  if (m_IsAllGray || id < 0 || id >= kSlots) return;
  Slot& slot = m_BallSlots[size_t(id)];
  slot.fillId = ballId;
  SetItemVisible(slot.icon, ballId >= 0);
  // The names of the images count from 0, the balls from 1.
  if (ballId > 0) slot.icon->setSprite("play:ball_icon" + std::to_string(ballId - 1));
}

void BallSlotMgr::UpdateUI_FillBallColor(int curPlayId) {
  // Player 0 has the left row, and a higher number means the right one. A negative number leaves
  // the colours as they are.
  if (m_IsAllGray || curPlayId < 0) return;
  for (int k = 0; k < kSlots; ++k)
    m_BallSlots[size_t(k)].icon->color = (k < kSlotsPerPlayer) == (curPlayId == 0) ? kBright : kDark;
}

void BallSlotMgr::UpdateUI_LightColor(int id) {
  // An id that is no slot, such as -1, darkens all of them.
  for (int k = 0; k < kSlots; ++k) m_BallSlots[size_t(k)].icon->color = k == id ? kBright : kDark;
}

void BallSlotMgr::ClearSlot() {
  for (Slot& slot : m_BallSlots) {
    slot.fillId = -1;
    SetItemVisible(slot.icon, false);
  }
}
