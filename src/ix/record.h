// `CIXCommon`: one record of numbered fields (record_format.h), either to read it or to write it.
//
// Writing a request:  CreateStructToNodeWrite, then for each row SetItemValue... and AddEOL, at last SetEOR.
// Reading an answer:  CreateStructToNodeRead, GetReturnNo, then MoveToLine(1) and GetItemValue... until MoveNext is
//                     false.
// Writing an answer:  CreateStructToHostWrite, AddField..., for each row AddItemValue... and AddEOL, at last SetReturn.
//
// Here "Node" is the client's side and "Host" the server's. Texts are GBK unless the record says UTF-8. Operations
// give false or nothing when they refuse; a failure that spoils the record (GetFatalError) blocks all further writing,
// and SetReturn then writes an answer that says so. A record belongs to one thread at a time. It owns its text and
// borrows the dictionary and the stores of cache fields and cookies.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/text/byte_text.h"
#include "ix/field_dictionary.h"
#include "ix/record_format.h"
#include "ix/tagged_items.h"
#include "ix/value_codec.h"

namespace ix {
struct MergedPages;

// Why the last operation that says so was refused.
enum class LastError { none = 0, noSuchField = 600, noSuchColumn = 601, notAllowed = 604 };
}  // namespace ix

class CIXCommon {
 public:
  explicit CIXCommon(const CIXDict* dict = nullptr, CWtCache* cache = nullptr, CookieStore* cookies = nullptr)
      : dict_(dict), cache_(cache), cookies_(cookies) {}
  void Reset() { *this = CIXCommon(dict_, cache_, cookies_); }
  void SetDict(const CIXDict* dict) { dict_ = dict; }
  const CIXDict* GetDict() const { return dict_; }
  void SetWtCache(CWtCache* cache) { cache_ = cache; }

  // --- opening (record.cpp) ---

  // The text with its closing zero byte has to fit in `room` bytes. With a dictionary of structures the request has
  // its columns from there, else it gets them in its first row.
  bool CreateStructToNodeWrite(std::string_view structId, std::size_t room);
  bool CreateStructToNodeWrite(std::uint16_t structure, std::size_t room);
  bool CreateStructToNodeRead(std::string_view structId, std::string text);
  bool CreateStructToNodeRead(std::uint32_t structure, std::string text);
  bool CreateStructToHostRead(std::string_view structId, std::string text);
  // An answer in the form that the request's option word asks for.
  bool CreateStructToHostWrite(std::string_view structId, std::size_t room, std::uint32_t requestOptions,
                               bool clear = false);
  // A result set out of a value of `parent`; with `share` it takes over the parent's dictionary and cache.
  bool CreateStructToRSRead(std::uint16_t structure, std::string text, bool share, const CIXCommon& parent);
  // The general form behind all of them: `text` is read, or must be empty for writing.
  bool CreateStructAs(std::string_view structId, std::string text, std::size_t room, std::uint32_t access,
                      std::uint32_t options);

  void ModifyAccessOpt(std::uint32_t add, std::uint32_t remove);  // ix::access
  void ModifyPkgOpt(std::uint32_t add, std::uint32_t remove);     // ix::option, its package bits
  std::uint32_t GetOptions() const { return options_; }

  // --- the record as it is ---

  // The whole text. What goes to a server is GetBufferSize() bytes: with the closing zero byte.
  const std::string& GetBuffer() const { return text_; }
  std::size_t GetDataLen() const { return text_.size(); }
  std::size_t GetBufferSize() const { return text_.size() + 1; }
  const std::string& GetStructID() const { return structId_; }
  ix::FatalError GetFatalError() const { return fatal_; }
  ix::LastError GetLastError() const { return lastError_; }

  // The first column of a field id, or of a key in any letter case.
  std::optional<std::size_t> FindField(std::uint16_t fieldId) const;
  std::optional<std::size_t> FindField(std::string_view key) const;
  std::size_t GetFieldNum() const { return columns_.size(); }
  std::uint16_t GetFieldIDAt(std::size_t column) const;  // 0: no such column
  std::optional<std::string_view> GetFieldKeyAt(std::size_t column) const;
  const ix::FieldInfo* GetFieldInfoAt(std::size_t column) const;  // null: none
  const ix::FieldInfo* GetFieldInfoByID(std::uint16_t fieldId) const;

