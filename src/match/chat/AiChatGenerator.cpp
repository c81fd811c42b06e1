/*
 * Picks a random answer to a chat phrase from a fixed table. The phrase's id leads to its type,
 * the type to the type of the answer, and that to one of its phrases. Callers must expect -1,
 * which means that there is no answer.
 */
#include "match/chat/AiChatGenerator.h"

#include <algorithm>
#include <vector>

#include "engine/base/Random.h"

namespace {
using ChatType = AiChatGenerator::ChatType;

struct Kind {
  std::vector<int> phrases;  // ids of ChatPack
  ChatType answer;
};

/// In the order of ChatType.
const std::vector<Kind>& Kinds() {
  // A row's index is its ChatType, so a new type needs a row at the same place. The empty last row
  // lets None be looked up like the others, and gives -1. The table is never deleted.
  static const auto& kinds = *new std::vector<Kind>{{{0}, ChatType::Greeting},               // Greeting
                                                    {{1, 6}, ChatType::Thank},               // Congratulation
                                                    {{3, 11, 15}, ChatType::None},           // Depress
                                                    {{7, 8, 4}, ChatType::ShutUp},           // Provocation
                                                    {{5}, ChatType::None},                   // Thank
                                                    {{9}, ChatType::Happy},                  // ShutUp
                                                    {{10, 12, 13, 14, 16}, ChatType::None},  // Happy
                                                    {{2}, ChatType::None},                   // Sorry
                                                    {{}, ChatType::None}};
  return kinds;
}

int Any(ChatType type) {
  const auto& phrases = Kinds()[size_t(type)].phrases;
  return phrases.empty() ? -1 : phrases[size_t(chance().range(0, int(phrases.size())))];
}
}  // namespace

ChatType AiChatGenerator::GetType(int id) {
  const auto& kinds = Kinds();
  const auto found = std::find_if(kinds.begin(), kinds.end(), [id](const Kind& kind) {
    return std::find(kind.phrases.begin(), kind.phrases.end(), id) != kind.phrases.end();
  });
  // Phrase 8 is in row 3, so it is a Provocation. Its answer type is ShutUp, whose only phrase is
  // 9.
  return found == kinds.end() ? ChatType::None : ChatType(found - kinds.begin());
}

int AiChatGenerator::GetAnswerId(int id) { return Any(Kinds()[size_t(GetType(id))].answer); }
int AiChatGenerator::GetCongratulateId() { return Any(ChatType::Congratulation); }
