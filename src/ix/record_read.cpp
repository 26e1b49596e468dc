#include <algorithm>

#include "foundation/bytes/byte_reader.h"
#include "foundation/text/gbk.h"
#include "foundation/text/gbk_steps.h"
#include "foundation/text/numbers.h"
#include "ix/error_report.h"
#include "ix/record.h"

using namespace ix;

namespace {

// Fields in which a row describes a record that it holds.
constexpr std::uint16_t kNestedStructure = 1240;
constexpr std::uint16_t kNestedFieldIds = 1241;
constexpr std::uint16_t kNestedRecord = 1242;

std::string_view withoutEnding(std::string_view line, std::string_view ending) {
  if (line.ends_with(ending)) line.remove_suffix(ending.size());
  return line;
}

}  // namespace

std::string_view CIXCommon::lineAt(std::size_t line) const {
  if (line >= lineCount()) return {};
  const std::size_t start = lineStarts_[line];
  return withoutEnding(std::string_view(text_).substr(start, lineStarts_[line + 1] - start), lineEnd());
}

bool CIXCommon::MoveToLine(std::size_t row) {
  line_ = std::min(row == 0 ? 0 : headerLineCount() + row - 1, lineCount());
  return HasMoreLines();
}

bool CIXCommon::MoveNext() {
  if (line_ < lineCount()) ++line_;
  return HasMoreLines();
}

bool CIXCommon::HasMoreLines() const { return line_ < lineCount(); }

std::size_t CIXCommon::GetDataLineCount() const { return lineCount() - std::min(lineCount(), headerLineCount()); }

std::string_view CIXCommon::GetHeader() const {
  const std::size_t lines = std::min(headerLineCount(), lineCount());
  return std::string_view(text_).substr(0, lineStarts_.empty() ? 0 : lineStarts_[lines]);
}

std::string_view CIXCommon::GetContent() const {
  if (lineStarts_.empty()) return {};
  return std::string_view(text_).substr(0, lineStarts_.back()).substr(GetHeader().size());
}

std::string_view CIXCommon::GetAttachment() const {
  if (lineStarts_.empty() || lineStarts_.back() == text_.size()) return {};
  return std::string_view(text_).substr(lineStarts_.back() + 1, text_.size() - lineStarts_.back() - 6);
}

// --- values ---

std::optional<std::string_view> CIXCommon::storedValue(std::size_t line, std::size_t column) const {
  if (!isReading())
    return refuseWith(LastError::notAllowed, "CIXCommon::GetItemRawBinaryValueByExtIndex", "当前数据集禁止读取"),
           std::nullopt;
  if (column >= columns_.size())
    return refuseWith(LastError::noSuchColumn, "CIXCommon::ExtIndex2PhyIndex", "数据列不存在"), std::nullopt;
  if (line >= lineCount()) return std::nullopt;

  if (splitLine_ != line) splitLine(line);
  const std::size_t position = columns_[column].position;
  if (position + 1 >= separators_.size()) return std::nullopt;
  const std::size_t begin = separators_[position] + 1;
  return std::string_view(text_.data() + begin, separators_[position + 1] - begin);
}

void CIXCommon::splitLine(std::size_t line) const {
  const std::size_t start = lineStarts_[line];
  const std::string_view text = std::string_view(text_).substr(start, lineStarts_[line + 1] - start);
  splitLine_ = line;
  separators_.assign(1, start - 1);  // as if one stood before the first value
  lineHasEscapes_ = false;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text[i] == '|') separators_.push_back(start + i);
    if (text[i] == '\\') lineHasEscapes_ = true;
  }
}

std::optional<std::string> CIXCommon::valueAt(std::size_t line, std::size_t column, Coding coding) const {
  const std::optional<std::string_view> stored = storedValue(line, column);
  if (!stored) return std::nullopt;
  coding.hexEscapes = access_ & access::hexEscapes;
  return decodeValue(*stored, coding);
}

std::optional<std::string> CIXCommon::GetItemRawBinaryValueByExtIndex(std::size_t column, Coding coding) const {
  return valueAt(line_, column, coding);
}

std::optional<TClibStr> CIXCommon::GetItemValueByExtIndex(std::size_t column, bool secure) const {
  // Nearly every cell of a grid stands in the text as it is.
  const std::optional<std::string_view> stored = storedValue(line_, column);
  if (!stored) return std::nullopt;
  if (!secure && !lineHasEscapes_ && !(options_ & option::utf8) && !(access_ & access::hexEscapes))
    return std::optional<TClibStr>(std::in_place, *stored);

  std::optional<std::string> value = valueAt(line_, column, secure ? kSecure : kPlain);
  if (!value) return std::nullopt;
  if ((options_ & option::utf8) && !secure) return TClibStr::FromUTF8(*value);
  return TClibStr(std::move(*value));
}

std::optional<TClibStr> CIXCommon::GetItemValueFromID(std::uint16_t fieldId, bool secure) const {
  // Grids read every cell here: the likely column without the detour over an optional saves a fifth of the time.
  const std::size_t likely = columnByLowByte_[fieldId & 0xFF];
  if (likely < columns_.size() && columns_[likely].fieldId == fieldId) return GetItemValueByExtIndex(likely, secure);
  const std::optional<std::size_t> column = FindField(fieldId);
  return column ? GetItemValueByExtIndex(*column, secure) : std::nullopt;
}

std::optional<TClibStr> CIXCommon::GetItemValueByKey(std::string_view key, bool secure) const {
  const std::optional<std::size_t> column = FindField(key);
  return column ? GetItemValueByExtIndex(*column, secure) : std::nullopt;
}

