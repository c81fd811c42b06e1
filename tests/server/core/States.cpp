/*
 * Converts protobuf messages to JSON and back through protobuf's own JSON text, which nlohmann
 * parses or dumps.
 */
#include "server/core/States.h"

#include <google/protobuf/util/json_util.h>

using nlohmann::json;

json JsonOf(const google::protobuf::Message& message) {
  std::string text;
  google::protobuf::util::JsonPrintOptions options;
  // Without this, `user_id` would be written as `userId`.
  options.preserve_proto_field_names = true;
  if (!google::protobuf::util::MessageToJsonString(message, &text, options).ok())
    throw std::runtime_error("a message that cannot be saved: " + message.GetTypeName());
  return json::parse(text);
}

void ReadJson(const json& from, google::protobuf::Message& message) {
  google::protobuf::util::JsonParseOptions options;
  // Otherwise a stored field that the schema no longer has would make the whole message fail to
  // load.
  options.ignore_unknown_fields = true;
  if (!google::protobuf::util::JsonStringToMessage(from.dump(), &message, options).ok())
    throw std::runtime_error("a saved message that cannot be read: " + message.GetTypeName());
}
