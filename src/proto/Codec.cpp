#include "proto/Codec.h"

#include <google/protobuf/message.h>
#include <google/protobuf/stubs/logging.h>
#include <google/protobuf/unknown_field_set.h>

#include <vector>

#include "engine/base/Log.h"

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

/// The length of the character at the start of `text`, 0 when there is none.
size_t Utf8Length(std::string_view text) {
  const auto byte = [&](size_t i) { return i < text.size() ? static_cast<unsigned char>(text[i]) : 0u; };
  const auto follows = [&](size_t i) { return (byte(i) & 0xC0) == 0x80; };
  const unsigned first = byte(0), second = byte(1);
  if (first < 0x80) return 1;
  if (first >= 0xC2 && first < 0xE0 && follows(1)) return 2;
  if (first >= 0xE0 && first < 0xF0 && follows(1) && follows(2)) {
    const bool overlong = first == 0xE0 && second < 0xA0, surrogate = first == 0xED && second >= 0xA0;
    return overlong || surrogate ? 0 : 3;
  }
  if (first >= 0xF0 && first < 0xF5 && follows(1) && follows(2) && follows(3)) {
    const bool overlong = first == 0xF0 && second < 0x90, tooHigh = first == 0xF4 && second >= 0x90;
    return overlong || tooHigh ? 0 : 4;
  }
  return 0;
}

bool IsUtf8(std::string_view text) {
  while (!text.empty()) {
    const size_t length = Utf8Length(text);
    if (length == 0) return false;
    text.remove_prefix(length);
  }
  return true;
}

std::string MadeUtf8(std::string_view text) {
  std::string result;
  while (!text.empty()) {
    const size_t length = Utf8Length(text);
    result += length ? text.substr(0, length) : "\uFFFD";
    text.remove_prefix(length ? length : 1);
  }
  return result;
}

void CleanText(Message& message, const FieldDescriptor* field) {
  const auto* reflection = message.GetReflection();
  std::string scratch;
  if (!field->is_repeated()) {
    const auto& text = reflection->GetStringReference(message, field, &scratch);
    if (!IsUtf8(text)) reflection->SetString(&message, field, MadeUtf8(text));
    return;
  }
  for (int i = 0; i < reflection->FieldSize(message, field); ++i) {
    const auto& text = reflection->GetRepeatedStringReference(message, field, i, &scratch);
    if (!IsUtf8(text)) reflection->SetRepeatedString(&message, field, i, MadeUtf8(text));
  }
}

void Clean(Message& message) {
  const auto* reflection = message.GetReflection();
  if (!reflection->GetUnknownFields(message).empty()) reflection->MutableUnknownFields(&message)->Clear();
  std::vector<const FieldDescriptor*> fields;
  reflection->ListFields(message, &fields);
  for (const auto* field : fields) {
    if (field->cpp_type() == FieldDescriptor::CPPTYPE_STRING) CleanText(message, field);
    if (field->cpp_type() != FieldDescriptor::CPPTYPE_MESSAGE) continue;
    if (!field->is_repeated()) {
      Clean(*reflection->MutableMessage(&message, field));
      continue;
    }
    for (int i = 0; i < reflection->FieldSize(message, field); ++i)
      Clean(*reflection->MutableRepeatedMessage(&message, field, i));
  }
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
  if (!IsWhole(message)) return false;
  Clean(message);
  return true;
}

std::optional<std::string> Encode(const Message& message) {
  TakeOverLog();
  if (!IsWhole(message)) return std::nullopt;
  std::string bytes;
  message.AppendPartialToString(&bytes);
  return bytes;
}
