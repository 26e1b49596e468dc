// Every #include of ours points to an earlier room of the house, or stays in its own.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <optional>
#include <string>
#include <vector>

#include "support/paths.h"

namespace fs = std::filesystem;

namespace {

// Lowest first. Rooms without Qt come first; `formula` stands beside the servers' rooms.
const std::vector<std::string> kRooms = {
    "crypto",     "foundation", "securities", "marketdata", "ix",        "net",        "tradecentre", "access",
    "sessions",   "formula",    "platform",   "settings",   "bridge",    "trading",    "ui/services", "ui/theme",
    "ui/widgets", "ui/shell",   "ui/web",     "ui/charts",  "ui/quotes", "ui/trading", "app"};
// The index of "formula". A room inserted into the list shifts this number and those in
// mayInclude, which have to be changed with it.
constexpr int kLastCoreRoom = 9;

// The slash keeps a room from matching a longer name that begins alike. Standard and Qt headers
// lie in no room and give nullopt.
std::optional<int> roomOf(const std::string& path) {
  for (size_t i = 0; i < kRooms.size(); ++i)
    if (path.starts_with(kRooms[i] + "/")) return int(i);
  return std::nullopt;
}

bool mayInclude(int from, int to) {
  if (kRooms[from] == "formula") return to <= 2 || to == from;   // crypto, foundation, securities
  if (kRooms[from] == "platform") return to <= 1 || to == from;  // knows no securities and no servers
  // Room 9 is "formula" and 13 is "trading". So "bridge", which is 12, may not include a formula
  // although 9 is the lower number, while "settings" may.
  if (to == 9 && from < 13)
    return kRooms[from] == "settings";  // formulas are for the screens and their default indicators
  return to <= from;
}

struct Include {
  std::string file;
  std::string target;
  int line;
};

// Gives paths relative to root, so that roomOf can match their beginning, and counts lines from 1.
std::vector<Include> includesBelow(const fs::path& root) {
  std::vector<Include> result;
  for (const auto& entry : fs::recursive_directory_iterator(root)) {
    if (entry.path().extension() != ".h" && entry.path().extension() != ".cpp") continue;
    std::ifstream in(entry.path());
    std::string line;
    for (int number = 1; std::getline(in, line); ++number) {
      if (!line.starts_with("#include ")) continue;
      const size_t begin = line.find_first_of("<\"") + 1;
      const size_t end = line.find_first_of(">\"", begin);
      // Without an opening sign find_first_of gives npos, and adding 1 turns that into 0.
      if (begin == 0 || end == std::string::npos) continue;
      result.push_back({fs::relative(entry.path(), root).string(), line.substr(begin, end - begin), number});
    }
  }
  return result;
}

}  // namespace

TEST(Includes, PointToEarlierRooms) {
  const fs::path source = fs::path(sourceFolder()) / "src";
  int checked = 0;
  for (const Include& include : includesBelow(source)) {
    const auto from = roomOf(include.file);
    // A new folder below src has to be entered in kRooms before its files pass.
    ASSERT_TRUE(from) << include.file << " lies in no room";
    const std::string where = include.file + ":" + std::to_string(include.line) + " includes " + include.target;
    const bool isQt = include.target.size() > 1 && include.target[0] == 'Q' && isupper(include.target[1]);
    if (isQt) EXPECT_GT(*from, kLastCoreRoom) << where << ", but the core does without Qt";
    EXPECT_NE(include.target, "QtWidgets") << where << ": include single headers";
    const auto to = roomOf(include.target);
    // Headers outside the rooms, such as those of the standard library, have no order to keep.
    if (!to) continue;
    ++checked;
    EXPECT_TRUE(mayInclude(*from, *to)) << where;
  }
  RecordProperty("checked", checked);
}

// The files of market lie outside src and in no room themselves, so only their targets are judged.
TEST(Includes, MarketTakesLayoutsAndCiphersOnly) {
  const fs::path market = fs::path(sourceFolder()) / "market";
  for (const Include& include : includesBelow(market)) {
    const auto to = roomOf(include.target);
    if (!to) continue;
    const std::string& room = kRooms[*to];
    EXPECT_TRUE(room == "crypto" || room == "foundation" || room == "marketdata" || room == "ix")
        << "market/" << include.file << ":" << include.line << " includes " << include.target;
  }
}
