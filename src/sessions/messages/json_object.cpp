#include "sessions/messages/json_object.h"

#include "foundation/config/json/json_parser.h"

namespace messages {

JsonObject::JsonObject(std::initializer_list<Member> members) : root_(clibJsonNewChild(nullptr, {}, JT_OBJECT)) {
  set(members);
}

std::optional<JsonObject> JsonObject::parse(std::string_view text) {
  JsonObject object;
  object.root_ = clibJsonParseText(text.substr(0, text.find('\0')));
  return clibJsonGetType(object.root_) == JT_OBJECT ? std::optional(object) : std::nullopt;
}

std::string JsonObject::text(std::string_view key) const { return std::string(clibJsonGetString(get(key)).view()); }
std::string JsonObject::json() const { return std::string(clibJsonToText(root_).view()); }

void JsonObject::set(std::initializer_list<Member> members) {
  for (const Member& member : members) clibJsonSetChild(root_, member.key, member.value);
}

}  // namespace messages
