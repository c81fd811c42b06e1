#pragma once
#include <algorithm>
#include <string>
#include <vector>

#include "data/Members.h"
#include "data/tables/Table.h"

/// A quick-chat phrase, or an emoji by its sprite name.
struct ChatData : Rows<ChatData> {
  static constexpr int EMOJIS = 10000;  ///< pack of the emojis; pack 0 is what the computer opponent may say

  int m_Id = 0;
  std::string m_Talking;
  int m_PackId = 0;

  MEMBERS(m_Id, m_Talking, m_PackId)

  static const ChatData* GetChatDataById(int id);
  /// Commas separate a table's cells, so the table has semicolons where a phrase has commas.
  static void Prepare(std::vector<ChatData>& rows) {
    for (auto& row : rows) std::replace(row.m_Talking.begin(), row.m_Talking.end(), ';', ',');
  }
};
