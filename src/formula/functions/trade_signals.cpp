// Entries and exits of a trading system, what it may know of its earlier ones, and its questions to a trading host.
//
// A signal gives two lines, its condition and the price of its mark, and notes itself in the signal word of the last
// bar. When a system runs bar by bar, the words fill from left to right, and the look-back functions read them.
//
//   order (26 bytes)   0 i16 side   2 i32 volume type   6 f32 volume   10 i32 price type   14 f32 price   18 u64 host
#include <optional>

#include "formula/engine/signal_filter.h"
#include "formula/functions/families.h"
#include "formula/functions/frame/formula_texts.h"
#include "formula/functions/frame/host_records.h"
#include "foundation/bytes/byte_writer.h"

namespace formula {
namespace {

template <std::int32_t bits>
void markSignal(CCalcContext& context, Block& out, Arguments in) {
  const Series condition = in[0], price = in[1];
  for (std::size_t bar = 0; bar < out.bars(); ++bar) {
    out.line(0)[bar] = isValid(condition[bar]) && isValid(price[bar]) ? condition[bar] : 0;
    out.line(1)[bar] = validOrNothing(price[bar]);
  }
  if (isNearZero(lastValue(condition) - 1) && out.bars() <= context.pSignals.size())
    context.pSignals[out.bars() - 1].signals |= bits;
}

// --- looking back ---

constexpr std::int32_t kAnySignal = 0x7FFFFFFF;

// At each bar `value(bar, earlier)` of the last earlier bar with one of these signals; 0 without one.
template <typename Value>
void lookBack(const CCalcContext& context, Line out, std::int32_t bits, Value value) {
  std::optional<std::size_t> earlier;
  for (std::size_t bar = 0; bar < out.size(); ++bar) {
    out[bar] = earlier ? validOrNothing(float(value(bar, *earlier))) : 0;
    const std::int32_t word = bar < context.pSignals.size() ? context.pSignals[bar].signals : 0;
    if (word > 0 && (word & bits)) earlier = bar;
  }
}

template <std::int32_t bit>
void lastSignalWas(CCalcContext& context, Block& out, Arguments) {
  lookBack(context, out.line(), kAnySignal,
           [&](std::size_t, std::size_t earlier) { return (context.pSignals[earlier].signals & bit) != 0; });
}

void lastSignalKind(CCalcContext& context, Block& out, Arguments) {
  static constexpr std::pair<std::int32_t, int> kinds[] = {
      {signal::closeAllShort, 8}, {signal::closeAllLong, 7}, {signal::sellSellShort, 6}, {signal::buyShortBuy, 5},
      {signal::sellShort, 3},     {signal::sell, 2},         {signal::buy, 1},           {signal::buyShort, 4}};
  lookBack(context, out.line(), kAnySignal, [&](std::size_t, std::size_t earlier) {
    for (const auto& [bit, kind] : kinds)
      if (context.pSignals[earlier].signals & bit) return kind;
    return 0;
  });
}

template <std::int32_t bit>
void closeAtSignal(CCalcContext& context, Block& out, Arguments) {
  lookBack(context, out.line(), bit, [&](std::size_t, std::size_t earlier) { return context.pBars[earlier].close; });
}

template <std::int32_t bit>
void barsSinceSignal(CCalcContext& context, Block& out, Arguments) {
  lookBack(context, out.line(), bit, [](std::size_t bar, std::size_t earlier) { return bar - earlier; });
}

// The compiler marks the program, and the evaluator filters after the run.
void filterLater(CCalcContext&, Block&, Arguments) {}

// --- the trading host ---
// No chart installs one: a formula runs again with every quote, and would order each time.

enum TradingQuestion { sellableQuantity, availableMoney, placeOrder };

template <TradingQuestion question, std::size_t size>
std::optional<HostRecord<question, size>> askTradingHost(const CCalcContext& context, std::string_view fields = {}) {
  const TradingCallback& host = context.engine.facts().trading;
  if (!host) return std::nullopt;
  foundation::ByteWriter request;
  request.append(fields);
  request.u64(context.tradingHost);
  HostRecord<question, size> answer;
  host(question, context.szCode, context.nSetCode, std::as_bytes(std::span(request.bytes())), answer.bytes());
  return answer;
}

enum class OrderSide { buy, sell };

template <OrderSide side>
void sendOrder(CCalcContext& context, Block& out, Arguments in) {
  if (lastValue(in[0]) != 1) return;
  foundation::ByteWriter order;
  order.u16(std::uint16_t(side));
  order.i32(lastWhole(in[1]));
  order.f32(lastValue(in[2]));
  order.i32(lastWhole(in[3]));
  order.f32(lastValue(in[4]));
  if (const auto answer = askTradingHost<placeOrder, 48>(context, order.bytes()))
    writeEverywhere(out, numberOfText(context, answer->text(0, 48)));
}

double quantityToSell(const CCalcContext& context) {
  const auto answer = askTradingHost<sellableQuantity, 58>(context);
  return answer ? float(answer->u32(26)) : kInvalid;
}

double moneyToUse(const CCalcContext& context) {
  const auto answer = askTradingHost<availableMoney, 96>(context);
  return answer ? answer->f64(48) : kInvalid;
}

constexpr Function signalFunctions[] = {
    {"BUY", "", 0, Shape::buy, "买入开仓", markSignal<signal::buy>},
    {"SELL", "", 0, Shape::sell, "卖出平仓", markSignal<signal::sell>},
    {"SELLSHORT", "", 0, Shape::sellShort, "卖出开仓", markSignal<signal::sellShort>},
    {"BUYSHORT", "", 0, Shape::buyShort, "买入平仓", markSignal<signal::buyShort>},
    {"BUYSHORT_BUY", "", 0, Shape::buyShortBuy, "先平空仓再开多仓", markSignal<signal::buyShort | signal::buy>},
    {"SELL_SELLSHORT", "", 0, Shape::sellSellShort, "先平多仓再开空仓", markSignal<signal::sell | signal::sellShort>},
    {"CLOSEALLD", "", 0, Shape::closeAllLong, "清多头仓", markSignal<signal::closeAllLong>},
    {"CLOSEALLK", "", 0, Shape::closeAllShort, "清空头仓", markSignal<signal::closeAllShort>},
    {"AUTOFILTER", "", 0, Shape::none, "自动过滤交易信号", filterLater},
    {"ISLASTBUY", "", 0, Shape::none, "上个信号是否买入开仓", lastSignalWas<signal::buy>},
    {"ISLASTSELL", "", 0, Shape::none, "上个信号是否卖出平仓", lastSignalWas<signal::sell>},
    {"ISLASTSELLSHORT", "", 0, Shape::none, "上个信号是否卖出开仓", lastSignalWas<signal::sellShort>},
    {"ISLASTBUYSHORT", "", 0, Shape::none, "上个信号是否买入平仓", lastSignalWas<signal::buyShort>},
    {"LASTSIGNAL", "", 0, Shape::none, "上一次的信号类型", lastSignalKind},
    {"BUYPRICE", "", 0, Shape::none, "买入开仓信号时的价格", closeAtSignal<signal::buy>},
    {"SELLPRICE", "", 0, Shape::none, "卖出平仓信号时的价格", closeAtSignal<signal::sell>},
    {"SELLSHORTPRICE", "", 0, Shape::none, "卖出开仓信号时的价格", closeAtSignal<signal::sellShort>},
    {"BUYSHORTPRICE", "", 0, Shape::none, "买入平仓信号时的价格", closeAtSignal<signal::buyShort>},
    {"BUYBARS", "", 0, Shape::none, "买入开仓信号距离当前k线数", barsSinceSignal<signal::buy>},
    {"SELLBARS", "", 0, Shape::none, "卖出平仓信号距离当前K线数", barsSinceSignal<signal::sell>},
    {"SELLSHORTBARS", "", 0, Shape::none, "卖出开仓信号距离当前k线数", barsSinceSignal<signal::sellShort>},
    {"BUYSHORTBARS", "", 0, Shape::none, "买入平仓信号距离当前K线数", barsSinceSignal<signal::buyShort>},
    {.name = "ORDERBUY",
     .shape = Shape::five,
     .caption = "委托买入",
     .body = sendOrder<OrderSide::buy>,
     .eachCallCounts = true},
    {.name = "ORDERSELL",
     .shape = Shape::five,
     .caption = "委托卖出",
     .body = sendOrder<OrderSide::sell>,
     .eachCallCounts = true},
    {"CANSELLGP", "", 0, Shape::none, "可卖数量", everywhere<quantityToSell>},
    {"CANUSEMONEY", "", 0, Shape::none, "可用资金", everywhere<moneyToUse>},
};

}  // namespace

FunctionFamily tradeSignals() { return signalFunctions; }

}  // namespace formula
