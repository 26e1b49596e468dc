// Functions that look beyond the calculation's security: an indicator of another one, and statistics over the members
// of a block. Every member costs a request for its bars and, for an indicator, a run of the formula.
#include <charconv>
#include <unordered_map>

#include "formula/functions/families.h"
#include "formula/functions/frame/bar_fields.h"
#include "formula/functions/frame/block_questions.h"
#include "formula/functions/frame/formula_texts.h"
#include "formula/functions/market/index_series.h"
#include "foundation/text/fields.h"

namespace formula {
namespace {

// Computes figures from securities other than the one on the chart. Indicators go through
// ForeignLine, which runs a formula on the other security's bars in a sub-context and lays the
// result on the chart's bars by moment; one function copies such a line, the others rank or
// combine the lines of a block's members. Prices need no formula: statisticOfPrices fetches each
// member's bars, lines them up with linedUpItem and weights them with weightOf. On both ways a bar
// that the other security lacks repeats the value before it.
BlockMember ownSecurity(const CCalcContext& context) { return {context.nSetCode, std::string(context.szCode.view())}; }

// Asks for as many bars as the span can hold, in the chart's own period, and returns how many
// came. Only that many at the front of the span are filled, so callers must cut it to the count.
int fetchMemberBars(const CCalcContext& context, const BlockMember& member, std::span<tag_BarInfo> bars,
                    int adjustment) {
  DataQuestion question = questionOf(context, context.nPeriod);
  question.code = member.code;
  question.setcode = member.setcode;
  question.count = question.last = int(bars.size());
  question.adjustment = adjustment;
  return askHost(context, question, std::as_writable_bytes(bars), sizeof(tag_BarInfo));
}

// --- an indicator of other securities ---

// One line of an indicator, computed for any security and laid on the calculation's own bars.
class ForeignLine {
 public:
  // `spareBars` more than its own are asked for, so that averages have a past.
  ForeignLine(CCalcContext& context, Series name, Series line, int spareBars) : context_(context) {
    // Text arguments arrive as numbers that stand for a text; there may be none for a given
    // number.
    const auto text = textOfNumber(context, lastValue(name));
    const tag_INDEXINFO* record = text && hasHostData(context) ? context.engine.FindFormulaByName(0, *text) : nullptr;
    // Lines are numbered from 1 by the caller. Leaving here keeps record_ null, which is what
    // exists() reports, and of() may only be called when it is true.
    if (!record || lastWhole(line) < 1 || lastWhole(line) > record->nLineNum()) return;
    record_ = record;
    line_ = std::size_t(lastWhole(line) - 1);
    bars_.resize(std::size_t(context.nBars + spareBars));
    // Maps the moment of each chart bar to its position, once for all the securities that are
    // asked for later.
    for (std::size_t bar = 0; bar < context.pBars.size(); ++bar) places_[momentOf(context.pBars[bar])] = bar;
  }

  // False when there is no such line, or nobody to ask for bars.
  bool exists() const { return record_ != nullptr; }

  // A bar that the security lacks takes the value before it. Nothing when the formula fails.
  std::optional<std::vector<float>> of(const BlockMember& security) {
    // The span looks into bars_, which the next call overwrites. That is why the result is copied
    // into a vector of its own.
    const std::span bars =
        std::span(bars_).first(std::size_t(fetchMemberBars(context_, security, bars_, context_.nAdjust)));
    // All securities share one sub-context, so it has to be prepared anew for each before the
    // formula runs.
    CCalcContext& sub = context_.EnsureSubContext();
    sub.PrepareStock(security.code, security.setcode, context_.nPeriod, bars, context_.nAdjust);
    std::vector<BlockPointer> lines(CCalcContext::kMostLines);
    if (sub.CalcFormula(*record_, lines) < 0) return std::nullopt;

    std::vector<float> values(std::size_t(context_.nBars), kInvalid);
    std::vector<bool> isMatched(values.size());
    // Bars whose moment is not on the chart are dropped. That includes the spare ones, which have
    // done their work in the formula by now.
    for (std::size_t bar = 0; bar < bars.size(); ++bar)
      if (const auto place = places_.find(momentOf(bars[bar])); place != places_.end()) {
        values[place->second] = lines[line_] ? lines[line_]->line()[bar] : 0;
        // Kept apart from the values, because the formula may give an invalid number at a bar that
        // does exist. Such a bar stays invalid and is not filled from the one before.
        isMatched[place->second] = true;
      }
    // Runs forward, so a value carries over a gap of any length. Bars before the first match stay
    // invalid.
    for (std::size_t bar = 1; bar < values.size(); ++bar)
      if (!isMatched[bar]) values[bar] = values[bar - 1];
    return values;
  }

