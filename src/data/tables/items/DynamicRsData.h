#pragma once
#include <string>

#include "data/Members.h"
#include "data/tables/Table.h"

/// A package that the server may offer for download, such as an atlas of cues.
struct DynamicRsData : Rows<DynamicRsData> {
  std::string m_Name, m_MD5, m_URL;
  int m_Type = 0, m_DownType = 0;
  static constexpr int kAtlas = 0;  ///< a value of `m_RsTypeType`
  int m_RsTypeType = 0;             ///< 0 atlas, 1 cue, 3 texture
  int m_RsSize = 0;
  int m_ItemType = 0, m_ItemId = 0, m_AtlasName = 0;

  MEMBERS(m_Name, m_MD5, m_URL, m_Type, m_DownType, m_RsTypeType, m_RsSize, m_ItemType, m_ItemId, m_AtlasName)

  /// Returns the names of the atlases with "CueAtlas" in their name, in the order of the table.
  static std::vector<std::string> GetCueAtlasNames() {
    std::vector<std::string> names;
    for (const auto& row : Datas())
      if (row.m_RsTypeType == kAtlas && row.m_Name.find("CueAtlas") != std::string::npos)
        names.push_back(row.m_Name);
    return names;
  }
};
