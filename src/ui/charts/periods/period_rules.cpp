/*
 * Checks what the user typed for a period of his own and converts it to a stored row and back. A
 * table of base periods for each kind of chart drives all of it: the input names its base by
 * position there, a row by the base's code. An input has to pass `periodRefusal` before
 * `periodRowOf` may convert it.
 */
#include "ui/charts/periods/period_rules.h"

#include <algorithm>

#include "marketdata/kline_bars.h"
#include "settings/screen_texts.h"

namespace {

using marketdata::BarPeriod;

// A row stores multiple times unit: 3 of the 5-second base become 15, and 15 / 5 gives 3 again
// when the row returns to the form.
constexpr BasePeriod kKlineBases[] = {{"日线", int(BarPeriod::severalDays), 1},
                                      {"1分钟线", int(BarPeriod::severalMinutes), 1},
                                      {"5秒线", int(BarPeriod::severalSeconds), 5}};
constexpr BasePeriod kTrendBases[] = {{"1日", 0, 1}};

// Null when no base is chosen: a place of -1 turns into a huge unsigned number and fails the same
// test as one past the end.
const BasePeriod* basePeriodOf(ChartKind chart, const PeriodInput& input) {
  const std::span<const BasePeriod> bases = basePeriodsOf(chart);
  return std::size_t(input.base) < bases.size() ? &bases[std::size_t(input.base)] : nullptr;
}

QString multipleRefusal(ChartKind chart, const PeriodInput& input, bool modifies) {
  if (chart == ChartKind::trend) {
    if (input.multiple >= 2 && input.multiple <= 4) return {};
    return modifies ? QString("多日周期倍数不合理(至少2,最多4)!") : QString("多日周期倍数不合理(2-4)!");
  }
  const BasePeriod* base = basePeriodOf(chart, input);
  // A multiple of 1 is accepted only when adding to the 5-second base; modifying needs 2 there
  // too.
  const int least = !modifies && base && base->period == int(BarPeriod::severalSeconds) ? 1 : 2;
  if (input.multiple >= least && input.multiple <= 1000) return {};
  return QString("分析周期倍数不合理(至少%1,最多1000)!").arg(least);
}

}  // namespace

std::span<const BasePeriod> basePeriodsOf(ChartKind chart) {
  // The two arrays differ in length, so one side is made a span outright to give both branches a
  // common type.
  return chart == ChartKind::kline ? std::span<const BasePeriod>(kKlineBases) : kTrendBases;
}

QString periodRefusal(ChartKind chart, const PeriodInput& input, const QList<PeriodRow>& rows,
                      std::optional<int> modified) {
  // Only the first refusal is reported: multiple, then base, then name, then duplicates.
  if (const QString refusal = multipleRefusal(chart, input, modified.has_value()); !refusal.isEmpty()) return refusal;
  const QString period = chart == ChartKind::kline ? QString("分析周期") : QString("多日周期");
  if (!basePeriodOf(chart, input)) return "请选择基本" + period + '!';
  if (input.name.isEmpty()) return "请输入" + period + "名称!";
  // When adding, `modified` is empty and differs from each row number, so all rows are compared;
  // when modifying, the row may keep its own name.
  for (int row = 0; row < rows.size(); ++row)
    if (row != modified && rows[row].name == input.name)
      return chart == ChartKind::trend && !modified ? QString("相同名称的多日周期!") : "存在相同名称的" + period + '!';
  return {};
}

PeriodRow periodRowOf(ChartKind chart, const PeriodInput& input) {
  // Dereferenced without a test, hence the need for an accepted input.
  const BasePeriod& base = *basePeriodOf(chart, input);
  return {input.name, base.period, input.multiple * base.unit, false};
}

PeriodInput periodInputOf(ChartKind chart, const PeriodRow& row) {
  const std::span<const BasePeriod> bases = basePeriodsOf(chart);
  const auto base = std::ranges::find(bases, row.period, &BasePeriod::period);
  // A row with a code outside the table shows the first base and its multiple undivided.
  if (base == bases.end()) return {0, row.multiple, row.name};
  return {int(base - bases.begin()), row.multiple / base->unit, row.name};
}

QString suggestedPeriodName(ChartKind chart, const PeriodInput& input) {
  const BasePeriod* base = basePeriodOf(chart, input);
  if (!base || input.multiple == 0) return {};
  // The number is the stored one, so 3 of the 5-second base reads "*15".
  return VyrUtil::F(QString::fromUtf8(base->title)) + '*' + QString::number(input.multiple * base->unit);
}
