// The money flow that level-2 quotes tell: trades, volumes and amounts by size and side, orders and cancels. The chart
// has a record a day; they are merged into one a bar, once a run.
#include "formula/functions/families.h"
#include "formula/functions/frame/host_data.h"

namespace formula {
namespace {

using Flow = MoneyFlowRecord;

// Adds one day to the running record of a bar. Days must come in order of date, because the book
// totals and average prices are those of the latest day, not sums.
void addFlowOfDay(Flow& sum, const Flow& day, const tag_BarInfo& bar) {
  float* figures = sum.figures;
  // The loop relies on the layout of the record: figures that add up over days have indexes up to
  // offerCancels, and those that are replaced come after it.
  for (int figure = 0; figure <= Flow::offerCancels; ++figure) figures[figure] += day.figures[figure];
  // What was left in the book the evening before has lapsed.
  figures[Flow::bidCancels] += std::exchange(figures[Flow::totalBid], day.figures[Flow::totalBid]);
  // The exchange stores the new total and returns the old one, which joins the cancels. If 500
  // were left on offer, and the next day cancels 100 and ends with 300, the cancels grow by 600
  // and the total becomes 300.
  figures[Flow::offerCancels] += std::exchange(figures[Flow::totalOffer], day.figures[Flow::totalOffer]);
  // A day without an average takes the low of the bar for bids and, below, its high for offers.
  figures[Flow::averageBid] = day.figures[Flow::averageBid] < 0.00001f ? bar.low : day.figures[Flow::averageBid];
  figures[Flow::averageOffer] = day.figures[Flow::averageOffer] < 0.00001f ? bar.high : day.figures[Flow::averageOffer];
}

// Fills context.levelTwo with one record for each bar, in the order of the bars. A filled list
// ends the call at once, which is how later functions of the run share the work. For periods not
// made of whole days, or without any records, the list stays empty.
void loadMoneyFlow(CCalcContext& context) {
  constexpr int kMostDays = 100'000;
  if (!context.levelTwo.empty() || !period::isOfWholeDays(context.nPeriod)) return;
  std::vector<Flow> days(std::size_t(std::min(countHostRecords(context, Flow::type), kMostDays)));
  // Fewer records may arrive than were counted, so the list is cut to what came.
  days.resize(std::size_t(fetchRecords(context, std::span(days))));
  if (days.empty()) return;

  Flow unknown;
  std::ranges::fill(unknown.figures, kInvalid);
  // One iterator moves forward through all bars and is never reset, so both the days and the bars
  // have to ascend by date.
  auto day = days.begin();
  for (const tag_BarInfo& bar : context.pBars) {
    const int date = calendarDate(bar);
    // The first bar accepts only a record of its own date, since earlier ones may lie before the
    // chart. Later bars of a longer period gather the days since the bar before: with weekly bars
    // on the 5th and the 12th, the second sums the 8th to the 12th.
    const bool collects = context.nPeriod != period::day && !context.levelTwo.empty();
    Flow sum;
    bool hasDays = false;
    for (; day != days.end() && day->date <= date; ++day) {
      if (!collects && day->date != date) continue;
      addFlowOfDay(sum, *day, bar);
      hasDays = true;
    }
    // A bar without records is unknown if it is the first or if later records remain. Once the
    // records have run out, it repeats the bar before.
    if (!hasDays) sum = day != days.end() || context.levelTwo.empty() ? unknown : context.levelTwo.back();
    sum.date = date;
    context.levelTwo.push_back(sum);
  }
}

// The sum of `count` figures that lie `step` apart.
void writeFlow(CCalcContext& context, Block& out, int first, int count, int step) {
  loadMoneyFlow(context);
  // Trade counts are stored as floats, so their sum is nudged by kRounding and then cut to a whole
  // number; volumes and amounts stay as they are.
  const bool isCount = first == Flow::allTrades || (first >= Flow::trades && first < Flow::bidOrders);
  for (std::size_t bar = 0; bar < context.levelTwo.size(); ++bar) {
    const float* figures = context.levelTwo[bar].figures + first;
    // Testing the first figure is enough, because an unknown record has all its figures invalid.
    // The bar's output is left as it came.
    if (!isValid(figures[0])) continue;
    float sum = 0;
    for (int i = 0; i < count; ++i) sum += figures[i * step];
    out.line()[bar] = validOrNothing(isCount ? float(std::trunc(sum + kRounding)) : sum);
  }
}

// Figures are laid out by size, then by kind. With four kinds, a step of 4 stays on one kind and
// goes through the sizes: ACTINVOL adds volumes + 2, + 6, + 10 and + 14.
template <int first, int count = 1, int step = 0>
void flowSum(CCalcContext& context, Block& out, Arguments) {
  writeFlow(context, out, first, count, step);
}

// Size and kind are its arguments; there are as many sizes as kinds.
template <int first, int kinds>
void flowByClass(CCalcContext& context, Block& out, Arguments in) {
  // Both count from 0. For L2_VOL size 1 and kind 2 give volumes + 1 * 4 + 2 = volumes + 6.
  // Outside the range nothing is loaded or written.
  const int size = lastWhole(in[0]), kind = lastWhole(in[1]);
  if (size >= 0 && size < kinds && kind >= 0 && kind < kinds)
    writeFlow(context, out, first + size * kinds + kind, 1, 0);
}

constexpr Function moneyFlowFunctions[] = {
    {"TRADENUM", "", 1216, Shape::none, "总成交单数", flowSum<Flow::allTrades>},
    {"TRADEINNUM", "", 1217, Shape::none, "逐笔买入成交单数", flowSum<Flow::trades, 2, 2>},
    {"TRADEOUTNUM", "", 1218, Shape::none, "逐笔卖出成交单数", flowSum<Flow::trades + 1, 2, 2>},
    {"LARGETRDINNUM", "", 1220, Shape::none, "逐笔买入大单成交单数", flowSum<Flow::trades>},
    {"LARGETRDOUTNUM", "", 1221, Shape::none, "逐笔卖出大单成交单数", flowSum<Flow::trades + 1>},
    {"L2_VOLNUM", "", 1222, Shape::two, "单数分档", flowByClass<Flow::trades, 2>},
    {"L2_VOL", "", 1223, Shape::two, "成交量分档", flowByClass<Flow::volumes, 4>},
    {"L2_AMO", "", 1224, Shape::two, "成交额分档", flowByClass<Flow::amounts, 4>},
    {"ACTINVOL", "", 1227, Shape::none, "主动买成交量", flowSum<Flow::volumes + 2, 4, 4>},
    {"ACTOUTVOL", "", 1228, Shape::none, "主动卖成交量", flowSum<Flow::volumes + 3, 4, 4>},
    {"LARGEINTRDVOL", "", 1230, Shape::none, "逐笔买入大单成交量", flowSum<Flow::volumes, 2, 4>},
    {"LARGEOUTTRDVOL", "", 1231, Shape::none, "逐笔卖出大单成交量", flowSum<Flow::volumes + 1, 2, 4>},
    {"BIDORDERVOL", "", 1232, Shape::none, "累计总有效委买量", flowSum<Flow::bidOrders>},
    {"BIDCANCELVOL", "", 1233, Shape::none, "累计总有效撤买量", flowSum<Flow::bidCancels>},
    {"OFFERORDERVOL", "", 1236, Shape::none, "累计总有效委卖量", flowSum<Flow::offerOrders>},
    {"OFFERCANCELVOL", "", 1237, Shape::none, "累计总有效撤卖量", flowSum<Flow::offerCancels>},
    {"AVGBIDPX", "", 1235, Shape::none, "最新委买均价", flowSum<Flow::averageBid>},
    {"AVGOFFERPX", "", 1239, Shape::none, "最新委卖均价", flowSum<Flow::averageOffer>},
    {"CUR_BUYORDER", "", 1225, Shape::none, "总委买量", flowSum<Flow::totalBid>},
    {"CUR_SELLORDER", "", 1226, Shape::none, "总委卖量", flowSum<Flow::totalOffer>},
};

}  // namespace

FunctionFamily moneyFlow() { return moneyFlowFunctions; }

}  // namespace formula
