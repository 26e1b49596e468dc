#include "platform/base/binary_property_list.h"

#include <QDateTime>
#include <bit>
#include <string_view>

#include "foundation/bytes/byte_reader.h"

namespace {

constexpr int kDeepest = 256;
// The limit on a list's size in memory: an object that is referred to a thousand times counts a thousand times.
constexpr quint64 kLargestResult = 256 << 20;
constexpr quint64 kObjectSize = 64;

class BinaryReader {
 public:
  explicit BinaryReader(std::string_view content) : m_content(content) {}

  QVariant read() {
    foundation::ByteReader trailer(m_content);
    trailer.seek(m_content.size() < 40 ? m_content.size() + 1 : m_content.size() - 26);
    m_offsetSize = trailer.u8();
    m_referenceSize = trailer.u8();
    m_count = number(trailer, 8);
    const quint64 top = number(trailer, 8);
    m_offsets = number(trailer, 8);
    if (!trailer.ok() || !isSize(m_offsetSize) || !isSize(m_referenceSize)) return {};
    const QVariant result = object(top, 0);
    return m_ok ? result : QVariant();
  }

 private:
  static bool isSize(int bytes) { return bytes >= 1 && bytes <= 8; }

  static quint64 number(foundation::ByteReader& in, int size) {
    quint64 result = 0;
    for (int i = 0; i < size; ++i) result = result << 8 | in.u8();
    return result;
  }

  QVariant fail() {
    m_ok = false;
    return {};
  }

  bool fits(quint64 more) { return (m_resultSize += more) <= kLargestResult; }

  QVariant object(quint64 index, int depth) {
    if (!m_ok || index >= m_count || index >= m_content.size() || depth > kDeepest || !fits(kObjectSize)) return fail();
    foundation::ByteReader in(m_content);
    in.seek(m_offsets > m_content.size() ? m_content.size() + 1 : m_offsets + index * m_offsetSize);
    const quint64 offset = number(in, m_offsetSize);
    in.seek(offset);
    const quint8 marker = in.u8();
    const QVariant result = in.ok() ? content(in, marker >> 4, marker & 15, depth) : QVariant();
    return in.ok() && result.isValid() ? result : fail();
  }

  QVariant content(foundation::ByteReader& in, int kind, int low, int depth) {
    switch (kind) {
      case 0x0: return low == 8 || low == 9 ? QVariant(low == 9) : QVariant();
      case 0x1: return low <= 4 ? integer(in, 1 << low) : QVariant();
      case 0x2: return low == 2 || low == 3 ? QVariant(real(in, 1 << low)) : QVariant();
      case 0x3: return low == 3 ? date(real(in, 8)) : QVariant();
    }
    const quint64 size = low == 15 ? count(in) : low;
    const quint64 unit = kind == 0x6                  ? 2
                         : kind == 0xA || kind == 0xC ? m_referenceSize
                         : kind == 0xD                ? 2 * m_referenceSize
                                                      : 1;
    if (!in.ok() || size > in.left() / unit || !fits(size * unit)) return {};
    const std::string_view bytes = in.bytes(size * unit);
    switch (kind) {
      case 0x4: return QByteArray(bytes.data(), qsizetype(size));
      case 0x5: return QString::fromLatin1(bytes.data(), qsizetype(size));
      case 0x6: return wideText(bytes);
      case 0xA:
      case 0xC: return list(bytes, depth);
      case 0xD: return map(bytes, depth);
    }
    return {};
  }

  static quint64 count(foundation::ByteReader& in) {
    const quint8 marker = in.u8();
    if (marker >> 4 != 1 || (marker & 15) > 3) in.fail();
    return in.ok() ? number(in, 1 << (marker & 15)) : 0;
  }

  // Up to four bytes are unsigned, eight are signed, sixteen hold what eight can't.
  static QVariant integer(foundation::ByteReader& in, int size) {
    if (size < 16) return qlonglong(number(in, size));
    const quint64 high = number(in, 8);
    const quint64 low = number(in, 8);
    return high == 0 ? QVariant(qulonglong(low)) : high == ~quint64(0) ? QVariant(qlonglong(low)) : QVariant();
  }

  static double real(foundation::ByteReader& in, int size) {
    const quint64 bits = number(in, size);
    return size == 4 ? double(std::bit_cast<float>(quint32(bits))) : std::bit_cast<double>(bits);
  }

  static QVariant date(double seconds) {
    static const QDateTime start(QDate(2001, 1, 1), QTime(0, 0), Qt::UTC);
    return std::abs(seconds) < 1e12 ? QVariant(start.addMSecs(qint64(seconds * 1000))) : QVariant();
  }

  static QVariant wideText(std::string_view bytes) {
    foundation::ByteReader in(bytes);
    QString result;
    result.reserve(qsizetype(bytes.size() / 2));
    while (in.left()) result.append(QChar(char16_t(number(in, 2))));
    return result;
  }

  QVariant list(std::string_view references, int depth) {
    QVariantList result;
    foundation::ByteReader in(references);
    while (m_ok && in.left()) result.append(object(number(in, m_referenceSize), depth + 1));
    return result;
  }

  QVariant map(std::string_view references, int depth) {
    QVariantMap result;
    foundation::ByteReader keys(references.substr(0, references.size() / 2));
    foundation::ByteReader values(references.substr(references.size() / 2));
    while (m_ok && keys.left()) {
      const QVariant key = object(number(keys, m_referenceSize), depth + 1);
      if (key.typeId() != QMetaType::QString) return fail();
      result.insert(key.toString(), object(number(values, m_referenceSize), depth + 1));
    }
    return result;
  }

  std::string_view m_content;
  int m_offsetSize = 0;
  int m_referenceSize = 0;
  quint64 m_count = 0;
  quint64 m_offsets = 0;
  quint64 m_resultSize = 0;
  bool m_ok = true;
};

}  // namespace

bool isBinaryPropertyList(const QByteArray& content) { return content.startsWith("bplist0"); }

QVariant parseBinaryPropertyList(const QByteArray& content) {
  return BinaryReader(std::string_view(content.constData(), size_t(content.size()))).read();
}
