// One table of codes for each rule, with every board.

#include <gtest/gtest.h>

#include "securities/index_codes.h"
#include "securities/market_numbers.h"
#include "securities/security_kinds.h"

namespace securities {
namespace {

struct Row {
  int market;
  std::string_view code;
  std::string_view kind, older, bond, core;
};

constexpr Row rows[] = {
    {0, "000001", "AGG", "AGG", "NONE", "AGG"},
    {0, "300750", "CYB", "AGG", "NONE", "CYB"},
    {0, "301001", "CYB", "AGG", "NONE", "CYB"},
    {0, "200002", "BGG", "BGG", "NONE", "BGG"},
    {0, "159901", "JYSJJ", "JYSJJ", "NONE", "JYSJJ"},
    {0, "399001", "JYSZS", "JYSZS", "NONE", "JYSZS"},
    {0, "131810", "ZQHG", "ZQHG", "ZQHG", "ZQHG"},
    {0, "123001", "ABOTHER", "ABOTHER", "KZZ", "KZZ"},
    {0, "122001", "ABOTHER", "ABOTHER", "NONE", "KZZ"},
    {0, "101901", "ABOTHER", "ABOTHER", "ZQOTHER", "ZQOTHER"},
    {1, "600000", "AGG", "AGG", "NONE", "AGG"},
    {1, "688981", "KCB", "KCB", "NONE", "KCB"},
    {1, "689009", "KCB", "KCB", "NONE", "KCB"},
    {1, "795001", "KCB", "ABOTHER", "NONE", "ABOTHER"},
    {1, "787001", "KCB", "KCB", "NONE", "ABOTHER"},
    {1, "900901", "BGG", "BGG", "NONE", "BGG"},
    {1, "510050", "JYSJJ", "JYSJJ", "NONE", "JYSJJ"},
    {1, "588000", "JYSJJ", "ABOTHER", "NONE", "ABOTHER"},
    {1, "000001", "JYSZS", "JYSZS", "NONE", "JYSZS"},
    {1, "999999", "JYSZS", "JYSZS", "NONE", "JYSZS"},
    {1, "880301", "HYBKZS", "HYBKZS", "NONE", "HYBKZS"},
    {1, "880005", "BKZS", "BKZS", "NONE", "BKZS"},
    {1, "881001", "HYBKZS", "ABOTHER", "NONE", "ABOTHER"},
    {1, "204001", "ZQHG", "ZQHG", "ZQHG", "ZQHG"},
    {1, "113008", "ABOTHER", "ABOTHER", "KZZ", "KZZ"},
    {1, "132001", "ABOTHER", "ABOTHER", "KZZ", "KZZ"},
    {1, "112001", "ABOTHER", "ABOTHER", "ZQOTHER", "ZQOTHER"},
    {1, "010001", "ABOTHER", "ABOTHER", "ZQOTHER", "ZQOTHER"},
    {2, "430047", "BZAG", "NONE", "BZAG", "BZAG"},
    {2, "830799", "BZAG", "NONE", "BZAG", "BZAG"},
    {2, "920001", "BZAG", "NONE", "BZAG", "BZAG"},
    {2, "810001", "ABOTHER", "NONE", "ZQOTHER", "ABOTHER"},
    {2, "899050", "JYSZS", "NONE", "NONE", "JYSZS"},
    {8, "10000001", "QQGG", "QQGG", "NONE", "QQGG"},
    {10, "111000", "FEGG", "FEGG", "NONE", "FEGG"},
    {27, "HSI", "HKZS", "HKZS", "NONE", "HKZS"},
    {28, "SRL9", "QHZS", "QHZS", "NONE", "QHZS"},
    {28, "SR609", "MAINQH", "MAINQH", "NONE", "MAINQH"},
    {31, "00700", "HKGG", "HKGG", "NONE", "HKGG"},
    {32, "13001", "HKQZ", "HKQZ", "NONE", "HKQZ"},
    {44, "833001", "SBGG", "SBGG", "NONE", "SBGG"},
    {44, "899001", "SBGG", "SBGG", "NONE", "SBZS"},
    {71, "00700", "HKGG", "HKGG", "NONE", "GGT"},
    {74, "MOON", "MGGG", "MGGG", "NONE", "MGGG"},
    {75, "X", "NONE", "NONE", "NONE", "NONE"},
    {-1, "600000", "ABOTHER", "ABOTHER", "NONE", "AGG"},
    {-1, "00700", "ABOTHER", "ABOTHER", "NONE", "HKGG"},
    {-2, "00700", "HKGG", "HKGG", "NONE", "HKGG"},
    {103, "1", "NONE", "NONE", "NONE", "NONE"},
    {1, "", "NONE", "NONE", "NONE", "JYSZS"},
};

TEST(Kinds, OfEveryBoard) {
  for (const Row& row : rows) {
    SCOPED_TRACE(testing::Message() << row.market << " " << row.code);
    EXPECT_EQ(kindWord(kindOf(row.market, row.code)), row.kind);
    EXPECT_EQ(kindWord(olderKindOf(row.market, row.code)), row.older);
    EXPECT_EQ(kindWord(bondKindOf(row.market, row.code)), row.bond);
    EXPECT_EQ(kindWord(coreKindOf(row.market, row.code)), row.core);
  }
  EXPECT_EQ(kindOf(44, "899001", true), Kind::SBZS);
}

TEST(Kinds, FoldsCanBeSwitchedOff) {
  KindFolds folds;
  EXPECT_EQ(folds.folded(Kind::AGG), Kind::ABGG);
  EXPECT_EQ(folds.folded(Kind::GGT), Kind::HKGG);
  EXPECT_EQ(folds.folded(Kind::KZZ), Kind::ABOTHER);
  EXPECT_EQ(folds.folded(Kind::KCB), Kind::KCB);
  folds.load([](std::string_view word) { return word == "AGG"; });
  EXPECT_EQ(folds.folded(Kind::AGG), Kind::AGG);
  EXPECT_EQ(folds.folded(Kind::BGG), Kind::ABGG);
  EXPECT_EQ(kindByWord("CYB"), Kind::CYB);
  EXPECT_EQ(kindByWord("cyb"), Kind::NONE);
}

TEST(Markets, Numbers) {
  struct {
    int market;
    std::string_view shortCode;
    int marketClass, group, target;
  } const rows[] = {{0, "NONE", 1, 100, 0},  {2, "NONE", 0, 100, 0}, {8, "QQ", 12, 100, 1},   {28, "QZ", 3, 102, 1},
                    {31, "KH", 2, 101, 1},   {47, "CZ", 3, 102, 1},  {71, "GH", 2, 101, 1},   {74, "US", 13, 103, 1},
                    {76, "QL", 3, 103, 1},   {102, "GZ", 5, 103, 1}, {77, "NONE", 0, 103, 1}, {103, "NONE", 0, 103, 1},
                    {-1, "NONE", 0, 103, 0}, {3, "NONE", 0, 103, 1}};
  for (const auto& row : rows) {
    SCOPED_TRACE(row.market);
    EXPECT_EQ(marketShortCode(row.market), row.shortCode);
    EXPECT_EQ(marketClass(row.market), row.marketClass);
    EXPECT_EQ(static_cast<int>(marketGroup(row.market)), row.group);
    EXPECT_EQ(quoteTarget(row.market), row.target);
  }
  EXPECT_EQ(marketName(1, "000001"), "上海指数");
  EXPECT_EQ(marketName(1, "881001"), "板块指数");
  EXPECT_EQ(marketName(0, "300001"), "创业板");
  EXPECT_EQ(marketName(31, "00700"), "香港主板");
}

TEST(Markets, IndexesAndTheirMembers) {
  struct {
    int market;
    std::string_view code;
    bool entry, screen, cloud;
    int members;
  } const rows[] = {{0, "399001", true, true, true, 30001},  {1, "000300", true, true, true, 31300},
                    {1, "999999", true, true, true, 31999},  {1, "880005", true, true, true, 20005},
                    {1, "881012", true, false, true, 21012}, {1, "888880", false, false, true, -1},
                    {2, "899050", true, true, false, 32050}, {44, "899001", true, true, false, -1},
                    {47, "IFL9", true, false, false, -1},    {27, "HSI", true, true, false, -1},
                    {1, "600000", false, false, false, -1},  {5, "HK00700", false, false, false, 20700},
                    {1, "5", true, true, true, 31000},       {0, "39", true, true, true, 30000}};
  for (const auto& row : rows) {
    SCOPED_TRACE(row.code);
    EXPECT_EQ(isIndexEntry(row.market, row.code), row.entry);
    EXPECT_EQ(isIndex(row.market, row.code), row.screen);
    EXPECT_EQ(isCloudFeedIndex(row.market, row.code), row.cloud);
    EXPECT_EQ(memberListOf(row.market, row.code), row.members);
  }
}

}  // namespace
}  // namespace securities
