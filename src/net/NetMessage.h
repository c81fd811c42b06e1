#pragma once
#include <memory>
#include <string>
#include <typeinfo>

#include "net/PendingRequests.h"
#include "proto/Codec.h"

/// Thrown when a message's body can't be read as the type that its code stands for. The log says why.
struct UnreadableMessage {};

/// A message from the server. Its body is decoded once, for the first handler that reads it.
class NetMessage {
 public:
  int api = 0;  ///< ApiCode
  std::string content;
  std::shared_ptr<const PendingRequest>
      pendingRequest;  ///< the request that this answers; null if there was none
  /// The number of that request; 0 if there was none.
  int RequestNumber() const { return pendingRequest ? pendingRequest->number : 0; }

  /// Returns the body. If it is no valid M, this throws: the handler ends, and no further handler gets the
  /// message.
  template <class M>
  const M& As() const {
    return *Share<M>();
  }
  /// The same, for records and modules that keep the body or a part of it.
  template <class M>
  std::shared_ptr<const M> Share() const {
    if (!read_ || *type_ != typeid(M)) {
      read_ = Decode<M>(content);
      type_ = &typeid(M);
      if (!read_) throw UnreadableMessage();
    }
    return std::static_pointer_cast<const M>(read_);
  }

 private:
  mutable std::shared_ptr<const void> read_;
  mutable const std::type_info* type_ = nullptr;
};
