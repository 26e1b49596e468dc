#include "sessions/watchlists/name_initials.h"

#include <algorithm>
#include <optional>

#include "foundation/text/ascii.h"

namespace watchlists {
namespace {

// GB 2312 has 94 rows of 94 cells. Level 1 (rows 16 to 55) is sorted by reading, so the first character of each
// initial is enough; it is written as row * 100 + cell.
constexpr int kFirstOfInitial[] = {1601, 1637, 1833, 2078, 2274, 2302, 2433, 2594, 2787, 3106, 3212, 3472,
                                   3635, 3722, 3730, 3858, 4027, 4086, 4390, 4558, 4684, 4925, 5249};
constexpr std::string_view kLevel1Initials = "ABCDEFGHJKLMNOPQRSTWXYZ";
constexpr int kLastOfLevel1 = 5589;

// Level 2 (rows 56 to 87) is sorted by radical and needs a table.
constexpr std::string_view kLevel2Initials =
#include "sessions/watchlists/level2_initials.inc"
    ;
constexpr int kFirstLevel2Row = 56, kCellsOfRow = 94, kByteOfRow0 = 160;

std::optional<char> initialOf(unsigned char lead, unsigned char trail) {
  const int row = lead - kByteOfRow0, cell = trail - kByteOfRow0;
  if (const int code = row * 100 + cell; code >= kFirstOfInitial[0] && code <= kLastOfLevel1)
    return kLevel1Initials[std::size_t(std::ranges::upper_bound(kFirstOfInitial, code) - kFirstOfInitial - 1)];
  const int index = (row - kFirstLevel2Row) * kCellsOfRow + cell - 1;
  if (index >= 0 && index < std::ssize(kLevel2Initials)) return kLevel2Initials[std::size_t(index)];
  return std::nullopt;
}

}  // namespace

std::string GetPinyinInitials(std::string_view gbk, bool strict) {
  constexpr std::size_t kLongestName = 128;
  if (gbk.size() > kLongestName) return {};
  std::string initials;
  for (std::size_t i = 0; i < gbk.size(); ++i) {
    const auto byte = static_cast<unsigned char>(gbk[i]);
    if (byte < 0x80) {
      initials += ascii::toUpper(char(byte));
      continue;
    }
    const auto initial = ++i < gbk.size() ? initialOf(byte, static_cast<unsigned char>(gbk[i])) : std::nullopt;
    if (!initial && strict) return {};
    initials += initial.value_or('#');
  }
  return initials;
}

}  // namespace watchlists
