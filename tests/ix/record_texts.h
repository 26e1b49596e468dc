// Values that break a careless record, shared by the tests of its forms.
#pragma once

#include <string>
#include <vector>

#include "foundation/text/byte_text.h"

inline std::string gbk(const char* utf8) { return std::string(TClibStr::FromUTF8(utf8).view()); }

// 東 is 96 7C and 誠 is D5 5C: second bytes that look like `|` and `\`.
inline std::vector<std::string> trickyValues() {
  return {"",
          "A1",
          "a|b\\c",
          "a&F146=1&b=c%d",
          "%41",
          "x\r\ny\tz",
          " blank ",
          std::string("\0\x01\x0F", 3),
          gbk("東|誠\\東"),
          gbk("股东姓名誠"),
          "\\s\\",
          "#3D,=",
          "P20"};
}
