/*
 * Turns property list content into QVariant trees and back, and reads and replaces the files that
 * hold it. Reading takes binary content or walks XML nodes; the first error voids the whole
 * result, and a file that was read but not understood is set aside. Writing builds all the XML in
 * memory before it touches the disk. Both share a locked set of paths that couldn't be read, from
 * which `write` knows that the old file must be set aside first.
 */
#include "platform/base/property_list.h"

#include <QDateTime>
#include <QFile>
#include <QSet>
#include <QTimeZone>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <mutex>
#include <optional>

#include "foundation/system/replace_file.h"
#include "platform/base/binary_property_list.h"
#include "platform/base/xml_nodes.h"

namespace {

// In bytes, 67,108,864. A file of exactly this size is still read.
constexpr qint64 kLargestFile = 64 << 20;

// Takes the whole text or nothing: "12" gives 12, while "12a" and an empty text give none.
// from_chars accepts no plus sign, so one is removed first; that also lets the "+infinity" of
// `XmlWriter::real` be read back.
template <class Number>
std::optional<Number> numberOf(const QString& text) {
  QByteArray digits = text.trimmed().toLatin1();
  if (digits.startsWith('+')) digits.remove(0, 1);
  Number result{};
  const auto [end, error] = std::from_chars(digits.begin(), digits.end(), result);
  if (error != std::errc() || end != digits.end()) return std::nullopt;
  return result;
}

// Reads the elements of an XML property list; the first one that can't be right ends it.
class XmlReader {
 public:
  QVariant value(const XmlNode& node) {
    const QString kind = node.name();
    if (kind == u"string") return node.text();
    if (kind == u"true") return true;
    if (kind == u"false") return false;
    if (kind == u"dict") return map(node);
    if (kind == u"array") return list(node);
    // fromBase64 skips characters outside its alphabet, so line breaks and tabs within the data do
    // no harm.
    if (kind == u"data") return QByteArray::fromBase64(node.text().toLatin1());
    if (kind == u"integer") {
      // Signed comes first, so only numbers above 9223372036854775807 become qulonglong. One below
      // the signed range fails both attempts, since from_chars takes no minus for an unsigned
      // type.
      if (const auto number = numberOf<qlonglong>(node.text())) return *number;
      if (const auto number = numberOf<qulonglong>(node.text())) return *number;
    }
    if (kind == u"real")
      if (const auto number = numberOf<double>(node.text())) return *number;
    if (kind == u"date")
      if (const QDateTime date = QDateTime::fromString(node.text().trimmed(), Qt::ISODate); date.isValid())
        return date.toUTC();
    // Reached by unknown elements and also by numbers and dates whose text didn't parse.
    return fail(QStringLiteral("no value: <%1>%2").arg(kind, node.text().left(40)));
  }

  QString error;

 private:
  QVariant map(const XmlNode& node) {
    const auto children = node.children();
    QVariantMap result;
    // Keys and values alternate, so each step takes two children. With key, value, key the second
    // step has i = 2, and i + 1 equals the size of 3: the last key has no value.
    for (size_t i = 0; i < children.size() && error.isEmpty(); i += 2) {
      if (children[i].name() != u"key" || i + 1 == children.size())
        return fail(QStringLiteral("a dictionary without pairs"));
      // A repeated key keeps its last value.
      result.insert(children[i].text(), value(children[i + 1]));
    }
    return result;
  }

  QVariant list(const XmlNode& node) {
    QVariantList result;
    for (const XmlNode& child : node.children()) {
      if (!error.isEmpty()) break;
      result.append(value(child));
    }
    return result;
  }

