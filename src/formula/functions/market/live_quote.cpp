// The day's quote of the security (`DYNAINFO`) and of the main indexes. Changes and amplitudes are fractions.
#include <cmath>
#include <optional>

#include "formula/functions/families.h"
#include "formula/functions/frame/formula_texts.h"
#include "formula/functions/frame/host_data.h"
#include "formula/functions/frame/numbered_items.h"
#include "formula/functions/market/index_series.h"

namespace formula {
namespace {

// Answers formulas that ask for today's figures. Most functions here write one value over the
// whole chart; turnover alone can give each bar its own. An item number goes from liveItem to
// liveValue, which tries the tables of byte offsets first and then the computed cases, so the host
// is asked only for records the item needs. An unknown number aborts the calculation, while an
// item the security lacks gives the invalid number. The main-index functions share these records
// but number their items separately. The captions take no part in the computing.
constexpr ItemCaption kLiveQuoteCaptions[] = {{3, "昨收盘价"},
                                              {4, "开盘价"},
                                              {5, "最高价"},
                                              {6, "最低价"},
                                              {7, "现价"},
                                              {8, "总量"},
                                              {9, "现量"},
                                              {10, "总金额"},
                                              {11, "均价"},
                                              {12, "日涨跌"},
                                              {13, "振幅"},
                                              {14, "涨幅"},
                                              {15, "开盘金额"},
                                              {16, "前5日每分钟均量"},
                                              {17, "量比"},
                                              {18, "上涨家数"},
                                              {19, "下跌家数"},
                                              {20, "买价(即买一价)"},
                                              {21, "卖价(即卖一价)"},
                                              {22, "内盘/板块指数跌停数"},
                                              {23, "外盘/板块指数涨停数"},
                                              {24, "涨速"},
                                              {25, "几分钟前的价格"},
                                              {26, "涨停价"},
                                              {27, "跌停价"},
                                              {28, "[新]笼子买入价上限"},
                                              {29, "[新]笼子卖出价下限"},
                                              {34, "昨日涨幅"},
                                              {36, "[新]换手率Z"},
                                              {37, "换手率"},
                                              {38, "市盈(静)"},
                                              {39, "市盈(动)"},
                                              {40, "市盈(TTM)"},
                                              {49, "成交方向"},
                                              {50, "采样点数(分笔数)"},
                                              {51, "内外比"},
                                              {52, "港股资金流向"},
                                              {53, "应计利息/昨净值"},
                                              {54, "IOPV"},
                                              {55, "基金估算涨幅%"},
                                              {57, "笔涨跌"},
                                              {58, "买量(即买一量)"},
                                              {59, "卖量(即卖一量)"},
                                              {60, "沪深总上涨家数"},
                                              {61, "沪深总下跌家数"},
                                              {62, "沪深总成交金额"},
                                              {63, "3日涨幅"},
                                              {64, "5日涨幅"},
                                              {65, "10日涨幅"},
                                              {66, "20日涨幅"},
                                              {67, "60日涨幅"},
                                              {68, "年初至今涨幅"},
                                              {71, "买二价"},
                                              {72, "买二量"},
                                              {73, "卖二价"},
                                              {74, "卖二量"},
                                              {75, "买三价"},
                                              {76, "买三量"},
                                              {77, "卖三价"},
                                              {78, "卖三量"},
                                              {79, "买四价"},
                                              {80, "买四量"},
                                              {81, "卖四价"},
                                              {82, "卖四量"},
                                              {83, "买五价"},
                                              {84, "买五量"},
                                              {85, "卖五价"},
                                              {86, "卖五量"},
                                              {88, "封单额"},
                                              {89, "年涨停天数"},
                                              {90, "连板天数"},
                                              {91, "几天"},
                                              {92, "几板"},
                                              {93, "[新]昨成交额"},
                                              {94, "[新]3日成交额"},
                                              {95, "[新]昨封单额"},
                                              {96, "[新]前封单额"},
                                              {99, "[新]主买净额"},
                                              {100, "[新]主力净额"},
                                              {101, "[新]量涨速"},
                                              {102, "[新]分钟换手率"},
                                              {103, "[新]2分钟金额"},
                                              {104, "[新]开盘抢筹"},
                                              {105, "[新]委比"},
                                              {106, "[新]总委买量"},
                                              {107, "[新]总委卖量"},
                                              {108, "[新]总撤买量"},
                                              {109, "[新]总撤卖量"},
                                              {110, "[新]L2逐笔成交数"},
                                              {111, "[新]L2逐笔委托数"}};

// clang-format off
constexpr ItemField kQuoteFields[] = {
    {3, 2}, {4, 6}, {5, 10}, {6, 14}, {10, 30}, {20, 55}, {21, 79}, {53, 47}, {54, 51}, {57, 42},
    {8, 22, FieldType::u32}, {9, 26, FieldType::u32}, {22, 34, FieldType::u32}, {23, 38, FieldType::u32},
    {58, 67, FieldType::u32}, {59, 91, FieldType::u32}, {49, 46, FieldType::u8}, {50, 0, FieldType::u16}};
// Each entry is an item number, a byte offset in the record and, where given, how the bytes are
// read. Neighbouring levels lie 4 bytes apart: the bid prices of levels two to five are at 65, 69,
// 73 and 77, so item 79, the fourth bid price, is 65 + 2 * 4 = 73.
constexpr ItemField kFiveLevelFields[] = {
    {11, 149}, {24, 141}, {25, 145}, {63, 155, FieldType::percent},
    {71, 65}, {72, 85, FieldType::u32}, {73, 105}, {74, 125, FieldType::u32},
    {75, 69}, {76, 89, FieldType::u32}, {77, 109}, {78, 129, FieldType::u32},
    {79, 73}, {80, 93, FieldType::u32}, {81, 113}, {82, 133, FieldType::u32},
    {83, 77}, {84, 97, FieldType::u32}, {85, 117}, {86, 137, FieldType::u32}};
// The offsets belong to ExtendedQuoteRecord alone and mean nothing in the other two quote records.
// The last entries are one or two bytes wide, so reading them with a wider type would take in
// their neighbours: items 91, 92 and 90 sit side by side at 289, 290 and 291.
constexpr ItemField kExtendedQuoteFields[] = {
    {15, 392}, {26, 348}, {27, 352}, {88, 384}, {93, 269}, {94, 273}, {95, 277}, {96, 281}, {99, 144}, {100, 148},
    {101, 234}, {102, 196}, {103, 200}, {105, 206}, {106, 210}, {107, 214}, {108, 218}, {109, 222},
    {34, 336, FieldType::percent}, {64, 292, FieldType::percent}, {65, 296, FieldType::percent},
    {66, 356, FieldType::percent}, {67, 360, FieldType::percent}, {68, 364, FieldType::percent},
    {89, 332, FieldType::i32}, {110, 226, FieldType::i32}, {111, 230, FieldType::i32}, {104, 204, FieldType::i16},
    {90, 291, FieldType::i8}, {91, 289, FieldType::i8}, {92, 290, FieldType::i8}};
// Of the quotes of the two composite indexes together.
constexpr ItemField kMarketTotals[] = {{60, 55, FieldType::i32}, {61, 59, FieldType::i32}, {62, 30}};
// clang-format on

constexpr std::size_t kPreviousClose = 2, kLastPrice = 18, kDayVolume = 22, kInnerVolume = 34, kOuterVolume = 38;

bool isAnIndex(const CCalcContext& context) { return IsIndexCode(context.szCode, context.nSetCode); }
// Markets 0 and 1 are those that 399001 and 999999 are asked from below; 2 counts as mainland too.
bool isOnMainland(const CCalcContext& context) { return context.nSetCode >= 0 && context.nSetCode <= 2; }

// High minus low as a share of the previous close: 10.5 and 9.9 on a close of 10 give 0.06.
// Without a previous close there is nothing to divide by and the result is invalid; without a high
// or a low it is 0.
double amplitude(const QuoteRecord& quote) {
  const float close = quote.f32(kPreviousClose), high = quote.f32(10), low = quote.f32(14);
  if (!(close > kLeastPrice)) return kInvalid;
  return high > kLeastPrice && low > kLeastPrice ? (high - low) / close : 0;
}

// In the opening auction bid and ask are the price that would be matched.
double dayChange(const CCalcContext& context, const QuoteRecord& quote) {
  const float close = quote.f32(kPreviousClose), bid = quote.f32(55), ask = quote.f32(79);
  // Written as a negated comparison so that a NaN close is turned away as well, not only one of
  // zero.
  if (!(close > kLeastPrice)) return kInvalid;
  // All three conditions are needed: a mainland market, no last price yet, and bid equal to ask.
  // With a close of 10, no trade and both sides at 10.2 the change is 0.02; with 10.1 against 10.3
  // the empty last price is kept and the next step returns 0.
  const bool isAuction = isOnMainland(context) && quote.f32(kLastPrice) < kLeastPrice && isNearZero(bid - ask);
  const float price = isAuction ? bid : quote.f32(kLastPrice);
  // Without a price the change is 0; the formula itself would give -1, a fall of the whole close.
  return price < kLeastPrice ? 0 : (price - close) / close;
}

// Today's volume per trading minute over the usual volume per minute, the figure that item 16
// returns. 240000 in 120 minutes against a usual 1000 gives 2. Both divisors are checked first, so
// before the first minute or without a usual volume the result is invalid.
double volumeRatio(const CCalcContext& context, const QuoteRecord& quote) {
  const int minutes = fetchRecord<HostRecord<data::tradingMinutes, 2>>(context).i16(0);
  const float usual = context.finance.f32(11);
  return minutes >= 1 && usual > 0 ? double(quote.u32(kDayVolume)) / minutes / usual : kInvalid;
}

// Price over the earnings figure of the finance record: 20 over 0.5 gives 40. Losses and earnings
// near zero give the invalid number, not a negative or huge ratio, and so do an index and a
// security without a price.
double dynamicPriceToEarnings(const CCalcContext& context, const QuoteRecord& quote) {
  const float earnings = context.finance.f32(185), price = referencePrice(quote);
  return !isAnIndex(context) && earnings >= 0.00001f && price > kLeastPrice ? price / earnings : kInvalid;
}

// In ten thousands.
double hongKongMoneyFlow(const CCalcContext& context, const QuoteRecord& quote) {
  if (!context.finance.i8(41)) return kInvalid;
  // The outer volume becomes a double before the subtraction. Both volumes are unsigned, so
  // subtracting them directly would wrap around whenever the inner one is larger. At a price of
  // 50, an outer volume of 3000 and an inner one of 5000 give -10.
  return referencePrice(quote) * (double(quote.u32(kOuterVolume)) - quote.u32(kInnerVolume)) / 10000;
}

// The offset selects the bound: liveValue passes 4 for the upper limit of a buying price and 8 for
// the lower limit of a selling price. The question is built by hand because it sets its own
// adjustment and last bar before it goes to the host.
double cageBound(const CCalcContext& context, std::size_t offset) {
  DataQuestion question = questionOf(context, data::priceCage);
  question.adjustment = 98;
  question.last = 0;
  PriceCageRecord cage;
  askHost(context, question, cage.bytes(), cage.bytes().size());
  return cage.f32(offset);
}

// Nothing for a number that is no item; the invalid number for an item that this security lacks.
std::optional<double> liveValue(const CCalcContext& context, int item) {
  // The tables come before the switch, and a record is fetched only once its table has the item. A
  // five-level item therefore never costs a request for the plain quote.
  if (const ItemField* field = findItem(kFiveLevelFields, item))
    return field->in(fetchRecord<FiveLevelRecord>(context));
  // A lambda, so that the request is made only by the items that call it; the switch below uses it
  // for a few of its cases.
  const auto extended = [&] { return fetchRecord<ExtendedQuoteRecord>(context); };
  if (const ItemField* field = findItem(kExtendedQuoteFields, item)) return field->in(extended());
  // The item is read from both composite quotes at the same offset and added, whatever security
  // the chart shows. If 999999 has 900 rising stocks and 399001 has 1200, item 60 is 2100.
  if (const ItemField* field = findItem(kMarketTotals, item))
    return field->in(fetchRecordOf<QuoteRecord>(context, {"999999", 1})) +
           field->in(fetchRecordOf<QuoteRecord>(context, {"399001", 0}));

  const auto quote = fetchRecord<QuoteRecord>(context);
  if (const ItemField* field = findItem(kQuoteFields, item)) return field->in(quote);
  const bool isIndex = isAnIndex(context);
  switch (item) {
    case 7: return referencePrice(quote);
    // Without a last price the change is 0, as the bare subtraction would give minus the whole
    // previous close.
    case 12: return quote.f32(kLastPrice) < kLeastPrice ? 0 : quote.f32(kLastPrice) - quote.f32(kPreviousClose);
    case 13: return amplitude(quote);
    case 14: return dayChange(context, quote);
    case 16: return context.finance.f32(11);
    case 17: return volumeRatio(context, quote);
    // Bytes 55 hold a count only in the quote of an index. For other securities the same bytes are
    // the bid price, a float, and reading them as an integer would give a meaningless number;
    // hence the check.
    case 18: return isIndex ? quote.number<std::int32_t>(55) : kInvalid;
    case 19: return isIndex ? quote.number<std::int32_t>(59) : kInvalid;
    case 28: return cageBound(context, 4);
    case 29: return cageBound(context, 8);
    // The source depends on the kind of security: an index has this ratio in its profile, others
    // in the extended quote.
    case 38: return isIndex ? fetchRecord<ProfileRecord>(context).f32(60) : extended().f32(95);
    case 39: return dynamicPriceToEarnings(context, quote);
    case 40: return isIndex ? kInvalid : extended().f32(99);
    // Inner over outer volume: 300 against 200 gives 1.5. The test for zero guards the division,
    // and the cast keeps the fraction that integer division would drop.
    case 51:
      return isIndex || quote.u32(kOuterVolume) == 0 ? kInvalid
                                                     : double(quote.u32(kInnerVolume)) / quote.u32(kOuterVolume);
    case 52: return hongKongMoneyFlow(context, quote);
    case 55: return context.nSetCode == 33 ? extended().f32(258) : kInvalid;
    // Being empty differs from being invalid: liveItem aborts the formula on the former and writes
    // out the latter.
    default: return std::nullopt;
  }
}

// Of each bar, on the free float or on the circulating capital.
void turnover(const CCalcContext& context, Block& out, bool ofFreeFloat) {
  const FinanceRecord& finance = context.finance;
  // The market decides first, and ofFreeFloat matters only in the last two branches. For H shares
  // and for markets 74 and 75 items 36 and 37 therefore give the same result.
  const double capital = countsHShares(context.nSetCode)                    ? finance.f32(81) * 0.01
                         : context.nSetCode == 74 || context.nSetCode == 75 ? finance.f32(61)
                         : ofFreeFloat ? fetchRecord<ExtendedQuoteRecord>(context).f32(107)
                                       : finance.f32(49);
  // Returning here leaves the output as it came. The negated test also catches a capital that is
  // NaN, and it runs before either division.
  if (isAnIndex(context) || !(capital > 1)) return;
  // A single bar on a mainland market takes its volume from the quote. Only this volume is
  // multiplied by 100; a bar's volume below is divided as it is. A quote volume of 50000 on a
  // capital of 100000000 gives 0.05.
  if (out.bars() == 1 && isOnMainland(context))
    return writeEverywhere(out, fetchRecord<QuoteRecord>(context).u32(kDayVolume) * 100.0 / capital);
  // An invalid volume has to be passed on as such, since dividing it would yield a number that
  // looks like a real turnover.
  std::ranges::transform(context.pBars, out.line().begin(), [=](const tag_BarInfo& bar) {
    return isValid(bar.volume) ? validOrNothing(float(bar.volume / capital)) : kInvalid;
  });
}

void liveItem(CCalcContext& context, Block& out, Arguments in) {
  // With no bars there is nothing to write, so neither the argument is read nor the host asked.
  if (out.bars() == 0) return;
  // The last value of the argument counts for the whole chart; an item number that changes from
  // bar to bar has no effect.
  const int item = lastWhole(in[0]);
  // These two bypass liveValue, which can return only one number for all bars.
  if (item == 36 || item == 37)
    turnover(context, out, item == 36);
  else if (const std::optional<double> value = liveValue(context, item))
    writeEverywhere(out, *value);
  else
    context.bAbort = true;
}

// --- the main indexes ---

// 1 to 4 name one; 0 is that of the security's board, any other number that of its exchange.
Security chosenMainIndex(const CCalcContext& context, int choice) {
  constexpr Security named[] = {{"999999", 1}, {"399001", 0}, {"399006", 0}, {"000688", 1}};
  // The choice counts from 1 and the array from 0: choice 3 is named[2], which is 399006 in market
  // 0. The bounds are tested before the array is read.
  if (choice >= 1 && choice <= 4) return named[choice - 1];
  if (choice == 0) return {mainlandIndexCode(context), context.nSetCode};
  return {context.nSetCode == 0 ? "399001" : "999999", context.nSetCode};
}

void mainIndexQuote(CCalcContext& context, Block& out, Arguments in) {
  // These item numbers are not those of DYNAINFO, and the offsets are those of FiveLevelRecord.
  // Items 0 and 8 are missing because they are computed below.
  constexpr ItemField fields[] = {
      {1, 4}, {2, 8}, {3, 12}, {4, 16}, {5, 36}, {6, 69, FieldType::i32}, {7, 73, FieldType::i32}, {9, 155}};
  const auto quote = fetchRecordOf<FiveLevelRecord>(context, chosenMainIndex(context, lastWhole(in[0])));
  // Previous close and last price are at 4 and 20 in this record, but at 2 and 18 in QuoteRecord;
  // kPreviousClose and kLastPrice must not be used here.
  const float close = quote.f32(4), price = quote.f32(20);
  const int item = lastWhole(in[1]);
  if (const ItemField* field = findItem(fields, item)) return writeEverywhere(out, field->in(quote));
  // Until the index has a price, its previous close stands in for it.
  if (item == 0) return writeEverywhere(out, price < kLeastPrice ? close : price);
  // Item 8 is in percent, unlike the change of DYNAINFO: from 3000 to 3030 gives 1. Any unknown
  // item ends here too and writes 0 without aborting the formula.
  writeEverywhere(out, item != 8 || price < kLeastPrice || close < kLeastPrice ? 0 : (price - close) / close * 100);
}

// --- single figures ---

// A formula that needs the quote fails without one.
std::optional<QuoteRecord> neededQuote(CCalcContext& context) {
  // The flag is how fetchRecord tells a missing answer; the record alone would not show it.
  // Callers get an empty optional and must still handle it, because setting bAbort does not leave
  // the function.
  bool answered = false;
  const auto quote = fetchRecord<QuoteRecord>(context, {}, &answered);
  if (!answered) context.bAbort = true;
  return answered ? std::optional(quote) : std::nullopt;
}

// The offset is fixed at compile time, which makes one function each for the outer and the inner
// volume. An index writes 0 without asking for a quote and so never aborts; any other security
// without a quote writes 0 and aborts.
template <std::size_t offset>
void sideVolume(CCalcContext& context, Block& out, Arguments) {
  const auto quote = isAnIndex(context) ? std::nullopt : neededQuote(context);
  writeEverywhere(out, quote ? quote->u32(offset) : 0);
}

void lastTradeWasABuy(CCalcContext& context, Block& out, Arguments) {
  const auto quote = neededQuote(context);
  const double direction = quote ? quote->number<std::uint8_t>(46) : kInvalid;
  // Direction 0 writes 1 and any other direction 0. The byte is unsigned, so a direction from a
  // real quote always passes the first test, which is there for the missing quote.
  writeEverywhere(out, direction >= 0 ? direction == 0 : kInvalid);
}

double storedBeta(const CCalcContext& context) { return fetchRecord<ExtendedQuoteRecord>(context).f32(91); }

// One of the three numbers of 30814, which are 3, 8 and 14.
template <int unit>
double pattern(const CCalcContext& context) {
  // The code packs numbers of two decimal digits. Held as a double it divides with a fraction,
  // which trunc then cuts: 30814 / 100 is 308.14, then 308, and its remainder by 100 is 8. An
  // int32 fits a double exactly, so no digit is lost.
  const double code = fetchRecord<ExtendedQuoteRecord>(context).number<std::int32_t>(140);
  return std::fmod(std::trunc(code / unit), 100);
}

// The shape must agree with what the function reads: liveItem uses in[0] only, mainIndexQuote
// in[0] and in[1], and the others take no argument.
constexpr Function liveQuoteFunctions[] = {
    {"DYNAINFO", "", 0, Shape::one, "即时行情", liveItem},
    {"MAINZSHQ", "", 0, Shape::two, "[新]主要指数行情", mainIndexQuote},
    {"BUYVOL", "", 0, Shape::none, "外盘", sideVolume<kOuterVolume>},
    {"SELLVOL", "", 0, Shape::none, "内盘", sideVolume<kInnerVolume>},
    {"ISBUYORDER", "", 0, Shape::none, "主动性买单", lastTradeWasABuy},
    {"BETAVALUE", "", 0, Shape::none, "贝塔系数", everywhere<storedBeta>},
    {"SHAPE_SHORT", "", 0, Shape::none, "短期形态值", everywhere<pattern<10000>>},
    {"SHAPE_MID", "", 0, Shape::none, "中期形态值", everywhere<pattern<100>>},
    {"SHAPE_LONG", "", 0, Shape::none, "长期形态值", everywhere<pattern<1>>},
};

}  // namespace

// The span points at a constant that lives as long as the program, so callers may keep it.
std::span<const ItemCaption> liveQuoteCaptions() { return kLiveQuoteCaptions; }

FunctionFamily liveQuote() { return liveQuoteFunctions; }

}  // namespace formula
