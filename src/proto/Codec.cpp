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

void LogFromProtobuf(google::protobuf::LogLevel level, const char*, int, const std::string& text) {
  logLine(level >= google::protobuf::LOGLEVEL_ERROR ? LogLevel::Error : LogLevel::Warning, "protobuf", text);
}

void RedirectProtobufLog() {
  // Runs only in the first call.
  [[maybe_unused]] static const auto oldHandler = google::protobuf::SetLogHandler(LogFromProtobuf);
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

/// Returns how many bytes the text of a field may have. Without a limit, a very long name could block the
/// game for minutes. All normal mails, notices and rules are much shorter than the limit.
size_t MaxTextBytes(const FieldDescriptor* field) {
  constexpr size_t kMaxNameBytes = 200, kMaxTextBytes = 10'000;
  const auto& name = field->name();
  return name.ends_with("name") || name == "alias" || name == "title" ? kMaxNameBytes : kMaxTextBytes;
}

bool IsValidText(std::string_view text, size_t maxBytes) { return text.size() <= maxBytes && IsUtf8(text); }

std::string RepairText(std::string_view text, size_t maxBytes) {
  if (text.size() > maxBytes) {
    while (maxBytes > 0 && isInsideCharacter(text[maxBytes])) --maxBytes;  // don't cut a character
    text = text.substr(0, maxBytes);
  }
  return ToValidUtf8(text);
}

void CleanText(Message& message, const FieldDescriptor* field) {
  const auto* reflection = message.GetReflection();
  const size_t maxBytes = MaxTextBytes(field);
  std::string scratch;
  if (!field->is_repeated()) {
    const auto& text = reflection->GetStringReference(message, field, &scratch);
    if (!IsValidText(text, maxBytes)) reflection->SetString(&message, field, RepairText(text, maxBytes));
    return;
  }
  for (int i = 0; i < reflection->FieldSize(message, field); ++i) {
    const auto& text = reflection->GetRepeatedStringReference(message, field, i, &scratch);
    if (!IsValidText(text, maxBytes))
      reflection->SetRepeatedString(&message, field, i, RepairText(text, maxBytes));
  }
}

/// Limits numbers such as coins, levels, times and counts.
void LimitNumber(Message& message, const FieldDescriptor* field) {
  const auto* reflection = message.GetReflection();
  const auto limit = [&](auto value, auto set) {
    if (const auto limited = MathUtil::ClampToSafeRange(value); limited != value)
      (reflection->*set)(&message, field, limited);
  };
  if (field->is_repeated()) return;  // lists of numbers that the game receives contain only ids and states
  // A time of several weeks in ms exceeds the limit. It needs no limit, because it is only added to a date.
  if (field->name() == "deleting_left_mills") return;
  if (field->cpp_type() == FieldDescriptor::CPPTYPE_INT32)
    limit(reflection->GetInt32(message, field), &google::protobuf::Reflection::SetInt32);
  if (field->cpp_type() == FieldDescriptor::CPPTYPE_INT64)
    limit(reflection->GetInt64(message, field), &google::protobuf::Reflection::SetInt64);
  if (field->cpp_type() == FieldDescriptor::CPPTYPE_FLOAT)
    limit(reflection->GetFloat(message, field), &google::protobuf::Reflection::SetFloat);
}

/// The valid ranges of numbers that are used as an index or a state.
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
bool IsValidNumber(const Message& message, const FieldDescriptor* field) {
  // Lists of numbers that the game receives contain only ids and states.
  if (field->is_repeated()) return true;
  const auto* reflection = message.GetReflection();
  bool isValid = true;
  if (field->cpp_type() == FieldDescriptor::CPPTYPE_FLOAT)
    isValid = std::isfinite(reflection->GetFloat(message, field));
  if (field->cpp_type() == FieldDescriptor::CPPTYPE_INT32) {
    const auto range = Ranges().find(field);
    const int value = reflection->GetInt32(message, field);
    isValid = range == Ranges().end() || (value >= range->second.first && value <= range->second.second);
  }
  if (!isValid) logLine(LogLevel::Warning, "Codec", "invalid value: " + field->full_name());
  return isValid;
}

/// Removes unknown fields, repairs texts, and limits numbers that are too large. Returns false if the message
/// contains invalid numbers.
bool Clean(Message& message) {
  const auto* reflection = message.GetReflection();
  if (!reflection->GetUnknownFields(message).empty()) reflection->MutableUnknownFields(&message)->Clear();
  std::vector<const FieldDescriptor*> fields;
  reflection->ListFields(message, &fields);
  for (const auto* field : fields) {
    if (!IsValidNumber(message, field)) return false;
    if (field->cpp_type() == FieldDescriptor::CPPTYPE_STRING) CleanText(message, field);
    LimitNumber(message, field);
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

bool IsComplete(const Message& message) {
  if (message.IsInitialized()) return true;
  logLine(LogLevel::Warning, "Codec",
          message.GetDescriptor()->name() + " lacks " + message.InitializationErrorString());
  return false;
}

}  // namespace

bool DecodeInto(Message& message, std::string_view body) {
  RedirectProtobufLog();
  if (!message.ParsePartialFromArray(body.data(), static_cast<int>(body.size()))) {
    logLine(LogLevel::Warning, "Codec",
            "cannot decode " + message.GetDescriptor()->name() + " from " + std::to_string(body.size()) +
                " bytes");
    return false;
  }
  return IsComplete(message) && Clean(message);
}

std::optional<std::string> Encode(const Message& message) {
  RedirectProtobufLog();
  if (!IsComplete(message)) return std::nullopt;
  std::string bytes;
  message.AppendPartialToString(&bytes);
  return bytes;
}
