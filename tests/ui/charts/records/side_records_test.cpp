/*
 * Checks the smaller records around the charts: the financial values that a formula needs, which
 * of them still have to be fetched, and what archives of trade sites and indicators keep. Needs
 * are pairs of kind and number, and both the search and the filter work on them.
 */
#include <gtest/gtest.h>

#include "settings/default_indicators.h"
#include "ui/charts/indicators/finance_table.h"
#include "ui/charts/records/indicator_archive.h"
#include "ui/charts/records/quote_snapshot.h"
#include "ui/charts/records/request_records.h"

TEST(FinanceNeeds, AreFoundOnceOutsideCommentsAndUpToALimit) {
  using enum FinanceKind;
  std::vector<FinanceNeed> needs;
  // The value in braces is a comment and is skipped, the second FINVALUE(5) is a duplicate, and
  // the last call counts although it isn't closed. The report comes first in the result although
  // the security stands first in the text.
  FindFinValueStr("GPJYVALUE(5,1,0)+{FINVALUE(3)}FINVALUE( 5)+FINVALUE(5)+BKJYVALUE(-2", needs);
  EXPECT_EQ(needs, (std::vector<FinanceNeed>{{report, 5}, {security, 5}, {industry, -2}}));
  for (int id = 100; id < 160; ++id) FindFinValueStr("FINVALUE(" + std::to_string(id), needs);
  // Three needs are there already, so 47 of the 60 new ones fit.
  EXPECT_EQ(needs.size(), 50u);
}

TEST(FinanceNeeds, WhatTheTableHoldsIsNotMissing) {
  using enum FinanceKind;
  VyrConstDataManage manager;
  manager.table.stocks = {{1, "600000", {{{security, 1}}}}};
  EXPECT_FALSE(manager.table.FindStock("60", 1));
  // The first is in the table and the last has an unknown kind, so two are missing. The market's
  // value is asked for under the code 999999, not under the stock's.
  const FinanceNeed needs[] = {{security, 1}, {market, 1}, {report, 1}, {FinanceKind(7), 1}};
  const auto missing = manager.FilterFinanceItems({.setcode = 1, .gpcode = "600000"}, 0, 0, needs);
  ASSERT_EQ(missing.size(), 2u);
  EXPECT_EQ(missing[0].items, (std::vector<FinanceNeed>{{report, 1}}));
  EXPECT_EQ(missing[1].code, "999999");
}

TEST(Archives, ASiteComesBackWithoutItsMeasuring) {
  const TradeSiteHq site = siteWithCoder(
      encodeWithCoder(TradeSiteHq{7709, 3, HostType::both, true, true, 0.5, 0.8, "主站", "127.0.0.1", "1,2"}));
  EXPECT_EQ(std::tuple(site.nport, site.weight, site.hosttype, site.tradever, site.sname, site.ip, site.yybids),
            std::tuple(7709, 3, HostType::both, true, QString("主站"), QString("127.0.0.1"), QString("1,2")));
  // The measured values true, 0.5 and 0.8 went in, but false, -1 and -1 come out.
  EXPECT_EQ(std::tuple(site.bfindbest, site.ntime, site.stime), std::tuple(false, -1, -1));
}

TEST(Archives, AnIndicatorKeepsItsParameters) {
  const QVariantMap archive = encodeWithCoder(Zbxxmx{4, "KDJ", {90, 30}, {2, 1}, {9.5f, 3}, {9, 3}});
  // Keys count from 1 and GetMax() from 0, so Max1 is 90 and GetMax(1) is 30.
  EXPECT_EQ(archive["ZbxxmxzbMax1"], 90);
  const Zbxxmx read = indicatorWithCoder(archive);
  EXPECT_EQ(std::tuple(read.nzbType, read.zbName, read.GetMax(1), read.GetMin(0)),
            std::tuple(4, QString("KDJ"), 30, 2));
  EXPECT_EQ(std::pair(read.nParamarr, read.nDefaultarr), std::pair(std::vector{9.5f, 3.f}, std::vector{9.f, 3.f}));
}
