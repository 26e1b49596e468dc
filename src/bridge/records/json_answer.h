// An answer as an array of JSON, the form that IXCommon::GetJsonStr writes:
//
//   [[code, "error text", rows, "cookies", "position"], ["names"], [field definitions], row, row, ...]
//
// The numbers of the head may be texts.
//
// For plug-ins and editions; nothing here uses it.
#pragma once

#include <QString>
#include <QStringList>
#include <QVariant>
#include <optional>

struct VyrJsonHeadInfo {
  int errorCode = 0;
  QString errorInfo;
  qint64 Num = 0;  // rows, as the server says
  QString cookies;
  int pos = 0;
  QString posStr;  // the same as it came
};

class VyrJsonDataRecv {
 public:
  // Nothing for a text that isn't an array with something in it. The rows follow each other in the array ...
  static std::optional<VyrJsonDataRecv> unpackJsonDataRecvArray(const QString& json);
  // ... or stand together in its fourth element.
  static std::optional<VyrJsonDataRecv> unpackJsonDataRecv(const QString& json);

  // Invalid when there is no such row or column.
  QVariant getValue(qint64 row, const QString& fieldName) const;

  void AddColumn(const QString& fieldName);
  // A list or a dictionary; a text only as the first row. Anything else is ignored.
  void AddRowData(const QVariant& row);
  QString toString() const;

  VyrJsonHeadInfo headInfo;
  QStringList fieldNames;
  QVariantList fieldInfos;
  QVariantList data;
};
