// How bars get into the K-line chart, and how its window moves over them.
#include "settings/user_settings.h"
#include "ui/charts/kline/chips/chip_panel.h"
#include "ui/charts/kline/kline_chart.h"

namespace {

// If this exceeded the host's smallest request, a full page would look like the end of the history
// and paging could stop too early.
constexpr int kShortPage = 140;  // the fewest bars that a host requests

}  // namespace

// --- bars ---

bool EVyrFxtView::holdsRefreshBack(Clock::time_point now) {
  if (m_state.isTouched) m_lastRefresh = now;
  // The setting counts steps of 10 seconds: -1 gives no rest, 0 gives 10 seconds and 2 gives 30.
  // The upper clamp keeps the product inside an int.
  const std::chrono::seconds rest(10 * std::clamp(m_custom.nfxt_autorefreshtime, -1, 100'000) + 10);
  return !m_state.series.empty() && (m_state.isTouched || now - m_lastRefresh < rest);
}

void EVyrFxtView::showAnalyse(std::span<const Analyse_Unit> bars, const EVyrSinHqInfo& quote, Clock::time_point now) {
  if (holdsRefreshBack(now)) return;
  m_lastRefresh = now;
  if (m_state.quote != quote) {
    m_state.quote = quote;
    m_panes.setQuote(quote);
    redraw();
  }
  if (bars.empty()) return;

  BarSeries& series = m_state.series;
  const bool areFirst = series.empty();
  // The bookmark must be taken before the series changes, since restore uses it to find the same
  // place again in the changed series.
  const BarBookmark place(m_state.window, series, m_state.cross.shown);
  if (series.takeNewestPage(bars, isCalendarPeriod(m_state.period.unit))) {
    place.restore(m_state.window, series);
    onBarsChanged();
  }
  if (!m_state.mode.vertical) CloseFxtCrosss();
  const KlineMode& mode = m_state.mode;
  const int fullPage = mode.vertical || mode.landscape || mode.reportsDrags ? m_custom.m_nlock_fxtnum : kShortPage;
  askForOlderBars(mode.dynamic && std::ssize(bars) >= fullPage);
  if (areFirst) onFirstBars();
}

void EVyrFxtView::onFirstBars() {
  // A security with one value a day has no volume.
  const bool hasTwo = m_custom.b3zstfxtflag && !m_state.mode.twoPanes;
  // Pane 1 gets the first entry and pane 2 the second, but only while isDotLine() holds and where
  // the pane's formula is VOL.
  const std::array substitutes{QString("MACD"), hasTwo ? QString("KDJ") : QString("MACD")};
  for (size_t index = 0; index < substitutes.size() && m_state.isDotLine(); ++index) {
    const int pane = int(index) + 1;
    if (m_panes.formulas().name(pane) != "VOL") continue;
    m_volumeSubstitutes[index] = substitutes[index];
    SetInitZb(substitutes[index], pane);
  }
  if (std::exchange(m_state.mode.reportsFirstBars, false)) tellPage("INIT_KLINE");
}

void EVyrFxtView::updateKLine2(std::span<const Analyse_Unit> bars, int generation) {
  BarSeries& series = m_state.series;
  // The page was requested for a series that has since changed, so its bars are dropped and older
  // ones are asked for anew, with the current generation.
  if (generation != series.generation()) return askForOlderBars();
  const BarBookmark place(m_state.window, series, m_state.cross.shown);
  // A page that adds nothing ends the chain here; asking again could repeat the same request
  // without end.
  if (series.takeOlderPage(bars) == 0) return;
  place.restore(m_state.window, series);
  onBarsChanged();
  askForOlderBars();
}

void EVyrFxtView::onBarsChanged() {
  m_panes.setBars(m_state.series.bars(), int(m_state.period.unit), int(m_state.shownAdjustment()));
  redraw();
}

// Chips and line studies may need older bars even when the last page was short.
void EVyrFxtView::askForOlderBars(bool mayHaveMore) {
  const VisibleWindow& window = m_state.window;
  if (m_state.series.empty() || m_state.series.isComplete()) return;
  // With chips on, first at 100, count at 60 and nmaxchipnum at 200, the last test holds because
  // 100 < 200, even if mayHaveMore is false.
  if ((mayHaveMore && window.nearsOldest()) || m_studies.needsOlderBars() ||
      (IsChipFlag() && window.first < std::max(window.count, m_custom.nmaxchipnum)))
    send(m_delegate, &FxtDelegate::getMoreFXTData);
}

void EVyrFxtView::setTouched(bool isTouched, Clock::time_point now) {
  if (std::exchange(m_state.isTouched, isTouched) != isTouched && !m_title.empty()) redraw();
  // The rest starts anew on touch and on release, so after a release the chart waits the full time
  // before it takes a refresh.
  m_lastRefresh = now;
}

// --- the window ---

void EVyrFxtView::onWindowMoved() {
  redraw();
  askForOlderBars();
}

void EVyrFxtView::scrollTo(int firstBar, double offset) {
  VisibleWindow& window = m_state.window;
  // The cursor is saved before window.scrollTo and put back only while the crosshair is shown, so
  // the crosshair keeps its bar as far as fit allows.
  const int cursor = window.cursor;
  window.scrollTo(firstBar, m_state.series.size());
  window.offset = offset;
  if (m_state.cross.shown) {
    window.cursor = cursor;
    window.fit(m_state.series.size());
  }
  onWindowMoved();
}

bool EVyrFxtView::zoom(const ZoomStep& step) {
  VisibleWindow& window = m_state.window;
  const std::optional<int> count = zoomedCount(window, step, m_custom.nmaxknum);
  if (!count) return false;
  const int before = window.count;
  // Zooming out stops once all bars are in view, but onWindowMoved still runs and can fetch older
  // bars that make room for a later step.
  if (step.way == ZoomWay::in || before < m_state.series.size()) {
    window.zoomTo(*count, m_state.series.size());
    savedZoom() = window.wanted;
  }
  onWindowMoved();
  return window.count != before;
}

void EVyrFxtView::zoomInGesture(ZoomWay way, float rate, bool ends) {
  zoomInRun({way, ends ? 0 : 1, m_custom.bvobeflag ? std::optional(rate) : std::nullopt});
}

void EVyrFxtView::zoomInRun(const ZoomStep& step) {
  if (zoom(step)) m_custom.nklinedefdrawnum = m_state.window.wanted;
}

void EVyrFxtView::setVisibleCount(int bars) {
  VisibleWindow& window = m_state.window;
  window.wanted = bars;
  window.scrollTo(window.end() - bars, m_state.series.size());
  onWindowMoved();
}

int& EVyrFxtView::savedZoom() { return m_state.mode.onStockPage ? m_custom.m_nklinenum : m_ownZoom; }

void EVyrFxtView::ResetDrawNum() {
  constexpr int fewerBars = 60, mostByDefault = 200;
  int& saved = savedZoom();
  const int standard = m_state.mode.landscape ? kUsualVisibleBars : fewerBars, usersOwn = m_custom.nklinedefdrawnum;
  // A saved -1 stands for no zoom yet. The user's own count then applies if it is in range: 120 is
  // used, while 250 is above 200 and gives way to the standard.
  if (!m_custom.m_bsaveknumflag)
    saved = standard;
  else if (saved == -1)
    saved = usersOwn >= kFewestVisibleBars && usersOwn <= mostByDefault ? usersOwn : standard;
  setVisibleCount(std::max(saved, kFewestVisibleBars));
}

void EVyrFxtView::CenterDate(int date) {
  const int index = m_state.series.indexOf({.date = date, .time = -1});
  // The index found may belong to a bar of another date, so the date is checked before the
  // selection or the window changes.
  if (index < 0 || m_state.series[index].date != date) return;
  m_signals.selected = date;
  m_state.window.wanted = kFewestVisibleBars;
  scrollTo(index - kFewestVisibleBars / 2);
}
