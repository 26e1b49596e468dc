// Paths made of texts that come from outside: group titles, security codes, names in archives and answers.
// All of them are UTF-8.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace foundation {

// Whether `name` can stand as one component of a path: not empty, not "." or "..", no slash, back-slash or
// control character, and short enough for every file system.
bool isSafeName(std::string_view name);

// `folder`/`path` for a relative path whose components are all safe names; nothing for any other, and nothing
// when a link on the way leads out of the folder. The file itself need not exist.
std::optional<std::string> pathBelow(const std::string& folder, std::string_view path);

}  // namespace foundation