 private:
  // A reference, so the object must not outlive the calculation's context.
  CCalcContext& context_;
  const tag_INDEXINFO* record_ = nullptr;
  std::size_t line_ = 0;
  std::vector<tag_BarInfo> bars_;
  std::unordered_map<std::uint64_t, std::size_t> places_;
};

// The spare bars limit how long an average can be at the chart's left edge. With 100 of them, a
// 250-bar average of a security without gaps has its full past only from the 150th chart bar on.
constexpr int kSpareBars = 3000, kSpareBarsOfRanking = 100;

void indicatorOfSecurity(CCalcContext& context, Block& out, Arguments in) {
  ForeignLine line(context, in[1], in[2], kSpareBars);
  const auto reference = textOfNumber(context, lastValue(in[0]));
  if (!line.exists() || !reference) return;
  // Starts as the chart's market and stays so unless ParseMarketCode changes it.
  int setcode = context.nSetCode;
  TClibStr code;
  ParseMarketCode(*reference, setcode, code);
  // If the formula fails, the output stays as it came. Otherwise the line has one value for each
  // bar of the chart.
  if (const auto values = line.of({setcode, std::string(code.view())})) std::ranges::copy(*values, out.line().begin());
}

// Who is ranked in which block. Three names rank the index of one of the security's blocks among its like.
std::optional<std::pair<BlockMember, std::string>> rankingOf(const CCalcContext& context, const std::string& name) {
  // The block names are UTF-8 literals here and are converted before they are used to look up
  // members.
  const auto among = [](BlockMember index, std::string_view block) {
    return std::pair(std::move(index), std::string(TClibStr::FromUTF8(block).view()));
  };
  if (name == "HYINSORT") return among({1, industryIndexCode(fetchRecord<ProfileRecord>(context), 1)}, "板块指数-行业");
  const bool isConcept = name.starts_with("GNINSORT.");
  if (!isConcept && !name.starts_with("FGINSORT.")) return std::pair(ownSecurity(context), name);
  // Stays 0 if no digits follow the point, and the range check below then rejects it. The number
  // counts from 1: GNINSORT.2 takes indexes[1].
  std::size_t number = 0;
  std::from_chars(name.data() + name.find('.') + 1, name.data() + name.size(), number);
  const auto indexes = blockIndexes(context, isConcept ? BlockFamily::concepts : BlockFamily::style);
  if (number < 1 || number > indexes.size()) return std::nullopt;
  return among(indexes[number - 1], isConcept ? "板块指数-概念" : "板块指数-风格");
}

void rankInBlock(CCalcContext& context, Block& out, Arguments in) {
  ForeignLine line(context, in[1], in[2], kSpareBarsOfRanking);
  const auto name = textOfNumber(context, lastValue(in[0]));
  const auto ranking = line.exists() && name ? rankingOf(context, *name) : std::nullopt;
  if (!ranking) return;
  const auto& [ranked, block] = *ranking;
  const std::vector<BlockMember> members = blockMembers(context, block, ranked);
  // The own line comes first because every member is compared with it; if its formula fails, no
  // rank is written.
  const auto own = line.of(ranked);
  if (!own) return;

  const bool ascends = lastWhole(in[3]) != 0;
  const Line rank = out.line();
  // The rank starts at 1 and grows by one for each member that is better. Descending, a value of 5
  // against 7, 5 and 3 ranks second; the equal one does not push it down. Bars where the own value
  // is invalid get no rank.
  std::ranges::transform(*own, rank.begin(), [](float value) { return isValid(value) ? 1 : kInvalid; });
  for (const BlockMember& member : members) {
    // The ranked security is not compared with itself, which also saves a run of the formula. A
    // member whose formula fails is passed over.
    const auto other = member == ranked ? std::nullopt : line.of(member);
    for (std::size_t bar = 0; other && bar < rank.size(); ++bar)
      if (const float value = (*other)[bar]; isValid(value) && isValid(rank[bar]))
        rank[bar] += ascends ? value < (*own)[bar] : value > (*own)[bar];
  }
}

void statisticOfIndicator(CCalcContext& context, Block& out, Arguments in) {
  enum Statistic { sum, mean, highest, lowest, placeOfHighest, placeOfLowest };
  ForeignLine line(context, in[1], in[2], kSpareBars);
  const auto name = textOfNumber(context, lastValue(in[0]));
  const int statistic = lastWhole(in[3]);
  if (!line.exists() || !name || statistic < sum || statistic > placeOfLowest) return;
  const auto is = [&](const char* special) { return equalsIgnoringCase(*name, special); };
  // Two special names, in either case of letters, take the security's own concept or style indexes
  // as the members; any other name is looked up as a block.
  const std::vector<BlockMember> members = is("MYGNBK")   ? blockIndexes(context, BlockFamily::concepts)
                                           : is("MYFGBK") ? blockIndexes(context, BlockFamily::style)
                                                          : blockMembers(context, *name, ownSecurity(context));

  // Turns the search for the lowest into one for the highest, so that a single comparison serves
  // both.
  const float sign = statistic == lowest || statistic == placeOfLowest ? -1 : 1;
  std::vector<float> result(out.bars(), kInvalid), places = result;
  for (std::size_t place = 0; place < members.size(); ++place) {
    const auto values = line.of(members[place]);
    for (std::size_t bar = 0; values && bar < result.size(); ++bar) {
      const float value = (*values)[bar];
      if (!isValid(value)) continue;
      // The first valid value of a bar is stored by the second branch even for a sum, since the
      // result is still invalid then. For extremes a later value must be better by more than
      // 0.00001, so the first of equals keeps its place: 3, 5, 5 gives highest 5 at place 1.
      if (statistic <= mean && isValid(result[bar])) {
        result[bar] += value;
      } else if (!isValid(result[bar]) || sign * (value - result[bar]) > 0.00001f) {
        result[bar] = value;
        places[bar] = float(place);
      }
    }
  }
  // Bars for which no member had a value are left as they came. Places count from 0 in the order
  // of the member list.
  for (std::size_t bar = 0; bar < result.size(); ++bar)
    if (isValid(result[bar]))
      out.line()[bar] =
          statistic >= placeOfHighest ? places[bar] : result[bar] / float(statistic == mean ? members.size() : 1);
}

// --- prices of a block's members ---

void countOfMembers(CCalcContext& context, Block& out, Arguments in) {
  const auto name = textOfNumber(context, lastValue(in[0]));
  writeEverywhere(out, name ? countBlockMembers(context, *name) : 0);
}

constexpr int kFirstPriceItem = 100, kChangeItem = 105, kLastPriceItem = 106;

float priceItem(std::span<const tag_BarInfo> bars, std::size_t bar, int item) {
  constexpr float (*fields[])(const tag_BarInfo&) = {field::high,   field::open, field::low,   field::close,
                                                     field::volume, nullptr,     field::amount};
  // The table is indexed by item - 100, so 103 is the close. The slot of the change is null and
  // must never be called, hence this branch; callers check the range beforehand.
  if (item != kChangeItem) return fields[item - kFirstPriceItem](bars[bar]);
  // The change is measured against the bar before in the same list, as a fraction: 10 to 10.5
  // gives 0.05. The first bar has none before it and gives 0.
  return bar > 0 && bars[bar - 1].close > 0.00001f ? bars[bar].close / bars[bar - 1].close - 1 : 0;
}

// A bar that the member lacks, or at which it has no price, takes the value before it. A change may be 0 or less.
std::vector<float> linedUpItem(std::span<const tag_BarInfo> own, std::span<const tag_BarInfo> bars, int item,
                               bool byDay) {
  // For periods of whole days the low 24 bits of the moment are dropped, so bars that differ only
  // there still match.
  const auto when = [&](const tag_BarInfo& bar) { return byDay ? momentOf(bar) >> 24 : momentOf(bar); };
  std::vector<float> values(own.size());
  // Both lists are walked once, side by side, so each has to ascend in time.
  for (std::size_t bar = 0, next = 0; bar < own.size(); ++bar) {
    while (next < bars.size() && when(bars[next]) < when(own[bar])) ++next;
    const float value =
        next < bars.size() && when(bars[next]) == when(own[bar]) ? priceItem(bars, next, item) : kInvalid;
    const bool counts = isValid(value) && (item == kChangeItem || value >= 0.00001f);
    // Before the member's first usable value the result is 0, not the invalid number; the mean in
    // statisticOfPrices leaves such zeros out.
    values[bar] = counts ? value : bar > 0 ? values[bar - 1] : 0;
  }
  return values;
}

// Nothing for a member without a quote or without figures of its capital.
std::optional<double> weightOf(const CCalcContext& context, const BlockMember& member, int mode) {
  bool hasFinance = false, hasQuote = false;
  const auto finance = fetchRecord<FinanceRecord>(context, {member.code, member.setcode}, &hasFinance);
  const auto quote = fetchRecord<QuoteRecord>(context, {member.code, member.setcode}, &hasQuote);
  const double close = quote.f32(2), last = quote.f32(18), price = last > 0.00001 ? last : close;
  if (!hasFinance || !hasQuote || !(close >= 0.00001)) return std::nullopt;
  const double total = finance.f32(61) / 10000.0, flowing = finance.f32(49) / 10000.0;
  // The mode picks from this list by position. At mode 3, a price of 10 and a circulating figure
  // of 50000000 weigh 10 * 5000 = 50000. A mode outside the list weighs 0, which still differs
  // from no weight at all.
  const double weights[] = {total, flowing, 1, price * flowing, price * total};
  return mode >= 0 && mode < std::ssize(weights) ? weights[mode] : 0;
}

void statisticOfPrices(CCalcContext& context, Block& out, Arguments in) {
  enum Method { sum, rank, mean };
  constexpr int adjustedForward = 1;
  const auto name = textOfNumber(context, lastValue(in[0]));
  const auto members = name ? blockMembers(context, *name, ownSecurity(context)) : std::vector<BlockMember>();
  if (members.empty()) return;
  const int item = lastWhole(in[1]), method = lastWhole(in[2]);
  // Comes after the check for members and before that of the item: a block without members leaves
  // the output untouched, an item out of range leaves zeros.
  writeEverywhere(out, 0);
  if (item < kFirstPriceItem || item > kLastPriceItem) return;

  const bool byDay = period::isOfWholeDays(context.nPeriod);
  std::vector<double> result(out.bars()), weights(out.bars());
  std::vector<tag_BarInfo> bars(out.bars());
  for (const BlockMember& member : members) {
    // The weight is used only by the mean, but a member without one is left out of every method,
    // and its bars are not asked for.
    const auto weight = weightOf(context, member, lastWhole(in[3]));
    const int count = weight ? fetchMemberBars(context, member, bars, adjustedForward) : 0;
    if (count == 0) continue;
    const std::vector<float> values =
        linedUpItem(context.pBars, std::span(bars).first(std::size_t(count)), item, byDay);
    for (std::size_t bar = 0; bar < values.size(); ++bar) {
      const float value = values[bar];
      if (method == sum) result[bar] += value;
      // Starts at 1 and adds one for each member whose value exceeds the chart's own by at least
      // the tolerance. With 10 on the chart, members at 12, 10 and 8 give rank 2.
      if (method == rank)
        result[bar] = std::max(result[bar], 1.0) + (priceItem(context.pBars, bar, item) <= value - tolerance(value));
      // A zero stands for a missing value, so it adds neither to the sum nor to the weights.
      // Values 10 and 20 with weights 1 and 3 give 70 / 4 = 17.5.
      if (method == mean && !isNearZero(value)) {
        result[bar] += value * *weight;
        weights[bar] += *weight;
      }
    }
  }
  // Only the mean fills the weights, so a sum or a rank passes through undivided, and a mean
  // without any weight stays 0.
  for (std::size_t bar = 0; bar < result.size(); ++bar)
    out.line()[bar] = validOrNothing(float(weights[bar] > 0.00001 ? result[bar] / weights[bar] : result[bar]));
}

// The mask marks the arguments that are texts, the lowest bit being in[0]. It has to match the
// arguments that each function reads with textOfNumber.
constexpr Function otherSecurityFunctions[] = {
    takingTexts(0b11, {"CALCSTOCKINDEX", "", 1109, Shape::three, "指标引用", indicatorOfSecurity}),
    takingTexts(0b1, {"BLOCKSETNUM", "", 1244, Shape::one, "板块股个数", countOfMembers}),
    takingTexts(0b1, {"HORCALC", "", 1245, Shape::four, "板块统计", statisticOfPrices}),
    takingTexts(0b11, {"INSORT", "", 1246, Shape::four, "板块指标排序", rankInBlock}),
    takingTexts(0b11, {"INSUM", "", 1247, Shape::four, "板块指标统计", statisticOfIndicator}),
};

}  // namespace

FunctionFamily otherSecurities() { return otherSecurityFunctions; }

}  // namespace formula
