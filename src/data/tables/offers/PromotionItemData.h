#pragma once
#include "data/Members.h"
#include "data/tables/Table.h"

/// The cue that a promotion shows.
struct PromotionItemData : RowsById<PromotionItemData> {
  int m_Id = 0;
  int m_SubId1 = 0;  ///< id of the cue

  MEMBERS(m_Id, m_SubId1)

  /// Returns the id of the cue; -1 for an unknown promotion.
  static int GetSubId(int promotionId) {
    const auto* row = GetDataById(promotionId);
    return row ? row->m_SubId1 : -1;
  }
};
