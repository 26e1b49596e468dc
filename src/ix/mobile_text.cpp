#include "ix/mobile_text.h"

#include <algorithm>

#include "foundation/text/escapes.h"
#include "foundation/text/gbk.h"
#include "foundation/text/gbk_steps.h"
#include "foundation/text/numbers.h"
#include "ix/error_report.h"
#include "ix/record.h"

using namespace ix;

namespace {

constexpr char kLoading[] = "CIXCommon::LoadFromMOBIX";
constexpr std::uint16_t kAccount = 120;
constexpr std::string_view kAccountName = "sKHH";

// Takes the text before the next separator off the front. Line ends are never part of a character.
std::string_view takePart(std::string_view& rest, char separator, EscapeBy unit) {
  const std::size_t end = unit == EscapeBy::byte ? rest.find(separator) : foundation::findGbk(rest, separator);
  const std::string_view part = rest.substr(0, end);
  rest.remove_prefix(end == std::string_view::npos ? rest.size() : end + 1);
  return part;
}

std::string_view takeLine(std::string_view& rest) {
  rest = foundation::trimLeft(rest, "\r\n");
  const std::string_view line = rest.substr(0, rest.find_first_of("\r\n"));
  rest.remove_prefix(line.size());
  return line;
}

std::string_view withoutBlanks(std::string_view text) {
  text = foundation::trimLeft(text, " \t");
  return text.substr(0, text.find_last_not_of(" \t") + 1);
}

// Texts of other writers may hold a backslash that begins no escape: those are taken as they are.
std::string unescaped(std::string_view text, EscapeBy unit) { return unescape(text, unit).value_or(std::string(text)); }

std::uint16_t fieldIdOf(std::string_view name) {
  if (name.starts_with('F')) name.remove_prefix(1);
  return name == kAccountName ? kAccount : std::uint16_t(clibAtol(name));
}

}  // namespace

namespace ix {

std::vector<std::pair<std::uint16_t, std::string>> fieldsOfLine(std::string_view line) {
  std::vector<std::pair<std::uint16_t, std::string>> fields;
  while (!line.empty()) {
    const std::string_view item = takePart(line, '&', EscapeBy::byte);
    const std::size_t equals = item.find('=');
    std::string_view key = withoutBlanks(item.substr(0, equals));
    if (key.starts_with('F')) key = withoutBlanks(key.substr(1));
    if (key.empty()) continue;
    TClibStr value(withoutBlanks(equals == std::string_view::npos ? std::string_view() : item.substr(equals + 1)));
    clibUrlDecodeInPlace(value);
    fields.emplace_back(std::uint16_t(clibAtol(key)), value.view());
  }
  return fields;
}

std::string lineValue(std::string_view value) {
  constexpr std::string_view digits = "0123456789ABCDEF";
  const std::string_view inner = withoutBlanks(value);
  std::string text;
  for (const char& byte : value) {
    const bool isOuterBlank = &byte < inner.data() || &byte >= inner.data() + inner.size();
    const auto number = static_cast<unsigned char>(byte);
    if (isOuterBlank || std::string_view("%&=\r\n\0", 6).find(byte) != std::string_view::npos) {
      text += {'%', digits[number >> 4], digits[number & 0xF]};
    } else {
      text += byte;
    }
  }
  return text;
}

}  // namespace ix

