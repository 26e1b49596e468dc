// All numbers are little-endian. The stream "Workbook" is a row of records: type (2 bytes), length (2), at most 8224
// bytes. First come the globals (fonts, formats, the sheet's name and place, the shared texts), then the sheet.
//
// The compound file around it has a header and sectors of 512 bytes: the stream, one sector of directory, the table
// that chains the sectors (FAT), and the sectors that list the table's own beyond the first 109 (DIFAT).
#include "ui/trading/grid/xls_workbook.h"

#include <QRegularExpression>
#include <algorithm>
#include <bit>
#include <cstdint>
#include <vector>

namespace {

namespace biff {

using u8 = uint8_t;
using u16 = uint16_t;
using u32 = uint32_t;

constexpr u16 begin = 0x0809, end = 0x000A, codePage = 0x0042, window = 0x003D, font = 0x0031, format = 0x041E;
constexpr u16 cellStyle = 0x00E0, namedStyle = 0x0293, sheetName = 0x0085, sharedTexts = 0x00FC, more = 0x003C;
constexpr u16 columnWidth = 0x007D, dimensions = 0x0200, textCell = 0x00FD, numberCell = 0x0203, sheetWindow = 0x023E;
constexpr size_t kLongestRecord = 8224;

// Fifteen styles and the default cell come first in every file; ours follow: text, then numbers by their decimals.
constexpr u16 kDefaultStyle = 15, kTextStyle = 16, kNumberStyles = 17;
constexpr int kMostDecimals = 8;
constexpr u16 kTextFormat = 49, kFirstOwnFormat = 164;

template <class... Numbers>
void put(std::string& bytes, Numbers... numbers) {
  static_assert(std::endian::native == std::endian::little);
  (bytes.append(reinterpret_cast<const char*>(&numbers), sizeof numbers), ...);
}

template <class... Numbers>
std::string packed(Numbers... numbers) {
  std::string bytes;
  put(bytes, numbers...);
  return bytes;
}

std::string utf16(QStringView text) { return {reinterpret_cast<const char*>(text.utf16()), size_t(text.size()) * 2}; }

// Its length, a flag for 16-bit characters, and these.
template <class Length>
std::string text(QStringView characters) {
  return packed(Length(characters.size()), u8(1)) + utf16(characters);
}

std::string record(u16 type, const std::string& body = {}) { return packed(type, u16(body.size())) + body; }

std::string beginning(u16 kind) {
  return record(begin, packed(u16(0x0600), kind, u16(0x0DBB), u16(0x07CC), u32(0), u32(6)));
}

std::string style(u16 numberFormat, bool isNamed) {
  constexpr u8 kAtBottom = 0x20;
  return record(cellStyle, packed(u16(0), numberFormat, u16(isNamed ? 0xFFF5 : 1), kAtBottom, u8(0), u8(0),
                                  u8(numberFormat ? 4 : 0), u32(0), u32(0), u16(0x20C0)));
}

std::string fontsAndStyles() {
  std::string bytes;
  for (int number = 0; number < 5; ++number)
    bytes += record(font, packed(u16(200), u16(0), u16(0x7FFF), u16(400), u16(0), u32(0)) + text<u8>(u"Arial"));
  for (int decimals = 0; decimals <= kMostDecimals; ++decimals)
    bytes += record(format, packed(u16(kFirstOwnFormat + decimals)) + text<u16>(QString::number(0.0, 'f', decimals)));
  for (int number = 0; number <= kDefaultStyle; ++number) bytes += style(0, number < kDefaultStyle);
  bytes += style(kTextFormat, false);
  for (int decimals = 0; decimals <= kMostDecimals; ++decimals) bytes += style(u16(kFirstOwnFormat + decimals), false);
  return bytes + record(namedStyle, packed(u16(0x8000), u8(0), u8(0xFF)));
}

constexpr size_t kSector = 512, kLinksInSector = kSector / 4, kTablesInHeader = 109;
constexpr u32 kFree = 0xFFFFFFFF, kLast = 0xFFFFFFFE, kOfTable = 0xFFFFFFFD, kOfTableList = 0xFFFFFFFC;

std::string directoryEntry(QStringView name, u8 type, u32 child, u32 firstSector, u32 size) {
  std::string bytes = utf16(name);
  bytes.resize(64);
  put(bytes, u16(name.isEmpty() ? 0 : name.size() * 2 + 2), type, u8(type ? 1 : 0), kFree, kFree, child);
  bytes.resize(116);
  return bytes + packed(firstSector, size, u32(0));
}

std::string compoundFile(std::string stream) {
  constexpr size_t kShortestStream = 4096;  // a shorter one would belong into the container of small streams
  constexpr u8 kRoot = 5, kStream = 2;
  const auto sectorsFor = [](size_t count, size_t each) { return u32((count + each - 1) / each); };
  const u32 directory = sectorsFor(std::max(stream.size(), kShortestStream), kSector), firstTable = directory + 1;
  stream.resize(directory * kSector);
  u32 tables = 1, lists = 0;
  while (firstTable + tables + lists > tables * kLinksInSector)
    if (++tables > kTablesInHeader) lists = sectorsFor(tables - kTablesInHeader, kLinksInSector - 1);
  const u32 firstList = firstTable + tables;
  const auto tableSector = [&](size_t number) { return number < tables ? u32(firstTable + number) : kFree; };

  std::string file("\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1");
  file.resize(24);
  put(file, u16(0x3E), u16(3), u16(0xFFFE), u16(9), u16(6), u16(0), u32(0), u32(0));
  put(file, tables, directory, u32(0), u32(kShortestStream), kLast, u32(0), lists ? firstList : kLast, lists);
  for (size_t number = 0; number < kTablesInHeader; ++number) put(file, tableSector(number));

  file += stream;
  file += directoryEntry(u"Root Entry", kRoot, 1, kLast, 0);
  file += directoryEntry(u"Workbook", kStream, kFree, 0, u32(stream.size()));
  file += directoryEntry({}, 0, kFree, 0, 0) + directoryEntry({}, 0, kFree, 0, 0);
  for (u32 sector = 0; sector < tables * kLinksInSector; ++sector)
    put(file, sector + 1 < directory       ? sector + 1
              : sector < firstTable        ? kLast
              : sector < firstList         ? kOfTable
              : sector < firstList + lists ? kOfTableList
                                           : kFree);
  for (u32 list = 0; list < lists; ++list) {
    for (size_t link = 0; link < kLinksInSector - 1; ++link)
      put(file, tableSector(kTablesInHeader + list * (kLinksInSector - 1) + link));
    put(file, list + 1 < lists ? firstList + list + 1 : kLast);
  }
  return file;
}

}  // namespace biff

}  // namespace

