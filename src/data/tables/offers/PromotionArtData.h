#pragma once
#include <string>

#include "data/Members.h"
#include "data/tables/Table.h"

/// The art of a promotion: the downloaded file that contains its poster (`m_DlgName`), and the sprite of its
/// button (`m_BtnName`).
struct PromotionArtData : Rows<PromotionArtData> {
  int m_Id = 0, m_SubId = 0, m_Type = 0;
  std::string m_DlgName, m_BtnName;

  MEMBERS(m_Id, m_SubId, m_Type, m_DlgName, m_BtnName)

  static const PromotionArtData* GetPromotionArtData(int row) { return Datas().At(row); }
  /// These two return "" for an unknown promotion.
  static std::string GetBtnName(int id, int subId) { return Name(id, subId, &PromotionArtData::m_BtnName); }
  static std::string GetDlgName(int id, int subId) { return Name(id, subId, &PromotionArtData::m_DlgName); }

 private:
  static std::string Name(int id, int subId, std::string PromotionArtData::*name) {
    const auto* found = Datas().Find([=](const auto& row) { return row.m_Id == id && row.m_SubId == subId; });
    return found ? found->*name : "";
  }
};
