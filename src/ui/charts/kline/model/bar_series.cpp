/*
 * Keeps one gapless run of bars while pages arrive at both ends. A newest page is first matched to
 * the held bars by the moment of its first bar; it then replaces the stretch it covers, or
 * everything when it doesn't fit. An older page gives up the bars already held and the rest goes
 * in front. Lookups rely on ascending dates, while times within a date may come in any order.
 */
#include "ui/charts/kline/model/bar_series.h"

#include <algorithm>
#include <tuple>

int BarSeries::firstFrom(int date) const {
  return int(std::ranges::lower_bound(m_bars, date, {}, &Analyse_Unit::date) - m_bars.begin());
}

std::optional<int> BarSeries::find(BarMoment moment) const {
  // The binary search finds the date; its bars are then compared one by one.
  for (int index = firstFrom(moment.date); index < size() && (*this)[index].date == moment.date; ++index)
    if ((*this)[index].time == moment.time) return index;
  return std::nullopt;
}

int BarSeries::indexOf(BarMoment moment) const {
  // A date past the end gives size() as its place, hence the limit to the last bar.
  return find(moment).value_or(std::min(firstFrom(moment.date), size() - 1));
}

void BarSeries::clear() {
  m_bars.clear();
  m_bars.shrink_to_fit();
  m_isComplete = false;
  ++m_generation;
}

// The index at which a newest page continues the held bars.
std::optional<int> BarSeries::placeOf(std::span<const Analyse_Unit> page, bool redatesLastBar) const {
  // The page must not be empty.
  const Analyse_Unit& first = page.front();
  const std::optional<int> index = find(momentOf(first));
  if (!index) {
    // A single unknown bar is taken as the next one if its date isn't older than the last; its
    // place is then size(), which appends it.
    const bool isNextBar = page.size() == 1 && !empty() && !redatesLastBar && first.date >= m_bars.back().date;
    return isNextBar ? std::optional(size()) : std::nullopt;
  }
  const auto prices = [](const Analyse_Unit& bar) { return std::tie(bar.openp, bar.highp, bar.lowp, bar.closep); };
  const bool wasRunning = *index == size() - 1;
  // The last held bar may still change its prices. An earlier one must match, or the held prices
  // are outdated.
  return wasRunning || prices((*this)[*index]) == prices(first) ? index : std::nullopt;
}

bool BarSeries::takeNewestPage(std::span<const Analyse_Unit> page, bool redatesLastBar) {
  if (page.empty()) return false;
  const std::optional<int> place = placeOf(page, redatesLastBar);
  if (!place) clear();

  // Held bars that are newer than the page are kept: the answer was truncated.
  const std::optional<int> last = find(momentOf(page.back()));
  // After clear() this range is empty and the page becomes the whole series. With 100 bars held, a
  // page covering 90 to 95 replaces those six and keeps 96 to 99.
  const auto from = m_bars.begin() + place.value_or(0);
  const auto to = last ? std::max(from, m_bars.begin() + *last + 1) : m_bars.end();
  if (std::equal(from, to, page.begin(), page.end())) return false;
  m_bars.insert(m_bars.erase(from, to), page.begin(), page.end());
  return true;
}

int BarSeries::takeOlderPage(std::span<const Analyse_Unit> page) {
  if (empty()) return 0;
  m_isComplete = page.empty();
  // Pages are counted from the newest bar, so they overlap by the bars that have begun since the last refresh.
  const auto end = std::ranges::find_if(
      page, [&](const Analyse_Unit& bar) { return bar.date > m_bars.front().date || find(momentOf(bar)); });
  m_bars.insert(m_bars.begin(), page.begin(), end);
  // Existing indexes shift up by this number.
  return int(end - page.begin());
}

const Analyse_Unit* GetZsUnit(std::span<const Analyse_Unit> overlay, int date) {
  const auto bar = std::ranges::lower_bound(overlay, date, {}, &Analyse_Unit::date);
  return bar != overlay.end() && bar->date == date ? &*bar : nullptr;
}
