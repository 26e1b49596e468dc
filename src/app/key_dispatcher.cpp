/*
 * Takes a key press through a fixed row of checks: an open modal window, the limit on held keys, a
 * floating window, and only then the switch that picks a handler. Handlers ask currentKline and
 * currentTrend which chart has the keys, and fall back to lists or the order ticket. They act by
 * posting a notice or by calling the application, and the order of the two matters where windows
 * close. The time of the last accepted key is the one piece of state kept here.
 */
#include "app/key_dispatcher.h"

#include <QApplication>
#include <QKeyEvent>
#include <QWidget>
#include <algorithm>

#include "platform/base/notifications.h"
#include "platform/presses.h"
#include "securities/market_numbers.h"
#include "ui/quotes/panels/order_book_view.h"
#include "ui/shell/shell_notices.h"
#include "ui/trading/forms/ticket_base.h"
#include "ui/trading/grid/trade_grid.h"
#include "ui/widgets/list_notices.h"
#include "ui/widgets/quote_table.h"
#include "ui/widgets/windows/title_bar_window.h"

namespace {

// A repeat exactly at the limit passes: after a key at 1000, one at 1099 is dropped and one at
// 1100 accepted.
constexpr quint64 kRepeatMilliseconds = 100;

// The number itself is sent, as text: klineUp goes out as "1" and trendRight as "6". Reordering
// the names changes what receivers get.
enum class Arrow { klineUp = 1, klineDown, klineLeft, klineRight, trendLeft, trendRight };

// The chart goes along as the notice's object, so that an observer can tell which chart is meant.
template <class Chart>
void postArrow(QLatin1String name, const Chart* chart, Arrow arrow) {
  NotificationCenter::shared().post(name, chart, {{"ARROWKEY", QString::number(int(arrow))}});
}

void postKey(QLatin1String name) { NotificationCenter::shared().post(name); }

void postListArrow(bool up, QWidget* list) {
  NotificationCenter::shared().post(up ? notice::kListArrowUp : notice::kListArrowDown, list);
}

// Closes the cross-hair of a chart that doesn't get the keys (beside a list or under another chart). False when there
// is none.
bool closeOtherCrossHair() {
  // The search stops at the first chart that reports a closed cross-hair, so one key press closes
  // one at most. It covers the widgets of all windows, not just the active one.
  return std::ranges::any_of(QApplication::allWidgets(), [](QWidget* widget) {
    if (!widget->isVisible()) return false;
    if (auto* kline = dynamic_cast<GgFxtDelegate*>(widget)) return kline->CloseGgFxtCross();
    auto* trend = dynamic_cast<GgZstDelegate*>(widget);
    return trend && trend->CloseGgZstCross();
  });
}

// On screen in the active window; null when it has none.
template <class Part>
Part* shownPart() {
  const QWidget* window = QApplication::activeWindow();
  for (QWidget* widget : window ? window->findChildren<QWidget*>() : QWidgetList())
    if (auto* part = dynamic_cast<Part*>(widget); part && part->isVisible()) return part;
  return nullptr;
}

// The selected one of the list that has the keys, or else the one in the ticket. While that is empty, it is the one in
// the order book of a page of orders.
SecurityInfo securityOfOrders(bool isPageOfOrders) {
  // The focus may be on a child of the grid, so the walk goes up through the parents. A grid
  // without a selection doesn't end it.
  for (const QWidget* part = QApplication::focusWidget(); part; part = part->parentWidget())
    if (const auto* list = dynamic_cast<const TradeGrid*>(part); list && !list->selectedSecurity().isEmpty())
      return list->selectedSecurity();
  // A ticket with an empty code counts as no ticket, and the order book is tried next.
  auto* ticket = shownPart<OrderTicketBase>();
  if (ticket && !ticket->lookup().security().code.isEmpty())
    return SecurityInfo::fromMap(ticket->lookup().shownSecurity());
  const auto* book = isPageOfOrders ? shownPart<OrderBookView>() : nullptr;
  if (!book) return {};
  return {.code = book->security().code, .setcode = book->security().market, .name = book->security().name};
}

}  // namespace

