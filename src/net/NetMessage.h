#pragma once
#include <memory>
#include <string>
#include <typeinfo>

#include "net/Questions.h"
#include "proto/Codec.h"

/// Thrown where a message's body is not what its code promises; the log knows why.
struct UnreadableMessage {};

/// One message from the server. Its body is read once, when the first handler asks for it.
class NetMessage {
 public:
  int api = 0;  ///< ApiCode
  std::string content;
  std::shared_ptr<const Question> question;  ///< none when the server speaks unasked
  /// The number of that request; 0: nobody knows.
  int Asked() const { return question ? question->number : 0; }

  /// When the body is no M, this ends the handler and drops the message for all others.
  template <class M>
  const M& As() const {
    return *Share<M>();
  }
  /// To keep: records and modules hold on to parts of it.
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
