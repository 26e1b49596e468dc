// What stands after an output line: DIF:...,COLORRED,LINETHICK2.
#pragma once

#include <string_view>

#include "formula/engine/storage/formula_record.h"

namespace formula {

// Gives the line an attribute, in place of an earlier one of its sort. False when there is no such attribute.
bool applyAttribute(tag_LineInfo& line, std::string_view word);

}  // namespace formula
