#pragma once
#include <string>

#include "data/Members.h"
#include "data/tables/Table.h"

/// An avatar: an image for the player's profile.
struct AvatarIconData : RowsById<AvatarIconData> {
  int m_Id = 0;
  std::string m_name;
  int m_PriceType = 0, m_Price = 0;

  MEMBERS(m_Id, m_name, m_PriceType, m_Price)

  static const AvatarIconData* GetAvatarIconDataById(int id) { return GetDataById(id); }
};