XlsWorkbook::XlsWorkbook(const QString& sheetName) {
  constexpr int kLongestName = 31;
  m_name = sheetName.left(kLongestName).replace(QRegularExpression(R"([\[\]:*?/\\'\x00-\x1f])"), "_");
  if (m_name.isEmpty()) m_name = "Sheet1";
}

void XlsWorkbook::setColumnWidth(int column, double points) {
  using namespace biff;
  constexpr double kUnitsPerPoint = 40, kWidest = 65280;
  if (column >= kColumns) return;
  const auto width = u16(std::clamp(points * kUnitsPerPoint, 0.0, kWidest));
  m_columns += record(columnWidth, packed(u16(column), u16(column), width, kDefaultStyle, u16(0), u16(0)));
}

bool XlsWorkbook::takes(int row, int column) {
  if (row >= kRows || column >= kColumns) return m_isComplete = false;
  m_rowEnd = std::max(m_rowEnd, row + 1);
  m_columnEnd = std::max(m_columnEnd, column + 1);
  return true;
}

void XlsWorkbook::addText(int row, int column, const QString& text) {
  using biff::u16, biff::u32;
  if (text.size() > kLongestText) m_isComplete = false;
  if (text.size() > kLongestText || !takes(row, column)) return;
  int& place = m_textPlaces[text];  // from 1
  if (place == 0) place = int((m_texts << text).size());
  ++m_textCells;
  biff::put(m_cells, biff::textCell, u16(10), u16(row), u16(column), biff::kTextStyle, u32(place - 1));
}

void XlsWorkbook::addNumber(int row, int column, double value, int decimals) {
  using namespace biff;
  if (!takes(row, column)) return;
  put(m_cells, numberCell, u16(14), u16(row), u16(column), u16(kNumberStyles + std::min(decimals, kMostDecimals)),
      value);
}

std::string XlsWorkbook::globals(size_t sheetOffset) const {
  using namespace biff;
  constexpr u16 kOfWorkbook = 0x0005, kUtf16 = 1200;
  std::string bytes = beginning(kOfWorkbook) + record(codePage, packed(kUtf16));
  bytes +=
      record(window, packed(u16(0), u16(0), u16(0x4000), u16(0x2000), u16(0x38), u16(0), u16(0), u16(1), u16(600)));
  bytes += fontsAndStyles();
  bytes += record(sheetName, packed(u32(sheetOffset), u16(0)) + text<u8>(m_name));

  // No text is split between two records.
  u16 type = sharedTexts;
  std::string body = packed(u32(m_textCells), u32(m_texts.size()));
  for (const QString& shared : m_texts) {
    const std::string next = text<u16>(shared);
    if (body.size() + next.size() > kLongestRecord) bytes += record(std::exchange(type, more), std::exchange(body, {}));
    body += next;
  }
  return bytes + record(type, body) + record(end);
}

std::string XlsWorkbook::sheet() const {
  using namespace biff;
  constexpr u16 kOfSheet = 0x0010, kShownWithGrid = 0x06B6;
  return beginning(kOfSheet) + m_columns +
         record(dimensions, packed(u32(0), u32(m_rowEnd), u16(0), u16(m_columnEnd), u16(0))) + m_cells +
         record(sheetWindow, packed(kShownWithGrid, u16(0), u16(0), u32(64), u32(0), u32(0))) + record(end);
}

std::string XlsWorkbook::bytes() const { return biff::compoundFile(globals(globals(0).size()) + sheet()); }
