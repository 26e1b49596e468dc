#include <algorithm>

#include "foundation/bytes/byte_writer.h"
#include "foundation/text/gbk.h"
#include "foundation/text/numbers.h"
#include "ix/error_report.h"
#include "ix/record.h"

using namespace ix;

namespace {

std::string_view fatalText(FatalError error) {
  switch (error) {
    case FatalError::noRoom: return "数据字典缓冲区溢出!";
    case FatalError::encryption: return "数据字典加密失败!";
    case FatalError::base64: return "数据字典BASE64编码错误!";
    case FatalError::escaping: return "数据字典转义字编码错误!";
    case FatalError::valueTooLong: return "数据字典插入过长数据!";
    case FatalError::returnInfo: return "数据字典返回信息溢出!";
    case FatalError::attachment: return "数据字典返回附件溢出!";
    case FatalError::none: break;
  }
  return "其他致命错误!";
}

}  // namespace

bool CIXCommon::mayWrite(const char* operation, bool rightKind) const {
  if (fatal_ != FatalError::none) return refuse(operation, "数据集对象已经存在一个致命错误");
  if (!opened_ || (access_ & access::modeBits) != access::write)
    return refuseWith(LastError::notAllowed, operation, "数据集禁止写入");
  return rightKind || refuseWith(LastError::notAllowed, operation, "对应类型的数据集不支持该方法");
}

bool CIXCommon::refuseWith(LastError error, const char* operation, const char* reason) const {
  lastError_ = error;
  return refuse(operation, reason);
}

bool CIXCommon::fail(FatalError error, const char* operation, const char* reason) {
  fatal_ = error;
  return refuse(operation, reason);
}

bool CIXCommon::hasRoomFor(std::size_t length) const {
  return length + 1 < ((access_ & access::growing) ? kMaxGrowingText : room_);
}

bool CIXCommon::replaceText(std::size_t place, std::size_t count, std::string_view text) {
  if (!hasRoomFor(text_.size() - count + text.size()))
    return fail(FatalError::noRoom, "CIXCommon::EnsureBuffer", "缓冲区不足");
  text_.replace(place, count, text);
  return true;
}

bool CIXCommon::InitBuffer() {
  if (!mayWrite("CIXCommon::InitBuffer")) return false;
  text_.clear();
  if (isVersion2() && !isAnswer()) columns_.clear();
  rowStart_ = 0;
  rowHasValues_ = false;
  return true;
}

// --- columns ---

bool CIXCommon::AddField(std::string_view keyOrNumber) {
  if (options_ & option::fieldInfos)
    return refuseWith(LastError::notAllowed, "CIXCommon::AddField", "当前数据集支持字段信息,不支持当前操作");
  const std::int64_t number = clibAtol(keyOrNumber);
  const bool isId = number >= 1 && number < UINT16_MAX;
  return AddFieldDynamic(std::uint16_t(isId ? number : std::int64_t(columns_.size() + 1)), nullptr, keyOrNumber);
}

bool CIXCommon::AddFieldDynamic(std::uint16_t fieldId, const FieldInfo* info, std::optional<std::string_view> key) {
  constexpr char operation[] = "CIXCommon::AddFieldDynamic";
  if (!mayWrite(operation)) return false;
  if ((options_ & option::fieldInfos) && (!info || info->fieldId != fieldId)) return refuse(operation, "字段信息为空");

  const std::optional<std::size_t> known = FindField(fieldId);
  if (!known && columns_.size() == kMaxFields) return refuseWith(LastError::notAllowed, operation, "字段数太多");
  if ((options_ & option::keys) && key && keyBytes() + key->size() + 1 > kMaxKeyBytes)
    return refuse(operation, "字段信息太长");

  if (!known) columns_.push_back({.fieldId = fieldId, .position = std::uint16_t(columns_.size())});
  Column& column = known ? columns_[*known] : columns_.back();
  if (options_ & option::keys) column.key = key;
  if (options_ & option::fieldInfos) column.info = *info;
  return true;
}

// --- rows of requests ---

// The first row of a request that describes itself may add columns while it is written.
std::optional<std::size_t> CIXCommon::addColumn(Column column) {
  const std::size_t keySize = column.key ? column.key->size() + 1 : 0;
  if (!(options_ & option::freeFields) || rowStart_ != 0 || columns_.size() == kMaxFields ||
      keyBytes() + keySize > kMaxKeyBytes)
    return refuseWith(LastError::noSuchField, "CIXCommon::SetItemValue", "字段不存在"), std::nullopt;
  if (!startRow() || !replaceText(text_.size(), 0, "|")) return std::nullopt;
  column.position = std::uint16_t(columns_.size());
  columns_.push_back(std::move(column));
  return columns_.size() - 1;
}

bool CIXCommon::startRow() {
  if (rowHasValues_) return true;
  rowHasValues_ = replaceText(text_.size(), 0, std::string(columns_.size(), '|'));
  return rowHasValues_;
}

