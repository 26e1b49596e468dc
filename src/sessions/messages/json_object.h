// The small JSON objects of calls, answers and stored states. Texts are GBK.
#pragma once

#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "foundation/config/json/json_value.h"

namespace messages {

// An object whose members read as empty, 0 and false while they are missing. Copies share it.
class JsonObject {
 public:
  struct Member {
    Member(std::string_view name, JsonHandle any) : key(name), value(std::move(any)) {}
    Member(std::string_view name, std::string_view text) : Member(name, clibJsonNewString(TClibStr(text))) {}
    Member(std::string_view name, int number) : Member(name, clibJsonNewInt(number)) {}

    std::string_view key;
    JsonHandle value;
  };

  JsonObject(std::initializer_list<Member> members = {});
  static std::optional<JsonObject> parse(std::string_view text);

  JsonHandle get(std::string_view key) const { return clibJsonGetChild(root_, key); }
  bool has(std::string_view key) const { return clibJsonGetType(get(key)) != JT_NULL; }
  std::string text(std::string_view key) const;  // of an object or array: its JSON
  int number(std::string_view key) const { return clibJsonGetInt(get(key)); }
  bool flag(std::string_view key) const { return clibJsonGetBool(get(key)); }
  void set(std::initializer_list<Member> members);

  const JsonHandle& handle() const { return root_; }
  std::string json() const;

 private:
  JsonHandle root_;
};

}  // namespace messages