  // --- reading (record_read.cpp) ---

  // Rows count from 1. False when there is no such row; nothing can be read then.
  bool MoveToLine(std::size_t row);
  bool MoveNext();
  bool HasMoreLines() const;
  std::size_t GetDataLineCount() const;  // of this page; GetTotalReturn is that of the whole query

  // Values of the present row; nothing for a missing or damaged one.
  std::optional<TClibStr> GetItemValueByExtIndex(std::size_t column, bool secure = false) const;
  std::optional<TClibStr> GetItemValueFromID(std::uint16_t fieldId, bool secure = false) const;
  std::optional<TClibStr> GetItemValueByKey(std::string_view key, bool secure = false) const;  // in any letter case
  std::int32_t GetItemLongValueByKey(std::string_view key) const;                              // -1 when missing
  // The value's bytes, whatever the code page of the record.
  std::optional<std::string> GetItemRawBinaryValueByExtIndex(std::size_t column, ix::Coding coding = {}) const;

  // The summary of an answer. Requests have none: -1, 0 and nothing.
  std::int32_t GetReturnNo() const;
  std::optional<TClibStr> GetErrmsg() const;
  std::int32_t GetTotalReturn() const;
  std::optional<std::string> GetCookies() const { return GetSummary(ix::Summary::cookies); }
  // "P20", or empty on the last page.
  std::optional<std::string> GetNextPageID() const { return GetSummary(ix::Summary::nextPageId); }
  std::optional<std::string> GetSummary(ix::Summary column) const;  // the bytes, whatever the code page

  // Opens the record that a value of the present row holds. Without a column, or with field id 0 or 1242, it is the one
  // that the row describes itself: structure in field 1240, field ids in 1241, record in 1242.
  bool GetItemIXCommonValue(std::optional<std::size_t> column, std::uint16_t structure, bool share,
                            CIXCommon& child) const;
  bool GetItemIXCommonValueFromID(std::uint16_t fieldId, std::uint16_t structure, bool share, CIXCommon& child) const;

  // Joins this page to the ones before (page_merge.h). False when its columns are others; nothing is changed then.
  bool MergeTo(ix::MergedPages& pages) const;

  // Keeps the values of the present row that later requests have to send again.
  bool SaveCacheFields(bool allowDuplicates = false) const;
  bool SaveCacheFieldsNow() const { return SaveCacheFields(); }
  // The same for the cookies of the summary; opening an answer does it.
  bool SaveCookiesFields(bool allowDuplicates = false) const;

  // The rows as they stand in the text.
  std::string_view GetContent() const;
  // The lines in front of them, and what is attached.
  std::string_view GetHeader() const;
  std::string_view GetAttachment() const;

  // --- writing (record_write.cpp) ---

  // Empties the record.
  bool InitBuffer();
  // Declares a column. A number is its field id, too; others are numbered.
  bool AddField(std::string_view keyOrNumber);
  bool AddFieldDynamic(std::uint16_t fieldId, const ix::FieldInfo* info = nullptr,
                       std::optional<std::string_view> key = std::nullopt);

  // Requests: sets a value of the present row. The first row may add columns by it, later ones may not.
  bool SetItemValue(std::uint16_t fieldId, std::string_view text, bool secure = false);
  bool SetItemValue(std::string_view key, std::string_view text, bool secure = false);
  bool SetItemLongValue(std::uint16_t fieldId, std::int32_t value);
  bool SetItemLongValue(std::string_view key, std::int32_t value);
  bool SetItemFlagValue(std::uint16_t fieldId, std::uint32_t value);
  bool SetItemBinaryValue(std::uint16_t fieldId, std::string_view bytes, bool encrypted, bool base64);
  // Sets the saved cache fields and cookies.
  bool SetCacheAndCookiesItems();

  // Answers: appends a value to the present row.
  bool AddItemValue(std::string_view text, bool secure = false);
  bool AddItemRawBinaryValue(std::string_view bytes, ix::Coding coding = {});

