#pragma once
#include "data/Members.h"
#include "data/tables/Table.h"

/// The cue that a promotion shows.
struct PromotionItemData : RowsById<PromotionItemData> {
  int m_Id = 0, m_SubId1 = 0;

  MEMBERS(m_Id, m_SubId1)

  static int GetSubId(int promotionId) {
    const auto* row = GetDataById(promotionId);
    return row ? row->m_SubId1 : -1;
  }
};
