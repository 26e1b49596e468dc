// Quotes of many securities at once, each with the fields that the request names.
//
//   4651, named securities             4652, a page of a list that the server sorts
//    2  u32  first field mask           2  i16   domain
//    6  u32  second field mask          4  [11]  sub code
//   22  u16  n, 1 to 80                15  i16   sort column
//   24  n x {i16 market, [22] code}    17  i32   start
//                                      21  i16   rows wanted
//                                      23  i16   order
//                                      25  u32   first field mask
//                                      29  u32   second field mask
//                                      44  u8    Beijing too; domain 6 only
//
//   answer of both
//    0  u32  first field mask
//    4  u32  second field mask
//   24  i16  rows
//   26       per row i16 market, [22] code, [44] name, 4 bytes for every set bit
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "marketdata/quote_fields.h"
#include "marketdata/record.h"
#include "marketdata/security_key.h"

namespace marketdata {

struct BaseQuoteRequest {
  static constexpr std::uint16_t function = 4651;
  static constexpr int mostSecurities = 80;
  // What the panels of one security ask for.
  static constexpr QuoteFields panelFields{0xFFFFFFFF, 0x07FF58FF};

  QuoteFields fields = panelFields;
  std::vector<SecurityKey> securities{};
};

struct QuoteListRequest {
  static constexpr std::uint16_t function = 4652;
  enum Order : std::int16_t { own, descending, ascending };

  int domain = 0;
  std::string subCode{};
  int sortColumn = 0;
  int start = 0;
  int wanted = 0;
  int order = own;
  QuoteFields fields{};
  bool withBeijing = false;  // travels with domain 6 only
};

// One security of an answer.
class QuoteRow {
 public:
  SecurityKey security;
  std::string name;

  QuoteRow() { set(QuoteField::decimals, 2); }

  // 0 for a field that the answer doesn't carry, 2 for the decimals. Counts and numbers are whole.
  double value(QuoteField field) const { return values_[static_cast<std::size_t>(field)]; }
  int decimals() const;  // of the prices, 0 to 6
  // A price as it is shown, rounded to these decimals.
  double price(QuoteField field) const;
  void set(QuoteField field, double value) { values_[static_cast<std::size_t>(field)] = value; }

 private:
  std::array<double, 64> values_{};
};

struct BaseQuoteAnswer {
  QuoteFields fields{};  // which every row carries
  std::vector<QuoteRow> rows{};
  bool cut = false;  // fewer rows came than the answer promised
};

}  // namespace marketdata