void KeyDispatcher::ProcesskeyDown(const QKeyEvent& event, Source source, QWidget* view) {
  if (QApplication::activeModalWidget() || isTooSoon(event)) return;
  // Only accepted keys set the time. With repeats every 30 ms after a key at 1000, those at 1030,
  // 1060 and 1090 are dropped and 1120 passes. If dropped ones were recorded too, each would be
  // only 30 ms after the last and a held key would never pass again.
  m_lastKeyTime = event.timestamp();
  if (isForFloatingWindow(event, source, view)) return;

  const int key = event.key();
  switch (key) {
    case Qt::Key_Return:
    case Qt::Key_Enter: return OnReturn();
    case Qt::Key_Escape: return OnEscape();
    case Qt::Key_F1: m_application.CloseOtherWindow(); return postKey(notice::kKeyF1);
    case Qt::Key_F3: return showIndex("999999", securities::kShanghai, "上证指数");
    case Qt::Key_F4: return showIndex("399001", securities::kShenzhen, "深证成指");
    case Qt::Key_F5: return OnStockPageKey(notice::kActionF5, source);
    case Qt::Key_F6: m_application.CloseOtherWindow(); return postKey(notice::kActionF6);
    case Qt::Key_F9: return OnStockPageKey(notice::kActionF9, source);
    case Qt::Key_F10: return OnStockPageKey(notice::kActionF10, source);
    case Qt::Key_Left:
    case Qt::Key_Right: return OnSideways(key == Qt::Key_Left);
    case Qt::Key_Up:
    case Qt::Key_Down:
      // On macOS Qt reports the Command key as ControlModifier and the Control key as
      // MetaModifier, so testing both accepts either.
      if (event.modifiers() & (Qt::ControlModifier | Qt::MetaModifier))
        return OnPageKey(key == Qt::Key_Up, source, view);
      return OnUpOrDown(key == Qt::Key_Up, view);
    case Qt::Key_PageUp:
    case Qt::Key_PageDown: return OnPageKey(key == Qt::Key_PageUp, source, view);
    default: return OnCharacter(event, source);
  }
}

bool KeyDispatcher::isTooSoon(const QKeyEvent& event) const {
  // Up and Down are exempt only while the K-line has the keys; in a list they are limited like
  // other keys.
  const bool zooms = currentKline() && (event.key() == Qt::Key_Up || event.key() == Qt::Key_Down);
  return event.isAutoRepeat() && !zooms && event.timestamp() - m_lastKeyTime < kRepeatMilliseconds;
}

// True means that the key is used up; false lets the page behind have it. The window is that of
// the view if one is given, else the active one.
bool KeyDispatcher::isForFloatingWindow(const QKeyEvent& event, Source source, QWidget* view) {
  auto* window = dynamic_cast<CalmothEx*>(view ? view->window() : QApplication::activeWindow());
  if (!window || source == Source::tradeTable) return false;
  const QList<QWidget*> parts = window->findChildren<QWidget*>();
  const bool hasLists = std::ranges::any_of(
      parts, [](QWidget* part) { return part->isVisible() && dynamic_cast<NSRightClickSelTableView*>(part); });
  switch (event.key()) {
    case Qt::Key_Escape: return window->close(), true;
    case Qt::Key_Return:
    case Qt::Key_Enter:
      if (hasLists) postKey(notice::kListEnter);
      return true;
    case Qt::Key_Left:
    // With lists in the window these keys are swallowed without effect, so that they don't move
    // the chart behind it.
    case Qt::Key_Right: return hasLists;
    case Qt::Key_Up:
    case Qt::Key_Down:
      // False for Ctrl sends the key on to the switch, which turns it into a page key for the same
      // view.
      if (!hasLists || event.modifiers() & (Qt::ControlModifier | Qt::MetaModifier)) return false;
      return postListArrow(event.key() == Qt::Key_Up, view), true;
    default: return false;
  }
}

// Null unless the tab is the right one and the chart itself says that it is the current one.
// Callers read null as "try the next receiver".
GgFxtDelegate* KeyDispatcher::currentKline() const {
  return m_application.IsGgGnTab() && send(m_ggfxtDelegate, &GgFxtDelegate::IsNowFxtGn) ? m_ggfxtDelegate.get()
                                                                                        : nullptr;
}

GgZstDelegate* KeyDispatcher::currentTrend() const {
  return m_application.IsGgGnTab() && send(m_ggzstDelegate, &GgZstDelegate::IsNowZstGn) ? m_ggzstDelegate.get()
                                                                                        : nullptr;
}

