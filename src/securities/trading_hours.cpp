/*
 * Parses the text of trading rules into sessions counted in minutes, and answers questions about
 * them. The constructor turns each readable line into a rule and shifts its edges by New York's
 * season; later lookups only read. hoursOf returns a reference into the table, so the table must
 * outlive its use.
 */
#include "securities/trading_hours.h"

#include <algorithm>
#include <optional>

#include "foundation/text/fields.h"
#include "foundation/text/numbers.h"
#include "securities/code_tests.h"
#include "securities/market_numbers.h"

namespace securities {
namespace {

constexpr int day = 24 * 60;

// 2630 becomes 26 * 60 + 30 = 1590, which is past midnight; the clamp keeps the number within four
// digits.
int minutesOf(std::string_view hhmm) {
  const auto time = static_cast<int>(std::clamp<std::int64_t>(clibAtol(hhmm), 0, 9959));
  return time / 100 * 60 + time % 100;
}

bool followsNewYork(std::string_view market, std::string_view pattern) {
  if (market == "UZ") return pattern.starts_with("US");
  if (market == "WI") return startsWithAny(pattern, {"A11", "A12", "A13"});
  return market == "US" || market == "MG" || market == "CH";
}

std::vector<TradingSession> readSessions(const std::vector<std::string_view>& fields) {
  constexpr std::size_t first = 2, second = 6;  // two fields without meaning stand between them
  std::vector<TradingSession> sessions;
  // Opening times stand at fields 2, 6, 8 and 10. An opening without a close after it is ignored.
  for (std::size_t open = first; open + 1 < fields.size(); open = open == first ? second : open + 2) {
    const TradingSession session{minutesOf(fields[open]), minutesOf(fields[open + 1])};
    // The first empty or overlapping session ends the list, and those before it stay. minuteOf and
    // endOfPeriod rely on this rising order.
    if (session.close <= session.open || (!sessions.empty() && session.open < sessions.back().close)) break;
    sessions.push_back(session);
  }
  return sessions;
}

// Needs at least one session. A span of 2130 to 2900 becomes 21:30 to 28:00 in summer and 22:30 to
// 29:00 in winter; an unknown season leaves it whole.
void applySeason(std::vector<TradingSession>& sessions, Season season) {
  if (season == Season::summer) sessions.back().close -= 60;
  if (season == Season::winter) sessions.front().open += 60;
}

}  // namespace

int TradingHours::minutes() const {
  int total = 0;
  for (const TradingSession& session : sessions) total += session.close - session.open;
  return total;
}

int TradingHours::minuteOf(int timeOfDay) const {
  if (sessions.empty()) return 0;
  // A day that goes on past midnight stays the day until its next opening.
  if (timeOfDay < sessions.front().open && sessions.back().close > day) timeOfDay += day;
  if (timeOfDay <= sessions.front().open) return 1;
  int before = 0;
  for (const TradingSession& session : sessions) {
    // With the mainland's hours 11:45 stops here with 120, and 13:00 gives 120 + 0 + 1 = 121.
    if (timeOfDay < session.open) break;
    if (timeOfDay < session.close) return before + timeOfDay - session.open + 1;
    before += session.close - session.open;
  }
  return before;
}

int TradingHours::endOfPeriod(int period, int length) const {
  if (sessions.empty()) return 0;
  // Counts as if there were no breaks; the loop then adds each break that the end has reached. On
  // the mainland, period 1 of 60 minutes ends at 570 + 120 = 690, the morning's close, and moves
  // on by 90 to 780, which is 13:00.
  int end = sessions.front().open + (period + 1) * length;
  for (std::size_t i = 1; i < sessions.size(); ++i)
    if (end >= sessions[i - 1].close) end += sessions[i].open - sessions[i - 1].close;
  return std::min(end, sessions.back().close);
}

TradingHoursTable::TradingHoursTable(std::string_view timecfg, Season newYork)
    : mainland_{{{9 * 60 + 30, 11 * 60 + 30}, {13 * 60, 15 * 60}}} {
  for (const std::string_view line : foundation::splitGbk(timecfg, '\n')) {
    const std::vector<std::string_view> fields = foundation::splitGbk(clibTrim(line), ',');
    Rule rule{.market = {}, .prefix = {}, .hours = {readSessions(fields)}};
    // A session needs at least four fields, so fields 0 and 1 exist below, and applySeason gets a
    // list that isn't empty.
    if (rule.hours.sessions.empty()) continue;
    std::string_view market = fields[0];
    if (market.size() < 2 || market.front() != '\'' || market.back() != '\'') continue;
    market = market.substr(1, market.size() - 2);
    rule.market = market;
    rule.prefix = fields[1].substr(0, fields[1].find('?'));
    if (followsNewYork(market, fields[1])) applySeason(rule.hours.sessions, newYork);
    rules_.push_back(std::move(rule));
  }
}

const TradingHoursTable::Rule* TradingHoursTable::bestRule(std::string_view market, std::string_view code) const {
  const Rule* best = nullptr;
  for (const Rule& rule : rules_)
    if (rule.market == market && code.starts_with(rule.prefix) && (!best || rule.prefix.size() > best->prefix.size()))
      best = &rule;
  return best;
}

const TradingHours& TradingHoursTable::hoursOf(int market, std::string_view code) const {
  const Rule* rule = bestRule(marketShortCode(market), code);
  // Hong Kong Connect borrows Hong Kong's rules first. What is still without a rule is looked up
  // as if it were in Shenzhen, and the built-in hours come last.
  if (!rule && market == kHongKongConnect) rule = bestRule(marketShortCode(kHongKong), code);
  if (!rule) rule = bestRule(marketShortCode(kShenzhen), code);
  return rule ? rule->hours : mainland_;
}

}  // namespace securities
