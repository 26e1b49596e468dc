// Data that a chart keeps beside the quotes and hands out by number: custom series, finance reports, statistics.
//
//   kind        an item, oldest first                    kind        one record
//   34, 35, 36  [32] i32 date, f32 value                 37          f32 value, text
//   38          i32 date, i32 time, f32 value            170, 172    f32 value
//   171         i32 date, f32 value                      175         f32 first value, f32 second value
//   174         i32 date, f32 first, f32 second value
//
// Dates are yyyymmdd, times hhmmss. The number of the data travels as the question's `last`.
#include <optional>
#include <vector>

#include "formula/functions/families.h"
#include "formula/functions/frame/formula_texts.h"
#include "formula/functions/frame/host_data.h"
#include "formula/functions/market/index_series.h"

namespace formula {
namespace {

// What a bar without an item gets.
enum Gaps { leaveEmpty, carryForward, fillWithZero, carryBackward };

template <typename Record>
DataQuestion externalQuestion(const CCalcContext& context, int id, Security security = {}) {
  DataQuestion question = questionOf(context, Record::type);
  question.adjustment = 0;
  question.last = id;
  if (!security.code.empty()) std::tie(question.code, question.setcode) = std::tie(security.code, security.setcode);
  return question;
}

template <typename Item>
std::vector<Item> fetchItems(const CCalcContext& context, int id, Security security = {}) {
  constexpr int kMostItems = 1'000'000;
  DataQuestion question = externalQuestion<Item>(context, id, security);
  question.count = std::min(countHostRecords(context, question), kMostItems);
  std::vector<Item> items(std::size_t(question.count));
  if (!items.empty())
    items.resize(std::size_t(askHost(context, question, std::as_writable_bytes(std::span(items)), sizeof(Item))));
  return items;
}

template <typename Record>
std::optional<Record> fetchSingle(const CCalcContext& context, const DataQuestion& question) {
  Record record;
  return askHost(context, question, record.bytes(), sizeof record) == 1 ? std::optional(record) : std::nullopt;
}

// The latest item of that date or before; null when there is none.
template <typename Item>
const Item* latestUpTo(const std::vector<Item>& items, int date) {
  const auto later = std::ranges::upper_bound(items, date, {}, [](const Item& item) { return item.i32(0); });
  return later == items.begin() ? nullptr : &*std::prev(later);
}

// --- custom series ---

struct DatedValue {
  std::pair<int, int> moment;  // date and time
  float value;
};

// Each item goes to the first bar of its moment, in the direction in which values are carried.
template <typename MomentOf>
void placeItems(const CCalcContext& context, Line out, std::vector<DatedValue> items, int gaps, MomentOf momentAt) {
  const bool isBackward = gaps == carryBackward;
  if (isBackward) std::ranges::reverse(items);
  auto item = items.begin();
  float gap = gaps == fillWithZero ? 0 : kInvalid;
  for (std::size_t step = 0; step < out.size(); ++step) {
    const std::size_t bar = isBackward ? out.size() - 1 - step : step;
    const std::pair<int, int> moment = momentAt(context.pBars[bar]);
    while (item != items.end() && (isBackward ? item->moment > moment : item->moment < moment)) ++item;
    out[bar] = item != items.end() && item->moment == moment ? validOrNothing(item++->value) : gap;
    if (gaps == carryForward || isBackward) gap = out[bar];
  }
}

template <int kind>
void customSeries(CCalcContext& context, Block& out, Arguments in) {
  if (!hasHostData(context)) return;
  std::vector<DatedValue> items;
  for (const auto& item : fetchItems<HostRecord<kind, 32>>(context, lastWhole(in[0])))
    items.push_back({{item.i32(0), 0}, item.f32(4)});
  const int gaps = lastWhole(in[1]);
  placeItems(context, out.line(), std::move(items), gaps == carryBackward ? leaveEmpty : gaps,
             [](const tag_BarInfo& bar) { return std::pair(calendarDate(bar), 0); });
}

void extendedSeries(CCalcContext& context, Block& out, Arguments in) {
  if (!hasHostData(context)) return;
  std::vector<DatedValue> items;
  for (const auto& item : fetchItems<HostRecord<38, 12>>(context, lastWhole(in[0])))
    items.push_back({{item.i32(0), item.i32(4)}, item.f32(8)});
  placeItems(context, out.line(), std::move(items), lastWhole(in[1]), [](const tag_BarInfo& bar) {
    return std::pair(calendarDate(bar), bar.hour * 10000 + bar.minute * 100 + bar.second);
  });
}

using CustomRecord = HostRecord<37, 4 + TextList::kLongestText>;

DataQuestion customQuestion(const CCalcContext& context, Arguments in) {
  DataQuestion question = externalQuestion<CustomRecord>(context, lastWhole(in[1]));
  question.adjustment = lastWhole(in[0]) & 0xFF;
  return question;
}

void customValue(CCalcContext& context, Block& out, Arguments in) {
  if (const auto record = fetchSingle<CustomRecord>(context, customQuestion(context, in)))
    writeEverywhere(out, record->f32(0));
}

void customText(CCalcContext& context, Block& out, Arguments in) {
  CustomRecord record;
  askHost(context, customQuestion(context, in), record.bytes(), sizeof record);
  writeTextIfAny(context, out, record.text(4, TextList::kLongestText));
}

// --- finance reports ---

// A bar that ends a quarter or a year counts as its last day, which is the date of the report.
int reportDate(const tag_BarInfo& bar, int periodCode) {
  if (periodCode == period::year) return bar.year * 10000 + 1231;
  const bool endsQuarter = bar.month == 3 || bar.month == 6 || bar.month == 9 || bar.month == 12;
  if ((periodCode != period::season && periodCode != period::month) || !endsQuarter) return calendarDate(bar);
  return bar.year * 10000 + bar.month * 100 + (bar.month == 6 || bar.month == 9 ? 30 : 31);
}

void reportSeries(CCalcContext& context, Block& out, Arguments in) {
  const auto items = fetchItems<HostRecord<171, 8>>(context, lastWhole(in[0]));
  float value = items.empty() ? kInvalid : 0;
  for (std::size_t bar = 0; bar < out.bars(); ++bar) {
    if (const auto* item = latestUpTo(items, reportDate(context.pBars[bar], context.nPeriod)))
      value = validOrNothing(item->f32(4));
    out.line()[bar] = value;
  }
}

// Years may have two digits. Without a year, or without a day, the chart counts reports back from the latest.
void askForDay(DataQuestion& question, int year, int monthAndDay) {
  if (year >= 1 && year < 1900 && monthAndDay > 0) year += year < 91 ? 2000 : 1900;
  question.from = question.to = std::uint64_t(std::uint16_t(year)) |
                                std::uint64_t(std::uint8_t(monthAndDay / 100)) << 16 |
                                std::uint64_t(std::uint8_t(monthAndDay % 100)) << 24;
}

void reportOfDay(CCalcContext& context, Block& out, Arguments in) {
  using Record = HostRecord<172, 4>;
  DataQuestion question = externalQuestion<Record>(context, lastWhole(in[0]));
  askForDay(question, lastWhole(in[1]), lastWhole(in[2]));
  if (const auto record = fetchSingle<Record>(context, question)) writeEverywhere(out, record->f32(0));
}

void singleFigure(CCalcContext& context, Block& out, Arguments in) {
  using Record = HostRecord<170, 4>;
  if (const auto record = fetchSingle<Record>(context, externalQuestion<Record>(context, lastWhole(in[0]))))
    writeEverywhere(out, record->f32(0));
}

// --- trading statistics ---

enum class Subject { security, industry, market };

// Code and setcode. The composite index stands for the market and has no statistics as a security.
std::optional<std::pair<std::string, int>> securityFor(const CCalcContext& context, Subject subject) {
  if (!hasHostData(context)) return std::nullopt;
  if (subject == Subject::market) return std::pair("999999", 1);
  if (subject == Subject::security && context.nSetCode == 1 && context.szCode == "999999") return std::nullopt;
  if (subject == Subject::industry)
    if (const auto profile = fetchRecord<ProfileRecord>(context); !profile.i8(33) && profile.i32(151) > 0)
      return std::pair(industryIndexCode(profile, 1), 1);
  return std::pair(std::string(context.szCode.view()), context.nSetCode);
}

template <Subject subject>
void statisticsSeries(CCalcContext& context, Block& out, Arguments in) {
  const auto security = securityFor(context, subject);
  if (!security) return;
  const auto items = fetchItems<HostRecord<174, 12>>(context, lastWhole(in[0]), {security->first, security->second});
  const int column = lastWhole(in[1]), gaps = lastWhole(in[2]);
  writeEverywhere(out, gaps == fillWithZero || !items.empty() ? 0 : kInvalid);
  if (column != 1 && column != 2) return;
  for (std::size_t bar = 0; bar < out.bars(); ++bar) {
    const int date = calendarDate(context.pBars[bar]);
    if (const auto* item = latestUpTo(items, date); item && (gaps == carryForward || item->i32(0) == date))
      out.line()[bar] = validOrNothing(item->f32(4 * std::size_t(column)));
  }
}

template <Subject subject>
void statisticsOfDay(CCalcContext& context, Block& out, Arguments in) {
  using Record = HostRecord<175, 8>;
  const auto security = securityFor(context, subject);
  if (!security) return;
  DataQuestion question = externalQuestion<Record>(context, lastWhole(in[0]), {security->first, security->second});
  askForDay(question, lastWhole(in[2]), lastWhole(in[3]));
  const int column = lastWhole(in[1]);
  if (const auto record = fetchSingle<Record>(context, question))
    writeEverywhere(out, column == 1 ? record->f32(0) : column == 2 ? record->f32(4) : 0);
}

constexpr Function externalFunctions[] = {
    {"SIGNALS_SYS", "", 0, Shape::two, "引用自定义序列数据(系统)", customSeries<34>},
    {"SIGNALS_QS", "", 0, Shape::two, "引用自定义序列数据(券商)", customSeries<35>},
    {"SIGNALS_USER", "", 0, Shape::two, "引用自定义序列数据", customSeries<36>},
    {"EXTERNVALUE", "", 0, Shape::two, "引用自定义外部数值数据", customValue},
    {"EXTERNSTR", "", 0, Shape::two, "引用自定义外部字符串数据", customText},
    {"EXTDATA_USER", "", 0, Shape::two, "引用扩展数据", extendedSeries},
    {"FINVALUE", "", 0, Shape::one, "专业财务数据(序列)", reportSeries},
    {"FINONE", "", 0, Shape::three, "专业财务数据(指定日期)", reportOfDay},
    {"GPJYVALUE", "", 0, Shape::three, "股票交易类数据(序列)", statisticsSeries<Subject::security>},
    {"GPJYONE", "", 0, Shape::four, "股票交易类数据(指定日期)", statisticsOfDay<Subject::security>},
    {"BKJYVALUE", "", 0, Shape::three, "板块交易类数据(序列)", statisticsSeries<Subject::industry>},
    {"BKJYONE", "", 0, Shape::four, "板块交易类数据(指定日期)", statisticsOfDay<Subject::industry>},
    {"SCJYVALUE", "", 0, Shape::three, "市场交易类数据(序列)", statisticsSeries<Subject::market>},
    {"SCJYONE", "", 0, Shape::four, "市场交易类数据(指定日期)", statisticsOfDay<Subject::market>},
    {"GPONEDAT", "", 0, Shape::one, "股票的单个数据(非序列)", singleFigure},
};

}  // namespace

FunctionFamily externalData() { return externalFunctions; }

}  // namespace formula
