// Prices of a security that belongs to the calculation's own: the index of its market, that of its industry, or what
// an option or a convertible bond is about.
//
// The other security's bars are lined up with the own ones by their periods. A bar without a counterpart is 0; where
// a price or a volume is 0, the one before is repeated.
#include "formula/functions/market/index_series.h"

#include <algorithm>
#include <cstdio>

#include "formula/functions/families.h"
#include "formula/functions/frame/bar_fields.h"
#include "formula/functions/frame/host_data.h"

namespace formula {
namespace {

struct OtherSecurity {
  int setcode = -1;  // -1: the own one
  std::string code;  // empty when there is none
};

bool isFuturesMarket(int setcode) { return (setcode >= 28 && setcode <= 30) || setcode == 47 || setcode == 66; }

bool hasIndustriesAbroad(int setcode) { return setcode == 31 || setcode == 48 || setcode == 74; }

OtherSecurity marketIndex(const CCalcContext& context) {
  const std::string_view code = context.szCode;
  if (isFuturesMarket(context.nSetCode)) return {-1, std::string(code.substr(0, code.find_first_of("0123456789")))};
  const std::string_view index = mainIndexCode(context);
  return {index == "HSI" ? 27 : -1, std::string(index)};
}

OtherSecurity industryIndex(const CCalcContext& context) {
  if (isBlockIndex(context)) return {-1, std::string(context.szCode.view())};
  return {hasIndustriesAbroad(context.nSetCode) ? 70 : 1,
          industryIndexCode(fetchRecord<ProfileRecord>(context), context.nSetCode)};
}

OtherSecurity underlying(const CCalcContext& context) {
  const auto profile = fetchRecord<ProfileRecord>(context);
  return {profile.i16(176), std::string(profile.text(178, 22))};
}

bool isDayOrLonger(int code) {
  using namespace period;
  return code == day || code == week || code == month || code == season || code == year || code == severalDays;
}

// Whether two bars stand for the same time. Days of several count by their dates, minutes of several by the minute.
bool isCounterpart(const CCalcContext& context, const tag_BarInfo& a, const tag_BarInfo& b) {
  if (IsSamePeriod(context.times, a, b, context.nPeriod)) return true;
  return isDayOrLonger(context.nPeriod) ? dateOf(a) == dateOf(b) : momentOf(a) == momentOf(b);
}

enum class Zeros { repeatPrevious, stay };

// The index can have bars on days on which the security didn't trade: there is room for ten times as many.
template <typename Field>
void lineUp(CCalcContext& context, const OtherSecurity& other, Line out, Zeros zeros, Field field) {
  if (other.code.empty() || out.empty()) return;
  context.ReserveBars(context.nBars * 10);
  const int count = fetchBars(context, context.fetchBars, {other.code, other.setcode});
  if (count == 0) return;
  const std::span bars = std::span(context.fetchBars).first(std::size_t(count));
  std::size_t next = 0;
  for (std::size_t bar = 0; bar < out.size(); ++bar) {
    const tag_BarInfo& own = context.pBars[bar];
    while (next < bars.size() && momentOf(bars[next]) < momentOf(own) && !isCounterpart(context, own, bars[next]))
      ++next;
    out[bar] = 0;
    if (next == bars.size() || !isCounterpart(context, own, bars[next])) continue;
    const float value = field(bars[next++]);
    const bool repeats = zeros == Zeros::repeatPrevious && bar > 0 && !(value >= 0.00001f);
    out[bar] = repeats ? out[bar - 1] : validOrNothing(value);
  }
}

template <auto other, auto field, Zeros zeros = Zeros::repeatPrevious>
void seriesOf(CCalcContext& context, Block& out, Arguments) {
  lineUp(context, other(context), out.line(), zeros, field);
}

// An index of futures has an open interest in its place.
void indexAmount(CCalcContext& context, Block& out, Arguments) {
  lineUp(context, marketIndex(context), out.line(), Zeros::repeatPrevious,
         isFuturesMarket(context.nSetCode) ? field::openInterest : field::amount);
}

constexpr auto stay = Zeros::stay;

constexpr Function indexFunctions[] = {
    {"INDEXA", "", 1200, Shape::none, "大盘的成交额", indexAmount},
    {"INDEXADV", "", 1201, Shape::none, "大盘的上涨家数", seriesOf<marketIndex, field::advancing, stay>},
    {"INDEXDEC", "", 1202, Shape::none, "大盘的下跌家数", seriesOf<marketIndex, field::declining, stay>},
    {"INDEXC", "", 1203, Shape::none, "大盘的收盘价", seriesOf<marketIndex, field::close>},
    {"INDEXH", "", 1204, Shape::none, "大盘的最高价", seriesOf<marketIndex, field::high>},
    {"INDEXL", "", 1205, Shape::none, "大盘的最低价", seriesOf<marketIndex, field::low>},
    {"INDEXO", "", 1206, Shape::none, "大盘的开盘价", seriesOf<marketIndex, field::open>},
    {"INDEXV", "", 1207, Shape::none, "大盘的成交量", seriesOf<marketIndex, field::volume>},
    {"HY_INDEXA", "", 1208, Shape::none, "行业指数的成交额", seriesOf<industryIndex, field::amount>},
    {"HY_INDEXADV", "", 1209, Shape::none, "行业指数的上涨家数", seriesOf<industryIndex, field::advancing, stay>},
    {"HY_INDEXDEC", "", 1210, Shape::none, "行业指数的下跌家数", seriesOf<industryIndex, field::declining, stay>},
    {"HY_INDEXC", "", 1211, Shape::none, "行业指数的收盘价", seriesOf<industryIndex, field::close>},
    {"HY_INDEXH", "", 1212, Shape::none, "行业指数的最高价", seriesOf<industryIndex, field::high>},
    {"HY_INDEXL", "", 1213, Shape::none, "行业指数的最低价", seriesOf<industryIndex, field::low>},
    {"HY_INDEXO", "", 1214, Shape::none, "行业指数的开盘价", seriesOf<industryIndex, field::open>},
    {"HY_INDEXV", "", 1215, Shape::none, "行业指数的成交量", seriesOf<industryIndex, field::volume>},
    {"UNDERLYC", "", 1320, Shape::none, "对应标的的收盘价", seriesOf<underlying, field::close>},
};

}  // namespace

std::string_view mainlandIndexCode(const CCalcContext& context) {
  const std::string_view code = context.szCode;
  if (code == "399006" || code == "000688") return code;
  if (context.nSetCode == 0) return code.starts_with('3') && !code.starts_with("39") ? "399006" : "399001";
  const bool isStarMarket = context.nSetCode == 1 && (code.starts_with("688") || code.starts_with("689"));
  return isStarMarket ? "000688" : "999999";
}

std::string_view mainIndexCode(const CCalcContext& context) {
  const int setcode = context.nSetCode;
  const bool isHongKong = setcode == 27 || setcode == 31 || setcode == 48 || setcode == 49 || setcode == 71;
  return isHongKong ? "HSI" : mainlandIndexCode(context);
}

bool isBlockIndex(const CCalcContext& context) {
  const std::string_view code = context.szCode;
  return context.nSetCode == 1 && (code.starts_with("880") || code.starts_with("881"));
}

std::string industryIndexCode(const ProfileRecord& profile, int setcode) {
  const char* format = setcode == 74                  ? "US%04d"
                       : hasIndustriesAbroad(setcode) ? "HK%04d"
                       : profile.i8(173)              ? "881%03d"
                                                      : "880%03d";
  char code[32];
  std::snprintf(code, sizeof code, format, profile.i32(151));
  return code;
}

void marketIndexCloses(CCalcContext& context, Line out) {
  lineUp(context, marketIndex(context), out, Zeros::repeatPrevious, field::close);
}

FunctionFamily indexSeries() { return indexFunctions; }

}  // namespace formula
