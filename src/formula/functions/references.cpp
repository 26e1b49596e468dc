// Where a bar stands, and values of other bars: some bars ago or ahead, on a date, when a condition last held. Also
// the price limits of exchanges, the days on which a share was split, and the calls of plug-ins.
//
// "Nonzero" is any number but exactly 0, "clearly nonzero" one outside the tolerance around 0.
#include <algorithm>

#include "formula/engine/program.h"
#include "formula/engine/storage/formula_store.h"
#include "formula/functions/families.h"
#include "formula/functions/frame/bar_fields.h"
#include "formula/functions/frame/formula_texts.h"
#include "formula/functions/frame/host_data.h"
#include "foundation/text/fields.h"
#include "securities/price_limits.h"

namespace formula {
namespace {

constexpr bool isNonzero(float value) { return isValid(value) && value != 0; }

// --- positions ---

template <auto position>
void ofPosition(CCalcContext&, Block& out, Arguments) {
  const Line result = out.line();
  for (std::size_t bar = 0; bar < result.size(); ++bar) result[bar] = float(position(bar, result.size()));
}
constexpr std::size_t status(std::size_t bar, std::size_t count) { return bar == 0 ? 1 : bar + 1 == count ? 2 : 0; }
constexpr std::size_t barsToEnd(std::size_t bar, std::size_t count) { return count - bar; }
constexpr std::size_t allBars(std::size_t, std::size_t count) { return count; }
constexpr bool isLast(std::size_t bar, std::size_t count) { return bar + 1 == count; }

void nothing(CCalcContext&, Block&, Arguments) {}

void countFrom(std::size_t start, Line out) {
  for (std::size_t bar = start; bar < out.size(); ++bar) out[bar] = float(bar - start);
}

void barsWithValue(CCalcContext&, Block& out, Arguments in) { countFrom(firstValid(in[0]), out.line()); }

void barsSince(CCalcContext&, Block& out, Arguments in) {
  countFrom(std::size_t(std::ranges::find_if(in[0], isNonzero) - in[0].begin()), out.line());
}

void alignRight(CCalcContext&, Block& out, Arguments in) {
  auto free = out.line().rbegin();
  const Series x = in[0];
  std::copy_if(x.rbegin(), x.rend(), free, isValid);
}

void constant(CCalcContext&, Block& out, Arguments in) {
  std::ranges::fill(out.line(), validOrNothing(lastValue(in[0])));
}

void reversed(CCalcContext&, Block& out, Arguments in) {
  std::ranges::transform(in[0], out.line().begin(),
                         [](float x) { return isValid(x) ? validOrNothing(0 - x) : kInvalid; });
}

// How far the price went, seen from the close before.
void trueRange(CCalcContext& context, Block& out, Arguments) {
  const Line result = out.line();
  for (std::size_t i = 0; i < result.size(); ++i) {
    const tag_BarInfo& bar = context.pBars[i];
    float range = std::abs(bar.high - bar.low);
    if (i > 0) {
      const float previous = context.pBars[i - 1].close;
      range = std::max({range, std::abs(bar.high - previous), std::abs(bar.low - previous)});
    }
    result[i] = validOrNothing(range);
  }
}

// --- distances to conditions ---

// A later bar without a value counts as one where the condition holds.
void barsSinceLast(CCalcContext&, Block& out, Arguments in) {
  const Series x = in[0];
  float distance = 0;
  for (auto bar = std::size_t(std::ranges::find_if(x, isNonzero) - x.begin()); bar < x.size(); ++bar) {
    distance = x[bar] != 0 ? 0 : distance + 1;
    out.line()[bar] = distance;
  }
}

// Without so many it is the earliest.
void barsSinceNthLast(CCalcContext&, Block& out, Arguments in) {
  const Series x = in[0], n = in[1];
  std::vector<std::size_t> held;
  for (std::size_t bar = 0; bar < x.size(); ++bar) {
    if (isNonzero(x[bar])) held.push_back(bar);
    if (held.empty()) continue;
    const std::int32_t number = truncated(n[bar]);
    const bool isThere = number >= 1 && std::size_t(number) <= held.size() && float(number) == n[bar];
    out.line()[bar] = float(bar - (isThere ? held[held.size() - std::size_t(number)] : held.front()));
  }
}

void barsToNext(CCalcContext&, Block& out, Arguments in) {
  const Series x = in[0];
  float distance = kInvalid;
  for (std::size_t bar = x.size(); bar-- > 0;) {
    if (isTrue(x[bar]))
      distance = 0;
    else if (isValid(distance))
      ++distance;
    out.line()[bar] = distance;
  }
}

// The distance to the first bar of the window at which the condition holds.
void barsSinceFirstInWindow(CCalcContext&, Block& out, Arguments in) {
  const Series x = in[0];
  const std::int64_t length = lastWhole(in[1]);
  std::int64_t next = 0;  // bars before it are done
  for (std::int64_t bar = 0; bar < std::int64_t(x.size()); ++bar) {
    if (!isTrue(x[std::size_t(bar)])) continue;
    const std::int64_t end = std::min(bar + length, std::int64_t(x.size()));
    for (next = std::max(next, bar); next < end; ++next) out.line()[std::size_t(next)] = float(next - bar);
  }
}

// Bars with other numbers than 0 and 1 neither count nor end the row.
void lengthOfRow(CCalcContext&, Block& out, Arguments in) {
  const Series x = in[0];
  float count = 0;
  for (std::size_t bar = firstValid(x) + 1; bar < x.size(); ++bar) {
    if (isNearZero(x[bar]))
      count = 0;
    else if (isNearZero(x[bar] - 1))
      ++count;
    out.line()[bar] = count;
  }
}

// --- values of other bars ---

enum class Where { ago, ahead };
enum class Outside { asFamily, smooth };

// `distances` may differ from bar to bar. Where the other bar lies outside the series, a look back repeats the value
// before and a look ahead has none; smoothed, both repeat it and begin with the first value of the series.
template <Where where, Outside outside>
void atDistance(CCalcContext&, Block& out, Arguments in) {
  const Series x = in[0], distances = in[1];
  const auto count = std::int64_t(x.size());
  constexpr bool repeats = where == Where::ago || outside == Outside::smooth;
  float value = kInvalid;
  for (auto bar = std::int64_t(firstValid(x, distances)); bar < count; ++bar) {
    const float distance = distances[std::size_t(bar)], sum = float(bar) + distance;
    const std::int64_t whole = truncated(distance), other = where == Where::ago ? bar - whole : bar + whole;
    const bool isNear =
        where == Where::ago ? float(bar) > distance - tolerance(distance) : sum <= float(count) - tolerance(sum);
    if (distance > -tolerance(distance) && isNear && other >= 0 && other < count)
      value = validOrNothing(x[std::size_t(other)]);
    else if (outside == Outside::smooth && bar == 0)
      value = validOrNothing(x[0]);
    else if (!repeats)
      value = kInvalid;
    out.line()[std::size_t(bar)] = value;
  }
}

// Almost all formulas look back the same number of bars everywhere: that is a copy.
void valueAgo(CCalcContext& context, Block& out, Arguments in) {
  const Series x = in[0], distances = in[1];
  const std::int32_t distance = lastWhole(distances);
  if (distance < 0 || float(distance) != distances.back() || !isSameEverywhere(distances))
    return atDistance<Where::ago, Outside::asFamily>(context, out, in);
  const Line result = out.line();
  for (std::size_t bar = std::max(firstValid(x), std::size_t(distance)); bar < x.size(); ++bar)
    result[bar] = validOrNothing(x[bar - std::size_t(distance)]);
}

// The value on the date, or on the last day before it.
void onDate(CCalcContext& context, Block& out, Arguments in) {
  const std::int32_t date = lastWhole(in[1]);
  std::size_t end = out.bars();
  while (end > 0 && formulaDate(dateOf(context.pBars[end - 1])) > date) --end;
  if (end > 0) std::ranges::fill(out.line(), validOrNothing(in[0][end - 1]));
}

// The values between two moments.
void between(CCalcContext& context, Block& out, Arguments in) {
  if (context.pBars.empty()) return;
  const auto moment = [&](std::size_t argument) {
    const std::int32_t date = lastWhole(in[argument]), time = lastWhole(in[argument + 1]);
    const std::int32_t lastDate = formulaDate(dateOf(context.pBars.back()));
    return std::pair(date < 700000 ? lastDate : date, std::clamp(time, 0, 2359));
  };
  const auto from = moment(1), to = moment(3);
  for (std::size_t i = 0; i < out.bars(); ++i) {
    const tag_BarInfo& bar = context.pBars[i];
    const std::pair at(formulaDate(dateOf(bar)), bar.hour * 100 + bar.minute);
    if (from <= at && at <= to) out.line()[i] = validOrNothing(in[0][i]);
  }
}

// --- price limits ---

template <int direction>
void limitPrice(CCalcContext& context, Block& out, Arguments in) {
  const int decimals = fetchRecord<ProfileRecord>(context).i16(31);
  const float rate = lastValue(in[1]);
  if (!isValid(rate)) return;
  for (std::size_t bar = 0; bar < out.bars(); ++bar)
    if (isValid(in[0][bar]))
      out.line()[bar] =
          validOrNothing(securities::priceAfterMove(context.nSetCode, in[0][bar], direction * double(rate), decimals));
}

// --- splits and dividends ---

struct Split {
  int date;           // yyyymmdd
  float cash, bonus;  // for ten shares
};

// Oldest first. A chart without any doesn't know them: what follows from them has no value then.
std::vector<Split> splits(const CCalcContext& context) {
  constexpr std::size_t kMost = 500;
  constexpr int kSplitOrDividend = 1;
  std::vector<ExRightsRecord> records(kMost);
  records.resize(std::size_t(fetchRecords(context, std::span(records))));
  std::vector<Split> all;
  for (const ExRightsRecord& record : records)
    if (record.i8(12) == kSplitOrDividend) all.push_back({record.i32(8), record.f32(13), record.f32(21)});
  std::ranges::stable_sort(all, {}, &Split::date);
  return all;
}

// Looks at each bar for the event that is number `number` back from there, 0 the latest, among those that `amountOf`
// finds an amount in. `write(bar, event)` gets null where there are less.
template <typename AmountOf, typename Write>
void atNthLastSplit(const CCalcContext& context, std::vector<Split> events, std::int32_t number, AmountOf amountOf,
                    Write write) {
  std::erase_if(events, [&](const Split& split) { return !(amountOf(split) > 0.00001f); });
  std::size_t passed = 0;
  for (std::size_t bar = 0; bar < context.pBars.size(); ++bar) {
    while (passed < events.size() && events[passed].date <= calendarDate(context.pBars[bar])) ++passed;
    const bool isThere = number >= 0 && std::size_t(number) < passed;
    write(bar, isThere ? &events[passed - 1 - std::size_t(number)] : nullptr);
  }
}

// Of a dividend the cash for a share, of a bonus the part that the new shares are of all.
void splitAmount(CCalcContext& context, Block& out, Arguments in) {
  const std::vector<Split> events = splits(context);
  if (events.empty()) return;
  const std::int32_t type = lastWhole(in[1]);
  const auto amountOf = [=](const Split& split) { return type == 0 ? split.bonus : type == 1 ? split.cash : 0; };
  atNthLastSplit(context, events, lastWhole(in[0]), amountOf, [&](std::size_t bar, const Split* split) {
    out.line()[bar] = !split ? 0 : validOrNothing(type == 1 ? split->cash / 10 : split->bonus / (split->bonus + 10));
  });
}

void barsSinceSplit(CCalcContext& context, Block& out, Arguments in) {
  const std::int32_t type = lastWhole(in[1]);
  const auto amountOf = [=](const Split& split) {
    return type == 0 ? split.bonus : type == 1 ? split.cash : type == 2 ? split.bonus + split.cash : 0;
  };
  atNthLastSplit(context, splits(context), lastWhole(in[0]), amountOf, [&](std::size_t bar, const Split* split) {
    if (!split) return;
    const auto after = std::ranges::upper_bound(context.pBars.first(bar + 1), split->date, {}, calendarDate);
    out.line()[bar] = float(context.pBars.begin() + std::ptrdiff_t(bar) + 1 - after);
  });
}

// By what prices are multiplied so that a split leaves no gap. A split counts once, at the first bar that it is in:
// there can be many bars of that day, or none.
void adjustmentFactor(CCalcContext& context, Block& out, Arguments in) {
  const Line result = out.line();
  const std::int32_t type = lastWhole(in[0]), mode = type == 0 ? context.nAdjust : type;
  if (mode != 1 && mode != 2) return writeEverywhere(out, 1);
  const std::vector<Split> events = splits(context);
  if (events.empty()) return;
  std::vector<double> factors(result.size(), 1);
  for (const Split& split : events) {
    const auto bar = std::ranges::lower_bound(context.pBars, split.date, {}, calendarDate);
    if (!(split.bonus > 0.00001f) || bar == context.pBars.end() || split.date < calendarDate(context.pBars.front()))
      continue;
    factors[std::size_t(bar - context.pBars.begin())] *= (split.bonus + 10.0) / 10;
  }
  double product = 1;
  if (mode == 2)
    for (std::size_t bar = 0; bar < result.size(); ++bar) result[bar] = validOrNothing(float(product *= factors[bar]));
  else
    for (std::size_t bar = result.size(); bar-- > 0; product *= factors[bar]) result[bar] = float(1 / product);
}

// --- plug-ins ---

void callPlugIn(const PlugInBody& body, Block& out, Arguments in, std::size_t first) {
  std::vector<Series> arguments;
  for (std::size_t i = first; i < in.size(); ++i) arguments.push_back(in[i]);
  body(out.line(), arguments);
  for (float& value : out.line()) value = validOrNothing(value);
}

template <int number>
void numberedPlugIn(CCalcContext& context, Block& out, Arguments in) {
  if (out.bars() == 0) return;
  for (const PlugInSlot& slot : context.engine.plugIns()) {
    const auto function = slot.numbered.find(truncated(in[0][0]));
    if (slot.servedFunction == number && function != slot.numbered.end())
      return callPlugIn(function->second, out, in, 1);
  }
}

void namedPlugIn(CCalcContext& context, Block& out, Arguments in) {
  if (out.bars() == 0 || !context.instruction || context.instruction->text.IsEmpty()) return;
  const std::string_view name = context.instruction->text;
  for (const PlugInSlot& slot : context.engine.plugIns())
    for (const PlugInSlot::NamedFunction& function : slot.named)
      if (equalsIgnoringCase(function.name, name)) return callPlugIn(function.body, out, in, 0);
}

constexpr Function referenceFunctions[] = {
    {"DRAWNULL", "", 0, Shape::none, "无效数", nothing},
    {"BARSTATUS", "", 0, Shape::none, "数据位置状态", ofPosition<status>},
    {"CURRBARSCOUNT", "", 0, Shape::none, "到最后交易的周期", ofPosition<barsToEnd>},
    {"TOTALBARSCOUNT", "", 0, Shape::none, "总的周期数", ofPosition<allBars>},
    {"ISLASTBAR", "", 0, Shape::none, "是否最后一个周期", ofPosition<isLast>},
    {"BARSCOUNT", "", 0, Shape::one, "有效数据周期数", barsWithValue},
    {"ALIGNRIGHT", "", 0, Shape::one, "有效数据右对齐", alignRight},
    takingTexts(0b1, {"CONST", "", 0, Shape::one, "取值设为常数", constant}),
    {"REVERSE", "", 0, Shape::one, "求相反数", reversed},
    {"TR", "", 0, Shape::none, "真实波幅", trueRange},
    {"BARSLAST", "", 0, Shape::one, "上一条件成立位置", barsSinceLast},
    {"BARSLASTS", "", 0, Shape::two, "倒数第N次成立时距今的周期数", barsSinceNthLast},
    {"BARSNEXT", "", 0, Shape::one, "下一条件成立位置", barsToNext},
    {"BARSSINCE", "", 0, Shape::one, "首个条件成立位置", barsSince},
    {"BARSSINCEN", "", 0, Shape::two, "N周期内首个条件成立位置", barsSinceFirstInWindow},
    {"BARSLASTCOUNT", "", 0, Shape::one, "条件连续成立次数", lengthOfRow},
    takingTexts(0b1, {"REF", "", 0, Shape::two, "日前的", valueAgo}),
    takingTexts(0b1, {"REFV", "", 0, Shape::two, "日前的(平滑处理)", atDistance<Where::ago, Outside::smooth>}),
    takingTexts(0b1, {"REFX", "", 0, Shape::two, "日后的", atDistance<Where::ahead, Outside::asFamily>}),
    takingTexts(0b1, {"REFXV", "", 0, Shape::two, "日后的(平滑处理)", atDistance<Where::ahead, Outside::smooth>}),
    takingTexts(0b1, {"REFDATE", "", 0, Shape::two, "日", onDate}),
    {"TFILT", "", 0, Shape::five, "区间过滤", between},
    {"ZTPRICE", "", 0, Shape::two, "计算涨停价", limitPrice<1>},
    {"DTPRICE", "", 0, Shape::two, "计算跌停价", limitPrice<-1>},
    {"SPLIT", "", 0, Shape::two, "除权除息数据", splitAmount},
    {"SPLITBARS", "", 0, Shape::two, "除权除息到现在的周期数", barsSinceSplit},
    {"DIVFACTOR", "", 0, Shape::one, "除权因子", adjustmentFactor},
    takingTexts(0b1110, {"VYRDLL1", "", 1305, Shape::four, "第1号DLL", numberedPlugIn<1305>}),
    takingTexts(0b1110, {"VYRDLL2", "", 1306, Shape::four, "第2号DLL", numberedPlugIn<1306>}),
    takingTexts(0b1110, {"VYRDLL3", "", 1307, Shape::four, "第3号DLL", numberedPlugIn<1307>}),
    takingTexts(0b1110, {"VYRDLL4", "", 1308, Shape::four, "第4号DLL", numberedPlugIn<1308>}),
    takingTexts(0b1110, {"VYRDLL5", "", 1309, Shape::four, "第5号DLL", numberedPlugIn<1309>}),
    takingTexts(0b1110, {"VYRDLL6", "", 1310, Shape::four, "第6号DLL", numberedPlugIn<1310>}),
    takingTexts(0b1110, {"VYRDLL7", "", 1311, Shape::four, "第7号DLL", numberedPlugIn<1311>}),
    takingTexts(0b1110, {"VYRDLL8", "", 1312, Shape::four, "第8号DLL", numberedPlugIn<1312>}),
    takingTexts(0b1110, {"VYRDLL9", "", 1313, Shape::four, "第9号DLL", numberedPlugIn<1313>}),
    takingTexts(0b1110, {"VYRDLL10", "", 1314, Shape::four, "第10号DLL", numberedPlugIn<1314>}),
    {"USERFUNC0", "", 0, Shape::none, "DLL函数(无参数)", namedPlugIn},
    takingTexts(0b1, {"USERFUNC1", "", 0, Shape::one, "DLL函数(1参数)", namedPlugIn}),
    takingTexts(0b11, {"USERFUNC2", "", 0, Shape::two, "DLL函数(2参数)", namedPlugIn}),
    takingTexts(0b111, {"USERFUNC3", "", 0, Shape::three, "DLL函数(3参数)", namedPlugIn}),
    takingTexts(0b1111, {"USERFUNC4", "", 0, Shape::four, "DLL函数(4参数)", namedPlugIn}),
};

}  // namespace

FunctionFamily references() { return referenceFunctions; }

}  // namespace formula
