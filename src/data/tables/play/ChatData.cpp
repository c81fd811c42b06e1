/*
 * Looks up a chat phrase by its id; an unknown id is logged, and the caller gets null.
 */
#include "data/tables/play/ChatData.h"

#include "core/log/Debuger.h"

const ChatData* ChatData::GetChatDataById(int id) {
  const auto* row = Datas().Find([id](const ChatData& phrase) { return phrase.m_Id == id; });
  if (!row) Debuger::LogError("ChatData", "GetChatDataById--Id not found!! " + std::to_string(id));
  return row;
}
