/*
 * Sorts a column of cell texts and returns the original places in their new order, leaving the
 * cells untouched. Each text is parsed once into a key, and a stable sort then compares numbers by
 * value and other texts as strings.
 */
#include "ui/trading/grid/cell_order.h"

#include <algorithm>
#include <charconv>
#include <numeric>
#include <string>

namespace {

struct CellKey {
  bool isNumber = false;
  double value = 0;
  std::string digits{};  // the digits before the point, when a double can't hold them exactly
};

CellKey keyOfCell(QStringView cell) {
  constexpr size_t kExactDigits = 15;
  cell = cell.trimmed();
  if (cell.endsWith(u'%')) cell.chop(1);
  while (!cell.isEmpty() && cell.back().script() == QChar::Script_Han) cell.chop(1);
  const bool isNegative = cell.startsWith(u'-');
  if (isNegative || cell.startsWith(u'+')) cell = cell.sliced(1);

  std::string number;
  bool hasPoint = false;
  for (const QChar character : cell) {
    if (character == u',' && !hasPoint && !number.empty()) continue;
    // A second point makes the cell a text, as does any other character that isn't a digit.
    if (character == u'.' ? std::exchange(hasPoint, true) : character < u'0' || character > u'9') return {};
    number += character.toLatin1();
  }
  CellKey key{.isNumber = true};
  if (std::from_chars(number.data(), number.data() + number.size(), key.value).ec != std::errc()) return {};
  if (isNegative) key.value = -key.value;
  std::string_view whole = std::string_view(number).substr(0, number.find('.'));
  // For zeros only, the search finds nothing and the minimum removes them all.
  whole.remove_prefix(std::min(whole.find_first_not_of('0'), whole.size()));
  if (whole.size() > kExactDigits) key.digits = whole;
  return key;
}

// Large numbers can share a double: 9007199254740992 and 9007199254740993 do, so their digits
// decide, by length first and then by text. Below zero the comparison is reversed, because more
// digits mean a smaller number.
bool isSmallerNumber(const CellKey& a, const CellKey& b) {
  if (a.value != b.value) return a.value < b.value;
  const auto size = [](const CellKey& key) { return std::pair(key.digits.size(), std::string_view(key.digits)); };
  return a.value < 0 ? size(b) < size(a) : size(a) < size(b);
}

}  // namespace

std::vector<int> sortedPlaces(const QStringList& cells, bool descending) {
  std::vector<CellKey> keys;
  keys.reserve(cells.size());
  for (const QString& cell : cells) keys.push_back(keyOfCell(cell));
  std::vector<int> places(keys.size());
  std::iota(places.begin(), places.end(), 0);
  std::ranges::stable_sort(places, [&](int a, int b) {
    // Decided before the swap, so texts stay behind the numbers in descending order, too.
    if (keys[a].isNumber != keys[b].isNumber) return keys[a].isNumber;
    // Swapping the operands, unlike negating the result, leaves equal cells equal, so they keep
    // their original order.
    if (descending) std::swap(a, b);
    return keys[a].isNumber ? isSmallerNumber(keys[a], keys[b]) : cells[a] < cells[b];
  });
  return places;
}
