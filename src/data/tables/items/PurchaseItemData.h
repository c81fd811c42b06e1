#pragma once
#include "data/Members.h"
#include "data/tables/Table.h"

/// A pack of the coin and gem stores, found by its position: 0 to 5 are coins, 6 to 11 gems, then starter
/// packs.
struct PurchaseItemData : Rows<PurchaseItemData> {
  int m_Id = 0, m_Type = 0, m_SubId = 0, m_Num = 0, m_Price = 0;

  MEMBERS(m_Id, m_Type, m_SubId, m_Num, m_Price)

  static const PurchaseItemData* GetPurchaseItemDataById(int pack) { return Datas().At(pack); }
};