void KeyDispatcher::OnCharacter(const QKeyEvent& event, Source source) {
  const int key = event.key();
  // Qt numbers these keys in unbroken runs, so two comparisons are enough. Shift isn't among the
  // shortcut modifiers below, so a capital letter still counts as typing.
  const bool isLetter = key >= Qt::Key_A && key <= Qt::Key_Z, isDigit = key >= Qt::Key_0 && key <= Qt::Key_9;
  const bool isShortcut = event.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
  if ((!isLetter && !isDigit) || isShortcut || event.text().isEmpty()) return;
  // A list of trading in a window of its own is to choose from, and belongs to the ticket behind it.
  const bool isChoice = source == Source::tradeTable && dynamic_cast<CalmothEx*>(QApplication::activeWindow());
  // The form is asked first, and even when the key comes from a list to choose from. The quick
  // search opens only if the form has refused the key.
  if (!giveToForm(event) && !isChoice) m_application.PopKeyGuy(false, {}, event.text().left(1));
}

void KeyDispatcher::OnReturn() {
  if (const GgFxtDelegate* kline = currentKline()) {
    if (kline->IsCrossShowFlag()) return NotificationCenter::shared().post(notice::kKlineEnter, kline);
    return postKey(notice::kActionF5);
  }
  const GgZstDelegate* trend = currentTrend();
  if (!trend) return postKey(notice::kListEnter);
  // While the trend chart shows its cross-hair, Return does nothing.
  if (!trend->IsCrossShowFlag()) postKey(notice::kActionF5);
}

void KeyDispatcher::OnEscape() {
  // Each press undoes one thing: the current chart's cross-hair, then another one, and only then
  // windows and ticket.
  if (GgFxtDelegate* kline = currentKline(); kline && kline->CloseGgFxtCross()) return;
  if (GgZstDelegate* trend = currentTrend(); trend && trend->CloseGgZstCross()) return;
  if (closeOtherCrossHair()) return;
  // Looked up before the windows close, because shownPart searches the active window and closing
  // may change which one that is.
  auto* ticket = shownPart<OrderTicketBase>();
  m_application.CloseOtherWindow();
  ticket ? ticket->cleanscreen() : m_application.SwitchToLastTabBar();
}

void KeyDispatcher::OnSideways(bool toLeft) {
  if (const GgFxtDelegate* kline = currentKline())
    postArrow(toLeft ? notice::kKlineLeft : notice::kKlineRight, kline, toLeft ? Arrow::klineLeft : Arrow::klineRight);
  else if (const GgZstDelegate* trend = currentTrend())
    postArrow(toLeft ? notice::kTrendLeft : notice::kTrendRight, trend, toLeft ? Arrow::trendLeft : Arrow::trendRight);
}

// Only the K-line is asked, so with the trend chart in front these keys go to the list.
void KeyDispatcher::OnUpOrDown(bool up, QWidget* view) {
  if (const GgFxtDelegate* kline = currentKline())
    postArrow(up ? notice::kKlineUp : notice::kKlineDown, kline, up ? Arrow::klineUp : Arrow::klineDown);
  else
    postListArrow(up, view);
}

void KeyDispatcher::OnPageKey(bool up, Source source, QWidget* view) {
  if (source != Source::tradeTable)
    NotificationCenter::shared().post(up ? notice::kListPageUp : notice::kListPageDown, view);
}

// A page of lists opens its chosen row first, whichever of its parts has the focus, so that the key acts on that
// security; a ticket opens its own one. A list in a floating window must get the key before that window closes.
void KeyDispatcher::OnStockPageKey(QLatin1String action, Source source) {
  const bool showsLists = source == Source::window && !m_application.IsGgGnTab() && !m_application.IsJyGnTab();
  const bool isOfList = source == Source::quoteList;
  // A key from a quote list skips this lookup, so that its own row wins over a ticket that is also
  // on screen.
  const SecurityInfo ordered = isOfList ? SecurityInfo() : securityOfOrders(m_application.IsJyGnTab());
  const bool opensRow = ordered.isEmpty() && (isOfList || showsLists);
  if (opensRow) postKey(notice::kListEnter);
  m_application.CloseOtherWindow();
  if (!ordered.isEmpty()) {
    postSecurityOpened(ordered.code, ordered.setcode);
    m_application.SWitchGg(ordered.code, ordered.setcode, ordered.name);
  }
  // With a known security the action follows at once. With a row it waits for afterPress, so that
  // the row has been opened before the action asks for its security. F10 in a quote list thus
  // posts the list's Return, closes the windows and posts F10 last.
  if (!opensRow) return postKey(action);
  afterPress({this, [action] { postKey(action); }});  // the row opens in the same way
}

// The market goes with the code because a code alone can be ambiguous: 000001 is an index in
// Shanghai and a share in Shenzhen.
void KeyDispatcher::showIndex(const QString& code, int setcode, const QString& name) {
  m_application.CloseOtherWindow();
  postSecurityOpened(code, setcode);
  m_application.SWitchGgToZst(code, setcode, name);
}
