#pragma once
#include <cstdint>
#include <string_view>

#include "offers/promotions/PromotionDlgCtr.h"

struct ChipPromotionData;

/// Offers coins for a limited time after a match that has cost most of the player's coins. The offer is
/// stored in the player's record and continues after a restart of the game.
struct ChipPromotMgr {
  /// Call when the player leaves the result screen of an online match.
  static void OnExitRoom();
  /// Adds the stored offer again if at least 30 seconds of its time are left. Doesn't open it.
  static void Init();
  /// Removes the stored offer if it sells this product. Call when the product was bought.
  static void OnBought(std::string_view sku);
  /// Adds an offer for this loss, and opens it when the player is in the menu and no dialog is open.
  static void ShowDlg(int64_t loss);
  static void ShowSample();  ///< adds an offer that isn't stored
  /// Returns whether the player has lost most of the coins by the entry fee: at least 51 %, or over 80 % in
  /// an all-in match. `coinsLeft`: the coins after the match.
  static bool IsHeavyLoss(int64_t fee, int64_t coinsLeft, bool isAllIn);

 private:
  static void AddDlg(const ChipPromotionData& row, int64_t secondsLeft);
};

/// The poster of an offer from `ChipPromotMgr`: a hand pushes coins across the table.
class ChipPromotDlgCtr : public PromotionDlgCtr {
 public:
  FIELDS(PromotionDlgCtr, chipNumLabel, offerLabel, push)
  Ref<Label> chipNumLabel, offerLabel;
  Ref<Node> push;  ///< hand and coins, which slide in from above

  void Create() override;
  void Enable() override;
  void BeforeDestroy() override;

 private:
  Vec3 pushPosition_{0};  ///< in the layout
};
