#include <google/protobuf/message.h>
#include <gtest/gtest.h>

#include <random>

#include "engine/base/Log.h"
#include "net/Frame.h"
#include "proto/Codec.h"
#include "proto/poolproto.h"

using namespace com::halvorine::proto;

namespace {

/// Creates bytes that resemble a message: fields of any number and type, nested messages, and now and then an
/// invalid byte.
class Noise {
 public:
  std::string Message(int depth = 0) {
    std::string bytes;
    for (int fields = Below(8); fields > 0; --fields) {
      const int kind = Below(6);
      bytes += char(Below(16) << 3 | kind);
      if (kind == 0) bytes += Number();
      if (kind == 1) bytes += Bytes(8);
      if (kind == 2) {
        const std::string inner = depth < 4 && Below(3) ? Message(depth + 1) : Bytes(Below(12));
        bytes += char(inner.size() & 0x7F) + inner;
      }
      if (kind == 5) bytes += Bytes(4);
      if (Below(50) == 0) bytes += Bytes(1);
    }
    return bytes;
  }
  int Below(int end) { return int(chance_() % uint32_t(end)); }

 private:
  std::string Bytes(int count) {
    std::string bytes(size_t(count), 0);
    for (char& byte : bytes) byte = char(chance_());
    return bytes;
  }
  std::string Number() {
    return Below(4) ? std::string(1, char(Below(128))) : Bytes(Below(10)) + char(Below(128));
  }

  std::mt19937 chance_{1};
};

std::string Frame(int code, const std::string& body) {
  std::string bytes;
  for (const size_t number : {body.size() + 4, size_t(code)})
    for (int shift = 24; shift >= 0; shift -= 8) bytes += char(number >> shift);
  return bytes + body;
}

TEST(Noise, AnyNoiseThatCanBeReadCanBeWrittenAgain) {
  const auto& schema = *GameEnum_descriptor()->file();
  setLogSink([](LogLevel, std::string_view, std::string_view) {});
  Noise noise;
  FrameReader reader;
  int read = 0;
  for (int i = 0; i < 100000; ++i) {
    const auto& file = *schema.dependency(noise.Below(schema.dependency_count()));
    const auto* type = file.message_type(noise.Below(file.message_type_count()));
    const auto make = [type] {
      return std::unique_ptr<google::protobuf::Message>(
          google::protobuf::MessageFactory::generated_factory()->GetPrototype(type)->New());
    };
    const auto take = [&](const NetMessage& frame) {
      const auto message = make();
      if (!DecodeInto(*message, frame.content)) return;
      ++read;
      const auto bytes = Encode(*message);
      ASSERT_TRUE(bytes && DecodeInto(*make(), *bytes))
          << type->name() << ": " << message->ShortDebugString();
    };
    // In two parts, as the network may deliver it.
    const std::string bytes = Frame(i, noise.Message());
    const size_t cut = size_t(noise.Below(int(bytes.size())));
    ASSERT_TRUE(reader.Read(std::string_view(bytes).substr(0, cut), take));
    ASSERT_TRUE(reader.Read(std::string_view(bytes).substr(cut), take));
  }
  setLogSink({});
  EXPECT_GT(read, 1000) << "almost no noise could be read";
}

}  // namespace
