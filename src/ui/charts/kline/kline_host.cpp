/*
 * Turns market-data answers into bars for the K-line chart, and the chart's needs into requests.
 * m_life holds the security and runs FetchFxtInfo for the newest page, while the chart calls back
 * as delegate for older bars or changed parameters. Answers pass through pageOf and barsOf, then
 * reach showAnalyse or updateKLine2. Both paths end in fetchOverlay, because the index request is
 * sized by the bars that the chart holds by then.
 */
#include "ui/charts/kline/kline_host.h"

#include <cmath>

#include "bridge/answer_record.h"
#include "platform/base/values.h"
#include "ui/charts/kline/layout/axis_texts.h"
#include "ui/charts/parts/exchange_index.h"
#include "ui/charts/parts/shared_choices.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/core/order_book_fetch.h"

namespace {

constexpr int kPageBars = 140, kLongPageBars = 5 * kPageBars;
constexpr int kSpareBars = 20;       // beyond those on screen
constexpr int kMostPageBars = 1700;  // close to the most that one answer can hold
constexpr int kFundValuesMarket = 33;
// The security's own code is cut to this many bytes before it is compared with an answer, so a
// 25-byte code matches on its first 21.
constexpr size_t kCodeBytesSent = 21;

std::vector<Analyse_Unit> barsOf(const marketdata::BarsAnswer& page, const KlineState& state) {
  // The answer has one field for two meanings: bar.amount goes to fVolInStock for these kinds and
  // to amount for the rest, and the other one is set to 0.
  const bool hasOpenInterest = IsVolInStock(state.security.kind);
  const auto volumeFactor = float(marketdata::volumeFactor(state.period.unit));
  std::vector<Analyse_Unit> bars;
  bars.reserve(page.bars.size());
  for (const marketdata::Bar& bar : page.bars) {
    // A single bar with an absurd value would ruin the scale of all others.
    const double size = std::abs(bar.open) + std::abs(bar.high) + std::abs(bar.low) + std::abs(bar.close);
    // The negated comparison also catches NaN: a NaN price makes size NaN, size < 1e30 is then
    // false, and the bar is skipped.
    if (!(size < 1e30) || !std::isfinite(bar.volume * volumeFactor)) continue;
    // Bars are searched by date, so dates must be valid and ascending. An answer whose count is too high has its
    // trailing quote parsed as bars; this drops them.
    if (GetWeek(bar.date) < 0 || (!bars.empty() && bar.date < bars.back().date)) continue;
    // Equal dates pass the check above, so several bars of one day are kept. The low is pulled
    // down to the close: low 10.2 with close 10.0 gives 10.0.
    bars.push_back({.date = bar.date,
                    .time = bar.second,
                    .openp = bar.open,
                    .highp = bar.high,
                    .lowp = std::min(bar.low, bar.close),
                    .closep = bar.close,
                    .amount = hasOpenInterest ? 0 : bar.amount,
                    .volumn = bar.volume * volumeFactor,
                    .fVolInStock = hasOpenInterest ? bar.amount : 0,
                    .fSettle = bar.word});
  }
  return bars;
}

}  // namespace

// The chart has to be created in the initializer list: m_history is declared after m_chart and
// takes *m_chart during its own construction.
VyrFxtView::VyrFxtView(const QRectF& frame, bool onStockPage)
    : View(frame), m_chart(new EVyrFxtView(bounds(), onStockPage)) {
  m_chart->m_delegate = this;
  addSubview(m_chart);
  m_chart->setPins({.left = 0, .top = 0, .right = 0, .bottom = 0});
}

void VyrFxtView::changeScheme() {
  m_chart->changeScheme();
  m_history.changeScheme();
}

void VyrFxtView::showEvent(QShowEvent* event) {
  View::showEvent(event);
  followScreen();
}

void VyrFxtView::hideEvent(QHideEvent* event) {
  View::hideEvent(event);
  followScreen();
}

void VyrFxtView::ProcessTimer(bool runs) {
  m_runs = runs;
  followScreen();
}

// --- the security ---

void VyrFxtView::InitWithGGInfos(const SecurityInfo& security) {
  if (intOf(security.extras.value("ZOOMFLAG")) != 0) ShowZoomFlag(true);
  // When take() returns true the chart is reset and the first-bars report is armed again, since
  // onFirstBars clears that flag after use.
  if (m_life.take(security)) {
    m_chart->ReInitInfo(security.code, security.setcode);
    CustomInitMsg(true);
  }
  // With a negative setcode the market is not known yet, and askFor sends nothing. The quote
  // fetched here supplies the market, and OnHQMmpRecive then calls this method again with it.
  if (!security.isEmpty() && security.setcode < 0)
    VyrCore::sharedInstance().FetchHqInfo(security.setcode, security.code, 0, {this, &VyrFxtView::OnHQMmpRecive});
  m_life.askNow();
}

