// The JSON reader: what it accepts can be written and read again.
#include <cstdint>
#include <cstdlib>
#include <string_view>

#include "foundation/config/json/json_parser.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  const std::string_view bytes(reinterpret_cast<const char*>(data), size);
  for (const int codePage : {936, 65001}) {
    CJson document;
    if (!document.Parse(bytes, codePage)) continue;
    CJson again;
    if (!again.Parse(*document.Write(JsonLayout::indented))) std::abort();
    if (!again.Parse(*document.Write(JsonLayout::compact, 65001), 65001)) std::abort();
  }
  return 0;
}
