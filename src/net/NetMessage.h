#pragma once
#include <memory>
#include <string>
#include <typeinfo>

#include "net/PendingRequests.h"
#include "proto/Codec.h"

/// Thrown when the body of a message doesn't match the type that belongs to its code. The log contains the
/// reason.
struct UnreadableMessage {};

/// A message from the server. Its body is decoded once, for the first handler that reads it.
class NetMessage {
 public:
  int api = 0;  ///< ApiCode
  std::string content;
  /// The request that this message answers. Null if the server sent the message without a request, or after
  /// the request had timed out.
  std::shared_ptr<const PendingRequest> answeredRequest;
  /// Returns the number of `answeredRequest`; 0 if it is null.
  int RequestNumber() const { return answeredRequest ? answeredRequest->number : 0; }

  /// Returns the body. If it isn't a valid M, throws an exception: the handler ends, and no other handler
  /// gets the message.
  template <class M>
  const M& As() const {
    return *AsShared<M>();
  }
  /// The same, for records and modules that keep the body or a part of it.
  template <class M>
  std::shared_ptr<const M> AsShared() const {
    if (!decoded_ || *type_ != typeid(M)) {
      decoded_ = Decode<M>(content);
      type_ = &typeid(M);
      if (!decoded_) throw UnreadableMessage();
    }
    return std::static_pointer_cast<const M>(decoded_);
  }

 private:
  mutable std::shared_ptr<const void> decoded_;
  mutable const std::type_info* type_ = nullptr;  // of decoded_
};