void VyrFxtView::OnHQMmpRecive(const FetchedQuote& quote) {
  const SecurityInfo& security = m_life.security();
  // A late quote is ignored once another code is shown or the market is known. Requiring
  // quote.setcode >= 0 also keeps the two methods from calling each other without end.
  if (security.setcode < 0 && quote.code == security.code && quote.setcode >= 0)
    InitWithGGInfos({.code = quote.code, .setcode = quote.setcode, .name = quote.name});
}

// --- what it shows ---

void VyrFxtView::SetFxtMode(KlineForm form) { m_chart->setMode(withForm(m_chart->state().mode, form)); }

void VyrFxtView::SwitchFxt(int periodCode, int multiple) {
  if (const auto period = periodOfCode(periodCode, multiple)) m_chart->setPeriod(*period);
}

void VyrFxtView::ShowHideZb(int pane, bool shown) {
  KlinePaneChoice panes = m_chart->state().panes;
  panes.switchedOff[pane == 0 || pane == 1 ? size_t(pane) : 2] = !shown;
  m_chart->setPanes(panes);
}

void VyrFxtView::ShowZoomFlag(bool hasSideArrows) {
  if (!hasSideArrows) return m_chart->ShowLeftRightIcon3(0, 0);
  const CustomSetting& settings = VyrCore::sharedInstance().GetCustomSetting();
  m_chart->ShowLeftRightIcon3(settings.nzstlrflag != 0 ? settings.nzstlrflag : int(RightPane::hidden),
                              settings.nzstlrflag2 != 0 ? settings.nzstlrflag2 : int(LeftPane::shown));
}

void VyrFxtView::set(bool KlineMode::*flag, bool value) {
  KlineMode mode = m_chart->state().mode;
  mode.*flag = value;
  m_chart->setMode(mode);
}

void VyrFxtView::EnableZbFlag(bool landscape) {
  set(&KlineMode::dynamic, landscape);
  set(&KlineMode::landscape, landscape);
  set(&KlineMode::hasTitles, true);
}

bool VyrFxtView::callfunc(const PageMessage& message) {
  if (messageType(message) == MessageType::refreshQuotes) OnRefFxt();
  if (messageType(message) == "REFBSFLAG") m_chart->setSignals(m_bsdict);
  if (messageType(message) == "CENTERDATE") m_chart->CenterDate(intOf(message.value("DATE")));
  return true;
}

bool VyrFxtView::IsRealGgHq() const { return VyrCore::sharedInstance().GetGgL2Hqflag(); }

// --- requests and answers ---

void VyrFxtView::changeFXTPara() {
  // The overlaid bars belong to the former parameters, so they go at once. Old requests are
  // forgotten before askNow, so that the new one is not among them.
  m_chart->setOverlayBars({});
  m_life.forgetRequests();
  m_life.askNow();
}

void VyrFxtView::getMoreFXTData() {
  if (m_life.isOnScreen()) askFor(olderPage);
}

void VyrFxtView::FetchFxtInfo() {
  askFor(newestPage);
  m_baseQuote.ask();
}

void VyrFxtView::askFor(PageKind kind) {
  const KlineState& state = m_chart->state();
  const KlineSecurity& security = state.security;
  if (security.code.isEmpty() || security.market < 0) return;
  VyrCore& core = VyrCore::sharedInstance();
  securities::QuoteRoute route = core.quoteRoute(securities::QuoteRequester::charts, security.market, security.code);
  // The substituted market also travels with the callback as marketSent, so pageOf accepts an
  // answer that names it instead of the security's own market.
  if (state.mode.showsNetValues && security.kind == securities::Kind::JYSJJ && securities::isMainland(security.market))
    route = {.market = kFundValuesMarket, .target = securities::quoteTarget(kFundValuesMarket)};

  const int least = kind == olderPage || state.mode.vertical ? kLongPageBars : kPageBars;
  // Older pages skip the bars already held. The window gets 20 spare bars within the limit: wanted
  // 200 asks for 220, and wanted 2000 for 1680 + 20 = 1700. A smaller result is raised to 140, or
  // to 700 for older pages and vertical mode.
  const marketdata::BarsRequest request{
      .security = {route.market, security.code.toStdString()},
      .period = state.period.unit,
      .multiple = state.period.multiple,
      .skip = kind == olderPage ? state.series.size() : 0,
      .wanted = std::max(std::min(state.window.wanted, kMostPageBars - kSpareBars) + kSpareBars, least),
      .adjustment = int(state.shownAdjustment()),
      .adjustVolumes = core.GetCustomSetting().bvolTQ};
  // An older page carries the generation of the series that its skip was counted from, which lets
  // updateKLine2 recognise a page that no longer joins on.
  m_life.send(request, route.target,
              kind == olderPage
                  ? SessionCallParam(this, &VyrFxtView::OnHQFxtRecive1, route.market, state.series.generation())
                  : SessionCallParam(this, &VyrFxtView::OnHQFxtRecive, route.market),
              kind);
}

