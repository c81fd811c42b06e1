/*
 * Checks what Codec does with messages between the server's bytes and the game: what it keeps,
 * changes, limits or refuses. In the table test, Bytes turns hexadecimal text into bytes, Make
 * creates an empty message by the name of its type, DecodeInto fills it and Encode writes it again
 * for the comparison. The other tests build messages in code to check the limits for huge values,
 * the defaults of missing fields and the log line for a message that can't be sent.
 */
#include "proto/Codec.h"

#include <google/protobuf/message.h>
#include <gtest/gtest.h>

#include <sstream>

#include "engine/base/Log.h"
#include "proto/poolproto.h"

using namespace com::halvorine::proto;

namespace {

// Reads the bytes as words separated by spaces, so "3A 02" gives two bytes and an empty text gives
// none. std::stoi throws if a word doesn't start with a hexadecimal number.
std::string Bytes(std::istream& hex) {
  std::string bytes, byte;
  while (hex >> byte) bytes += static_cast<char>(std::stoi(byte, nullptr, 16));
  return bytes;
}

std::string Bytes(const std::string& hex) {
  std::istringstream stream(hex);
  return Bytes(stream);
}

// Finds the type in the pool that also holds GameEnum, so all types of that schema can be named in
// a table. The name must exist: the search gives null otherwise, and GetPrototype needs a type.
// The prototype stays with the factory, while the new message belongs to the caller.
std::unique_ptr<google::protobuf::Message> Make(const std::string& name) {
  const auto* type =
      GameEnum_descriptor()->file()->pool()->FindMessageTypeByName("com.halvorine.proto." + name);
  return std::unique_ptr<google::protobuf::Message>(
      google::protobuf::MessageFactory::generated_factory()->GetPrototype(type)->New());
}

}  // namespace

TEST(Codec, ReadsAndWritesTheServersFormat) {
  // These are compared by address and not by text, so a row must use the constants themselves.
  constexpr auto kSame = "=", kRefused = "!";
  // `in` and `out` are bytes in hexadecimal: as received, and as written again.
  const struct {
    const char *what, *type, *in, *out;
  } cases[] = {
      {"unknown fields are removed", "CCStatus", "08 01 18 05", "08 01"},
      {"a number and a text", "CCStatus", "08 00 12 01 78", kSame},
      {"a required field is missing", "CCStatus", "12 01 78", kRefused},
      {"all fields are optional", "CCSupportResponse", "", kSame},
      {"the text is cut off", "CCSupportResponse", "12 05 61", kRefused},
      {"a ball", "CCBall", "08 00 10 01 1D 00 00 C8 42 25 00 00 4A C2 28 01", kSame},
      {"a position that is an integer", "CCBall", "08 00 10 01 18 05 25 00 00 4A C2 28 01", kRefused},
      {"a negative number", "CCPromotionRequest", "08 FF FF FF FF FF FF FF FF FF 01", kSame},
      {"a packed list is written unpacked", "CCAssetData", "3A 02 03 05", "38 03 38 05"},
      {"default values are written, too", "CCOtherData", "70 00 B0 01 01", kSame},
      {"a nested message", "CCPlayer", "0A 02 34 32 8A 01 05 70 00 B0 01 01", kSame},
      {"a player without an id", "CCPlayer", "20 E8 07", kRefused},
      {"a list that is partly packed", "CCHandleActivityContentRequest", "20 07 22 02 08 09",
       "20 07 20 08 20 09"},
      {"a message in two parts is joined", "CCHandleActivityContentResponse", "3A 03 0A 01 78 3A 03 12 01 79",
       "3A 06 0A 01 78 12 01 79"},
      {"a fraction between integers", "CCItemEx", "08 E8 07 18 06 35 00 00 C0 3F 38 04", kSame},
      {"a long time in ms isn't limited", "CCFacebookLinkResponse", "08 66 28 FF FF FF FF 07", kSame},
      {"ball 16", "CCBall", "08 10 10 01 1D 00 00 C8 42 25 00 00 4A C2 28 01", kRefused},
      {"a position that is NaN", "CCBall", "08 00 10 01 1D 00 00 C0 7F 25 00 00 4A C2 28 01", kRefused},
      {"tournament room 7", "CCTourRoomStateResponse", "0A 02 08 01 1A 02 18 07", kRefused},
      // Invalid UTF-8 is read as U+FFFD.
      {"an invalid text", "CCStatus", "08 00 12 03 61 FF C3", "08 00 12 07 61 EF BF BD EF BF BD"},
      {"an invalid text in a nested message", "CCReMatchResponse", "0A 05 08 01 12 01 80",
       "0A 07 08 01 12 03 EF BF BD"},
      {"an invalid text in a list", "CCHandleFriendsRequest", "1A 02 C3 A4 1A 03 ED A0 80",
       "1A 02 C3 A4 1A 09 EF BF BD EF BF BD EF BF BD"},
  };
  for (const auto& [what, type, in, out] : cases) {
    SCOPED_TRACE(what);
    const auto message = Make(type);
    const bool read = DecodeInto(*message, Bytes(in));
    EXPECT_EQ(read, out != kRefused);
    // A refused message has no defined content to write, so such a row ends here.
    if (!read) continue;
    EXPECT_EQ(Encode(*message), Bytes(out == kSame ? in : out));
  }
}

