/*
 * Keeps the chart supplied with data for one security. `m_life` holds that security and calls
 * `OnTimeExEc` when a round is due; the round sends one request for several days, for the auction
 * or for minutes, then those for the overlay and the base quote. Answers arrive later, so the
 * handlers work out the key of the current security afresh and pass on only a record that matches
 * it. A change of days or of the past date also drops the requests under way, because an answer
 * doesn't say for which mode it was asked.
 */
#include "ui/charts/intraday/trend_host.h"

#include "bridge/answer_record.h"
#include "platform/base/values.h"
#include "securities/market_numbers.h"
#include "ui/charts/intraday/after_hours_chart.h"
#include "ui/charts/intraday/trend_chart.h"
#include "ui/charts/parts/exchange_index.h"
#include "ui/charts/parts/shared_choices.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/core/order_book_fetch.h"
#include "ui/widgets/windows/window_host.h"

namespace {

// The security as the request names it and the answer repeats it, and the servers to ask.
struct TrendAddress {
  // The market is the one the route gives, which need not equal the `setcode` of the security.
  // Compare answers with this key, not with the `setcode`.
  marketdata::SecurityKey security;
  int target;
};

TrendAddress trendAddressOf(const SecurityInfo& security) {
  const securities::QuoteRoute route =
      VyrCore::sharedInstance().quoteRoute(securities::QuoteRequester::charts, security.setcode, security.code);
  return {{route.market, security.code.toStdString()}, route.target};
}

}  // namespace

VyrZstView::VyrZstView(const QRectF& frame, bool onStockPage)
    : View(frame), m_chart(new EVyrZstView(bounds(), onStockPage)), m_life(Callback<>(this, &VyrZstView::OnTimeExEc)) {
  m_chart->m_delegate = this;
  addSubview(m_chart);
  m_chart->setPins({.left = 0, .top = 0, .right = 0, .bottom = 0});
}

// The shared window may still be showing `m_afterHours`, which this host owns, so it is closed
// before the members are destroyed.
VyrZstView::~VyrZstView() { closeAfterHours(); }

// The zoom flag is only ever switched on here; a later security without it leaves the arrows as
// they are. An empty security clears the chart and looks nothing up.
void VyrZstView::InitWithGGInfos(const SecurityInfo& security) {
  if (intOf(security.extras.value("ZOOMFLAG")) != 0) ShowZoomFlag(true);
  take(security);
  // Tests the name that `m_life` holds after `take`, not the one passed in. A negative `setcode`
  // means that the market is unknown.
  if (!security.isEmpty() && (m_life.security().name.isEmpty() || security.setcode < 0))
    VyrCore::sharedInstance().FetchHqInfo(security.setcode, security.code, 0, {this, &VyrZstView::OnHQMmpRecive});
  m_life.askNow();
}

void VyrZstView::take(const SecurityInfo& security) {
  if (m_life.take(security)) closeAfterHours();
  m_chart->ReInitInfo(security.code, m_life.security().name, security.setcode);
}

// The lookup may return after the user has moved on, so the code must still match. The market must
// match too, unless it was the very thing missing; then the quote supplies it. The round asked for
// earlier ended at once for want of a market, hence the new one at the end.
void VyrZstView::OnHQMmpRecive(const FetchedQuote& quote) {
  SecurityInfo security = m_life.security();
  const bool lacksMarket = security.setcode < 0;
  if (quote.code != security.code || !(lacksMarket || quote.setcode == trendAddressOf(security).security.market))
    return;
  if (lacksMarket) security.setcode = quote.setcode;
  security.name = quote.name;
  take(security);
  if (lacksMarket) m_life.askNow();
}

VyrAlphaView& VyrZstView::overlay() {
  if (!m_alphaView) {
    addSubview(m_alphaView = new VyrAlphaView);
    m_alphaView->setBackground(QColor::fromRgbF(0, 0, 0, 0.2F));
    m_alphaView->m_delegate = this;
    m_alphaView->setFrame({});
  }
  return *m_alphaView;
}

// The overlay is kept for reuse: an empty frame hides it, and the next owner to want it sets a new
// frame.
void VyrZstView::OnClickAlpha() {
  if (m_alphaView) m_alphaView->setFrame({});
}

void VyrZstView::OnClickAlpha2() {
  m_chart->RefreshNow();
  OnClickAlpha();
}

