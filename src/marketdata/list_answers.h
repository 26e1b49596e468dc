// Small answers that are lists: new shares (4659), options (4660), hot securities (4664), trading days (4666), a
// search by conditions (4667), the tip of a security (4668), brokers' seats (4640), the members of a block (4632) and
// charts of a like shape (4690).
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "marketdata/record.h"
#include "marketdata/security_key.h"

namespace marketdata {

// request, 16 bytes
struct NewSharesRequest {
  static constexpr std::uint16_t function = 4659;
};

// 76 bytes
struct NewShare {
  SecurityKey security{};
  std::string name{};
  int subscriptionDate = 0;
  float price = 0, priceEarnings = 0;
  int publicationDate = 0;
  float successRate = 0;
  int subscriptionCode = 0;
  float mostShares = 0;
  int drawDate = 0;
  float expectedPrice = 0, expectedMostShares = 0, expectedPriceEarnings = 0;
};

// 0 i16 n, i32 date; 10 n shares
struct NewSharesAnswer {
  int date = 0;
  std::vector<NewShare> shares{};
  bool cut = false;
};

// request, 16 bytes
struct OptionsRequest {
  static constexpr std::uint16_t function = 4660;
};

// 2 u16 m; 4 [m] "market,code,market,code"
struct OptionsAnswer {
  std::string list{};
  bool cut = false;

  // A pair without a code is left out.
  std::vector<SecurityKey> options() const;
};

// request, 16 bytes: 2 i16 type, i16 wanted
struct HotSecuritiesRequest {
  static constexpr std::uint16_t function = 4664;

  int type = 0;
  int wanted = 0;
};

// 74 bytes: i16 market, [23] code, [45] name, i16 rate
struct HotSecurity {
  SecurityKey security{};
  std::string name{};
  int rate = 0;
};

// 0 i32 date, i16 n; 6 n securities
struct HotSecuritiesAnswer {
  int date = 0;
  std::vector<HotSecurity> securities{};
  bool cut = false;
};

// request, 174 bytes: 2 i32 base, i16 x 3 rules, u16 n; 14 i16 x 80 days
struct TradingDaysRequest {
  static constexpr std::uint16_t function = 4666;
  static constexpr int mostDays = 80;

  int baseDate = 0;
  int forwardRule = 0, duringRule = 0, endRule = 0;
  std::vector<std::int16_t> days{};  // how many days on; more than 80 don't travel
};

// 0 i16 n; 2 i32 x n
struct TradingDaysAnswer {
  std::vector<std::int32_t> dates{};
  bool cut = false;
};

// request, 354 bytes: 2 i16 market, [22] code, f32 price, u16 wanted, u16 n; 34 conditions
struct ConditionSearchRequest {
  static constexpr std::uint16_t function = 4667;
  static constexpr int mostConditions = 20;

  // 16 bytes
  struct Condition {
    int type = 0, relation = 0;
    float value1 = 0, value2 = 0;
    int number = 0;
  };

  SecurityKey security{};
  float price = 0;
  int wanted = 500;
  std::vector<Condition> conditions{};  // more than 20 don't travel
};

// 0 i16 n; 2 n x {i16 market, [22] code}
struct ConditionSearchAnswer {
  std::vector<SecurityKey> securities{};
  bool cut = false;
};

// request, 44 bytes: 2 i16 market, [22] code, u8 type
struct TipRequest {
  static constexpr std::uint16_t function = 4668;

  SecurityKey security{};
  int type = 0;
};

// 0 i16 market, [22] code, i8 type, i16 m; 27 [m] UTF-8 text
struct TipAnswer {
  SecurityKey security{};
  int type = 0;
  std::string text{};  // empty when it is no UTF-8
  bool cut = false;
  int promised = 0;  // m as it was read; the writer counts for itself
};

// request, 40 bytes: 2 i16 market, [22] code
struct SeatsRequest {
  static constexpr std::uint16_t function = 4640;

  SecurityKey security{};
};

// 1306 bytes: 0 i16 market, [22] code, u8 bids, u8 asks; 26 80 x [5] numbers; 426 80 x [11] names
struct SeatsAnswer {
  SecurityKey security{};
  int bids = 0, asks = 0;
  std::array<std::string, 80> numbers{}, names{};
};

// request, 49 bytes: 2 u16 market, [22] code, u8 type, u8 style, [20] id
struct BlockRequest {
  static constexpr std::uint16_t function = 4632;

  SecurityKey security{};
  int type = 0, style = 0;
  std::string id{};
};

// 0 i8 type, i8 style, [19] id, i16 rows, i32 m; 27 [m] text
struct BlockAnswer {
  int type = 0, style = 0;
  std::string id{};
  int rows = 0;
  std::string text{};  // lines "market|code"
  bool cut = false;
  int promised = 0;  // m as it was read; the writer counts for itself
};

// request, 115 + 4 n bytes, made for a module of the server
struct ShapeMatchRequest {
  static constexpr std::uint16_t function = 4690;

  float likeness = 90;  // at least, in percent
  int dataType = 4, domain = 0, reserved = 0;
  SecurityKey security{};
  float priceWeight = 100, volumeWeight = 0, changeWeight = 0;
  int wanted = 10;
  std::vector<float> shape{};
};

// 30 bytes: i16 market, [9] code, [15] name, f32 likeness
struct ShapeMatch {
  SecurityKey security{};
  std::string name{};
  float likeness = 0;
};

// 0 i32, above 0 when there is an answer; 6 i16 n; 8 n matches
struct ShapeMatchAnswer {
  std::vector<ShapeMatch> matches{};
  bool cut = false;
};

}  // namespace marketdata
