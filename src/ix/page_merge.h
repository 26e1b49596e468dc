// The pages of a long answer joined into one record, by CIXCommon::MergeTo.
#pragma once

#include <cstdint>
#include <string>

namespace ix {

// Every row stays, in the order of the pages. The summary is that of the last page.
struct MergedPages {
  std::string header;  // the lines in front of the rows
  std::string rows;
  std::string attachment;
  std::uint32_t options = 0;

  // The whole record, to be opened like a single page. Costs a copy: ask for it once all pages are there.
  std::string text() const;
};

}  // namespace ix
