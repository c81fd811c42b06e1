#pragma once
#include <algorithm>
#include <span>

#include "engine/base/Random.h"

/// Chooses an answer to a chat phrase. Each phrase has a type. Some types are answered by a phrase of a
/// certain type, the others get no answer. The bots of the test server use this class, too, so it must not
/// depend on the rest of the game.
class AiChatGenerator {
 public:
  enum class ChatType { Greeting, Congratulation, Depress, Provocation, Thank, ShutUp, Happy, Sorry, None };

  /// Returns the phrases of a type: ids of ChatPack.
  static std::span<const int> Phrases(ChatType type) { return PhraseTypes()[size_t(type)].phrases; }
  static ChatType GetType(int id) {
    int type = 0;
    while (type < int(ChatType::None) && std::ranges::count(Phrases(ChatType(type)), id) == 0) ++type;
    return ChatType(type);
  }
  static ChatType GetAnswerType(ChatType type) { return PhraseTypes()[size_t(type)].answer; }

  /// Returns a phrase that answers the phrase `id`; -1 if there is none.
  static int GetAnswerId(int id) { return RandomPhrase(GetAnswerType(GetType(id))); }
  static int GetCongratulateId() { return RandomPhrase(ChatType::Congratulation); }

 private:
  struct PhraseType {
    std::span<const int> phrases;
    ChatType answer;
  };
  /// The phrases of each type and the type of their answer, in the order of ChatType.
  static std::span<const PhraseType> PhraseTypes() {
    using enum ChatType;
    static constexpr int greeting[] = {0}, congratulation[] = {1, 6}, depress[] = {3, 11, 15},
                         provocation[] = {7, 8, 4}, thank[] = {5}, shutUp[] = {9},
                         happy[] = {10, 12, 13, 14, 16}, sorry[] = {2};
    static constexpr PhraseType types[] = {{greeting, Greeting},  {congratulation, Thank}, {depress, None},
                                           {provocation, ShutUp}, {thank, None},           {shutUp, Happy},
                                           {happy, None},         {sorry, None},           {{}, None}};
    return types;
  }
  static int RandomPhrase(ChatType type) {
    const auto phrases = Phrases(type);
    return phrases.empty() ? -1 : phrases[size_t(randomNumbers().range(0, int(phrases.size())))];
  }
};
