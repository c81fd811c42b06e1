#pragma once
#include <cstdint>

#include "offers/promotions/PromotionDlgCtr.h"

struct ChipPromotionData;

/// Offers coins for a limited time after a match that has cost most of the player's coins. The offer is
/// stored in the player's record and continues after a restart of the game.
struct ChipPromotMgr {
  /// Call when the player leaves the result screen of an online match.
  static void OnExitRoom();
  /// Adds the stored offer again if its time isn't over. Doesn't open it.
  static void Init();
  static void ShowDlg(int64_t loss);
  static void ShowSample();  ///< not stored
  /// Returns whether the entry fee was most of the player's coins: over 51 %, or over 80 % in an all-in
  /// match.
  static bool IsHeavy(int64_t fee, int64_t coinsLeft, bool isAllIn);

 private:
  static void AddDlg(const ChipPromotionData& row, int64_t seconds);
};

/// The poster of this offer: a hand pushes coins across the table.
class ChipPromotDlgCtr : public PromotionDlgCtr {
 public:
  FIELDS(PromotionDlgCtr, chipNumLabel, offerLabel, push)
  Ref<Label> chipNumLabel, offerLabel;
  Ref<Node> push;  ///< hand and coins, which slide in from above

  void Create() override;
  void Enable() override;
  void BeforeDestroy() override;

 private:
  Vec3 at_{0};
};
