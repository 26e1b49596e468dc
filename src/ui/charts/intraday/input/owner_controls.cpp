// The controls that only some owners of a trend chart ask for: periods beyond the days, the order book beside the
// prices, an overlaid index, and the buttons that lead elsewhere.
#include <algorithm>

#include "ui/charts/intraday/painting/controls.h"
#include "ui/charts/intraday/trend_chart.h"
#include "ui/charts/kline/controls/period_bar.h"
#include "ui/charts/parts/image_buttons.h"
#include "ui/charts/parts/quote_caption.h"
#include "ui/charts/parts/shared_choices.h"
#include "ui/shell/core/core_object.h"

// --- periods ---

PeriodChoice EVyrZstView::periodChoice() const {
  // Built anew on every call from the settings and the mode. placeDayTabs and OnClick both rely on
  // it, so a clicked index means the cell that was shown as long as neither has changed in
  // between.
  PeriodChoice choice = standardPeriods({.inChinese = VyrCore::sharedInstance().GetCustomSetting().bminute_fen,
                                         .hasFiveDays = mode().hasFiveDayTab,
                                         .hasUnderlying = mode().hasUnderlyingTab,
                                         .hasLongPeriods = true});
  // Outside landscape the strip keeps the first cell, and the second where the mode has the
  // five-day tab. `further` is left as it is.
  if (mode().form != TrendForm::landscape) choice.cells.resize(mode().hasFiveDayTab ? 2 : 1);
  return choice;
}

// Compares the wanted titles and width with what the strip has and resets just what differs, so
// that repeated layouts leave an unchanged strip alone.
void EVyrZstView::placeDayTabs() {
  constexpr int dayTabWidth = 52;
  m_dayTabs->setVisible(mode().hasDayTabs());
  if (!mode().hasDayTabs()) return;
  const PeriodChoice choice = periodChoice();
  QStringList titles, shown;
  for (const EVyrSegDict1& cell : choice.cells) titles << cell.name;
  for (int tab = 0; tab < m_dayTabs->GetSegNum(); ++tab) shown << m_dayTabs->GetTitle(tab);
  // In landscape the cells share the row evenly in whole pixels: 600 for 7 cells gives 85 each and
  // leaves 5 over.
  const int width =
      mode().form == TrendForm::landscape ? int(m_geometry.tabRow.width()) / int(titles.size()) : dayTabWidth;
  m_dayTabs->setFrame(m_geometry.tabRow);
  if (shown != titles) m_dayTabs->ResetTitle(titles, 0);
  if (m_dayTabs->tabFrame(0).width() != width) m_dayTabs->SetSegWidth(width);
  // Segment 1 stands for five days only where the mode has that tab, hence the second condition.
  m_dayTabs->SelSegment(mode().showsSeveralDays() && mode().hasFiveDayTab ? 1 : 0);
}

// The flag decides both how many cells periodChoice keeps and which one placeDayTabs selects, so
// it is changed through setMode like the rest of the mode.
void EVyrZstView::ResetZqTitle(bool hasFiveDayTab) {
  TrendMode changed = mode();
  changed.hasFiveDayTab = hasFiveDayTab;
  setMode(changed);
}

void EVyrZstView::OnClick(int, int index) {
  const PeriodChoice choice = periodChoice();
  // A negative index turns into a huge unsigned one and is refused here as well.
  if (std::size_t(index) >= choice.cells.size()) return;
  redraw();  // the strip has highlighted the clicked cell, even if it isn't a number of days
  const EVyrSegDict1& cell = choice.cells[std::size_t(index)];
  // The cell for more periods opens a menu at its lower left corner, and the entry chosen there
  // takes the same path as a clicked cell.
  if (cell.html != barCommand::more) return runPeriodCommand(cell);
  popUpPeriods(*m_dayTabs, m_dayTabs->tabFrame(index).bottomLeft().toPoint(), choice.further,
               [this](const EVyrSegDict1& entry) { runPeriodCommand(entry); });
}

// Tries the command as a candlestick period first, then as one of the named commands. Whatever is
// left counts as a number of days: kMostTrendDays for the five-day command and 1 for anything
// else.
void EVyrZstView::runPeriodCommand(const EVyrSegDict1& entry) {
  const QString& command = entry.html;
  if (const auto period = periodNamed(command, entry.ncustomvalue))
    return send(m_delegate, &ZstDelegate::switchToFxt3, *period);
  if (command == barCommand::underlying) return send(m_delegate, &ZstDelegate::switchToBdFxt);
  if (command == barCommand::previous) return send(m_delegate, &ZstDelegate::SwitchPreZst);
  if (command == barCommand::next) return send(m_delegate, &ZstDelegate::SwitchNextZst);
  send(m_delegate, &ZstDelegate::OnDaysChosen, command == barCommand::fiveDays ? kMostTrendDays : 1);
}

// --- the order book ---

void EVyrZstView::AddMmpView(View* book, View* tabs, View* trades) {
  // From here on RemoveMMP may delete the three views, so whoever passes them in must not delete
  // them too or use them after that call.
  m_sidePanel = {book, tabs, trades};
  for (View* view : {book, tabs, trades}) addSubview(view);
  m_state.hasSidePanel = true;
  redraw();
}

// Clearing the pointers makes a second call harmless, since deleting null does nothing. With
// hasSidePanel off, trendGeometryOf gives the width back to the panes.
void EVyrZstView::RemoveMMP() {
  for (View* view : {m_sidePanel.book, m_sidePanel.tabs, m_sidePanel.trades}) delete view;
  m_sidePanel = {};
  m_state.hasSidePanel = false;
  redraw();
}

