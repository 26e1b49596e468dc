// JSON documents: text into values and back.
//
// The reader forgives: names and texts may stand in single quotes or in none, colons and commas between entries may
// be missing, an entry without a value is null. What it can't read at all, deeper nesting than 256 levels and a comma
// before a closing bracket make it give up the whole text.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "foundation/config/json/json_value.h"
#include "foundation/config/json/json_writer.h"

class CJson {
 public:
  CJson() = default;
  explicit CJson(JsonType rootType);

  void EnsureRoot();  // an empty object when there is none

  // Replaces the root; a failure leaves none. The code page is that of the bytes (text/gbk.h), unless a byte-order
  // mark says otherwise; characters that GBK lacks are left out.
  bool Parse(std::string_view bytes, int sourceCodePage = 936);
  bool ReadFile(const std::string& path, int sourceCodePage = 936);

  // Nothing when the code page is unknown. Without a root the text is "null".
  std::optional<std::string> Write(JsonLayout layout, int targetCodePage = 936) const;

  JsonHandle root;
};

// The root of a text, or a null handle when it can't be read.
JsonHandle clibJsonParseText(std::string_view bytes, int sourceCodePage = 936);
