// What the quote server has to read about a company: the sections of its information (4611), their texts (4612) and
// the notices (4630).
//
//   4611                       4612                             4630
//    2  i16 market, [8] code    2  i16 market, [8] code          2  u8  type, u32 start, u16 wanted,
//   12  u8  0, u8 1            12  [80] path, i32 offset,           u16 market, [22] code, [11] filter, u8 type id
//                                  i32 length, u16 0, u8 0, u8 1
//   answer, 2 + 100 n          answer, 12 + m                   answer, 10 + 372 n
//    0  i16 n                   0  i16 market, [8] code          0  i32 all, i32 start, i16 n
//    2  n x {[12] title,       10  i16 m                        10  n x {i32 id, i32 date, i32 time, [121] title,
//       [80] path, i32 offset, 12  [m] text                         i8 deleted, [3], i8 shown, i8 processed,
//       i32 length}                                                 [31] source, i8 format, [201] address}
//
// Beijing and the equities exchange travel as market 0 in 4611 and 4612, both ways.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "marketdata/record.h"
#include "marketdata/security_key.h"

namespace marketdata {

// The market number under which the texts of a company stand, and which their answers name.
constexpr int companyTextMarket(int market) { return market == 2 || market == 44 ? 0 : market; }

struct CompanySectionsRequest {
  static constexpr std::uint16_t function = 4611;

  SecurityKey security{};
};

struct CompanySection {
  std::string title{};
  std::string path{};
  int offset = 0, length = 0;
};

struct CompanySectionsAnswer {
  std::vector<CompanySection> sections{};
  bool cut = false;
};

struct CompanyTextRequest {
  static constexpr std::uint16_t function = 4612;

  SecurityKey security{};
  std::string path{};
  int offset = 0, length = 0;
};

struct CompanyTextAnswer {
  SecurityKey security{};
  std::string text{};
  bool cut = false;
};

struct NoticesRequest {
  static constexpr std::uint16_t function = 4630;

  int type = 0;
  std::int64_t start = 0;
  int wanted = 0;
  SecurityKey security{};
  std::string filter{};
  int typeId = 0;
};

struct Notice {
  int id = 0, date = 0, time = 0;
  std::string title{};
  int deleted = 0;
  int shown = 0, processed = 0;  // numbers of the server, passed on as they are
  std::string source{};
  int format = 0;
  std::string address{};
};

struct NoticesAnswer {
  int all = 0, start = 0;
  std::vector<Notice> notices{};
  bool cut = false;
};

}  // namespace marketdata