void VyrZstView::ProcessTimer(bool runs) {
  m_runs = runs;
  followScreen();
}

// Both conditions must hold: a visible host that was stopped with `ProcessTimer(false)` stays
// silent, and so does a running one that is hidden.
void VyrZstView::followScreen() { m_life.setOnScreen(m_runs && isVisible()); }

bool VyrZstView::callfunc(const QVariantMap& message) {
  if (message.value("MSGTYPE").toString() == u"REFHQ") OnRefZst();
  return true;
}

// When the days change, a request that is under way is dropped: it asked for the old days.
void VyrZstView::setMode(const TrendMode& mode) {
  // This must be worked out before the chart takes the new mode, or the comparison would find no
  // difference.
  const bool showsOtherDays = !mode.showsSameDaysAs(m_chart->mode());
  m_chart->setMode(mode);
  if (!showsOtherDays) return;
  // A past date doesn't outlive a change of days, so call `SetHisDate` after `SetZstMode`, not
  // before it.
  m_pastDate = 0;
  m_life.forgetRequests();
  m_life.askNow();
}

void VyrZstView::setModeFlag(bool TrendMode::*flag, bool on) {
  TrendMode mode = m_chart->mode();
  mode.*flag = on;
  setMode(mode);
}

void VyrZstView::SetZstMode(TrendForm form) {
  TrendMode mode = m_chart->mode();
  mode.form = form;
  if (mode.showsPastDay()) mode.days = 1;
  setMode(mode);
}

// A number outside the range becomes 1 and not the nearest limit: 3 stays 3, but 0 and 6 both give
// one day. A past day is also shown alone.
void VyrZstView::SwitchZst_day(int days) {
  m_chart->CloseGgZstCross();
  TrendMode mode = m_chart->mode();
  mode.days = days >= 1 && days <= kMostTrendDays && !mode.showsPastDay() ? days : 1;
  setMode(mode);
}

// An answer is filed under the `m_pastDate` of the moment it arrives, so a request for the former
// date has to be dropped here. In other forms the date stays 0, which asks for the current day.
void VyrZstView::SetHisDate(int date) {
  m_pastDate = m_chart->mode().showsPastDay() ? date : 0;
  m_life.forgetRequests();
  m_chart->CleanScreen();
}

void VyrZstView::HideFtflag(bool hidden) { m_chart->HideFtFlag(hidden); }
void VyrZstView::UpdateDgtlflag(bool isTile) { setModeFlag(&TrendMode::isTile, isTile); }
void VyrZstView::SetZstDckFlag(bool leadsToStockPage) { setModeFlag(&TrendMode::leadsToStockPage, leadsToStockPage); }
void VyrZstView::ShowZoomFlag(bool wantsSideArrows) { setModeFlag(&TrendMode::wantsSideArrows, wantsSideArrows); }
void VyrZstView::setVcdelegate(Weak<VyrVCProtocol> page) { m_chart->vcdelegate = std::move(page); }
bool VyrZstView::IsMyView(const QWidget* view) const { return view == m_chart; }

void VyrZstView::changeScheme() {
  m_chart->ReinitWithBackColor();
  if (m_afterHours) m_afterHours->redraw();
}

void VyrZstView::dealTheDirection2(bool earlier) {
  if (m_chart->mode().showsPastDay()) send(m_delegate, &ZstDelegate::dealTheDirection2, earlier);
}

void VyrZstView::OnKcbPhZst() {
  const SecurityInfo& security = m_life.security();
  if (!m_afterHours) m_afterHours.reset(new VyrKcbPhZst);
  m_afterHours->InitWithGGInfos(security);
  VyrWindowController& window = VyrWindowController::sharedInstance();
  window.setM_delegate({});
  window.SetWindowTitle((security.name.isEmpty() ? QString() : security.name + "  ") + security.code +
                        "    盘后交易图");
  window.SetWindowFrame({0, 0, 550, 330});
  window.RunFeModal(m_afterHours.get(), this);
}

// The window controller is shared, so the window is closed only while it shows this host's view;
// otherwise it may belong to someone else.
void VyrZstView::closeAfterHours() {
  if (m_afterHours && m_afterHours->isVisible()) VyrWindowController::sharedInstance().CloseWindow();
}

