// Options that a connection carries for whoever makes its secure channel. Nobody on the way reads them.
//
// Each block says its version, so that a channel made for older ones can tell; a copy is an assignment.
#pragma once

#include <cstdint>
#include <string>

struct PEEROPTIONS {
  std::uint8_t version = 1;
  std::int32_t deviceMode = 102;
  std::int32_t second = 0;
  std::int64_t third = 15;
  std::int64_t fourth = -1;
  std::int64_t fifth = -1;
  bool operator==(const PEEROPTIONS&) const = default;
};

struct TEXTOPTIONS {
  std::uint8_t version = 1;
  std::string text;
  bool operator==(const TEXTOPTIONS&) const = default;
};

struct FLAGOPTIONS {
  std::uint8_t version = 1;
  std::int32_t deviceType = 1;
  std::int32_t second = 1;
  bool operator==(const FLAGOPTIONS&) const = default;
};
