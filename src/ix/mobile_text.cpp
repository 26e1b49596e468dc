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

// --- writing ---

bool CIXCommon::SaveToMIX(bool request, std::string& text) const {
  if (!isReading()) return refuse("CIXCommon::SaveToMIX", "当前数据集禁止读取");
  std::string result;
  if (!(request ? writeRequestLines(result) : writeAnswerLines(result))) return false;
  text = std::move(result);
  return true;
}

bool CIXCommon::writeRequestLines(std::string& text) const {
  for (std::size_t line = headerLineCount(); line < lineCount(); ++line) {
    for (std::size_t i = 0; i < columns_.size(); ++i) {
      const std::string value = valueAt(line, i, kPlain).value_or("");
      text += (i ? "&F" : "F") + std::to_string(columns_[i].fieldId) + '=' + lineValue(value);
    }
    text += "\r\n";
  }
  return true;
}

bool CIXCommon::writeAnswerLines(std::string& text) const {
  const EscapeBy unit = options_ & option::utf8 ? EscapeBy::byte : EscapeBy::gbkCharacter;
  const std::int32_t code = GetReturnNo();
  const std::string endOfHead =
      '|' + escape(GetSummary(Summary::errorText).value_or(""), unit) + '|' + GetNextPageID().value_or("");
  if (code < 0) return text = "E|" + std::to_string(-std::int64_t{code}) + endOfHead, true;
  if (code == 0 && columns_.empty()) return text = "I|0" + endOfHead, true;

  text = "0|" + std::to_string(GetDataLineCount()) + endOfHead + "\r\n";
  for (const Column& column : columns_) {
    if (!column.info) return refuse("CIXCommon::SaveToMIX", "字段信息为空");
    const TClibStr& name = column.info->name;
    const std::uint16_t fieldId = name == TClibStr(kAccountName) ? kAccount : column.fieldId;
    text += 'F' + std::to_string(fieldId) + '|';
    text += escape(options_ & option::utf8 ? name.ToUTF8() : std::string(name.view()), unit);
    text += '|' + std::to_string(column.info->showFlag) + '|';
  }
  text += "\r\n";
  for (std::size_t line = headerLineCount(); line < lineCount(); ++line) {
    for (std::size_t i = 0; i < columns_.size(); ++i) text += escape(valueAt(line, i, kPlain).value_or(""), unit) + '|';
    text += "\r\n";
  }
  return true;
}

// --- reading ---

bool CIXCommon::LoadFromMOBIX(bool request, std::string_view structId, std::string_view text, bool utf8) {
  const std::uint32_t kind = request ? option::request : option::answer | option::fieldInfos;
  const std::uint32_t package = option::tagged | option::keys | option::freeFields | (utf8 ? option::utf8 : 0);
  if (!CreateStructAs(structId, {}, 0, access::write | access::growing, option::version2 | kind | package))
    return refuse(kLoading, "创建结构失败");
  if (!(request ? readRequestLines(text) : readAnswerLines(text))) return false;
  startReading();
  return true;
}

bool CIXCommon::readRequestLines(std::string_view text) {
  for (std::string_view line; !(line = takeLine(text)).empty();) {
    const auto fields = fieldsOfLine(line);
    if (fields.size() > kMaxFields) return refuse(kLoading, "字段数太多");
    for (const auto& field : fields)
      if (!AddFieldDynamic(field.first, nullptr, "")) return refuse(kLoading, "设置字段失败");
    for (const auto& [fieldId, value] : fields)
      if (!setValue(fieldId, value, kPlain)) return refuse(kLoading, "设置字段失败");
    if (!fields.empty() && !AddEOL()) return refuse(kLoading, "添加行结束符失败");
  }
  return SetEOR() || refuse(kLoading, "添加请求结束符失败");
}

bool CIXCommon::readAnswerLines(std::string_view text) {
  const EscapeBy unit = options_ & option::utf8 ? EscapeBy::byte : EscapeBy::gbkCharacter;
  const std::size_t headEnd = text.find("\r\n");
  std::string_view head = text.substr(0, headEnd);
  text.remove_prefix(headEnd == std::string_view::npos ? text.size() : headEnd);

  const std::string_view kind = takePart(head, '|', unit);
  const auto number = std::int32_t(clibAtol(takePart(head, '|', unit)));
  const std::string rawText = unescaped(takePart(head, '|', unit), unit);
  const TClibStr errorText = options_ & option::utf8 ? TClibStr::FromUTF8(rawText) : TClibStr(rawText);

  bool finished = false;
  if (kind == "E") {
    finished = SetReturn(-number, errorText);
  } else if (kind == "I") {
    finished = SetReturn(number, errorText);
  } else {
    if (!readFieldNames(takeLine(text), unit)) return refuse(kLoading, "添加字段定义失败");
    for (std::string_view line; !(line = takeLine(text)).empty();) {
      while (!line.empty())
        if (!AddItemRawBinaryValue(unescaped(takePart(line, '|', unit), unit))) return refuse(kLoading, "添加字段失败");
      if (!AddEOL()) return refuse(kLoading, "添加行结束符失败");
    }
    finished = SetReturn(std::int32_t(clibAtol(kind)), errorText, number);
  }
  return finished || refuse(kLoading, "设置返回信息失败");
}

bool CIXCommon::readFieldNames(std::string_view line, EscapeBy unit) {
  while (!line.empty()) {
    const std::uint16_t fieldId = fieldIdOf(takePart(line, '|', unit));
    const std::string name = unescaped(takePart(line, '|', unit), unit);
    const auto shown = std::uint8_t(clibAtol(takePart(line, '|', unit)));
    const FieldInfo info{.fieldId = fieldId,
                         .name = options_ & option::utf8 ? TClibStr::FromUTF8(name) : TClibStr(name),
                         .showFlag = shown};
    if (!AddFieldDynamic(fieldId, &info, "")) return false;
  }
  return true;
}
