#include "ix/record.h"

#include <algorithm>
#include <cstring>

#include "foundation/text/fields.h"
#include "foundation/text/gbk.h"
#include "foundation/text/numbers.h"
#include "ix/error_report.h"

using namespace ix;

namespace {

constexpr char kOpening[] = "CIXCommon::CreateStructAs";
constexpr std::size_t kMaxTagLength = 38;  // "STRUCT=" and the longest structure id

constexpr std::uint32_t changed(std::uint32_t word, std::uint32_t add, std::uint32_t remove, std::uint32_t mask) {
  return (word & ~(remove & mask)) | (add & mask);
}

std::uint16_t structureNumber(std::string_view structId) { return std::uint16_t(clibAtol(structId)); }

// The bytes in front of an attachment. One that claims more bytes than there are is none.
std::size_t lengthWithoutAttachment(std::string_view text) {
  if (text.size() < 6 || text.back() != '\x0C') return text.size();
  std::uint32_t length = 0;
  std::memcpy(&length, text.data() + text.size() - 5, sizeof length);
  return length == 0 || length > text.size() - 6 ? text.size() : text.size() - 6 - length;
}

}  // namespace

bool CIXCommon::CreateStructToNodeWrite(std::string_view structId, std::size_t room) {
  const bool hasStructures = dict_ && dict_->HasStructures();
  return CreateStructAs(structId, {}, room, access::write,
                        hasStructures ? option::version1 | option::request
                                      : option::version2 | option::request | option::tagged | option::freeFields);
}

bool CIXCommon::CreateStructToNodeWrite(std::uint16_t structure, std::size_t room) {
  return CreateStructToNodeWrite(std::to_string(structure), room);
}

bool CIXCommon::CreateStructToNodeRead(std::string_view structId, std::string text) {
  return CreateStructAs(structId, std::move(text), 0, access::read, option::answer);
}

bool CIXCommon::CreateStructToNodeRead(std::uint32_t structure, std::string text) {
  return CreateStructToNodeRead(std::to_string(structure), std::move(text));
}

bool CIXCommon::CreateStructToHostRead(std::string_view structId, std::string text) {
  return CreateStructAs(structId, std::move(text), 0, access::read, option::request);
}

bool CIXCommon::CreateStructToHostWrite(std::string_view structId, std::size_t room, std::uint32_t requestOptions,
                                        bool clear) {
  const bool selfDescribing = (requestOptions & option::versionBits & ~option::version1) != 0;
  std::uint32_t options = requestOptions & ~option::kindBits;
  options |= option::answer | (selfDescribing ? option::fieldInfos | option::tagged : 0);
  if (clear) options &= ~(option::freeFields | (option::kindBits & ~option::answer));
  return CreateStructAs(structId, {}, room, access::write, options);
}

bool CIXCommon::CreateStructToRSRead(std::uint16_t structure, std::string text, bool share, const CIXCommon& parent) {
  if (share) {
    dict_ = parent.dict_;
    cache_ = parent.cache_;
    cookies_ = parent.cookies_;
  }
  return CreateStructAs(std::to_string(structure), std::move(text), 0, access::read,
                        (parent.options_ & ~option::kindBits) | option::resultSet);
}

bool CIXCommon::CreateStructAs(std::string_view structId, std::string text, std::size_t room, std::uint32_t access,
                               std::uint32_t options) {
  std::string id(structId.substr(0, kMaxStructIdLength));
  Reset();
  access_ = access & access::allBits;
  options_ = options;
  structId_ = std::move(id);
  text_ = std::move(text);
  room_ = room;

  const bool reading = (access_ & access::modeBits) == access::read;
  if (reading ? text_.empty() : room == 0 && !(access_ & access::growing)) return refuse(kOpening, "缓冲区太小");
  if (reading && !readHeader()) return false;
  if (!isVersion2() && (options_ & option::versionBits) != option::version1) return refuse(kOpening, "数据版本不支持");

  // A record that doesn't say what its columns are has those of the dictionary's structure.
  const bool describesItself = isVersion2() && (reading || (options_ & option::freeFields));
  if (!describesItself && !takeColumnsFromDict(reading)) return false;
  if (reading && isVersion2() && !readFieldLine()) return false;
  opened_ = true;
  if (!reading) return true;
  beginReading();
  if ((options_ & option::kindBits) == option::answer && (cache_ || cookies_)) SaveCookiesFields();
  return true;
}

