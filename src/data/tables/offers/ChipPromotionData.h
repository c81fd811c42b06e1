#pragma once
#include <cstdint>
#include <string>

#include "data/Members.h"
#include "data/tables/Table.h"

/// An offer of coins after a loss. The rows are sorted by the coins offered.
struct ChipPromotionData : Rows<ChipPromotionData> {
  int m_Id = 0;
  std::string m_BillPrice;  ///< product code
  float m_Price = 0;
  int64_t m_ChipNum = 0, m_StandardChipNum = 0;  ///< coins offered; usual coins for the price
  float m_OfferTimes = 0;                        ///< bonus as a fraction of the usual coins
  int m_LimitTime = 0;                           ///< seconds that the offer lasts
  int m_WaitNextTime = 0, m_MaxBuyTimes = 0;     ///< no effect

  MEMBERS(m_Id, m_BillPrice, m_Price, m_ChipNum, m_StandardChipNum, m_OfferTimes, m_LimitTime, m_WaitNextTime,
          m_MaxBuyTimes)

  bool AdFree() const { return false; }  ///< no offer removes the ads

  static ChipPromotionData* GetDataById(int id) {
    return Datas().Find([id](const ChipPromotionData& row) { return row.m_Id == id; });
  }
  /// Returns the first offer with at least as many coins as the loss, otherwise the largest offer. Null only
  /// if there are no offers.
  static ChipPromotionData* GetDataByLoss(int64_t loss) {
    auto* enough = Datas().Find([loss](const ChipPromotionData& row) { return row.m_ChipNum >= loss; });
    return enough ? enough : Datas().At(Datas().size() - 1);
  }
};