  // Keeps the first reason only. The loops of `map` and `list` stop once it is set, so the failure
  // passes up through all levels.
  QVariant fail(const QString& why) {
    if (error.isEmpty()) error = why;
    return {};
  }
};

class XmlWriter {
 public:
  // Appends the value, indented by `depth` tabs. An error doesn't stop the walk, and a later one
  // replaces an earlier one; `toXml` then discards the text.
  void value(const QVariant& value, int depth) {
    switch (value.typeId()) {
      case QMetaType::QString: return element(depth, "string", escaped(value.toString()));
      case QMetaType::Bool: return line(depth, value.toBool() ? "<true/>" : "<false/>");
      case QMetaType::QByteArray: return element(depth, "data", value.toByteArray().toBase64());
      case QMetaType::QDateTime: return date(value.toDateTime().toUTC(), depth);
      case QMetaType::Double:
      case QMetaType::Float: return element(depth, "real", real(value));
      case QMetaType::UInt:
      case QMetaType::ULong:
      case QMetaType::UShort:
      case QMetaType::UChar:
      case QMetaType::ULongLong: return element(depth, "integer", QByteArray::number(value.toULongLong()));
      case QMetaType::Int:
      case QMetaType::Long:
      case QMetaType::Short:
      case QMetaType::SChar:
      case QMetaType::Char:
      case QMetaType::LongLong: return element(depth, "integer", QByteArray::number(value.toLongLong()));
      case QMetaType::QVariantMap: return map(value.toMap(), depth);
      case QMetaType::QVariantHash: return map(QVariant(value).value<QVariantMap>(), depth);
      case QMetaType::QVariantList: return list(value.toList(), depth);
      case QMetaType::QStringList: return list(value.toList(), depth);
      default: error = QStringLiteral("a property list can't hold '%1'").arg(QLatin1StringView(value.typeName()));
    }
  }

  QByteArray text;
  QString error;

 private:
  // These values have no form in the file. A dictionary leaves them out together with their key.
  // In a list they still reach `value` and fail the write; leaving one out there would shift the
  // items behind it.
  static bool isUnset(const QVariant& value) {
    return !value.isValid() || (value.typeId() == QMetaType::QDateTime && !value.toDateTime().isValid());
  }

  // A value that couldn't be read back would make the whole file count as damaged.
  void date(const QDateTime& utc, int depth) {
    // The format has whole seconds, so milliseconds are lost.
    if (utc.isValid() && utc.date().year() >= 1 && utc.date().year() <= 9999)
      element(depth, "date", utc.toString(QStringLiteral("yyyy-MM-ddTHH:mm:ssZ")).toLatin1());
    else
      error = QStringLiteral("a property list holds dates of the years 1 to 9999 only");
  }

  void map(const QVariantMap& map, int depth) {
    if (map.isEmpty()) return line(depth, "<dict/>");
    line(depth, "<dict>");
    for (auto it = map.begin(); it != map.end(); ++it) {
      if (isUnset(it.value())) continue;
      element(depth + 1, "key", escaped(it.key()));
      value(it.value(), depth + 1);
    }
    line(depth, "</dict>");
  }

  void list(const QVariantList& list, int depth) {
    if (list.isEmpty()) return line(depth, "<array/>");
    line(depth, "<array>");
    for (const QVariant& item : list) value(item, depth + 1);
    line(depth, "</array>");
  }

  void line(int depth, const QByteArray& content) { text += QByteArray(depth, '\t') + content + '\n'; }
  void element(int depth, const QByteArray& name, const QByteArray& content) {
    line(depth, '<' + name + '>' + content + "</" + name + '>');
  }

  // XML has no control characters but tab and line ends, and reads a carriage return as a line feed.
  static QByteArray escaped(QString text) {
    for (QChar& c : text)
      if ((c < u' ' && c != u'\t' && c != u'\n' && c != u'\r') || c == QChar(0xFFFE) || c == QChar(0xFFFF))
        c = QChar::ReplacementCharacter;
    // The carriage return must be replaced after the escaping, or the ampersand of its own
    // reference would be escaped too.
    return text.toHtmlEscaped().replace(u'\r', QStringLiteral("&#13;")).toUtf8();
  }

  // to_chars gives the shortest digits that read back as the same number, whatever the locale. A
  // float is written from its own type: 0.1f becomes 0.1, where its double would give
  // 0.10000000149011612.
  static QByteArray real(const QVariant& value) {
    const double number = value.toDouble();
    if (std::isnan(number)) return "nan";
    if (std::isinf(number)) return number > 0 ? "+infinity" : "-infinity";
    char digits[32];
    const auto end = value.typeId() == QMetaType::Float ? std::to_chars(digits, digits + sizeof digits, value.toFloat())
                                                        : std::to_chars(digits, digits + sizeof digits, number);
    return QByteArray(digits, end.ptr - digits);
  }
};

// Files that couldn't be opened when they were last read. They may be sound, so they stay where they are until
// something is written in their place.
class UnreadFiles {
 public:
  static UnreadFiles& shared() {
    static UnreadFiles files;
    return files;
  }
  void note(const QString& path, bool isUnread) {
    const std::lock_guard held(m_lock);
    if (isUnread)
      m_paths.insert(path);
    else
      m_paths.remove(path);
  }
  bool contains(const QString& path) {
    const std::lock_guard held(m_lock);
    return m_paths.contains(path);
  }