bool CIXCommon::setColumn(std::size_t column, std::string_view value, const Coding& coding) {
  std::string stored;
  Coding full = coding;
  full.hexEscapes = access_ & access::hexEscapes;
  if (const FatalError error = encodeValue(value, full, stored); error != FatalError::none)
    return fail(error, "CIXCommon::SetItemRawBinaryValueByExtIndex", "编码失败");
  if (!startRow()) return false;

  std::size_t begin = rowStart_, end = text_.find('|', begin);
  for (std::size_t left = columns_[column].position; left > 0 && end != std::string::npos; --left) {
    begin = end + 1;
    end = text_.find('|', begin);
  }
  // A column that was declared after the row had begun has no place in it.
  if (end == std::string::npos)
    return refuseWith(LastError::noSuchColumn, "CIXCommon::SetItemRawBinaryValueByExtIndex", "字段不存在");
  return replaceText(begin, end - begin, stored);
}

bool CIXCommon::setValue(std::uint16_t fieldId, std::string_view value, const Coding& coding) {
  constexpr char operation[] = "CIXCommon::SetItemRawBinaryValueByID";
  if (!mayWrite(operation, !isAnswer())) return false;
  if (fieldId == 0) return refuseWith(LastError::notAllowed, operation, "字段ID为0");
  std::optional<std::size_t> column = FindField(fieldId);
  if (!column) column = addColumn({.fieldId = fieldId});
  return column && setColumn(*column, value, coding);
}

bool CIXCommon::setValue(std::string_view key, std::string_view value, const Coding& coding) {
  if (!mayWrite("CIXCommon::SetItemRawBinaryValueByKey", !isAnswer() && (options_ & option::keys))) return false;
  std::optional<std::size_t> column = FindField(key);
  if (!column) column = addColumn({.fieldId = std::uint16_t(columns_.size() + 1), .key = std::string(key)});
  return column && setColumn(*column, value, coding);
}

// The bytes of a text as the record holds them; nothing for one that is too long, which spoils the record.
std::optional<std::string> CIXCommon::textBytes(std::string_view text, bool secure) {
  std::string bytes = (options_ & option::utf8) && !secure ? clibMultiByteToUtf8(text) : std::string(text);
  if (bytes.size() <= kMaxValueLength) return bytes;
  if (fatal_ == FatalError::none) fail(FatalError::valueTooLong, "CIXCommon::SetItemValue", "字段太长");
  return std::nullopt;
}

bool CIXCommon::SetItemValue(std::uint16_t fieldId, std::string_view text, bool secure) {
  const std::optional<std::string> bytes = textBytes(text, secure);
  return bytes && setValue(fieldId, *bytes, secure ? kSecure : kPlain);
}

bool CIXCommon::SetItemValue(std::string_view key, std::string_view text, bool secure) {
  const std::optional<std::string> bytes = textBytes(text, secure);
  return bytes && setValue(key, *bytes, secure ? kSecure : kPlain);
}

bool CIXCommon::SetItemLongValue(std::uint16_t fieldId, std::int32_t value) {
  return setValue(fieldId, std::to_string(value), kPlain);
}

bool CIXCommon::SetItemLongValue(std::string_view key, std::int32_t value) {
  return setValue(key, std::to_string(value), kPlain);
}

bool CIXCommon::SetItemFlagValue(std::uint16_t fieldId, std::uint32_t value) {
  return setValue(fieldId, std::to_string(value), kPlain);
}

bool CIXCommon::SetItemBinaryValue(std::uint16_t fieldId, std::string_view bytes, bool encrypted, bool base64) {
  return setValue(fieldId, bytes, {.encrypted = encrypted, .base64 = base64});
}

bool CIXCommon::SetCacheAndCookiesItems() {
  constexpr char operation[] = "CIXCommon::SetCacheAndCookiesItems";
  if (!mayWrite(operation, !isAnswer())) return false;
  if (!cache_ && !cookies_) return refuse(operation, "缓存实例或缓冲区为空");
  const std::optional<CWtCache> cookies = cookies_ ? cookies_->items() : CWtCache();
  if (!cookies) return refuse(operation, "缓存缓冲区异常");
  // The cache comes last: its values hold over those of the store.
  for (const CWtCache* store : {&*cookies, static_cast<const CWtCache*>(cache_)}) {
    if (!store) continue;
    for (const auto& [fieldId, value] : *store) {
      const FieldInfo* info = GetFieldInfoByID(fieldId);
      const bool isCookie = info && cookies->GetItem(fieldId);
      if (!isVersion2() && !isCookie && (!info || info->cacheFlag == 0)) continue;
      if (!setValue(fieldId, value, kPlain)) return refuse(operation, "设置字段失败");
    }
  }
  return true;
}

// --- rows of answers ---

bool CIXCommon::AddItemRawBinaryValue(std::string_view bytes, Coding coding) {
  constexpr char operation[] = "CIXCommon::AddItemRawBinaryValue";
  if (!mayWrite(operation, isAnswer())) return false;
  coding.hexEscapes = access_ & access::hexEscapes;
  std::string stored;
  if (const FatalError error = encodeValue(bytes, coding, stored); error != FatalError::none)
    return fail(error, operation, "编码和转义失败");
  return replaceText(text_.size(), 0, stored += '|');
}

