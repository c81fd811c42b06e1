#pragma once

/// What the computer opponent answers to a phrase: each belongs to a kind, and each kind has its answer.
class AiChatGenerator {
 public:
  enum class ChatType { Greeting, Congratulation, Depress, Provocation, Thank, ShutUp, Happy, Sorry, None };

  static ChatType GetType(int id);
  /// A phrase of the kind that answers; -1 when there is nothing to say.
  static int GetAnswerId(int id);
  static int GetCongratulateId();
};
