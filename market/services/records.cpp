#include "market/services/records.h"

#include "foundation/config/json/json_parser.h"
#include "foundation/text/gbk.h"
#include "market/test_controls.h"

namespace market {
namespace {

// A record that says itself what it holds.
constexpr std::uint32_t selfDescribing = ix::option::version2 | ix::option::keys;
constexpr std::size_t largestAnswer = 1 << 20;

std::string utf8(std::string_view gbk) { return clibMultiByteToUtf8(gbk); }

}  // namespace

CallRecord::CallRecord(std::string_view name, std::string_view body) {
  body = body.substr(0, body.find('\0'));
  isRecord_ = body.starts_with("IX,") && record_.CreateStructToHostRead(name, std::string(body));
  if (!isRecord_) json_ = clibJsonParseText(body);
  if (clibJsonGetType(json_) == JT_ARRAY && clibJsonGetCount(json_) == 1) json_ = clibJsonGetItem(json_, 0);
}

bool CallRecord::nextRow() { return isRecord_ ? record_.MoveToLine(++row_) : ++row_ == 1 && json_ != nullptr; }

std::string CallRecord::value(std::string_view key) const {
  if (isRecord_) return utf8(record_.GetItemValueByKey(key).value_or(TClibStr()));
  return clibJsonGetType(json_) == JT_OBJECT ? utf8(clibJsonGetString(clibJsonGetChild(json_, key))) : std::string();
}

std::string CallRecord::value(std::uint16_t fieldId) const {
  if (isRecord_) return utf8(record_.GetItemValueFromID(fieldId).value_or(TClibStr()));
  return value(std::to_string(fieldId));
}

std::string CallRecord::answer(const Answer& answer) const { return isRecord_ ? record(answer) : table(answer); }

std::string CallRecord::record(const Answer& answer) const {
  CIXCommon out;
  out.CreateStructToHostWrite(record_.GetStructID(), largestAnswer, record_.GetOptions() | selfDescribing);
  out.ModifyPkgOpt(0, ix::option::freeFields);  // an answer's fields are fixed
  for (std::size_t i = 0; i < answer.keys.size(); ++i) {
    const std::string& key = answer.keys[i];
    const int number = wholeNumber(key).value_or(int(i) + 1);
    const ix::FieldInfo info{.fieldId = std::uint16_t(number),
                             .dataType = 10,
                             .displayFlag = 2,
                             .name = TClibStr(std::string_view(key)),
                             .showFlag = 1};
    out.AddFieldDynamic(info.fieldId, &info, key);
  }
  for (const auto& row : answer.rows) {
    for (const std::string& value : row) out.AddItemValue(clibUtf8ToMultiByte(value));
    out.AddEOL();
  }
  out.SetReturn(answer.code, clibUtf8ToMultiByte(answer.text), std::int32_t(answer.rows.size()));
  return out.GetBuffer();
}

std::string CallRecord::table(const Answer& answer) {
  const JsonHandle root = clibJsonNewChild(nullptr, "", JT_ARRAY);
  const auto addRow = [&] { return clibJsonNewChild(root, "", JT_ARRAY); };
  const auto text = [](std::string_view value) { return clibJsonNewString(clibUtf8ToMultiByte(value)); };
  const JsonHandle head = addRow();
  clibJsonAddChild(head, clibJsonNewInt(answer.code));
  clibJsonAddChild(head, text(answer.text));
  clibJsonAddChild(head, clibJsonNewInt(int(answer.rows.size())));
  clibJsonAddChild(head, text(""));
  clibJsonAddChild(head, text(""));
  if (answer.rows.empty()) return std::string(clibJsonToText(root).view());
  const JsonHandle keys = addRow(), descriptors = addRow();
  for (const std::string& key : answer.keys) {
    clibJsonAddChild(keys, text(key));
    clibJsonAddChild(descriptors, text(key));
  }
  for (const auto& row : answer.rows) {
    const JsonHandle values = addRow();
    for (const std::string& value : row) clibJsonAddChild(values, text(value));
  }
  return std::string(clibJsonToText(root).view());
}

}  // namespace market
