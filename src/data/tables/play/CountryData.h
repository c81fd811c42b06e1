#pragma once
#include <string>

#include "data/Members.h"
#include "data/tables/Table.h"

/// A country or region of the world; rows are sorted by id.
struct CountryData : Rows<CountryData> {
  int m_Id = 0;
  std::string m_CountryEN, m_CountryENName;  ///< short name; name shown on screens
  std::string m_CountryCN;
  std::string m_IconName;  ///< flag

  MEMBERS(m_Id, m_CountryEN, m_CountryENName, m_CountryCN, m_IconName)

  static const CountryData* GetDataById(int id);
  /// Returns "" for an unknown country, and for the row "Other" with the id -1.
  static std::string GetIconNameById(int id);
};