// Without a market there is nobody to ask. When the auction is due it goes first, and
// `OnJhjjRecive` then requests the minutes, so they aren't sent here as well.
void VyrZstView::OnTimeExEc() {
  if (m_life.security().setcode < 0) return;
  if (m_chart->mode().showsSeveralDays())
    FetchZstInfo5();
  else if (m_chart->IsNeedQueryJhjj())
    FetchJhjjInfo();
  else
    FetchZstInfo();
  fetchOverlay();
  m_baseQuote.ask();
}

// There is one index to choose, so the button switches it on and off.
void VyrZstView::OnSelLayGp2() {
  // Any positive value counts as on and becomes 0; anything else becomes 1. The setting is shared,
  // not this chart's own, and is therefore saved.
  int& overlay = VyrCore::sharedInstance().GetCustomSetting().m_nautolayType_zst;
  overlay = overlay > 0 ? 0 : 1;
  saveSharedChoices();
  fetchOverlay();
}

void VyrZstView::fetchOverlay() {
  constexpr int ownSlot = 1;
  if (!m_chart->state().options.showsOverlay || !m_chart->state().IsRightLay2()) return;
  const auto [index, target] = trendAddressOf(exchangeIndexOf(m_life.security().setcode));
  // The separate slot keeps this request apart from the one for the minutes, which goes out in the
  // same round.
  m_life.send(marketdata::TrendDayRequest{.security = index}, target, {this, &VyrZstView::onOverlay}, ownSlot);
}

// The index is derived again from the current security. After a change within one exchange a late
// answer still fits; after a change to an exchange with another index it is dropped.
void VyrZstView::onOverlay(const Answer& answer) {
  const SecurityInfo index = exchangeIndexOf(m_life.security().setcode);
  if (const auto day = recordAbout<marketdata::TrendDayAnswer>(trendAddressOf(index).security, answer))
    m_chart->showMinute_LayZs(*day, index.name);
}

bool VyrZstView::asksUntilHalfPastThree() const { return m_chart->state().tradesLonger(); }

void VyrZstView::FetchZstInfo() {
  // A past day no longer changes, so once its minutes are in the chart the rounds send nothing
  // more for it.
  if (m_chart->mode().showsPastDay() && m_chart->state().dayOfMinute(0).date == m_pastDate) return;
  const auto [security, target] = trendAddressOf(m_life.security());
  const marketdata::TrendDayRequest request{
      .security = security, .date = m_pastDate, .untilHalfPastThree = asksUntilHalfPastThree()};
  m_life.send(request, target, {this, &VyrZstView::OnHQZstRecive});
}

void VyrZstView::FetchJhjjInfo() {
  const auto [security, target] = trendAddressOf(m_life.security());
  m_life.send(marketdata::CallAuctionRequest{.security = security}, target, {this, &VyrZstView::OnJhjjRecive});
}

void VyrZstView::FetchZstInfo5() {
  const auto [security, target] = trendAddressOf(m_life.security());
  const marketdata::TrendDaysRequest request{
      .security = security, .days = m_chart->mode().days, .untilHalfPastThree = asksUntilHalfPastThree()};
  m_life.send(request, target, {this, &VyrZstView::OnHQ5ZstRecive});
}

void VyrZstView::OnHQZstRecive(const Answer& answer) {
  const auto day = recordAbout<marketdata::TrendDayAnswer>(trendAddressOf(m_life.security()).security, answer);
  // The last whole minute of a cut answer would pass for the latest one. The next answer comes soon.
  if (day && !day->cut) m_chart->showHisMinute(*day, m_pastDate);
}

// The minutes are requested whether or not the request for the auction succeeded.
void VyrZstView::OnJhjjRecive(const Answer& answer) {
  const auto auction = recordAbout<marketdata::CallAuctionAnswer>(trendAddressOf(m_life.security()).security, answer);
  if (auction) m_chart->showJhjj(*auction);
  // A cut auction is shown as far as it goes and yet counts as a failure, like an answer that
  // can't be used.
  if (!auction || auction->cut) m_chart->noteAuctionFailure();
  // The host may have been hidden while the auction was under way. It then asks nothing, and the
  // round that follows its return fetches the minutes.
  if (m_life.isOnScreen()) FetchZstInfo();
}

void VyrZstView::OnHQ5ZstRecive(const Answer& answer) {
  const auto days = recordAbout<marketdata::TrendDaysAnswer>(trendAddressOf(m_life.security()).security, answer);
  if (days && !days->cut) m_chart->show5Minute(*days);
}