  // Ends the row.
  bool AddEOL();
  // Finishes a request: call it once.
  bool SetEOR();
  bool SetAttachAndEOR(std::string_view attachment);
  // Finishes an answer: call it once. An answer whose writing failed becomes one without rows that says so.
  bool SetReturn(std::int32_t code, std::string_view errorText = {}, std::int32_t totalRows = 0);
  bool SetReturn3(std::int32_t code, std::string_view errorText, std::int32_t totalRows, std::string_view cookies,
                  std::optional<std::string_view> nextPageId);

  // --- other forms ---

  // The line form (mobile_text.h), in the record's own code page.
  bool SaveToMIX(bool request, std::string& text) const;
  bool LoadFromMOBIX(bool request, std::string_view structId, std::string_view text, bool utf8 = false);
  // The JSON form (json_text.cpp) in GBK: an object for each row, or a table of arrays.
  bool SaveToJSONMIX(bool rowObjects, std::string_view structId, std::string& text) const;
  bool LoadFromJSONMIX(bool rowObjects, std::string_view structId, std::string_view text);

 private:
  bool isReading() const { return opened_ && (access_ & ix::access::modeBits) == ix::access::read; }
  bool isAnswer() const;
  bool isVersion2() const { return (options_ & ix::option::versionBits) == ix::option::version2; }
  std::size_t headerLineCount() const { return (isVersion2() ? 2 : 0) + (isAnswer() ? 1 : 0); }
  std::string_view lineEnd() const { return ix::lineEndOf(options_); }

  bool readHeader();
  bool readVersionLine();
  bool readFieldLine();
  bool readFieldEntry(std::string_view entry);
  bool takeColumnsFromDict(bool forReading);
  void beginReading();
  void startReading();

  std::size_t lineCount() const { return lineStarts_.empty() ? 0 : lineStarts_.size() - 1; }
  std::size_t lineSize(std::size_t line) const { return lineStarts_[line + 1] - lineStarts_[line]; }  // with its end
  std::string_view lineAt(std::size_t line) const;                                                    // without
  void splitLine(std::size_t line) const;
  std::optional<std::string_view> storedValue(std::size_t line, std::size_t column) const;
  std::optional<std::string> valueAt(std::size_t line, std::size_t column, ix::Coding coding) const;
  bool maySave(const char* operation) const;
  bool save(std::uint16_t fieldId, std::string_view value, bool allowDuplicates) const;
  bool refuseWith(ix::LastError error, const char* operation, const char* reason) const;

  bool mayWrite(const char* operation, bool rightKind = true) const;
  bool fail(ix::FatalError error, const char* operation, const char* reason);
  bool hasRoomFor(std::size_t length) const;
  bool replaceText(std::size_t place, std::size_t count, std::string_view text);
  std::size_t keyBytes() const;
  std::optional<std::size_t> addColumn(ix::Column column);
  bool startRow();
  bool setColumn(std::size_t column, std::string_view value, const ix::Coding& coding);
  bool setValue(std::uint16_t fieldId, std::string_view value, const ix::Coding& coding);
  bool setValue(std::string_view key, std::string_view value, const ix::Coding& coding);
  std::optional<std::string> textBytes(std::string_view text, bool secure);
  std::string versionLine() const;
  std::string fieldEntry(const ix::Column& column) const;
  std::optional<std::string> fieldLine() const;
  bool insertAnswerHeader(const std::string& summary);

  const CIXDict* dict_;
  CWtCache* cache_;
  CookieStore* cookies_;
  mutable ix::LastError lastError_ = ix::LastError::none;

  std::string text_;
  std::size_t room_ = 0;
  std::uint32_t access_ = 0;
  std::uint32_t options_ = 0;
  std::string structId_ = "0";
  bool opened_ = false;
  ix::Columns columns_;

  // Reading: the first column of each field id, by the id's low byte; a row is read by ids again and again.
  std::array<std::uint8_t, 256> columnByLowByte_{};
  // Where each line begins, and after the last one the end of the text without its attachment.
  std::vector<std::size_t> lineStarts_;
  std::size_t line_ = 0;
  // The places of the `|` in the line that was read last.
  mutable std::size_t splitLine_ = SIZE_MAX;
  mutable std::vector<std::size_t> separators_;
  mutable bool lineHasEscapes_ = false;

  // Writing.
  std::size_t rowStart_ = 0;
  bool rowHasValues_ = false;
  ix::FatalError fatal_ = ix::FatalError::none;
};
