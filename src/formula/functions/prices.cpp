// Prices, volumes and amounts of the bars: the calculation's own or, after 000014$, those of the security named
// there. Its latest bar stands on the latest bar of the series, and bars that it lacks have no value.
#include <algorithm>

#include "formula/functions/families.h"
#include "formula/functions/frame/bar_fields.h"
#include "formula/functions/frame/host_data.h"
#include "formula/functions/frame/period_conversion.h"
#include "formula/functions/frame/security_class.h"

namespace formula {
namespace {

// The bars of the referenced security, as many as there are, oldest first.
std::span<const tag_BarInfo> referencedBars(CCalcContext& context) {
  context.ReserveBars(context.nBars);
  const std::span bars = std::span(context.fetchBars).first(std::size_t(context.nBars));
  const int count = fetchBars(context, bars);
  return bars.first(std::size_t(count));
}

template <typename Field>
void readBars(CCalcContext& context, Line out, Field field) {
  const auto bars = context.bOther ? referencedBars(context) : context.pBars;
  std::ranges::transform(bars, out.last(bars.size()).begin(),
                         [&](const tag_BarInfo& bar) { return validOrNothing(field(bar)); });
}

template <auto field>
void ofBars(CCalcContext& context, Block& out, Arguments) {
  readBars(context, out.line(), field);
}

// The security whose bars the functions read at the moment.
struct CurrentSecurity {
  int setcode;
  TClibStr code;
};
CurrentSecurity currentSecurity(const CCalcContext& context) {
  CurrentSecurity security{context.nSetCode, context.szCode};
  if (context.bOther) ParseMarketCode(context.szOther, security.setcode, security.code);
  return security;
}

void divideBy(Line out, float divisor) {
  for (float& value : out) value = isValid(value) ? validOrNothing(value / divisor) : kInvalid;
}

void volume(CCalcContext& context, Block& out, Arguments) {
  readBars(context, out.line(), field::volume);
  const CurrentSecurity security = currentSecurity(context);
  divideBy(out.line(), volumeDivisorOf(security.setcode, security.code));
}

// Bars of futures and options hold the open interest in place of the amount.
bool holdsOpenInterest(const CCalcContext& context) { return context.finance.i8(40) || context.finance.i8(48); }

void amount(CCalcContext& context, Block& out, Arguments) {
  const bool isOpenInterest = !context.bOther && holdsOpenInterest(context);
  readBars(context, out.line(),
           [&](const tag_BarInfo& bar) { return isOpenInterest ? field::openInterest(bar) : field::amount(bar); });
  divideBy(out.line(), amountDivisorOf(currentSecurity(context).setcode));
}

// How many securities of an index rose or fell, where its bar tells. Bars of a minute have an average in that place.
template <auto count>
void countOfSecurities(CCalcContext& context, Block& out, Arguments) {
  const CurrentSecurity security = currentSecurity(context);
  if (context.nPeriod == period::minute || !IsIndexCode(security.code, security.setcode)) return;
  readBars(context, out.line(),
           [](const tag_BarInfo& bar) { return bar.advancing() || bar.declining() ? count(bar) : kInvalid; });
}

void openInterests(CCalcContext& context, Block& out, Arguments) {
  if (context.bOther || holdsOpenInterest(context))
    readBars(context, out.line(), field::openInterest);
  else
    std::ranges::fill(out.line(), 0.0f);
}

// --- runs: neighbouring bars whose closes go the same way, as one bar ---

struct PriceRun {
  std::uint64_t end;  // the moment of its last bar
  float open, high, low, close;
  double volume;
};

std::vector<PriceRun> priceRuns(std::span<const tag_BarInfo> bars) {
  enum class Direction { none, up, down } direction = Direction::none;
  std::vector<PriceRun> runs;
  for (std::size_t i = 0; i < bars.size(); ++i) {
    const tag_BarInfo& bar = bars[i];
    Direction next = direction;
    if (i > 0 && bars[i - 1].close <= bar.close - tolerance(bar.close))
      next = Direction::up;
    else if (i > 0 && bars[i - 1].close >= bar.close + tolerance(bar.close))
      next = Direction::down;
    if (i == 0 || (direction != Direction::none && next != direction)) {
      runs.push_back({momentOf(bar), bar.open, bar.high, bar.low, bar.close, bar.volume});
    } else {
      PriceRun& run = runs.back();
      run = {momentOf(bar),
             run.open,
             std::max(run.high, field::high(bar)),
             std::min(run.low, field::low(bar)),
             bar.close,
             run.volume + bar.volume};
    }
    direction = next;
  }
  return runs;
}

// Every bar shows what its whole run comes to, also before the run has ended.
template <auto field>
void ofPriceRun(CCalcContext& context, Block& out, Arguments) {
  const auto source = context.bOther ? referencedBars(context) : context.pBars;
  if (source.empty()) return;
  const std::vector<PriceRun> runs = priceRuns(source);
  const Line result = out.line();
  auto run = runs.begin();
  for (std::size_t bar = 0; bar < result.size(); ++bar) {
    const std::uint64_t moment = momentOf(context.pBars[bar]);
    while (run != runs.end() && run->end < moment) ++run;
    if (run == runs.end()) break;
    if (moment >= momentOf(source.front())) result[bar] = validOrNothing(float(*run.*field));
  }
}

constexpr Function priceFunctions[] = {
    {"OPEN", "O", 0, Shape::none, "开盘价", ofBars<field::open>, firstOfPeriod},
    {"HIGH", "H", 0, Shape::none, "最高价", ofBars<field::high>, highestOfPeriod},
    {"LOW", "L", 0, Shape::none, "最低价", ofBars<field::low>, lowestOfPeriod},
    {"CLOSE", "C", 0, Shape::none, "收盘价", ofBars<field::close>},
    {"VOL", "V", 0, Shape::none, "成交量(手)", volume, sumSoFar},
    {"AMOUNT", "AMO", 0, Shape::none, "成交额(元)", amount, sumSoFar},
    {"VOLINSTK", "", 0, Shape::none, "持仓量", openInterests},
    {"ADVANCE", "", 0, Shape::none, "上涨家数", countOfSecurities<field::advancing>},
    {"DECLINE", "", 0, Shape::none, "下跌家数", countOfSecurities<field::declining>},
    {"ZSTJJ", "", 0, Shape::none, "分时图均价", ofBars<field::extra>},
    {"QHJSJ", "", 0, Shape::none, "结算价", ofBars<field::extra>},
    {"HKSHORTVOL", "", 0, Shape::none, "抛空量", ofBars<field::extra>},
    {"DHIGH", "", 0, Shape::none, "不定周期最高价", ofPriceRun<&PriceRun::high>},
    {"DOPEN", "", 0, Shape::none, "不定周期开盘价", ofPriceRun<&PriceRun::open>},
    {"DLOW", "", 0, Shape::none, "不定周期最低价", ofPriceRun<&PriceRun::low>},
    {"DCLOSE", "", 0, Shape::none, "不定周期收盘价", ofPriceRun<&PriceRun::close>},
    {"DVOL", "", 0, Shape::none, "不定周期成交量", ofPriceRun<&PriceRun::volume>},
};

}  // namespace

FunctionFamily prices() { return priceFunctions; }

}  // namespace formula
