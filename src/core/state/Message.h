#pragma once
#include <any>

enum class MessageType { MSG_SLEEP, MSG_WORK, MSG_GOHOME, MSG_GOHOMEOK, MSG_GOOUT, MSG_GOOUTOK };

/// A message from one entity to another. The receiver's state machine passes it to the states.
struct Message {
  int sender = 0, receiver = 0;  ///< entity ids
  MessageType msg = MessageType::MSG_SLEEP;
  double dispatchTime = 0;  ///< game time of the delivery, in seconds; 0: at once
  std::any extraInfo;
};
