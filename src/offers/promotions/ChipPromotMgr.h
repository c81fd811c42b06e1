#pragma once
#include <cstdint>

#include "offers/promotions/PromotionDlgCtr.h"

struct ChipPromotionData;

/// After a match that has cost most of the purse the house offers coins, for a while: also after the game was
/// closed and opened again. The player's record remembers it.
struct ChipPromotMgr {
  /// The result of an online match was left.
  static void OnExitRoom();
  /// The offer that still runs comes back. Quietly.
  static void Init();
  static void ShowDlg(int64_t loss);
  static void ShowSample();  ///< nobody remembers it
  /// Was this fee so much of what the player had?
  static bool IsHeavy(int64_t fee, int64_t coinsLeft, bool isAllIn);

 private:
  static void AddDlg(const ChipPromotionData& row, int64_t seconds);
};

/// A kind hand pushes coins across the table.
class ChipPromotDlgCtr : public PromotionDlgCtr {
 public:
  FIELDS(PromotionDlgCtr, chipNumLabel, offerLabel, push)
  Ref<Label> chipNumLabel, offerLabel;
  Ref<Node> push;  ///< hand and coins: they come in from above

  void Create() override;
  void Enable() override;
  void BeforeDestroy() override;

 private:
  Vec3 at_{0};
};
