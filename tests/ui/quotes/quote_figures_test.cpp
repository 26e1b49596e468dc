#include "ui/quotes/quotepanel/quote_figures.h"

#include <gtest/gtest.h>

#include <functional>

#include "support/screen_fixture.h"
#include "ui/quotes/panels/title_message.h"
#include "ui/quotes/quotepanel/figure_colours.h"
#include "ui/quotes/quotepanel/panel_layout.h"

namespace {

using securities::Kind;

EVyrSinHqInfo quotedShare() {
  return {.setcode = 1, .gpcode = "600000", .hqdate = 20260302, .closeP = 10, .nowP = 10.15f};
}

TEST(QuoteFigures, ReadAsInvestorsExpect) {
  using enum QuoteColumn;
  using Quote = EVyrSinHqInfo;
  struct Case {
    QuoteColumn column;
    const char* text;
    std::function<void(Quote&)> change = [](Quote&) {};
    Kind kind = Kind::AGG;
  };
  const auto beforeTheOpen = [](Quote& q) { q.nowP = 0, q.buyP = q.sellP = {10.2f}; };
  const auto notTraded = [](Quote& q) { q.nowP = 0, q.buyP = {9.8f}, q.sellP = {10.2f}; };
  const auto suspended = [](Quote& q) { q.zqflag = 0x3000; };
  const Case cases[] = {
      {last, "", [](Quote& q) { q.hqdate = 0; }},
      {last, "1.500", [](Quote& q) { q.xsflag = 3, q.nowP = 0, q.closeP = 1.5f; }},
      {last, "--", [](Quote& q) { q.nowP = q.closeP = 0; }},
      {last, "10.20", beforeTheOpen},
      {last, "10.00", notTraded},
      {change, "0.15"},
      {percent, "1.50%"},
      {percent, "8.67%", [](Quote& q) { q.closeP = 24.12f, q.nowP = 26.21f; }},
      {amplitude, "7.73%", [](Quote& q) { q.closeP = 40, q.maxP = 41.95f, q.minP = 38.86f; }},
      {change, "0.20", beforeTheOpen},
      {percent, "2.00%", beforeTheOpen},
      {QuoteColumn::change, "0.00", notTraded},
      {percent, "0.00%", notTraded},
      {percent, "--", [](Quote& q) { q.closeP = 0; }},
      {change, "停牌", suspended},
      {percent, "", suspended},
      {change, "0.15", suspended, Kind::SBGG},
      {change, "临时停牌", [](Quote& q) { q.zqflag = 0x2000; }, Kind::HKGG},
      {amplitude, "3.00%", [](Quote& q) { q.maxP = 10.2f, q.minP = 9.9f; }},
      {volume, "2.5亿", [](Quote& q) { q.volume = 250'000'000; }},
      {amount, "1.23亿", [](Quote& q) { q.amount = 123'456'789.f; }},
      {lastVolume, "142.0万", [](Quote& q) { q.nowVol = 142, q.zsflag = true; }, Kind::JYSZS},
      {soldAtBid, "100000", [](Quote& q) { q.inside = 100'000; }},
      {soldAtBid, "15.0万", [](Quote& q) { q.inside = 150'000; }},
      {limitUp, "--", [](Quote& q) { q.fztj = 100'000; }},
      {floatValue, "7500.0万", [](Quote& q) { q.ActiveCapital = 5000, q.nowP = 1.5f; }},
      {floatValue, "--", [](Quote& q) { q.ActiveCapital = 5000, q.zsflag = true; }},
      {priceEarnings, "--", [](Quote& q) { q.J_syl = -3; }},
      {priceEarnings, "208478", [](Quote& q) { q.setcode = 28, q.volInstock = 208'478; }},
      {openInterestChange, "-5", [](Quote& q) { q.volInstock = 95, q.preVolInstock = 100; }},
      {priceToBook, "2.03", [](Quote& q) { q.J_jzc = 5; }},
      {netAssetsPerShare, "1.235", [](Quote& q) { q.J_jzc = 1.2346f; }, Kind::BGG},
      {afterHoursVolume, "12", [](Quote& q) { q.fphvol = 1200; }, Kind::KCB},
      {afterHoursAmount, "", [](Quote& q) { q.fphvol = 1200; }},
      {QuoteColumn::repurchaseValue, "100.070", [](Quote& q) { q.xsflag = 3, q.nowP = 3.65f, q.zkts = 7; }},
      {fullPrice, "102.700", [](Quote& q) { q.nowP = 101.5f, q.zkts = 1.2f; }},
      {QuoteColumn{7777}, ""},
  };
  for (const Case& c : cases) {
    Quote quote = quotedShare();
    c.change(quote);
    EXPECT_EQ(showValue(c.column, quote, {.kind = c.kind}).toStdString(), c.text) << "case " << &c - cases;
  }
  for (const QuoteColumn unknown :
       {open, high, low, average, amplitude, turnoverRate, volumeRatio, limitDown, settlement, floatCapital, floatValue,
        totalValue, indicativeValue, premium, leverage, breakEven, earningsPerShare, netAssetsPerShare})
    EXPECT_EQ(showValue(unknown, quotedShare(), {}), "--") << int(unknown);
}

TEST(QuoteFigures, AnOptionsValuesAddUpToItsPrice) {
  const auto values = [](const QString& name) {
    const EVyrSinHqInfo option{.gpname = name, .xsflag = 4, .hqdate = 1, .nowP = 0.25f, .qq_xqj = 2.8f};
    QStringList texts;
    for (int column = int(QuoteColumn::leverage); IsQqIndex(QuoteColumn{column}); ++column)
      texts << showValue(QuoteColumn{column}, option, {.underlyingPrice = 3});
    return texts.join(u' ');
  };
  EXPECT_EQ(values("50ETF购3月"), "12.00 0.2000 0.0500 1.67");
  EXPECT_EQ(values("50ETF沽3月"), "12.00 0.0000 0.2500 15.00");
}

TEST(QuoteFigures, HaveTheColourOfTheirPlace) {
  const ScreenFixture screen;
  const ColourInfo& colours = screen.core.GetColorInfo();
  EVyrSinHqInfo quote = quotedShare();
  quote.openP = 10.1f, quote.nowP = 9.9f, quote.liangbi = 0.8f, quote.buyP = {10.2f};
  EXPECT_EQ(GetTextColor2(colours, QuoteColumn::open, quote, false), colours.Default_Up);
  EXPECT_EQ(GetTextColor(colours, QuoteColumn::open, quote, false), colours.GGHQ2_NumColor);
  EXPECT_EQ(GetTextColor2(colours, QuoteColumn::high, quote, false), colours.GGHQ1_Level) << "no high yet";
  EXPECT_EQ(GetTextColor(colours, QuoteColumn::change, quote, false), colours.GGHQ1_Down);
  EXPECT_EQ(GetTextColor2(colours, QuoteColumn::limitUp, quote, false), colours.GGHQ3_NumColor) << "no limit";
  EXPECT_EQ(GetTextColor3(colours, QuoteColumn::volumeRatio, quote), colours.GGHQ1_Down);
  quote.nowP = 0, quote.sellP = quote.buyP;
  EXPECT_EQ(GetTextColor2(colours, QuoteColumn::change, quote, false), colours.Default_Up) << "by the auction's match";
}

TEST(ListingTexts, JoinWhatIsKnown) {
  EXPECT_EQ(GetSpecCDRStr(10101, Kind::AGG), "注册制 普CDR 已盈利 表决权无差异");
  EXPECT_EQ(GetSpecCDRStr(80204, Kind::CYB), "注册制 创CDR 尚未盈利 表决权无差异 VIE架构");
  EXPECT_EQ(GetSpecCDRStr(20000, Kind::KCB), "注册制");
  EXPECT_EQ(GetSpecCDRStr(30000, Kind::AGG), "");
  EXPECT_EQ(GetSpecStr({.dspectype = 1}), "创新-协议转让");
  EXPECT_EQ(GetSpecStr({.closeP = 5, .dspectype = 2, .dspecstatus = 1}), "创新-做市转让 挂牌 可协议转让");
  EXPECT_EQ(GetSpecStr({.closeP = 5, .dspectype = 6, .dspecstatus = 4}), "基础-竞价转让 挂牌 除权 不可协议转让");
  EXPECT_EQ(GetSpecStr({.closeP = 5, .dspectype = 4, .dspecstatus = 7}), "基础-做市转让 挂牌 停牌不可申报");
  EXPECT_EQ(getOpenStatus(1, 13), "盘中休市");
  EXPECT_EQ(getOpenStatus(31, 8), "");

  const EVyrSinHqInfo quote{.setcode = 1, .zqflag = 0x4000, .dspectype = 50100, .ksszt = 3};
  EXPECT_EQ(listingTip(quote, Kind::AGG, {}).tip, "含GDR");
  EXPECT_EQ(listingTip(quote, Kind::KCB, {.showsReceipts = true}).tip, "连续竞价 含GDR 注册制 已盈利");
  const EVyrSinHqInfo saidTwice{.setcode = 1, .zqflag = 0x4000, .dspectype = 40100};
  EXPECT_EQ(listingTip(saidTwice, Kind::AGG, {.showsReceipts = true}).tip, "含GDR 已盈利");
  EXPECT_EQ(listingTip(quote, Kind::AGG, {.phaseHasOwnLine = true}).phase, "连续竞价");
  EXPECT_EQ(listingTip(quote, Kind::KCB, {.delayMinutes = 15}).tip, "行情延时最少15分钟");
}

TEST(PanelItems, FollowTheConfiguration) {
  const QList<EVyrGgPzxx> items{{.index = 1013, .pos = 7}, {.index = 1003, .pos = -5}, {.index = 3, .pos = 10}};
  const PanelItems share = panelItems(Kind::KCB, items, "A:1");
  EXPECT_TRUE(share.industryBlock && share.extraColumns.empty() && share.allowsWatchButton);
  EXPECT_TRUE(share.needsUnderlying) << "by any item, not only by the last";
  EXPECT_EQ(share.rows, 2);

  const PanelItems other = panelItems(Kind::SBGG, items, "A,B:2,C:3");
  EXPECT_FALSE(other.industryBlock || other.allowsWatchButton);
  ASSERT_EQ(other.extraColumns.size(), 1u);
  EXPECT_EQ(other.extraColumns.at(1).caption, "B");
  EXPECT_FALSE(panelItems(Kind::FUND, {}, "NOICON").allowsWatchButton);
  EXPECT_EQ(panelItems(Kind::FUND, {{.index = 6, .pos = 6}}, {}).rows, 0);
}

TEST(TitleMessage, NamesTheSecurityAndItsFlags) {
  const auto values = [](const QVariantMap& message, const QStringList& keys) {
    QStringList texts;
    for (const QString& key : keys) texts << message[key].toString();
    return texts.join(u'|');
  };
  EXPECT_EQ(values(titleMessage({.setcode = 71, .gpname = "港股-长和", .xsflag = 3, .closeP = 12.5f, .zqflag = 0x2F00},
                                Kind::HKGG, "VYR", true),
                   {"ZQNAME", "CLOSE", "TPFLAG", "HGT", "CXG", "GG", "QH", "SHOWFLAG"}),
            "长和|12.500|2|1|0|1|0|1");
  EXPECT_EQ(values(titleMessage({.setcode = 0, .zqflag = 0x3102, .dspectype = 89999}, Kind::CYB, "VYR", false),
                   {"ZQNAME", "TPFLAG", "RZRQ", "CYBZCZ", "CXG", "FKBCXG", "ZQVIEWFLAG"}),
            " |1|1|1|1|0|1");
}

}  // namespace
