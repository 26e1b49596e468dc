// Files that the quote server gives out in parts: length and digest first (4629), then part by part (4631).
//
//   4629                   4631
//    6  [100] name          2  u32 flag, u32 position, u32 wanted, [100] name
//   answer                 answer, 8 + m
//    4  i32 length          4  i32 m
//    9  digest as text     8  [m] bytes
#pragma once

#include <cstdint>
#include <string>

#include "marketdata/record.h"

namespace marketdata {

struct FileInfoRequest {
  static constexpr std::uint16_t function = 4629;

  std::string name{};
};

struct FileInfoAnswer {
  int length = 0;  // 0: there is no such file
  std::string md5{};
};

struct FilePartRequest {
  static constexpr std::uint16_t function = 4631;

  std::uint32_t flag = 0;
  std::uint32_t position = 0;
  std::uint32_t wanted = 0;
  std::string name{};
};

struct FilePartAnswer {
  std::string bytes{};
  bool cut = false;
};

}  // namespace marketdata
