// JSON values into text, in GBK.
//
//   compact   {"a": 1,"b": [true,null]}
//   indented  one member or element a line, two blanks a level, lines end with CR LF
#pragma once

#include <string>

#include "foundation/config/json/json_value.h"

enum class JsonLayout { compact, indented };

// A null handle writes "null".
void clibJsonPrint(std::string& out, const JsonHandle& value, JsonLayout layout, int depth = 0);
