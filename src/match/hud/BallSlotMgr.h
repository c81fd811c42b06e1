#pragma once
#include <array>

#include "engine/ui/Widget.h"

/// The slots with the balls that each player still has to pot: 0 to 6 at the left, 7 to 13 at the right.
class BallSlotMgr : public Component {
 public:
  static constexpr int kSlotsPerPlayer = 7, kSlots = 2 * kSlotsPerPlayer;
  void Create() override;
  void FillBall(int id, int ballId);           ///< `id`: the slot; `ballId` -1: empties it
  void UpdateUI_FillBallColor(int curPlayId);  ///< only the slots of the player in turn are bright
  void UpdateUI_LightColor(int id);            ///< only this slot is bright
  void ClearSlot();
  /// True when neither player has the turn: `FillBall` and `UpdateUI_FillBallColor` then do nothing.
  void SetAllGray(bool gray) { m_IsAllGray = gray; }

 private:
  struct Slot {
    Ref<Sprite> icon;
    int fillId = -1;  ///< the ball; -1: empty
  };
  std::array<Slot, kSlots> m_BallSlots;
  bool m_IsAllGray = false;
};
