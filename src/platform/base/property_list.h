// The application's state files: dictionaries, lists, texts, numbers, flags, dates and bytes.
//
//   in the file          here
//   dict, array          QVariantMap, QVariantList
//   string, data         QString, QByteArray
//   integer, real        qlonglong (qulonglong above its range), double
//   true, false, date    bool, QDateTime in UTC
//
// XML and binary lists are read, XML is written.
#pragma once

#include <QByteArray>
#include <QString>
#include <QVariant>

class PropertyList {
 public:
  // The value of a file. `missing` and `damaged` come with an empty one. A damaged file is also
  // kept beside itself as NAME.bad, so that the next `write` loses nothing; one that only can't be opened stays in
  // its place until that `write`.
  enum class State { read, missing, damaged };
  struct File {
    State state = State::missing;
    QVariant value;
    QString error;
    QVariantMap map() const { return value.toMap(); }
    QVariantList list() const { return value.toList(); }
  };
  static File read(const QString& path);

  // Replaces the file whole. False, with the old file untouched, when that fails or when the value
  // holds something that no property list can hold; `error` says why.
  [[nodiscard]] static bool write(const QString& path, const QVariant& value, QString* error = nullptr);

  // Invalid when the content is no property list.
  static QVariant parse(const QByteArray& content, QString* error = nullptr);
  // Empty when the value can't be written. Keys without a value are left out.
  static QByteArray toXml(const QVariant& value, QString* error = nullptr);
};
