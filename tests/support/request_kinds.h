// Names the kind of a request in the words of the market's command `fault`: "role=quotes command=9908 function=4650".
#pragma once

#include "market/test_controls.h"

inline std::string kindOf(const market::Seen& request) {
  const std::string line = request.line();
  const std::size_t begin = line.find("role=");
  return line.substr(begin, line.find(" bytes=") - begin);
}