bool CIXCommon::takeColumnsFromDict(bool forReading) {
  if (!dict_ || !dict_->HasStructures()) return refuse(kOpening, "当前正在使用2X数据集,但字典未定义");
  std::optional<Columns> columns = dict_->GetStructInfoWithMap(structureNumber(structId_), forReading);
  if (!columns) return refuse(kOpening, "映射字典结构失败");
  if (std::ranges::any_of(*columns, [](const Column& column) { return column.position >= kMaxFields; }))
    return refuse("CIXCommon::InitReverseIdxs", "字段太多");
  columns_ = std::move(*columns);
  return true;
}

// Finds out the version, the line ends and, in version 2, the options and the structure.
bool CIXCommon::readHeader() {
  if (text_.back() == '\0') text_.pop_back();
  if (!text_.starts_with("IX,")) {
    options_ = (options_ & ~option::versionBits) | option::version1;
    lineStarts_ = {0, lengthWithoutAttachment(text_)};
    return true;
  }
  const std::string_view lines = std::string_view(text_).substr(0, lengthWithoutAttachment(text_));
  lineStarts_ = {0, lines.size()};
  if (lines.find("\r\n") == std::string_view::npos) {
    if (lines.find('\n') != std::string_view::npos) options_ |= option::lineFeed;
    if (lines.find('\r') != std::string_view::npos) options_ |= option::carriageReturn;
  }
  return readVersionLine();
}

bool CIXCommon::readVersionLine() {
  const std::size_t end = text_.find(lineEnd());
  if (end == std::string::npos || end > lineStarts_.back()) return refuse(kOpening, "版本标记不存在");
  for (const std::string_view tag : foundation::splitGbk(std::string_view(text_).substr(0, end), ',')) {
    const std::size_t equals = tag.find('=');
    const std::string_view name = tag.substr(0, equals);
    const bool isOptions = equalsIgnoringCase(name, "SPEC");
    if (tag.size() > kMaxTagLength || (!isOptions && !equalsIgnoringCase(name, "STRUCT"))) continue;
    if (equals == std::string_view::npos)
      return refuse(kOpening, isOptions ? "头信息定义(SPEC)错误" : "头信息定义(STRUCT)错误");
    const std::string_view value = tag.substr(equals + 1);
    if (isOptions) {
      // How the lines end was seen, and a caller who converted the text knows that it is UTF-8.
      constexpr std::uint32_t kept = option::lineFeed | option::carriageReturn | option::utf8;
      options_ = (std::uint32_t(clibAtol(value)) & ~(option::lineFeed | option::carriageReturn)) | (options_ & kept);
    } else if (!value.empty()) {
      structId_ = value.substr(0, kMaxStructIdLength);
    }
  }
  return true;
}

bool CIXCommon::readFieldLine() {
  beginReading();
  const std::size_t line = headerLineCount() - 1;
  const bool isThere = line < lineCount() || (line == lineCount() && lineAt(line - 1).size() < lineSize(line - 1));
  if (!isThere) return refuse(kOpening, "字段定义信息错误");
  for (std::string_view rest = lineAt(line); !rest.empty();) {
    const std::size_t end = rest.find('|');
    if (end == std::string_view::npos) break;
    const std::optional<std::string> entry = unescape(rest.substr(0, end));
    if (!entry) {
      refuse("CIXCommon::GetItemRawBinaryValueByPhyIndex", "编码失败");
      break;
    }
    if (!readFieldEntry(*entry)) return false;
    rest.remove_prefix(end + 1);
  }
  if (dict_ && !dict_->RemapMappedStructInfo(structureNumber(structId_), isAnswer(), columns_))
    return refuse(kOpening, "RemapStructInfo错误");
  return true;
}