bool CIXCommon::AddItemValue(std::string_view text, bool secure) {
  const std::optional<std::string> bytes = textBytes(text, secure);
  return bytes && AddItemRawBinaryValue(*bytes, secure ? kSecure : kPlain);
}

bool CIXCommon::AddEOL() {
  if (!mayWrite("CIXCommon::AddEOL") || !replaceText(text_.size(), 0, lineEnd())) return false;
  rowStart_ = text_.size();
  rowHasValues_ = false;
  return true;
}

// --- the lines in front of the rows ---

std::string CIXCommon::versionLine() const {
  return "IX,SPEC=" + std::to_string(std::int32_t(options_)) + ",STRUCT=" + structId_ + std::string(lineEnd());
}

std::string CIXCommon::fieldEntry(const Column& column) const {
  const auto recordText = [this](std::string_view gbk) {
    return options_ & option::utf8 ? clibMultiByteToUtf8(gbk) : std::string(gbk);
  };
  std::string entry = std::to_string(column.fieldId);
  const std::string key = (options_ & option::keys) ? column.key.value_or("") : "";
  if (!(options_ & option::fieldInfos)) return key.empty() ? entry : entry + ',' + key;
  const FieldInfo& info = *column.info;
  entry += ',' + recordText(key) + ',' + recordText(info.name);
  for (const int number :
       {int(info.dataType), int(info.displayFlag), int(info.extendedType), int(info.showFlag), int(info.cacheFlag)})
    entry += ',' + std::to_string(number);
  return entry;
}

std::optional<std::string> CIXCommon::fieldLine() const {
  constexpr char operation[] = "CIXCommon::AddFieldTag";
  if (columns_.size() >= kMaxFields) return refuse(operation, "字段数太多"), std::nullopt;
  std::string line;
  for (const Column& column : columns_) {
    if ((options_ & option::fieldInfos) && !column.info) return refuse(operation, "字段信息异常"), std::nullopt;
    line += escape(fieldEntry(column)) + '|';
  }
  line += lineEnd();
  const std::size_t gbkSize = options_ & option::utf8 ? clibUtf8ToMultiByte(line).view().size() : line.size();
  if (gbkSize > kMaxFieldLine) return refuse(operation, "标记异常"), std::nullopt;
  return line;
}

bool CIXCommon::SetEOR() {
  if (!mayWrite("CIXCommon::SetEOR", !isAnswer())) return false;
  if (!isVersion2()) return true;
  const std::optional<std::string> fields = fieldLine();
  return fields && replaceText(0, 0, versionLine() + *fields);
}

bool CIXCommon::SetAttachAndEOR(std::string_view attachment) {
  if (!SetEOR()) return false;
  if (attachment.empty()) return true;
  foundation::ByteWriter out;
  out.u8(0);
  out.append(attachment);
  out.u32(std::uint32_t(attachment.size()));
  out.u8(0x0C);
  if (!hasRoomFor(text_.size() + out.size())) return fail(FatalError::attachment, "CIXCommon::AddAttach", "附件溢出");
  text_ += out.bytes();
  return true;
}

// --- the summary of answers ---

bool CIXCommon::SetReturn(std::int32_t code, std::string_view errorText, std::int32_t totalRows) {
  return SetReturn3(code, errorText, totalRows, {}, std::nullopt);
}

bool CIXCommon::SetReturn3(std::int32_t code, std::string_view errorText, std::int32_t totalRows,
                           std::string_view cookies, std::optional<std::string_view> nextPageId) {
  if (!opened_ || (access_ & access::modeBits) != access::write || !isAnswer())
    return refuse("CIXCommon::SetReturn3", "对应类型的数据集不支持该方法");
  if (fatal_ == FatalError::none) {
    const std::string text = options_ & option::utf8 ? clibMultiByteToUtf8(errorText) : std::string(errorText);
    const std::string nextPage = nextPageId ? 'P' + escape(*nextPageId) : "";
    if (insertAnswerHeader(std::to_string(code) + '|' + escape(text) + '|' + std::to_string(totalRows) + '|' +
                           escape(cookies) + '|' + nextPage + '|'))
      return true;
    if (fatal_ != FatalError::none) fatal_ = FatalError::returnInfo;
  }
  // What was written can't be trusted: the answer tells that instead.
  std::string reason = std::string(fatalText(fatal_)) + '(' + std::to_string(std::uint32_t(fatal_)) + ')';
  if (!(options_ & option::utf8)) reason = clibUtf8ToMultiByte(reason).view();
  text_.clear();
  fatal_ = FatalError::none;
  return insertAnswerHeader("-2|" + reason + "|0|||");
}

bool CIXCommon::insertAnswerHeader(const std::string& summary) {
  std::string header = summary + std::string(lineEnd());
  if (isVersion2()) {
    const std::optional<std::string> fields = fieldLine();
    if (!fields) return false;
    header = versionLine() + header + *fields;
  }
  return replaceText(0, 0, header);
}
