#pragma once
#include <string>

#include "data/Members.h"
#include "data/tables/Table.h"

/// A frame around the player's avatar. Frame 0 is plain.
struct AvatarFrameData : RowsById<AvatarFrameData> {
  int m_Id = 0;
  std::string m_name;
  std::string m_Des;  ///< how to get it; a backslash and an "n" mean a line break

  MEMBERS(m_Id, m_name, m_Des)
};
