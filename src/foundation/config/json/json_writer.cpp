#include "foundation/config/json/json_writer.h"

#include <algorithm>

#include "foundation/text/escapes.h"
#include "foundation/text/numbers.h"

namespace {

void printString(std::string& out, const TClibStr& text) {
  out += '"';
  appendJsonEscaped(out, text);
  out += '"';
}

void startLine(std::string& out, JsonLayout layout, int depth) {
  if (layout == JsonLayout::indented) out.append("\r\n").append(size_t(depth) * 2, ' ');
}

void printChildren(std::string& out, const clibJsonValue& container, JsonLayout layout, int depth) {
  const bool isObject = container.type == JT_OBJECT;
  out += isObject ? '{' : '[';
  for (const JsonHandle& child : container.children) {
    if (&child != &container.children.front()) out += ',';
    startLine(out, layout, depth + 1);
    if (isObject) {
      printString(out, child->key);
      out += ": ";
    }
    clibJsonPrint(out, child, layout, depth + 1);
  }
  startLine(out, layout, depth);
  out += isObject ? '}' : ']';
}

// What the compact text takes when nothing in it is escaped.
size_t usualLength(const clibJsonValue& value) {
  constexpr size_t kMarks = 8;  // quotes or brackets, colon, blank and comma
  size_t length = value.key.view().size() + value.text.view().size() + kMarks;
  for (const JsonHandle& child : value.children) length += usualLength(*child);
  return length;
}

// A minus, digits without a leading zero, and at will a fraction and an exponent.
bool isJsonNumber(std::string_view text) {
  const auto takeDigits = [&text] {
    const size_t count = std::min(text.find_first_not_of("0123456789"), text.size());
    text.remove_prefix(count);
    return count;
  };
  if (text.starts_with('-')) text.remove_prefix(1);
  const bool isZeroFirst = text.starts_with('0');
  const size_t whole = takeDigits();
  if (whole == 0 || (isZeroFirst && whole > 1)) return false;
  if (text.starts_with('.') && (text.remove_prefix(1), takeDigits() == 0)) return false;
  if (text.starts_with('e') || text.starts_with('E')) {
    text.remove_prefix(1);
    if (text.starts_with('+') || text.starts_with('-')) text.remove_prefix(1);
    if (takeDigits() == 0) return false;
  }
  return text.empty();
}

}  // namespace

void clibJsonPrint(std::string& out, const JsonHandle& value, JsonLayout layout, int depth) {
  if (depth == 0 && value) out.reserve(out.size() + usualLength(*value));  // a large text moves only once
  switch (clibJsonGetType(value)) {
    case JT_OBJECT:
    case JT_ARRAY: return printChildren(out, *value, layout, depth);
    case JT_STRING: return printString(out, value->text);
    case JT_BOOL:
    case JT_NUMBER:
      if (!value->text.IsEmpty())
        out += value->text;
      else
        out += "null";  // a value that was made and never set
      return;
    default: out += "null";
  }
}

TClibStr clibJsonToText(const JsonHandle& value) {
  if (!value) return {};
  if (value->type == JT_BOOL) return clibJsonGetBool(value) ? "true" : "false";
  if (value->type == JT_NUMBER && !isJsonNumber(value->text)) return clibIntToString(clibJsonGetInt(value));
  std::string out;
  clibJsonPrint(out, value, JsonLayout::compact);
  return TClibStr(std::move(out));
}