std::int32_t CIXCommon::GetItemLongValueByKey(std::string_view key) const {
  const std::optional<TClibStr> value = GetItemValueByKey(key);
  return value ? std::int32_t(clibAtol(*value)) : -1;
}

// --- summary ---

std::optional<std::string> CIXCommon::GetSummary(Summary column) const {
  if (!isAnswer()) return std::nullopt;
  std::string_view rest = lineAt(isVersion2() ? 1 : 0);
  for (std::size_t left = std::size_t(column);; --left) {
    const std::size_t end = rest.find('|');
    if (end == std::string_view::npos) return refuse("CIXCommon::GetSummary", "摘要信息不存在"), std::nullopt;
    if (left == 0) return decodeValue(rest.substr(0, end), kPlain);
    rest.remove_prefix(end + 1);
  }
}

std::int32_t CIXCommon::GetReturnNo() const {
  const std::optional<std::string> code = GetSummary(Summary::returnCode);
  return code ? std::int32_t(clibAtol(*code)) : -1;
}

std::optional<TClibStr> CIXCommon::GetErrmsg() const {
  std::optional<std::string> text = GetSummary(Summary::errorText);
  if (!text) return std::nullopt;
  return options_ & option::utf8 ? TClibStr::FromUTF8(*text) : TClibStr(std::move(*text));
}

std::int32_t CIXCommon::GetTotalReturn() const {
  const std::optional<std::string> total = GetSummary(Summary::totalRows);
  if (!total) return 0;
  const auto rows = std::int32_t(clibAtol(*total));
  // Answers of version 1 may leave the number out; then it only tells whether there is any row.
  return rows == 0 && !isVersion2() ? GetDataLineCount() > 0 : rows;
}

// --- records in values ---

bool CIXCommon::GetItemIXCommonValue(std::optional<std::size_t> column, std::uint16_t structure, bool share,
                                     CIXCommon& child) const {
  constexpr char operation[] = "CIXCommon::GetItemIXCommonValue";
  const bool describesItself = !column;
  if (describesItself) {
    column = FindField(kNestedRecord);
    const std::optional<TClibStr> number = GetItemValueFromID(kNestedStructure);
    structure = number ? std::uint16_t(clibAtol(*number)) : UINT16_MAX;
    if (!column || structure == UINT16_MAX) return refuse(operation, "读取字段ID失败");
  }
  std::optional<std::string> record = GetItemRawBinaryValueByExtIndex(*column);
  if (!record) return refuse(operation, "读取子数据集数据失败");
  if (!child.CreateStructToRSRead(structure, std::move(*record), share, *this))
    return refuse(operation, "读取子数据集失败");
  if (!describesItself) return true;

  const std::optional<std::size_t> idColumn = FindField(kNestedFieldIds);
  const std::optional<std::string> ids =
      idColumn ? GetItemRawBinaryValueByExtIndex(*idColumn, {.base64 = true}) : std::nullopt;
  bool agree = ids && !ids->empty() && ids->size() == 2 * child.GetFieldNum();
  if (agree) {
    foundation::ByteReader in(*ids);
    for (const Column& childColumn : child.columns_) agree = agree && in.u16() == childColumn.fieldId;
  }
  if (agree) return true;
  child.Reset();
  return refuse(operation, "子数据集字段序列冲突");
}

bool CIXCommon::GetItemIXCommonValueFromID(std::uint16_t fieldId, std::uint16_t structure, bool share,
                                           CIXCommon& child) const {
  const bool describesItself = fieldId == 0 || fieldId == kNestedRecord;
  return GetItemIXCommonValue(describesItself ? std::nullopt : FindField(fieldId), structure, share, child);
}

// --- what later requests send again ---

bool CIXCommon::maySave(const char* operation) const {
  if (!isReading()) return refuse(operation, "当前数据集禁止读取");
  if (!isAnswer()) return refuse(operation, "对应类型的数据集不支持该方法");
  return cache_ || cookies_ || refuse(operation, "缓存实例或缓冲区为空");
}

bool CIXCommon::save(std::uint16_t fieldId, std::string_view value, bool allowDuplicates) const {
  return (!cache_ || cache_->SetItem(fieldId, value)) && (!cookies_ || cookies_->Add(fieldId, value, allowDuplicates));
}

bool CIXCommon::SaveCacheFields(bool allowDuplicates) const {
  constexpr char operation[] = "CIXCommon::SaveCacheFields";
  if (!maySave(operation)) return false;
  for (std::size_t i = 0; i < columns_.size(); ++i) {
    if (!columns_[i].info || columns_[i].info->cacheFlag == 0) continue;
    const std::optional<std::string> value = GetItemRawBinaryValueByExtIndex(i);
    if (!value) return refuse(operation, "读取字段失败");
    if (!save(columns_[i].fieldId, *value, allowDuplicates)) return refuse(operation, "保存缓存字段失败");
  }
  return true;
}

// Cookies are pairs "12=abc&13=def" of field ids and values.
bool CIXCommon::SaveCookiesFields(bool allowDuplicates) const {
  constexpr char operation[] = "CIXCommon::SaveCookiesFields";
  if (!maySave(operation)) return false;
  const std::string cookies = GetCookies().value_or("");
  for (const std::string_view cookie : foundation::splitGbk(cookies, '&')) {
    const std::size_t equals = cookie.find('=');
    if (equals == std::string_view::npos) continue;
    if (!save(std::uint16_t(clibAtol(cookie.substr(0, equals))), cookie.substr(equals + 1), allowDuplicates))
      return refuse(operation, "保存缓存字典失败");
  }
  return true;
}