// Servers name either the market that was sent or the security's own. A page that ends early lacks its newest bars,
// which are today's price or join it to the held ones: it is no answer.
std::optional<marketdata::BarsAnswer> VyrFxtView::pageOf(const Answer& answer, int marketSent) const {
  auto page = recordOf<marketdata::BarsAnswer>(answer);
  const SecurityInfo& security = m_life.security();
  if (!page || page->cut) return std::nullopt;
  if (page->security.code != security.code.toStdString().substr(0, kCodeBytesSent)) return std::nullopt;
  if (page->security.market != marketSent && page->security.market != security.setcode) return std::nullopt;
  return page;
}

void VyrFxtView::OnHQFxtRecive(const Answer& answer, int marketSent) {
  const auto page = pageOf(answer, marketSent);
  if (!page) return;
  SecurityInfo security = m_life.security();
  if (page->trailer && security.name.isEmpty()) {
    security.name = QString::fromStdString(page->trailer->name);
    m_life.take(security);
  }
  const KlineState& state = m_chart->state();
  // A trailer gives a new quote. Without one the held quote is used again, and if there is none
  // either, a default-built trailer fills in, so showAnalyse gets a quote in each case.
  EVyrSinHqInfo quote = page->trailer || !state.quote ? snapshotOf(page->trailer.value_or(marketdata::QuoteTrailer()),
                                                                   security.setcode, security.code, security.name)
                                                      : *state.quote;
  const SecurityInfo index = exchangeIndexOf(security.setcode);
  quote.zscode_fxt = index.code;
  quote.zssetcode_fxt = index.setcode;
  quote.zsname_fxt = index.name;
  m_chart->showAnalyse(barsOf(*page, state), quote);
  fetchOverlay();
}

void VyrFxtView::OnHQFxtRecive1(const Answer& answer, int marketSent, int generation) {
  const auto page = pageOf(answer, marketSent);
  if (!page) return;
  m_chart->updateKLine2(barsOf(*page, m_chart->state()), generation);
  fetchOverlay();
}

// --- the overlaid index ---

// There is one index to choose, so the button switches it on and off.
void VyrFxtView::OnSelLayGp() {
  int& overlay = VyrCore::sharedInstance().GetCustomSetting().m_nautolayType_fxt;
  overlay = overlay > 0 ? 0 : 1;
  saveSharedChoices();
  fetchOverlay();
}

// It is to have as many bars as the security.
void VyrFxtView::fetchOverlay() {
  if (!m_chart->wantsOverlay()) return;
  const KlineState& state = m_chart->state();
  const SecurityInfo index = exchangeIndexOf(m_life.security().setcode);
  const auto route =
      VyrCore::sharedInstance().quoteRoute(securities::QuoteRequester::charts, index.setcode, index.code);
  const marketdata::BarsRequest request{.security = {route.market, index.code.toStdString()},
                                        .period = state.period.unit,
                                        .multiple = state.period.multiple,
                                        .wanted = std::clamp(state.series.size(), kPageBars, kMostPageBars)};
  m_life.send(request, route.target, {this, &VyrFxtView::onOverlay}, overlayPage);
}

void VyrFxtView::onOverlay(const Answer& answer) {
  const auto page = recordOf<marketdata::BarsAnswer>(answer);
  // The index is looked up again when the answer arrives, so an answer for an index that the
  // present security does not use is dropped and the current overlay stays.
  if (page && !page->cut && page->security.code == exchangeIndexOf(m_life.security().setcode).code.toStdString())
    m_chart->setOverlayBars(barsOf(*page, m_chart->state()));
}
