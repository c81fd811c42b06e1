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
    // The wire types of protobuf.
    constexpr int kVarint = 0, k64Bit = 1, kBytes = 2, k32Bit = 5;
    for (int fieldsLeft = Below(8); fieldsLeft > 0; --fieldsLeft) {
      const int type = Below(6);
      const int fieldNumber = Below(16);
      bytes += char(fieldNumber << 3 | type);
      if (type == kVarint) bytes += Number();
      if (type == k64Bit) bytes += Bytes(8);
      if (type == kBytes) {
        const std::string inner = depth < 4 && Below(3) ? Message(depth + 1) : Bytes(Below(12));
        bytes += char(inner.size() & 0x7F) + inner;
      }
      if (type == k32Bit) bytes += Bytes(4);
      if (Below(50) == 0) bytes += Bytes(1);  // usually invalid here
    }
    return bytes;
  }
  /// Returns a random number from 0 to end - 1.
  int Below(int end) { return int(random_() % uint32_t(end)); }

 private:
  std::string Bytes(int count) {
    std::string bytes(size_t(count), 0);
    for (char& byte : bytes) byte = char(random_());
    return bytes;
  }
  /// Returns a varint: usually one byte, sometimes several bytes that may be invalid.
  std::string Number() {
    return Below(4) ? std::string(1, char(Below(128))) : Bytes(Below(10)) + char(Below(128));
  }

  std::mt19937 random_{1};
};

/// Returns a network frame: the length of code and body, the code, and the body. Both numbers have 4 bytes,
/// the highest byte first.
std::string Frame(int code, const std::string& body) {
  std::string bytes;
  for (const size_t number : {body.size() + 4, size_t(code)})
    for (int shift = 24; shift >= 0; shift -= 8) bytes += char(number >> shift);
  return bytes + body;
}

TEST(Noise, AnyNoiseThatCanBeReadCanBeWrittenAgain) {
  const auto& schema = *GameEnum_descriptor()->file();  // imports the files of all messages
  setLogSink([](LogLevel, std::string_view, std::string_view) {});
  Noise noise;
  FrameReader reader;
  int decodedCount = 0;
  for (int i = 0; i < 100000; ++i) {
    const auto& file = *schema.dependency(noise.Below(schema.dependency_count()));
    const auto* type = file.message_type(noise.Below(file.message_type_count()));
    const auto createMessage = [type] {
      return std::unique_ptr<google::protobuf::Message>(
          google::protobuf::MessageFactory::generated_factory()->GetPrototype(type)->New());
    };
    const auto check = [&](const NetMessage& frame) {
      const auto message = createMessage();
      if (!DecodeInto(*message, frame.content)) return;
      ++decodedCount;
      const auto bytes = Encode(*message);
      ASSERT_TRUE(bytes && DecodeInto(*createMessage(), *bytes))
          << type->name() << ": " << message->ShortDebugString();
    };
    // In two parts, as the network may deliver it.
    const std::string bytes = Frame(i, noise.Message());
    const size_t cut = size_t(noise.Below(int(bytes.size())));
    ASSERT_TRUE(reader.Read(std::string_view(bytes).substr(0, cut), check));
    ASSERT_TRUE(reader.Read(std::string_view(bytes).substr(cut), check));
  }
  setLogSink({});
  EXPECT_GT(decodedCount, 1000) << "almost no noise could be read";
}

}  // namespace