bool CIXCommon::readFieldEntry(std::string_view entry) {
  if (columns_.size() == kMaxFields) return refuse(kOpening, "字段太多,不支持");
  std::vector<std::string_view> values = foundation::splitGbk(entry, ',');
  for (std::string_view& value : values) value = clibTrimBlanks(value);
  const auto number = [&](std::size_t index, std::int64_t otherwise) {
    return index < values.size() ? clibAtol(values[index]) : otherwise;
  };

  Column column{.fieldId = std::uint16_t(number(0, 0)), .position = std::uint16_t(columns_.size())};
  if (column.fieldId == 0) return refuse(kOpening, "字段定义错误,ID为空");
  const auto gbk = [this](std::string_view text) {
    return options_ & option::utf8 ? TClibStr::FromUTF8(text) : TClibStr(text);
  };
  if ((options_ & option::keys) && values.size() > 1) column.key = gbk(values[1]).view();
  if (options_ & option::fieldInfos) {
    const std::string_view name = values.size() > 2 ? values[2] : std::string_view();
    column.info = FieldInfo{.fieldId = column.fieldId,
                            .dataType = std::uint8_t(number(3, 10)),
                            .displayFlag = std::uint8_t(number(4, 2)),
                            .extendedType = std::uint16_t(number(5, 0)),
                            .name = gbk(name),
                            .showFlag = std::uint8_t(number(6, 0)),
                            .cacheFlag = std::uint8_t(number(7, 0))};
  }
  columns_.push_back(std::move(column));
  return keyBytes() <= kMaxKeyBytes || refuse(kOpening, "字段太多,缓冲不足");
}

// Indexes the lines and goes to the first row.
void CIXCommon::beginReading() {
  const std::size_t end = lengthWithoutAttachment(text_);
  const std::string_view lines = std::string_view(text_).substr(0, end), lineEnd = this->lineEnd();
  lineStarts_.clear();
  for (std::size_t start = 0; start < end;) {
    const std::size_t found = lines.find(lineEnd, start);
    // Filling after the last line end is no row.
    const bool isFilling = found == std::string_view::npos && lines.find('|', start) == std::string_view::npos;
    if (!isFilling || lineStarts_.size() < headerLineCount()) lineStarts_.push_back(start);
    start = found == std::string_view::npos ? end : found + lineEnd.size();
  }
  lineStarts_.push_back(end);
  line_ = headerLineCount();
  splitLine_ = SIZE_MAX;
  for (std::size_t i = columns_.size(); i-- > 0;) columnByLowByte_[columns_[i].fieldId & 0xFF] = std::uint8_t(i);
}

// A record that was built from another form is read from now on.
void CIXCommon::startReading() { ModifyAccessOpt(access::read, access::write); }

void CIXCommon::ModifyAccessOpt(std::uint32_t add, std::uint32_t remove) {
  const bool wasReading = isReading();
  access_ = changed(access_, add, remove, access::allBits);
  if (isReading() && !wasReading) beginReading();
}

void CIXCommon::ModifyPkgOpt(std::uint32_t add, std::uint32_t remove) {
  options_ = changed(options_, add, remove, option::packageBits);
}

bool CIXCommon::isAnswer() const {
  const std::uint32_t kind = options_ & option::kindBits;
  return kind == option::answer || kind == option::resultSet;
}

std::uint16_t CIXCommon::GetFieldIDAt(std::size_t column) const {
  return column < columns_.size() ? columns_[column].fieldId : 0;
}

std::optional<std::string_view> CIXCommon::GetFieldKeyAt(std::size_t column) const {
  if (column >= columns_.size() || !columns_[column].key) return std::nullopt;
  return *columns_[column].key;
}

const FieldInfo* CIXCommon::GetFieldInfoAt(std::size_t column) const {
  return column < columns_.size() && columns_[column].info ? &*columns_[column].info : nullptr;
}

const FieldInfo* CIXCommon::GetFieldInfoByID(std::uint16_t fieldId) const {
  const std::optional<std::size_t> column = FindField(fieldId);
  return column ? GetFieldInfoAt(*column) : nullptr;
}

std::optional<std::size_t> CIXCommon::FindField(std::uint16_t fieldId) const {
  const std::size_t likely = columnByLowByte_[fieldId & 0xFF];
  if (likely < columns_.size() && columns_[likely].fieldId == fieldId) return likely;
  for (std::size_t i = 0; i < columns_.size(); ++i)
    if (columns_[i].fieldId == fieldId) return i;
  return std::nullopt;
}

std::optional<std::size_t> CIXCommon::FindField(std::string_view key) const {
  for (std::size_t i = 0; i < columns_.size(); ++i)
    if (columns_[i].key && equalsIgnoringCase(*columns_[i].key, key)) return i;
  return std::nullopt;
}

std::size_t CIXCommon::keyBytes() const {
  std::size_t bytes = 0;
  for (const Column& column : columns_) bytes += column.key ? column.key->size() + 1 : 0;
  return bytes;
}
