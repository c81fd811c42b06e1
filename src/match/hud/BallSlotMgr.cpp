#include "match/hud/BallSlotMgr.h"

#include <string>

#include "engine/scene/Node.h"

namespace {
constexpr float kFirst = 107, kPitch = 26;
constexpr Color kMask{0.5490196f, 0.5490196f, 0.5490196f, 1}, kNormal{1, 1, 1, 1};

Sprite& piece(Node& parent, const char* name, const char* art, float size, int depth) {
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
    slot.setX(k < 7 ? -kFirst - kPitch * float(k) : kFirst + kPitch * float(k - 7));
    piece(slot, "hole", "kit:ball_slot", 25, 2);
    m_BallSlots[size_t(k)].icon = &piece(slot, "icon", "", 23, 3);
  }
  ClearSlot();
}

void BallSlotMgr::FillBall(int id, int ballId) {
  if (m_IsAllGray || id < 0 || id >= kSlots) return;
  Slot& slot = m_BallSlots[size_t(id)];
  slot.fillId = ballId;
  SetItemVisible(slot.icon, ballId >= 0);
  if (ballId > 0) slot.icon->setSprite("play:ball_icon" + std::to_string(ballId - 1));
}

void BallSlotMgr::UpdateUI_FillBallColor(int curPlayId) {
  if (m_IsAllGray || curPlayId < 0) return;
  for (int k = 0; k < kSlots; ++k)
    m_BallSlots[size_t(k)].icon->color = (k < 7) == (curPlayId == 0) ? kNormal : kMask;
}

void BallSlotMgr::UpdateUI_LightColor(int id) {
  for (int k = 0; k < kSlots; ++k) m_BallSlots[size_t(k)].icon->color = k == id ? kNormal : kMask;
}

void BallSlotMgr::ClearSlot() {
  for (Slot& slot : m_BallSlots) {
    slot.fillId = -1;
    SetItemVisible(slot.icon, false);
  }
}
