/*
 * Checks small lookups that turn account kinds, codes, flags, quantities and an XML list into
 * values to show or to trade with. Each test calls functions that take everything as arguments,
 * apart from the table of related shares, which is parsed once and then searched from either side.
 * Bad input leads to a plain result such as -1, 0 or an empty text.
 */
#include <gtest/gtest.h>

#include "securities/account_kinds.h"
#include "securities/name_marks.h"
#include "securities/quantity_text.h"
#include "securities/related_shares.h"

namespace securities {
namespace {

// Kinds 40 and 41 give -2, which has to stay distinct from the -1 of kinds that serve no market
// here, negative ones included.
TEST(AccountKinds, MarketsTheyServe) {
  for (const auto& [account, market] : {std::pair{0, 0},
                                        {4, 0},
                                        {5, 1},
                                        {40, -2},
                                        {41, -2},
                                        {12, 44},
                                        {38, 44},
                                        {39, 44},
                                        {60, 2},
                                        {6, -1},
                                        {15, -1},
                                        {37, -1},
                                        {61, -1},
                                        {-3, -1}})
    EXPECT_EQ(marketOfAccount(account), market) << account;
  EXPECT_TRUE(isBeijingAccount(38));
  EXPECT_FALSE(isOnlyBeijingAccount(38));
}

// The second argument narrows the form: with 6USA the code AB.C no longer passes, though ab.c does
// without it. An empty code is refused.
TEST(AccountKinds, FormsOfCodes) {
  EXPECT_TRUE(isHongKongCode("12345"));
  EXPECT_FALSE(isHongKongCode("1234"));
  EXPECT_FALSE(isHongKongCode("1234A"));
  EXPECT_TRUE(isUnitedStatesCode("ab.c"));
  EXPECT_TRUE(isUnitedStatesCode("AB C"));
  EXPECT_FALSE(isUnitedStatesCode("600000"));
  EXPECT_FALSE(isUnitedStatesCode(""));
  EXPECT_TRUE(isUnitedStatesCode("ABCD", "6USA"));
  EXPECT_FALSE(isUnitedStatesCode("AB.C", "6USA"));
  EXPECT_FALSE(isUnitedStatesCode("ABCD", "6SG"));
  EXPECT_TRUE(isSingaporeCode("X12", ""));
  EXPECT_FALSE(isSingaporeCode("X12", "6USA"));
  EXPECT_FALSE(isSingaporeCode("X12.S", ""));
  EXPECT_FALSE(hasStarTickets("VETU", true));
  EXPECT_TRUE(hasStarTickets("VOLK", false));
}

// The mark N is left out when the name already starts with N, and 300001 doesn't get it at all.
// Special type 80001 puts Z in the place of R. Without a code, or in market 31, there are no
// marks.
TEST(NameMarks, ByBoard) {
  struct {
    std::string_view name;
    int market;
    std::string_view code;
    std::uint32_t flags, specialType;
    std::string_view marks;
  } const rows[] = {{"木星", 1, "688001", 2048, 0, "K N"},
                    {"N木星", 1, "688001", 2048, 0, "K"},
                    {"木星", 0, "300001", 2048 | 2, 80001, "Z"},
                    {"木星", 0, "300001", 2048 | 2, 0, "R"},
                    {"木星", 1, "600000", 2048 | 2, 0, "R N"},
                    {"木星", 1, "600000", 2048, 0, "N"},
                    {"", 1, "600000", 2, 0, "R"},
                    {"木星", 31, "00700", 2048, 0, ""},
                    {"", 1, "", 2, 0, ""}};
  for (const auto& row : rows)
    EXPECT_EQ(nameMarks(row.name, row.market, row.code, row.flags, row.specialType), row.marks) << row.code;
}

// Reading stops at the first character that is no digit, so 100股(1手) is 100 and a text without
// leading digits is 0.
TEST(QuantityText, BeforeTheUnit) {
  for (const auto& [text, quantity] :
       {std::pair{"1200股", 1200}, {"12手", 12}, {"-", 0}, {"", 0}, {"300", 300}, {"100股(1手)", 100}})
    EXPECT_EQ(quantityOf(text), quantity) << text;
  // The last argument turns on a factor of ten, which applies to 手 here but to 张 only when the
  // second argument is 1.
  EXPECT_EQ(quantityOf("5手", 0, true), 50);
  EXPECT_EQ(quantityOf("50张", 1, true), 500);
  EXPECT_EQ(quantityOf("50张", 0, true), 50);
  EXPECT_EQ(quantityOf("5手", 0, false), 5);
}

// Of the four items two survive: one of the others has an empty ABcode, the other lacks ABsetcode.
// A document that breaks off yields an empty table rather than part of one.
TEST(RelatedShares, FoundFromBothSides) {
  const RelatedSharesTable table(R"(<?xml version="1.0" encoding="UTF-8"?>
<!-- pairs -->
<profileOfsystem><Classification>
  <ITEM HKcode="00939" HKsetcode="31" ABcode="601939" ABsetcode="1"/>
  <ITEM HKcode="00001" HKsetcode="31" ABcode="" ABsetcode="1"/>
  <ITEM HKcode="00002" HKsetcode="31" ABcode="600002"/>
  <ITEM HKcode="02318" HKsetcode="31" ABcode="601318" ABsetcode="1"/>
</Classification></profileOfsystem>)");
  EXPECT_EQ(table.pairs().size(), 2u);
  // Stops the test here if the pair is missing, since the next line dereferences the result.
  ASSERT_TRUE(table.inHongKong("601318"));
  EXPECT_EQ(table.inHongKong("601318")->code, "02318");
  EXPECT_EQ(table.onMainland("00939")->market, 1);
  EXPECT_FALSE(table.onMainland("00001"));
  EXPECT_TRUE(RelatedSharesTable("<profileOfsystem><Class").pairs().empty());
  EXPECT_TRUE(RelatedSharesTable("").pairs().empty());
}

}  // namespace
}  // namespace securities
