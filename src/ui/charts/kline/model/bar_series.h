// The bars that a chart holds. The newest page comes again and again and renews the end; older pages come on demand
// and go in front. There is never a hole between them.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "ui/charts/records/kline_bar.h"

// Identifies a bar even when its index changes. Only dates are ordered: a night session belongs to the following day.
struct BarMoment {
  int date = 0, time = 0;

  bool operator==(const BarMoment&) const = default;
};

inline BarMoment momentOf(const Analyse_Unit& bar) { return {bar.date, bar.time}; }

class BarSeries {
 public:
  std::span<const Analyse_Unit> bars() const { return m_bars; }  // oldest first
  const Analyse_Unit& operator[](int index) const { return m_bars[size_t(index)]; }
  int size() const { return int(m_bars.size()); }
  bool empty() const { return m_bars.empty(); }

  std::optional<int> find(BarMoment moment) const;
  // The bar of this moment, else the first of its date or a later one, else the last. -1 without bars.
  int indexOf(BarMoment moment) const;

  // Changes when the held bars are dropped; an older page that was requested before then no longer fits.
  int generation() const { return m_generation; }
  // The server has no older bars.
  bool isComplete() const { return m_isComplete; }

  void clear();

  // The page takes the place of the bars that it covers. It replaces all when it doesn't reach back to them or
  // contradicts them, as adjusted prices do after an ex-rights day. `redatesLastBar`: the running bar gets a new date
  // every day. False when nothing has changed.
  bool takeNewestPage(std::span<const Analyse_Unit> page, bool redatesLastBar = false);

  // Prepends the bars that are older than the held ones, and returns their number. An empty page completes the series.
  int takeOlderPage(std::span<const Analyse_Unit> page);

 private:
  int firstFrom(int date) const;
  std::optional<int> placeOf(std::span<const Analyse_Unit> page, bool redatesLastBar) const;

  std::vector<Analyse_Unit> m_bars;
  int m_generation = 0;
  bool m_isComplete = false;
};

// The bar of an overlaid index on this date, or nullptr.
const Analyse_Unit* GetZsUnit(std::span<const Analyse_Unit> overlay, int date);
