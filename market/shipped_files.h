// Files of the shipped tree that both sides of a connection read: keys and the list of servers.
#pragma once

#include <string>
#include <string_view>

namespace market {

// What the file holds, such as "syscfg/keys.ini": that of the program's folders, or while nothing is unpacked there
// that of the checkout in which this program was built, or of the installation. Throws std::runtime_error when there is
// none.
std::string shippedFile(std::string_view path);

// A key from the section [Keys] of syscfg/keys.ini.
std::string shippedKey(std::string_view name);

}  // namespace market
