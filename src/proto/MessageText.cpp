/*
 * Turns an encoded message into a log line: the code, the name from kMessageNames, then the
 * numbers found by reflection. If a step fails, the text simply ends earlier, so a result with
 * only a code or a name is normal.
 */
#include "proto/MessageText.h"

#include <google/protobuf/descriptor.h>
#include <google/protobuf/message.h>

#include <memory>
#include <vector>

#include "proto/MessageNames.h"

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;

namespace {

// Lists only the int32 and bool fields that are set. Texts, repeated fields and other number types
// are left out without a trace.
std::string NumbersText(const Message& message) {
  const auto* reflection = message.GetReflection();
  std::vector<const FieldDescriptor*> fields;
  reflection->ListFields(message, &fields);
  std::string text;
  const auto add = [&text](const std::string& name, int value) {
    // The first number follows a space and later ones a comma, so id 3 and type 10 give " id 3,
    // type 10".
    text += (text.empty() ? " " : ", ") + name + " " + std::to_string(value);
  };
  for (const auto* field : fields) {
    if (field->is_repeated()) continue;
    if (field->cpp_type() == FieldDescriptor::CPPTYPE_INT32)
      add(field->name(), reflection->GetInt32(message, field));
    else if (field->cpp_type() == FieldDescriptor::CPPTYPE_BOOL)
      add(field->name(), reflection->GetBool(message, field));
    else if (field->name() == "status")  // a CCStatus: tells whether the request has succeeded
      text += NumbersText(reflection->GetMessage(message, field));
  }
  return text;
}

// Returns null if the generated pool has no message of this name. The factory keeps the prototype;
// the caller owns the new message.
std::unique_ptr<Message> CreateMessage(const std::string& name) {
  const auto* type = google::protobuf::DescriptorPool::generated_pool()->FindMessageTypeByName(
      "com.halvorine.proto." + name);
  const auto* prototype =
      type ? google::protobuf::MessageFactory::generated_factory()->GetPrototype(type) : nullptr;
  return std::unique_ptr<Message>(prototype ? prototype->New() : nullptr);
}

}  // namespace

std::string MessageText(int code, std::string_view body) {
  const auto name = kMessageNames.find(code);
  if (name == kMessageNames.end()) return std::to_string(code);
  std::string text = std::to_string(code) + " " + name->second;
  if (text.find(" CCChat") != text.npos) return text;  // the number of a preset phrase is private, too
  const auto message = CreateMessage(name->second);
  // Partial parsing also accepts a message that lacks required fields, so its numbers still reach
  // the log.
  if (message && message->ParsePartialFromArray(body.data(), int(body.size()))) text += NumbersText(*message);
  return text;
}
