#pragma once
#include <algorithm>
#include <span>

#include "engine/base/Random.h"

/// What may be answered to a phrase: each belongs to a kind, and each kind has its answer. The people of the
/// test server talk by it too, so it needs nothing of the game around it.
class AiChatGenerator {
 public:
  enum class ChatType { Greeting, Congratulation, Depress, Provocation, Thank, ShutUp, Happy, Sorry, None };

  /// The phrases of a kind: ids of ChatPack.
  static std::span<const int> Phrases(ChatType type) { return Kinds()[size_t(type)].phrases; }
  static ChatType GetType(int id) {
    int type = 0;
    while (type < int(ChatType::None) && std::ranges::count(Phrases(ChatType(type)), id) == 0) ++type;
    return ChatType(type);
  }
  static ChatType GetAnswerType(ChatType type) { return Kinds()[size_t(type)].answer; }

  /// A phrase of the kind that answers; -1 when there is nothing to say.
  static int GetAnswerId(int id) { return Any(GetAnswerType(GetType(id))); }
  static int GetCongratulateId() { return Any(ChatType::Congratulation); }

 private:
  struct Kind {
    std::span<const int> phrases;
    ChatType answer;
  };
  /// In the order of ChatType.
  static std::span<const Kind> Kinds() {
    using enum ChatType;
    static constexpr int greeting[] = {0}, congratulation[] = {1, 6}, depress[] = {3, 11, 15},
                         provocation[] = {7, 8, 4}, thank[] = {5}, shutUp[] = {9},
                         happy[] = {10, 12, 13, 14, 16}, sorry[] = {2};
    static constexpr Kind kinds[] = {{greeting, Greeting},  {congratulation, Thank}, {depress, None},
                                     {provocation, ShutUp}, {thank, None},           {shutUp, Happy},
                                     {happy, None},         {sorry, None},           {{}, None}};
    return kinds;
  }
  static int Any(ChatType type) {
    const auto phrases = Phrases(type);
    return phrases.empty() ? -1 : phrases[size_t(chance().range(0, int(phrases.size())))];
  }
};