namespace {

EscapeBy unitOf(const CIXCommon& record) {
  return record.GetOptions() & option::utf8 ? EscapeBy::byte : EscapeBy::gbkCharacter;
}

TClibStr gbkOf(const CIXCommon& record, std::string_view text) {
  return record.GetOptions() & option::utf8 ? TClibStr::FromUTF8(text) : TClibStr(text);
}

// --- writing ---

// A field with its separator, which half a character at the end of a cut text would swallow.
std::string fieldOfLine(std::string_view text, EscapeBy unit) {
  return escape(unit == EscapeBy::gbkCharacter ? foundation::withoutHalfGbk(text) : text, unit) + '|';
}

std::string requestLines(CIXCommon& record) {
  std::string text;
  for (bool more = record.MoveToLine(1); more; more = record.MoveNext()) {
    for (std::size_t i = 0; i < record.GetFieldNum(); ++i) {
      const std::string value = record.GetItemRawBinaryValueByExtIndex(i).value_or("");
      text += (i ? "&F" : "F") + std::to_string(record.GetFieldIDAt(i)) + '=' + lineValue(value);
    }
    text += "\r\n";
  }
  return text;
}

// Nothing when a column has no definition.
std::optional<std::string> fieldNames(const CIXCommon& record) {
  const EscapeBy unit = unitOf(record);
  std::string text;
  for (std::size_t i = 0; i < record.GetFieldNum(); ++i) {
    const FieldInfo* info = record.GetFieldInfoAt(i);
    if (!info) return refuse("CIXCommon::SaveToMIX", "字段信息为空"), std::nullopt;
    const std::string name = unit == EscapeBy::byte ? info->name.ToUTF8() : std::string(info->name.view());
    text += 'F' + std::to_string(name == kAccountName ? kAccount : record.GetFieldIDAt(i)) + '|' +
            fieldOfLine(name, unit) + std::to_string(info->showFlag) + '|';
  }
  return text + "\r\n";
}

std::optional<std::string> answerLines(CIXCommon& record) {
  const EscapeBy unit = unitOf(record);
  const std::int32_t code = record.GetReturnNo();
  const std::string errorText = fieldOfLine(record.GetSummary(Summary::errorText).value_or(""), unit);
  const std::string endOfHead = '|' + errorText + record.GetNextPageID().value_or("");
  if (code < 0) return "E|" + std::to_string(-std::int64_t{code}) + endOfHead;
  if (code == 0 && record.GetFieldNum() == 0) return "I|0" + endOfHead;

  const std::optional<std::string> names = fieldNames(record);
  if (!names) return std::nullopt;
  std::string text = "0|" + std::to_string(record.GetDataLineCount()) + endOfHead + "\r\n" + *names;
  for (bool more = record.MoveToLine(1); more; more = record.MoveNext()) {
    for (std::size_t i = 0; i < record.GetFieldNum(); ++i)
      text += fieldOfLine(record.GetItemRawBinaryValueByExtIndex(i).value_or(""), unit);
    text += "\r\n";
  }
  return text;
}

// --- reading ---

bool readRequestLines(std::string_view text, CIXCommon& record) {
  for (std::string_view line; !(line = takeLine(text)).empty();) {
    const auto fields = fieldsOfLine(line);
    if (fields.size() > kMaxFields) return refuse(kLoading, "字段数太多");
    for (const auto& field : fields)
      if (!record.AddFieldDynamic(field.first, nullptr, "")) return refuse(kLoading, "设置字段失败");
    for (const auto& [fieldId, value] : fields)
      if (!record.SetItemBinaryValue(fieldId, value, false, false)) return refuse(kLoading, "设置字段失败");
    if (!fields.empty() && !record.AddEOL()) return refuse(kLoading, "添加行结束符失败");
  }
  return record.SetEOR() || refuse(kLoading, "添加请求结束符失败");
}

bool readFieldNames(std::string_view line, CIXCommon& record) {
  const EscapeBy unit = unitOf(record);
  while (!line.empty()) {
    FieldInfo info{.fieldId = fieldIdOf(takePart(line, '|', unit))};
    info.name = gbkOf(record, unescaped(takePart(line, '|', unit), unit));
    info.showFlag = std::uint8_t(clibAtol(takePart(line, '|', unit)));
    if (!record.AddFieldDynamic(info.fieldId, &info, "")) return refuse(kLoading, "添加字段定义失败");
  }
  return true;
}

bool readRows(std::string_view text, CIXCommon& record) {
  const EscapeBy unit = unitOf(record);
  for (std::string_view line; !(line = takeLine(text)).empty();) {
    while (!(line = foundation::trimLeft(line, " \t")).empty())
      if (!record.AddItemRawBinaryValue(unescaped(takePart(line, '|', unit), unit)))
        return refuse(kLoading, "添加字段失败");
    if (!record.AddEOL()) return refuse(kLoading, "添加行结束符失败");
  }
  return true;
}

bool readAnswerLines(std::string_view text, CIXCommon& record) {
  const EscapeBy unit = unitOf(record);
  const std::size_t headEnd = std::min(text.find("\r\n"), text.size());
  std::string_view head = text.substr(0, headEnd);
  text.remove_prefix(headEnd);

  const std::string_view kind = takePart(head, '|', unit);
  const auto number = std::int32_t(clibAtol(takePart(head, '|', unit)));
  const TClibStr errorText = gbkOf(record, unescaped(takePart(head, '|', unit), unit));
  bool finished = false;
  if (kind == "E" || kind == "I") {
    finished = record.SetReturn(kind == "E" && number > 0 ? -number : number, errorText);
  } else {
    finished = readFieldNames(takeLine(text), record) && readRows(text, record) &&
               record.SetReturn(std::int32_t(clibAtol(kind)), errorText, number);
  }
  return finished || refuse(kLoading, "设置返回信息失败");
}

}  // namespace

bool CIXCommon::SaveToMIX(bool request, std::string& text) const {
  if (!isReading()) return refuse("CIXCommon::SaveToMIX", "当前数据集禁止读取");
  CIXCommon record = *this;  // this one stays on its row
  std::optional<std::string> lines = request ? requestLines(record) : answerLines(record);
  if (lines) text = std::move(*lines);
  return lines.has_value();
}

bool CIXCommon::LoadFromMOBIX(bool request, std::string_view structId, std::string_view text, bool utf8) {
  const std::uint32_t kind = request ? option::request : option::answer | option::fieldInfos;
  const std::uint32_t package = option::tagged | option::keys | option::freeFields | (utf8 ? option::utf8 : 0);
  if (!CreateStructAs(structId, {}, 0, access::write | access::growing, option::version2 | kind | package))
    return refuse(kLoading, "创建结构失败");
  if (!(request ? readRequestLines(text, *this) : readAnswerLines(text, *this))) return false;
  startReading();
  return true;
}
