/*
 * Reads numbers, flags and texts from loosely typed values; text without a leading number counts
 * as 0. Text goes through `trimmed` and from_chars, which stops at the first character that
 * doesn't fit, so "12 pcs" gives 12. Integers beyond the range end at its limits.
 */
#include "platform/base/values.h"

#include <QJsonDocument>
#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

namespace {

bool isText(const QVariant& value) {
  return value.typeId() == QMetaType::QString || value.typeId() == QMetaType::QByteArray;
}

// The text without leading blanks and plus sign.
QByteArray trimmed(const QVariant& value) {
  QByteArray text = value.toString().trimmed().toLatin1();
  // from_chars takes no plus sign. The one in "+-5" stays, so that this text gives 0 and not -5.
  if (text.startsWith('+') && !text.startsWith("+-")) text.remove(0, 1);
  return text;
}

qint64 wholePart(double number) {
  if (std::isnan(number)) return 0;
  // The bound is 2^63, the first double above the range; casting it or more to qint64 would be
  // undefined.
  if (number >= 9223372036854775808.0) return std::numeric_limits<qint64>::max();
  if (number <= -9223372036854775808.0) return std::numeric_limits<qint64>::min();
  return qint64(number);
}

}  // namespace

qint64 longOf(const QVariant& value) {
  if (isText(value)) {
    const QByteArray text = trimmed(value);
    qint64 result = 0;
    const auto [end, error] = std::from_chars(text.begin(), text.end(), result);
    // from_chars leaves `result` unchanged here, so the sign tells which limit was passed.
    if (error == std::errc::result_out_of_range)
      return text.startsWith('-') ? std::numeric_limits<qint64>::min() : std::numeric_limits<qint64>::max();
    return result;
  }
  if (value.typeId() == QMetaType::Double || value.typeId() == QMetaType::Float) return wholePart(value.toDouble());
  if (value.typeId() == QMetaType::ULongLong)
    return qint64(std::min<qulonglong>(value.toULongLong(), std::numeric_limits<qint64>::max()));
  return value.toLongLong();
}

int intOf(const QVariant& value) {
  return int(std::clamp<qint64>(longOf(value), std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}

double doubleOf(const QVariant& value) {
  if (!isText(value)) return value.toDouble();
  const QByteArray text = trimmed(value);
  // The first character after a minus, or 0 if there is none: "-.5" goes on, "-inf" ends as 0.
  const char first = text.startsWith('-') ? text.mid(1, 1).isEmpty() ? 0 : text[1] : text.isEmpty() ? 0 : text[0];
  if (first != '.' && (first < '0' || first > '9')) return 0;  // "inf" and "nan" are words here
  double result = 0;
  const auto [end, error] = std::from_chars(text.begin(), text.end(), result);
  // A number too large for a double, such as "1e999", also gives 0.
  return error == std::errc() ? result : 0;
}

bool flagOf(const QVariant& value) {
  if (!isText(value)) return value.typeId() == QMetaType::Bool ? value.toBool() : doubleOf(value) != 0;
  const QByteArray text = trimmed(value);
  if (text.isEmpty()) return false;
  // "yes" and "12" are true; "no" and "0.5" are false, since `longOf` stops at the point.
  return QByteArrayView("YyTt").contains(text.front()) || longOf(value) != 0;
}

QString textOf(const QVariant& value) {
  if (value.typeId() == QMetaType::Bool) return value.toBool() ? QStringLiteral("1") : QStringLiteral("0");
  if (value.typeId() == QMetaType::Float) return QString::number(value.toFloat());
  return value.toString();
}

QString compactJson(const QJsonDocument& document) {
  return QString::fromUtf8(document.toJson(QJsonDocument::Compact));
}
