#include "trading/answer_rows.h"

#include <gtest/gtest.h>

#include "support/trade_tables.h"
#include "trading/account_records.h"

TEST(AnswerRows, ARowsColourFollowsItsQuery) {
  const ParseRecv table = tableOf("204 130 132 303 1231", {"-1.5|67|1|5|", "2|103|0|-5|", "0|V|2|-5|x"});
  const auto tones = [&](int query) {
    return std::array{getItemData(table, 0, query), getItemData(table, 1, query), getItemData(table, 2, query)};
  };
  using enum RowTone;
  EXPECT_EQ(tones(146), (std::array{down, up, normal}));
  EXPECT_EQ(tones(211), (std::array{up, sell, red}));
  EXPECT_EQ(tones(145), (std::array{sell, up, normal}));
  EXPECT_EQ(tones(60), (std::array{up, down, up}));
  EXPECT_EQ(tones(232), (std::array{normal, normal, normal}));
}

TEST(AnswerRows, EveryOrderHasTheColourOfItsSide) {
  using enum RowTone;
  const std::pair<QStringList, RowTone> cases[] = {{{"0", "15", "58", "69", "91", "94", "99"}, up},
                                                   {{"1", "16", "70", "92", "95", "100", "A"}, sell},
                                                   {{"", "73", "74", "75", "x"}, normal}};
  for (const auto& [flags, tone] : cases)
    for (const QString& flag : flags) EXPECT_EQ(toneOfSide(flag), tone) << flag.toStdString();
}

TEST(AnswerRows, TotalAssetsAreSummedOrTheCounters) {
  const auto assets = [](const QString& broker, FundsRules rules = {}, const QString& currency = "0") {
    st_zjgfinfo funds{{{.zsz = 50}}};
    const ParseRecv table = tableOf("132 301 161 280 310 350 205", {currency + "|100|10|5|777|888|60"}, broker);
    return getItemData2(table, 0, rules, funds).value(4);
  };
  EXPECT_EQ(assets("VYR"), "165.00");
  EXPECT_EQ(assets("VUKA"), "160.00");
  EXPECT_EQ(assets("VUGE"), "777.00");
  EXPECT_EQ(assets("VUJI", {.isCredit = true}), "165.00");
  EXPECT_EQ(assets("VYR", {.isConnect = true}), "888.00");
  EXPECT_EQ(assets("VYR", {}, "1"), "115.000");
  EXPECT_EQ(assets("VYR", {}, "7"), "");
}

TEST(AnswerRows, ANewShareGetsTheQuotaOfItsBoard) {
  ParseRecv table = tableOf("140 101 125 965", {"787001|上海科创板|1|", "688001||1|", "732001|上海A股||", "301001||0|",
                                                "001001|深圳A股||", "920001|北京|60|7"});
  updateSged(table, {.xgsg_ed_sh = "1", .xgsg_ed_sz = "2", .xgsg_ed_shkcb = "3"});
  QString quotas;
  for (int row = 0; row < table.nrownum(); ++row) quotas += table.getFieldData(row, 965);
  EXPECT_EQ(quotas, "331227");
}

TEST(AnswerRows, FillsAreSummedOnceForEachOrderOrSecurity) {
  const ParseRecv fills = tableOf("140 146 130 152 153 154", {"600000|1|0|100|10.00|1000", "600000|2|0|100|20.00|2000",
                                                              "600000|1|0|200|13.00|2600", "600000|3|1|50|9.00|450"});
  const ParseRecv byOrder = hzByHth(fills);
  ASSERT_EQ(byOrder.nrownum(), 3);
  EXPECT_EQ(byOrder.sData[0].mid(3), (QStringList{"300", "12.000", "3600.000"}));
  const ParseRecv byCode = hzByGpdm(fills);
  ASSERT_EQ(byCode.nrownum(), 2) << "purchases and sales don't add up";
  EXPECT_EQ(byCode.sData[0].mid(3), (QStringList{"400", "14.000", "5600.000"}));
}
