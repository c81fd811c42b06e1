#include <google/protobuf/message.h>

#include "engine/base/Log.h"
#include "net/Frame.h"
#include "proto/poolproto.h"

/// Whatever a server sends: cut into frames, each body read as the message that its code happens to pick.
/// Build with
///   clang++ -std=c++20 -g -O1 -fsanitize=fuzzer,address,undefined -Isrc -Ibuild/generated
///   tests/fuzz/messages_fuzz.cpp src/net/Frame.cpp src/proto/Codec.cpp src/engine/base/Log.cpp
///   build/generated/proto/*.pb.cc -lprotobuf
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  if (size < 1) return 0;
  setLogSink([](LogLevel, std::string_view, std::string_view) {});
  const auto& schema = *com::halvorine::proto::GameEnum_descriptor()->file();
  const auto take = [&](const NetMessage& frame) {
    const auto& file = *schema.dependency(frame.api % schema.dependency_count());
    const auto* type = file.message_type(frame.api / 32 % file.message_type_count());
    const std::unique_ptr<google::protobuf::Message> message(
        google::protobuf::MessageFactory::generated_factory()->GetPrototype(type)->New());
    if (!DecodeInto(*message, frame.content)) return;
    const auto bytes = Encode(*message);
    if (!bytes || !DecodeInto(*message, *bytes)) __builtin_trap();
  };
  // In two parts, as the network may deliver it
  const std::string_view bytes(reinterpret_cast<const char*>(data + 1), size - 1);
  const size_t cut = std::min<size_t>(data[0], bytes.size());
  FrameReader reader;
  if (reader.Read(bytes.substr(0, cut), take)) reader.Read(bytes.substr(cut), take);
  return 0;
}
