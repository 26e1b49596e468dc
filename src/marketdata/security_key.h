// A security as every record names it: an i16 market number and a code in 22 bytes.
#pragma once

#include <compare>
#include <string>

namespace marketdata {

struct SecurityKey {
  int market = 0;
  std::string code{};  // at most 21 characters travel

  friend auto operator<=>(const SecurityKey&, const SecurityKey&) = default;
};

}  // namespace marketdata
