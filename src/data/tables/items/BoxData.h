#pragma once
#include <string>

#include "data/Members.h"
#include "data/tables/Table.h"

/// A cue box of the shop.
struct BoxData : RowsById<BoxData> {
  int m_Id = 0;
  std::string m_Name;
  int m_Type = 0;
  int m_PriceType = 0, m_Price = 0;
  int m_MinChips = 0, m_MaxChips = 0;  ///< coins inside
  int m_SpinProb = 0;                  ///< chance of a wheel spin, percent

  MEMBERS(m_Id, m_Name, m_Type, m_PriceType, m_Price, m_MinChips, m_MaxChips, m_SpinProb)

  static const BoxData* GetBoxDataById(int id) { return GetDataById(id); }
};
