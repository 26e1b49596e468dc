// Dividends, rights issues and changes of the share capital of one security (4638).
//
//   request                        answer, 50 + 29 n
//    2  i16 market, [22] code       0  i16 market, [36] code
//                                  38  i32 n
//                                  50  n x {i32 date, u8 kind, f32 cash, f32 rights price, f32 bonus shares,
//                                      f32 rights shares, [8]}, per 10 shares
#pragma once

#include <cstdint>
#include <vector>

#include "marketdata/record.h"
#include "marketdata/security_key.h"

namespace marketdata {

struct CapitalChangesRequest {
  static constexpr std::uint16_t function = 4638;

  SecurityKey security{};
};

struct CapitalChange {
  enum Kind { dividend = 1, capital = 5 };

  int date = 0;
  int kind = dividend;
  float cash = 0, rightsPrice = 0, bonusShares = 0, rightsShares = 0;
};

struct CapitalChangesAnswer {
  SecurityKey security{};
  std::vector<CapitalChange> changes{};
  bool cut = false;
};

}  // namespace marketdata
