// Securities by the beginning of their code or initials, or a part of their name: command 10003, without a function
// number.
//
//   request, 107 bytes                               answer
//    0  [51] text                                     0  u8  n, u8 0
//   51  i32  offset, u8 wanted                        2  u16 length of what follows
//   56  u8   bit 0 restrict, 1 by class, 2 mainland,  4  n x {u8 market, code NUL, name NUL, initials NUL, [4]}
//            3 Hong Kong, 4 futures, 5 United States,
//            6 others, 7 reserved
//   57  u8   market, u8 1, when there is one
//   62  u8   3: Hong Kong first
//   66  u8   32
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "marketdata/record.h"
#include "marketdata/security_key.h"

namespace marketdata {

struct SymbolSearchRequest {
  static constexpr std::uint16_t command = 10003;

  std::string text{};
  int offset = 0;
  int wanted = 20;
  bool restricted = false, byClass = false;
  bool mainland = true, hongKong = true, futures = true, unitedStates = true, others = true;
  bool reserved = false;
  std::optional<int> market{};
  bool hongKongFirst = false;
};

struct SymbolSearchAnswer {
  struct Symbol {
    SecurityKey security{};
    std::string name{};
    std::string initials{};
  };

  std::vector<Symbol> symbols{};
  bool cut = false;
};

// The texts of this answer have no fixed width.
template <>
std::optional<std::string> write(const SymbolSearchAnswer&);
template <>
std::optional<SymbolSearchAnswer> read(std::string_view);

}  // namespace marketdata
