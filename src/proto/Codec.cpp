#include "proto/Codec.h"

#include <google/protobuf/descriptor.h>
#include <google/protobuf/message.h>
#include <google/protobuf/stubs/logging.h>
#include <google/protobuf/unknown_field_set.h>

#include <cmath>
#include <map>
#include <vector>

#include "core/util/MathUtil.h"
#include "engine/base/Log.h"
#include "engine/base/Utf8.h"
#include "proto/match.h"
#include "proto/opponent.h"
#include "proto/shared.h"
#include "proto/tour.h"

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;

namespace {

void LogOfProtobuf(google::protobuf::LogLevel level, const char*, int, const std::string& text) {
  logLine(level >= google::protobuf::LOGLEVEL_ERROR ? LogLevel::Error : LogLevel::Warning, "protobuf", text);
}

void TakeOverLog() {
  static const bool once = (google::protobuf::SetLogHandler(LogOfProtobuf), true);
  (void)once;
}

bool IsUtf8(std::string_view text) {
  while (!text.empty()) {
    const size_t length = characterLength(text);
    if (length == 0) return false;
    text.remove_prefix(length);
  }
  return true;
}

std::string ToValidUtf8(std::string_view text) {
  std::string result;
  while (!text.empty()) {
    const size_t length = characterLength(text);
    result += length ? text.substr(0, length) : "\uFFFD";
    text.remove_prefix(length ? length : 1);
  }
  return result;
}

/// Returns how many bytes the text of a field may have. Without a limit, a name of a megabyte would keep the
/// game busy for minutes. Mails, notices and rules are much shorter than the limit.
size_t MostBytes(const FieldDescriptor* field) {
  constexpr size_t kName = 200, kText = 10'000;
  const auto& name = field->name();
  return name.ends_with("name") || name == "alias" || name == "title" ? kName : kText;
}

bool IsValidText(std::string_view text, size_t most) { return text.size() <= most && IsUtf8(text); }

std::string RepairText(std::string_view text, size_t most) {
  if (text.size() > most) {
    while (most > 0 && isInsideCharacter(text[most])) --most;  // no half characters
    text = text.substr(0, most);
  }
  return ToValidUtf8(text);
}

void CleanText(Message& message, const FieldDescriptor* field) {
  const auto* reflection = message.GetReflection();
  const size_t most = MostBytes(field);
  std::string scratch;
  if (!field->is_repeated()) {
    const auto& text = reflection->GetStringReference(message, field, &scratch);
    if (!IsValidText(text, most)) reflection->SetString(&message, field, RepairText(text, most));
    return;
  }
  for (int i = 0; i < reflection->FieldSize(message, field); ++i) {
    const auto& text = reflection->GetRepeatedStringReference(message, field, i, &scratch);
    if (!IsValidText(text, most)) reflection->SetRepeatedString(&message, field, i, RepairText(text, most));
  }
}

/// Limits numbers such as coins, levels, times and counts.
void CleanNumber(Message& message, const FieldDescriptor* field) {
  const auto* reflection = message.GetReflection();
  const auto bring = [&](auto value, auto set) {
    if (const auto sane = MathUtil::ClampToRange(value); sane != value)
      (reflection->*set)(&message, field, sane);
  };
  if (field->is_repeated()) return;  // lists of numbers contain only the ids of items
  // A time of weeks in ms exceeds the limit. It needs none, because it is only added to a date
  if (field->name() == "deleting_left_mills") return;
  if (field->cpp_type() == FieldDescriptor::CPPTYPE_INT32)
    bring(reflection->GetInt32(message, field), &google::protobuf::Reflection::SetInt32);
  if (field->cpp_type() == FieldDescriptor::CPPTYPE_INT64)
    bring(reflection->GetInt64(message, field), &google::protobuf::Reflection::SetInt64);
  if (field->cpp_type() == FieldDescriptor::CPPTYPE_FLOAT)
    bring(reflection->GetFloat(message, field), &google::protobuf::Reflection::SetFloat);
}

/// The ranges of numbers that mean a position, a ball, a player or a state. A number outside would be an
/// index beyond the end of an array.
const std::map<const FieldDescriptor*, std::pair<int, int>>& Ranges() {
  static const auto ranges = [] {
    const struct {
      const char* field;
      int low, high;
    } rows[] = {
        {"CCBall.ball_id", 0, 15},
        {"CCGameData.targetPocketId", -1, 5},
        {"CCRoundPrepareResponse.turn", 0, 2},
        {"CCRoundResultStatus.camp", 0, 3},
        {"CCRoundResultStatus.free_ball_state", -1, 1},
        {"CCRoundResultStatus.pushout_state", 0, 4},
        {"CCRoundResultStatus.turn", 0, 2},
        {"CCRoundResultStatus.win", -1, 1},
        {"CCShootStatus.target_pocket_id", -1, 5},
        {"CCSyncData.camp", 0, 3},
        {"CCSyncData.free_ball_state", -1, 1},
        {"CCSyncData.pushout_state", 0, 4},
        {"CCSyncData.turn", 0, 2},
        {"CCTourPlayerState.roomNum", 0, 6},
    };
    std::map<const FieldDescriptor*, std::pair<int, int>> result;
    const auto* pool = google::protobuf::DescriptorPool::generated_pool();
    for (const auto& [field, low, high] : rows)
      result[pool->FindFieldByName(std::string("com.halvorine.proto.") + field)] = {low, high};
    return result;
  }();
  return ranges;
}

/// Returns false for a number that a correct server never sends.
bool HasValidNumber(const Message& message, const FieldDescriptor* field) {
  if (field->is_repeated()) return true;  // lists of numbers contain only the ids of items
  const auto* reflection = message.GetReflection();
  bool sound = true;
  if (field->cpp_type() == FieldDescriptor::CPPTYPE_FLOAT)
    sound = std::isfinite(reflection->GetFloat(message, field));
  if (field->cpp_type() == FieldDescriptor::CPPTYPE_INT32) {
    const auto range = Ranges().find(field);
    const int value = reflection->GetInt32(message, field);
    sound = range == Ranges().end() || (value >= range->second.first && value <= range->second.second);
  }
  if (!sound) logLine(LogLevel::Warning, "Codec", "a value that cannot be: " + field->full_name());
  return sound;
}

/// Removes unknown fields, repairs texts, and limits numbers that are too large. Returns false if the message
/// contains impossible numbers.
bool Clean(Message& message) {
  const auto* reflection = message.GetReflection();
  if (!reflection->GetUnknownFields(message).empty()) reflection->MutableUnknownFields(&message)->Clear();
  std::vector<const FieldDescriptor*> fields;
  reflection->ListFields(message, &fields);
  for (const auto* field : fields) {
    if (!HasValidNumber(message, field)) return false;
    if (field->cpp_type() == FieldDescriptor::CPPTYPE_STRING) CleanText(message, field);
    CleanNumber(message, field);
    if (field->cpp_type() != FieldDescriptor::CPPTYPE_MESSAGE) continue;
    if (!field->is_repeated()) {
      if (!Clean(*reflection->MutableMessage(&message, field))) return false;
      continue;
    }
    for (int i = 0; i < reflection->FieldSize(message, field); ++i)
      if (!Clean(*reflection->MutableRepeatedMessage(&message, field, i))) return false;
  }
  return true;
}

bool IsWhole(const Message& message) {
  if (message.IsInitialized()) return true;
  logLine(LogLevel::Warning, "Codec",
          message.GetDescriptor()->name() + " lacks " + message.InitializationErrorString());
  return false;
}

}  // namespace

bool DecodeInto(Message& message, std::string_view body) {
  TakeOverLog();
  if (!message.ParsePartialFromArray(body.data(), static_cast<int>(body.size()))) {
    logLine(LogLevel::Warning, "Codec",
            "no " + message.GetDescriptor()->name() + " in " + std::to_string(body.size()) + " bytes");
    return false;
  }
  return IsWhole(message) && Clean(message);
}

std::optional<std::string> Encode(const Message& message) {
  TakeOverLog();
  if (!IsWhole(message)) return std::nullopt;
  std::string bytes;
  message.AppendPartialToString(&bytes);
  return bytes;
}