 private:
  std::mutex m_lock;
  QSet<QString> m_paths;
};

// Callers may pass no `error`. Success reports an empty text, which clears what an earlier call
// left there.
void report(QString* error, const QString& text) {
  if (error) *error = text;
}

}  // namespace

QVariant PropertyList::parse(const QByteArray& content, QString* error) {
  if (isBinaryPropertyList(content)) {
    const QVariant result = parseBinaryPropertyList(content);
    report(error, result.isValid() ? QString() : QStringLiteral("a damaged binary property list"));
    return result;
  }
  const XmlDocument document = XmlDocument::parse(content);
  const auto values = document.root().children();
  // The root must hold exactly one value. If the XML itself was at fault, its own message is
  // passed on.
  if (document.root().name() != u"plist" || values.size() != 1) {
    report(error, document.error().isEmpty() ? QStringLiteral("no property list") : document.error());
    return {};
  }
  XmlReader reader;
  const QVariant result = reader.value(values.front());
  report(error, reader.error);
  // After an error `result` may hold part of the tree, which must not pass for the full content.
  return reader.error.isEmpty() ? result : QVariant();
}

QByteArray PropertyList::toXml(const QVariant& value, QString* error) {
  XmlWriter writer;
  writer.text = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<plist version=\"1.0\">\n";
  writer.value(value, 0);
  report(error, writer.error);
  // An empty result can only mean failure, as even the smallest list has its header; `write`
  // relies on this.
  return writer.error.isEmpty() ? writer.text + "</plist>\n" : QByteArray();
}

PropertyList::File PropertyList::read(const QString& path) {
  QFile file(path);
  if (!file.exists()) return {};
  // The state stays `damaged` on every way out until a valid value has been parsed.
  File result{.state = State::damaged, .value = {}, .error = {}};
  const bool isTooLarge = file.size() > kLargestFile;
  // A file that is too large is never opened, so it leaves no file error and goes on to be set
  // aside like damaged content.
  const QByteArray content = !isTooLarge && file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
  // Asked after readAll, so that a failure in the middle of reading counts as well as one to open.
  // Parsing the part that did arrive would make a sound file look damaged.
  const bool isUnread = file.error() != QFile::NoError;
  UnreadFiles::shared().note(path, isUnread);
  if (isUnread) {
    result.error = path + QStringLiteral(": ") + file.errorString();
    return result;
  }
  if (isTooLarge)
    result.error = QStringLiteral("larger than 64 MB");
  else
    result.value = parse(content, &result.error);
  if (result.value.isValid()) {
    result.state = State::read;
  } else {
    result.error.prepend(path + QStringLiteral(": "));
    if (!foundation::setDamagedFileAside(QFile::encodeName(path).toStdString()))
      result.error += QStringLiteral(" (and can't be set aside)");
  }
  return result;
}

bool PropertyList::write(const QString& path, const QVariant& value, QString* error) {
  // Converted first: a value that can't be written fails before any file is touched, with `error`
  // already filled in.
  const QByteArray content = toXml(value, error);
  if (content.isEmpty()) return false;
  using foundation::ReplaceResult;
  const std::string name = QFile::encodeName(path).toStdString();
  // If the unread file has vanished since, there is nothing to set aside.
  const bool setsAside = UnreadFiles::shared().contains(path) && QFile::exists(path);
  // This value remains when the old file can't be set aside; the write then fails and leaves that
  // file in its place.
  ReplaceResult result = ReplaceResult::cannotRename;
  if (!setsAside || foundation::setDamagedFileAside(name)) {
    result = foundation::replaceFile(name, std::string_view(content.constData(), size_t(content.size())));
    // The new content didn't get there, so the old file goes back from NAME.bad to its own name.
    if (setsAside && result != ReplaceResult::done) std::rename((name + ".bad").c_str(), name.c_str());
  }
  if (result == ReplaceResult::done) {
    // The path now holds what was written here, so the next `write` may replace it without setting
    // it aside.
    UnreadFiles::shared().note(path, false);
    return true;
  }
  report(error, path + (result == ReplaceResult::diskFull ? QStringLiteral(": the disk is full")
                                                          : QStringLiteral(": can't be written")));
  return false;
}
