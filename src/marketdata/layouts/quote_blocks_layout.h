// Where the values of the shared blocks stand. Only the sources of this room include this header.
#pragma once

#include "marketdata/layouts/record_layout.h"
#include "marketdata/quote_blocks.h"
#include "marketdata/quote_fields.h"

namespace marketdata {

constexpr std::size_t quoteSize = 120, extendedSize = 80, moneyFlowSize = 240, financeSize = 240, moreSize = 240,
                      levelSize = 20, trailerSize = 120;

void layout(const auto& record, Like<Quote> auto& quote) {
  record.i32(0, quote.date);
  record.i32(4, quote.time);
  record.i32(8, quote.snapshot);
  record.f32(12, quote.previousClose);
  record.f32(16, quote.open);
  record.f32(20, quote.high);
  record.f32(24, quote.low);
  record.f32(28, quote.last);
  record.f32(32, quote.lead);
  record.u32(36, quote.volume);
  record.f32(40, quote.amount);
  record.u32(44, quote.soldAtBid);
  record.u32(48, quote.boughtAtAsk);
  record.u8(52, quote.side);
  record.i32(54, quote.oddShares);
  record.f32(58, quote.interest);
  record.f32(66, quote.indicativeFundValue);
  record.u32(70, quote.previousOpenInterest);
  record.u32(74, quote.openInterest);
  record.f32(78, quote.settlement);
  record.i32(82, quote.trades);
  record.f32(86, quote.volumeRatio);
  record.f32(90, quote.turnoverRate);
  record.f32(94, quote.average);
  record.f32(98, quote.averageBid);
  record.f32(102, quote.averageAsk);
  record.i32(106, quote.allBids);
  record.i32(110, quote.allAsks);
  record.f32(114, quote.afterHoursVolume);
}

void layout(const auto& record, Like<ExtendedQuote> auto& extended) {
  record.f32(0, extended.upperLimit);
  record.f32(4, extended.lowerLimit);
  record.f32(8, extended.totalCapital);
  record.f32(12, extended.floatCapital);
  record.f32(16, extended.earningsPerShare);
  record.f32(20, extended.netAssetsPerShare);
  record.f32(24, extended.dividendPerShare);
  record.f32(28, extended.totalValue);
  record.f32(32, extended.priceEarnings);
  record.i16(36, extended.region);
  record.i32(38, extended.industry);
  record.f32(42, extended.industryChange);
  record.i32(46, extended.notices);
}

void layout(const auto& record, Like<MoneyFlow> auto& flow) {
  const auto period = [&](std::size_t offset, auto& period) {
    record.f32(offset, period.amount);
    for (std::size_t i = 0; i < period.shares.size(); ++i) record.i16(offset + 4 + 2 * i, period.shares[i]);
    record.f32(offset + 36, period.change);
    record.f32(offset + 40, period.turnoverRate);
  };
  period(0, flow.today);
  period(44, flow.fiveDays);
}

void layout(const auto& record, Like<Finance> auto& finance) {
  record.f32(0, finance.floatCapital);
  record.f32(4, finance.totalCapital);
  record.i16(8, finance.region);
  record.i32(10, finance.industry);
  record.i32(14, finance.reportDate);
  record.i32(18, finance.listingDate);
  record.f32(22, finance.bShares);
  record.f32(26, finance.hShares);
  record.f32(30, finance.earningsPerShare);
  record.f32(34, finance.totalAssets);
  record.f32(38, finance.currentAssets);
  record.f32(42, finance.fixedAssets);
  record.f32(46, finance.intangibles);
  record.f32(50, finance.holders);
  record.f32(54, finance.currentDebts);
  record.f32(58, finance.longDebts);
  record.f32(62, finance.reserve);
  record.f32(66, finance.netAssets);
  record.f32(70, finance.revenue);
  record.f32(74, finance.cost);
  record.f32(78, finance.receivables);
  record.f32(82, finance.operatingProfit);
  record.f32(86, finance.investmentIncome);
  record.f32(90, finance.operatingCashFlow);
  record.f32(94, finance.cashFlow);
  record.f32(98, finance.stock);
  record.f32(102, finance.totalProfit);
  record.f32(106, finance.profitAfterTax);
  record.f32(110, finance.netProfit);
  record.f32(114, finance.undistributedProfit);
  record.f32(118, finance.netAssetsPerShare);
}

void layout(const auto& record, Like<MoreFigures> auto& more) {
  record.i32(24, more.lastVolume);
  record.f32(28, more.riseSpeed);
  record.u32(32, more.flags);
  record.u32(36, more.specialType);
  record.u32(40, more.specialStatus);
  record.f32(48, more.netInflow);
  record.f32(52, more.netInflowRatio);
  record.f32(56, more.orderImbalance);
  record.f32(60, more.change20Days);
  record.f32(64, more.changeThisYear);
  record.f32(68, more.priceToBook);
  record.f32(72, more.staticPriceEarnings);
  record.f32(76, more.trailingPriceEarnings);
  record.f32(88, more.strike);
  record.u32(92, more.expiry);
  record.u32(96, more.underlying);
}

void layout(const auto& record, Like<MmpInfo> auto& level) {
  record.f32(0, level.buyp);
  record.u32(4, level.buyv);
  record.u16(8, level.buyseatnum);
  record.f32(10, level.sellp);
  record.u32(14, level.sellv);
  record.u16(18, level.sellseatnum);
}

// A number of decimals as a server gives it.
inline void decimals(const RecordReader& record, std::size_t offset, int& value) {
  record.i8(offset, value);
  value = priceDecimals(value);
}
inline void decimals(const RecordWriter& record, std::size_t offset, int value) { record.i8(offset, value); }

void layout(const auto& record, Like<QuoteTrailer> auto& trailer) {
  record.text(0, 44, trailer.name);
  decimals(record, 44, trailer.decimals);
  record.u8(45, trailer.index);
  record.i32(56, trailer.date);
  record.i32(60, trailer.time);
  record.f32(64, trailer.previousClose);
  record.f32(68, trailer.open);
  record.f32(72, trailer.high);
  record.f32(76, trailer.low);
  record.f32(80, trailer.last);
  record.f32(84, trailer.lead);
  record.u32(88, trailer.volume);
  record.f32(92, trailer.amount);
  record.u32(96, trailer.previousOpenInterest);
  record.u32(100, trailer.openInterest);
  record.f32(104, trailer.settlement);
  record.f32(108, trailer.turnoverRate);
  record.f32(112, trailer.average);
  record.i32(116, trailer.industry);
}

}  // namespace marketdata
