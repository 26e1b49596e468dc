// The line form of a record, in which requests and answers pass between screens and trading sessions.
//
// A request has one line a row:   F123=A1&F125=0
// An answer has a head, a line of fields and its rows; one that failed, or has nothing, is the head alone:
//
//   0|2||                 0|rows|error text|next page      E|5|error text|next page      I|0|error text|next page
//   F140|代码|1|F141|名称|1|                                field, name, shown
//   600000|浦发银行|
//
// In values of requests `%`, `&`, `=`, line ends and blanks at the ends are written as %XX. In answers `|`, `\` and
// control characters are escaped as in records, but whole characters stay whole: these texts are converted at once.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace ix {

// The fields of one line of a request, in their order, with their values as they were. What has no key is left out.
std::vector<std::pair<std::uint16_t, std::string>> fieldsOfLine(std::string_view line);

// A value as it stands in such a line.
std::string lineValue(std::string_view value);

}  // namespace ix