void EVyrZstView::OnPkSegChange(int index) {
  // Tab 0 is the order book; any other shows the trades.
  m_sidePanel.showsTrades = index != 0;
  redraw();
}

// Markets that quote one level need no tabs: their book is two rows above the trades.
void EVyrZstView::placeSidePanel() {
  constexpr int deepHongKongMarket = 43;
  constexpr double shortBook = 40;
  if (!m_state.hasSidePanel) return;
  const QRectF& room = m_geometry.sidePanel;
  const TrendMarket market = m_state.security.marketKind();
  // Hong Kong counts as shallow unless the security is of the deep market or the level 2 flag is
  // set.
  const bool isShallowHongKong = market == TrendMarket::hongKong && m_state.security.market != deepHongKongMarket &&
                                 !VyrCore::sharedInstance().GetGgL2Hqflag();
  const bool isPlain = !m_state.options.brokerEdition &&
                       (market == TrendMarket::futures || market == TrendMarket::foreignShares || isShallowHongKong);
  const double tabHeight = picture().metrics.GGKTab_Height, edge = picture().metrics.GGKPanKou_Edge;
  // The trades, and a book under tabs, start below the top strip: 42 down in the plain layout,
  // else the height of the tabs.
  const QRectF below = room.adjusted(0, isPlain ? shortBook + 2 : tabHeight, 0, 0);
  // trendGeometryOf leaves the room empty for forms without a side panel. The views are then
  // hidden and keep their last frame.
  const auto place = [&](View* view, const QRectF& frame, bool isShown) {
    view->setVisible(isShown && !room.isEmpty());
    if (!room.isEmpty()) view->setFrame(frame);
  };
  place(m_sidePanel.tabs, {room.x() + edge, room.y(), room.width() - 2 * edge, tabHeight}, !isPlain);
  // In the plain layout book and trades are both visible, one above the other. Otherwise they
  // share the same frame and showsTrades picks one of them.
  place(m_sidePanel.book, isPlain ? QRectF(room.x(), room.y(), room.width(), shortBook) : below,
        isPlain || !m_sidePanel.showsTrades);
  place(m_sidePanel.trades, below, isPlain || m_sidePanel.showsTrades);
}

// --- buttons ---

void EVyrZstView::addOwnerButtons() {
  const OwnerActions actions{.chooseOverlay = {this, [this] { send(m_delegate, &ZstDelegate::OnSelLayGp2); }},
                             .dropOverlay = {this, &EVyrZstView::OnLayNameClick},
                             .showSeats = {this, &EVyrZstView::OnSeatsClick},
                             .expand = {this, &EVyrZstView::OnclickHp},
                             .enterFullScreen = {this, &EVyrZstView::OnFullScreen},
                             .showKlines = {this, [this] { send(m_delegate, &ZstDelegate::SwitchFxtView); }}};
  // The buttons join m_labels, where buttonAt finds them and onClick runs their actions.
  std::ranges::move(ownerControls(picture(), actions), std::back_inserter(m_labels));
  const QRectF& caption = m_geometry.caption;
  // A past day gets the close button unless it has the candlestick button; any other chart gets it
  // when it has day tabs.
  if (!caption.isEmpty() && (mode().showsPastDay() ? !mode().hasKlineButton : mode().hasDayTabs()))
    m_labels.push_back(closeButtonLabel(caption.width(), caption.height(), mode().form == TrendForm::landscape,
                                        {this, &EVyrZstView::OnExitFullScreen}));
}

void EVyrZstView::OnLayNameClick() {
  // The choice is cleared and saved before the delegate hears of it, so a delegate that reads the
  // settings finds the new value.
  VyrCore::sharedInstance().GetCustomSetting().m_nautolayType_zst = 0;
  saveSharedChoices();
  send(m_delegate, &ZstDelegate::ClearLayZs2);
}

void EVyrZstView::OnSeatsClick() {
  send(vcdelegate, &VyrVCProtocol::OnPushVC,
       PageMessage{{"MSGTYPE", "GGZXXQ"}, {"ZQSETCODE", m_state.security.market}, {"ZQCODE", m_state.security.code}});
}

void EVyrZstView::OnL2Expand(bool isExpanded) {
  if (!mode().offersExpanding) return;
  TrendMode changed = mode();
  changed.isExpanded = isExpanded;
  // A pane can't stay maximised once the chart is collapsed.
  if (!isExpanded) changed.maximisedPane.reset();
  setMode(changed);
}

void EVyrZstView::OnclickHp() {
  CloseGgZstCross();
  OnL2Expand(!mode().isExpanded);
  // The mode is read again after the change: where it doesn't offer expanding, OnL2Expand did
  // nothing and the delegate is told the old state.
  send(m_delegate, &ZstDelegate::OnZstL2Expand, mode().isExpanded);
}

void EVyrZstView::OnFullScreen() {
  CloseGgZstCross();
  send(m_delegate, &ZstDelegate::OnZstSingleClick);
}

void EVyrZstView::OnExitFullScreen() {
  CloseGgZstCross();
  // What closing means depends on the chart: the present day reports a double click, a past day
  // that is named goes to the candlesticks with a default period, and other past days leave the
  // history.
  if (!mode().showsPastDay()) return send(m_delegate, &ZstDelegate::OnZstDoubleClick);
  if (mode().namesPastDay) return send(m_delegate, &ZstDelegate::switchToFxt3, KlinePeriod());
  send(m_delegate, &ZstDelegate::OnExitHisZst);
}
