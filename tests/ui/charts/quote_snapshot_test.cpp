/*
 * Checks how a row of market data is copied into the quote record of the charts, and how that
 * record travels in a notice. A row whose values name their own bits shows at once when two fields
 * are swapped. Sparse rows then show what happens to fields that the answer lacks.
 */
#include "ui/charts/records/quote_snapshot.h"

#include <gtest/gtest.h>

#include <numeric>

#include "platform/base/notifications.h"

namespace {

using marketdata::QuoteField;

// Every field holds 100 plus its bit.
marketdata::QuoteRow numberedRow() {
  marketdata::QuoteRow row;
  row.security = {1, "600000"};
  row.name = "测试股份";
  for (int bit = 0; bit < 64; ++bit) row.set(static_cast<QuoteField>(bit), 100 + bit);
  return row;
}

TEST(QuoteSnapshot, EveryFieldOfTheBaseQuoteLandsInItsPlace) {
  EVyrSinHqInfo q;
  // Three old bids must give way to the single one of the row, not stay behind it.
  q.buyP = {1, 2, 3};
  takeBaseQuote(q, numberedRow(), marketdata::BaseQuoteRequest::panelFields, securities::Kind::AGG);
  ASSERT_EQ(q.buyP.size(), 1u);
  // Takes the 100 off again, so the lists below are bit numbers, in the order of the record's
  // fields.
  const auto bitsOf = [](auto... values) { return std::vector<int>{int(values) - 100 ...}; };
  std::vector<int> first(31);
  std::iota(first.begin(), first.end(), 0);
  EXPECT_EQ(bitsOf(q.closeP, q.openP, q.maxP, q.minP, q.nowP, q.volume, q.liangbi, q.amount, q.inside, q.outside,
                   q.J_zgb, q.ActiveCapital, q.J_jly, q.J_jzc, q.jjjz, q.J_zsz, q.J_syl, q.buyP[0], q.sellP.at(0),
                   q.hqdate, q.hqtime, q.preVolInstock, q.volInstock, q.clearPrice, q.buyV.at(0), q.sellV.at(0),
                   q.nowVol, q.hsl, q.belonghy, q.hyzaf, q.zqflag),
            first);
  EXPECT_EQ(
      bitsOf(q.fztj, q.fdtj, q.ndelaymin, q.nmsgs, q.zkts, q.fzangs, q.fjj, q.fiopv, q.dspectype, q.dspecstatus,
             q.fphvol, q.J_syl_sta, q.J_syl_tim, q.qq_xqj, q.qq_expiredate, q.qq_bddm, q.zs_sjl_ttm, q.wb, q.ksszt),
      (std::vector{32, 33, 34, 35, 36, 37, 38, 39, 43, 44, 46, 48, 49, 50, 51, 52, 55, 57, 58}));
  // Bit 31 is the number of decimals and holds 131 here, which can't be used, so 2 is taken.
  EXPECT_EQ(q.xsflag, 2) << "131 decimals";
  EXPECT_EQ(q.gpname, "测试股份");
}

TEST(QuoteSnapshot, AbsentFieldsStayOrAreClearedAndPricesAreRounded) {
  // None of these three is in the row below. fztj keeps its 11, while fphvol and dspectype go back
  // to 0.
  EVyrSinHqInfo quote{.fztj = 11, .fphvol = 7, .dspectype = 5};
  marketdata::QuoteRow row = numberedRow();
  row.set(QuoteField::decimals, 3);
  row.set(QuoteField::last, 12.3456);
  // Too large for a signed 32-bit number, and a float would round it to 4,000,000,000.
  row.set(QuoteField::volume, 4'000'000'001);
  takeBaseQuote(quote, row, {QuoteField::decimals, QuoteField::last, QuoteField::volume}, securities::Kind::SBZS);
  EXPECT_EQ(quote.nowP, 12.346f);
  // With three decimals 12.3456 becomes 12.346, and without a previous close the last price serves
  // as the reference.
  EXPECT_EQ(quote.referencePrice(), 12.346f) << "no previous close";
  EXPECT_EQ(quote.volume, 4'000'000'001);
  EXPECT_EQ(quote.dataPreMac, 3);
  EXPECT_EQ(quote.fztj, 11);
  EXPECT_EQ(quote.fphvol, 0);
  EXPECT_EQ(quote.dspectype, 0u);
  EXPECT_TRUE(quote.zsflag);
}

TEST(QuoteSnapshot, TravelsWithItsNotice) {
  const EVyrSinHqInfo sent =
      snapshotOf({.name = "other", .decimals = 3, .previousClose = 2.5f, .average = 2.6f}, 71, "00001", "长和");
  std::optional<EVyrSinHqInfo> heard;
  QObject observer;
  NotificationCenter::shared().observe(&observer, kBaseQuoteNotice,
                                       [&](const Notice& notice) { heard = baseQuoteOf(notice); });
  postBaseQuote(sent);
  ASSERT_TRUE(heard == sent);
  EXPECT_EQ(heard->gpname, "长和");
  EXPECT_EQ(heard->faverage, 2.6f);
  // A notice without a quote yields no value, which also clears what was heard before.
  NotificationCenter::shared().post(kBaseQuoteNotice);
  EXPECT_FALSE(heard);
}

}  // namespace
