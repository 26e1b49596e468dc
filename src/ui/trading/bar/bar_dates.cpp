#include "ui/trading/bar/bar_dates.h"

#include "settings/broker_codes.h"

namespace {

int usualSpanOf(const BarKind& kind) {
  using namespace edition;
  if (kind.broker == VAKE) return kind.m_nhostype == HostType::credit ? 20 : 10;
  return isOneOf(kind.broker, {VUTE, VOMI, VUJI}) ? 31 : 7;
}

// Start and end in days from today.
std::pair<int, int> defaultDaysOf(const BarKind& kind) {
  using namespace edition;
  constexpr int kWeek = 7;
  const int span = usualSpanOf(kind), type = kind.showType;
  const QString& broker = kind.broker;
  if (type == ShowType::extensionRequest) return {0, span};
  if (!hasDateRow(kind)) return {broker == VUKA && kind.isAmong({ShowType::bankTransfers, 248, 249}) ? -720 : 0, 0};

  switch (dateRuleOf(type)) {
    case DateRule::orders:
      return {broker == VUJI ? -kWeek : -span, broker == VETU && !kind.isAmong({222, 225}) ? -1 : 0};
    case DateRule::settled:
      if (isOneOf(broker, {VUJI, VUKA})) return {type == 246 ? 0 : -span, 0};
      if (broker == VETU) return {-span, type == 206 ? 0 : -1};
      return {type == 176 ? -span : -span - 1, -1};
    case DateRule::withCurrency: return {-span, broker == VETU && kind.IsGGTFlag && kind.isAmong({142, 144}) ? -1 : 0};
    case DateRule::lastWeek: return {-kWeek, 0};
    case DateRule::bank: return {broker == VUGE ? -60 : -kWeek, 0};
    case DateRule::ahead: return {0, type == 207 ? kWeek : broker == VOBE ? 90 : span};
    default: return {-span, 0};
  }
}

}  // namespace

DateRule dateRuleOf(int showType) {
  const BarKind kind{showType};
  if (kind.isAmong({57, 120, 137, 173, 222, 223, 225})) return DateRule::orders;
  if (kind.isAmong({58, 103, 104, 136, 172, 176, 192, 206, 243, 244, 245, 246, 252, 253, 255, 257}))
    return DateRule::settled;
  if (kind.isAmong({60, 108, 122, 142, 144, 208, 218, ShowType::statement})) return DateRule::withCurrency;
  if (kind.isAmong({61, 216})) return DateRule::recent;
  if (kind.isAmong({207, ShowType::extension, ShowType::extensionByDate})) return DateRule::ahead;
  return showType == 164 ? DateRule::lastWeek : showType == ShowType::bankTransfers ? DateRule::bank : DateRule::none;
}

bool hasDateRow(const BarKind& kind) { return kind.IsLscxFlag && dateRuleOf(kind.showType) != DateRule::none; }

BarDates defaultBarDates(const BarKind& kind, const QDate& today) {
  const auto [start, end] = defaultDaysOf(kind);
  return {today.addDays(start), today.addDays(end), end <= 0};
}