TEST(Codec, HugeValuesFromTheServerAreLimited) {
  CCPlayer sent;
  sent.set_id("7");
  // The name may have 200 bytes. These 199 leave room for only the first byte of é, so the whole
  // letter has to go, and `name` alone is expected back.
  std::string name(199, 'a');
  sent.set_name(name + "\u00E9" + std::string(10 << 20, 'b'));  // the limit falls between the two bytes of é
  sent.set_coin(std::numeric_limits<int64_t>::max());
  sent.set_lv(std::numeric_limits<int32_t>::min());
  // Written by protobuf and not by Encode, so the huge values do reach Decode. The partial form
  // doesn't insist on required fields.
  const auto read = Decode<CCPlayer>(sent.SerializePartialAsString());
  // Stops the test here on failure, because the lines below need a message to look into.
  ASSERT_TRUE(read);
  EXPECT_EQ(read->name(), name);
  // The limits of MathUtil::ClampToSafeRange.
  EXPECT_EQ(read->coin(), 1'000'000'000'000'000);
  EXPECT_EQ(read->lv(), -700'000'000);
}

TEST(Codec, MissingFieldsHaveTheServersDefaults) {
  // Nothing is ever set in these messages, so each getter gives the default from the schema.
  const CCOtherData other;
  EXPECT_EQ(other.limited_time_restart_time(), -1);
  EXPECT_TRUE(other.free_slot());
  EXPECT_EQ(other.ip(), "1234");
  EXPECT_EQ(other.last_login_version(), "1234");
  EXPECT_EQ(other.last_login_server_version(), "1234");
  EXPECT_EQ(other.last_login_version_success(), "1234");
  EXPECT_EQ(other.spin_bet(), 1);
  EXPECT_EQ(other.spin_bonus_item_type(), -1);
  EXPECT_EQ(other.spin_bonus_item_spin_id(), -1);
  const CCBonus bonus;
  EXPECT_EQ(bonus.result(), 7);
  EXPECT_EQ(bonus.title() + bonus.dsp() + bonus.dsp2(), "123412341234");
  const CCSettingData settings;
  EXPECT_TRUE(settings.music() && settings.sound() && settings.vibrate() && settings.tap_to_aim() &&
              settings.chat_in_game() && settings.guideline_offline() && settings.accept_add_friend() &&
              settings.show_status_to_friend());
  EXPECT_FALSE(settings.init() || settings.notification());
  EXPECT_EQ(settings.cue_sensitivity(), 1);
  EXPECT_EQ(settings.power_bar_orientation(), 1);
}

TEST(Codec, AnIncompleteMessageIsNotSentAndTheLogSaysWhy) {
  std::vector<std::string> lines;
  // The text is only a view, so each line is copied into a string of its own.
  setLogSink([&](LogLevel, std::string_view, std::string_view text) { lines.emplace_back(text); });
  CCStatus status;
  status.set_error_reason("secret");
  EXPECT_FALSE(Encode(status));
  // The sink refers to `lines`, so it must be gone before the test ends and `lines` with it.
  setLogSink({});
  // Comparing the whole list shows that there is exactly one line, which names the missing field
  // but not the text that was set.
  EXPECT_EQ(lines, std::vector<std::string>{"CCStatus lacks status"});
}
