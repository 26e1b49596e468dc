// `IXCommon`: records of numbered fields as the screens write and read them.
//
// A request:  WriteInit, SetItemValue2... and AddEOL for each row, SetEOR, then GetFieldList for trading calls or
//             GetIXStr for named calls.
// An answer:  ReadInitHttp5XStr (trading) or ReadInitIXStr (named calls), GetReturnNo, then GetItemValue2... for each
//             row, from MoveToFirst until MoveNext is false.
//
// Operations give false, -1 or a null text when they can't do what is asked. A request that GBK can't hold, or that
// doesn't fit, gives nothing to send: it is never cut. Used on one thread.
#pragma once

#include <QByteArray>
#include <QString>
#include <QVariantMap>
#include <memory>
#include <optional>
#include <string>

#include "bridge/records/request_field.h"

class CIXCommon;
class CWtCache;

class IXCommon {
 public:
  IXCommon();
  // Saves the cache fields of answers and puts them into later requests.
  explicit IXCommon(std::shared_ptr<CWtCache> cache);
  // Reads a record of the core, which has to outlive this object; only this object moves it to other rows meanwhile.
  explicit IXCommon(CIXCommon& record);
  ~IXCommon();
  IXCommon(IXCommon&&) noexcept;
  IXCommon& operator=(IXCommon&&) noexcept;

  void Reset();

  // --- writing a request ---

  // The whole text has to fit in `maxBufSize` bytes, at most 65535.
  bool WriteInit(const QString& structName, std::size_t maxBufSize);
  bool SetItemValue(const QString& key, const QString& value, bool secure = false);
  bool SetItemValue2(int fieldId, const QString& value, bool secure = false);
  bool SetItemValueBynary2(int fieldId, const QByteArray& bytes, bool secure = false);  // as base64
  // For peers that expect `|` as \s.
  bool SetItemValue_AsGBK(const QString& key, const QString& value, bool secure = false);
  bool SetItemValue2_AsGBK(int fieldId, const QString& value, bool secure = false);
  bool AddEOL();
  bool SetEOR();
  bool ModifyPkgOpt(int addItem, int delItem);
  int GetPkgOpt() const;

  // The fields of the one row in their order, secure ones in clear and marked. Empty when the request is spoilt or has
  // more rows.
  RequestFields GetFieldList() const;
  // The request as one text.
  QString GetIXStr() const;
  // The line form, F120=..&F125=..; only for callers that need a text.
  QString GetMobIXStr() const;

  // --- reading an answer ---

  bool ReadInitIXStr(const QString& structName, const QString& text);
  // True when there is a row; a good answer may have none, so ask GetReturnNo.
  bool ReadInitHttp5XStr(const QString& structName, const QString& text);

  int GetReturnNo() const;  // -1 without an answer
  int GetTotalReturn() const;
  QString GetErrInfo() const;
  QString GetNextPageID() const;
  QString GetCookies() const;
  int GetStructID() const;
  QString GetStructStrID() const;

  int GetFieldNum() const;
  QString GetFieldKeyAt(int column) const;
  int GetFieldIDAt(int column) const;
  // "FieldID", "DataType", "DispFlag", "ExpType", "FieldName", "Showflag", "Cacheflag", "StructID"; empty when unknown.
  QVariantMap GetFieldInfoAt(int column) const;
  QVariantMap GetFieldInfoByID(int fieldId) const;

  // Rows count from 1.
  bool MoveToLine(int row);
  bool MoveToFirst() { return MoveToLine(1); }
  bool MoveNext();

  // Values of the present row by key, by field number and by column; null when missing or empty. Whole characters of
  // at most `maxRetSize` bytes are given, 1 to 65535. A value by number may also stand in the packed list of field 50.
  QString GetItemValue(const QString& key, bool secure = false, int maxRetSize = 65535) const;
  QString GetItemValue2(int fieldId, bool secure = false, int maxRetSize = 65535) const;
  QString GetItemValue3(int column, bool secure = false, int maxRetSize = 65535) const;
  // The same with \s read as `|`.
  QString GetItemValue_AsGBK(const QString& key, bool secure = false, int maxRetSize = 65535) const;
  QString GetItemValue2_AsGBK(int fieldId, bool secure = false, int maxRetSize = 65535) const;
  QString GetItemValue3_AsGBK(int column, bool secure = false, int maxRetSize = 65535) const;
  // The same without a limit; the last one gives "(null)" as an empty text.
  QString GetItemValue_st(const QString& key, bool secure = false) const { return GetItemValue(key, secure); }
  QString GetItemValue2_st(int fieldId, bool secure = false) const { return GetItemValue2(fieldId, secure); }
  QString GetItemValue3_st(int column, bool secure = false) const;

  // --- JSON for web pages, and version numbers ---

  // An answer as an array: head, field names, field definitions, rows (json_answer.h).
  static QString GetJsonStr(const QString& text);
  static QString GetJsonStrHttp5XStr(const QString& text);
  static QString GetJsonStrFromIXCommon(IXCommon& answer);
  // An answer as an array of one object a row.
  static QString GetJsonMIXStr(const QString& text);
  // A request out of an object of keys and values.
  static QString GetIXFromJsonStr(const QString& structName, const QString& json);

  static QString UpdateVersionFormat(const QString& version);             // "6.25.3" as one number
  static QString UpdateVersionDwordStringFormat(const QString& version);  // and back

 private:
  void markField(int fieldId, bool secure);
  bool isUtf8() const;
  QString decoded(const std::optional<std::string>& bytes) const;
  QString valueAt(std::optional<std::size_t> column, bool secure, int maxRetSize) const;
  QString packedValue(int fieldId) const;

  std::shared_ptr<CWtCache> cache_;
  std::unique_ptr<CIXCommon> own_;  // null for a borrowed record
  CIXCommon* record_;
  QList<int> secureFields_;  // of the request that is being written
  // What field 50 of the present row holds, by field number; read when a value is first asked for.
  mutable std::optional<QMap<int, QString>> packed_;
};
