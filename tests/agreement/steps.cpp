/*
 * Plays a user at random: choose names the next step as text and play carries it out, so a run can
 * be given by a seed or by the list of its steps. Places to click are gathered from the widgets in
 * sight, once to choose one and again to click it, since the window may have changed in between.
 * play also notes which security the page has to show afterwards, if the step promises one. Modal
 * dialogs are closed as they appear, by an event filter on the whole application.
 */
#include "agreement/steps.h"

#include <QTableView>
#include <QTimer>

#include "support/visible_parts.h"
#include "ui/charts/parts/period_tabs.h"
#include "ui/quotes/lists/stock_grid.h"
#include "ui/trading/grid/trade_grid.h"
#include "ui/widgets/label.h"
#include "ui/widgets/segment_bar.h"

namespace {

// The last three are the commands of F3, F4 and F6.
const QStringList kTyped{"600000", "000001", "600036", "510050", "300001", "830799",
                         "113001", "999999", "03",     "04",     "06"};
const QStringList kKeys{"Return", "Esc",  "Up",     "Up", "Down", "Down", "Left",
                        "Right",  "PgUp", "PgDown", "F5", "F5",   "F10"};
const QStringList kMarket{"advance 3",          "advance 20",         "advance 60",
                          "price 600000 27.50", "price 600000 28.60", "fault role=quotes from=1 times=3 delay 700"};
const QStringList kSizes{"1366 768", "1920 1040"};
// Rows more often than what leads away from them.
const QStringList kPlaces{"page", "tab", "tab",     "period",  "row",     "row",     "row",  "row",
                          "row",  "row", "holding", "holding", "holding", "account", "entry"};

constexpr int kAccountSelector = 191;

}  // namespace

Steps::Steps(ProgramFixture& program, std::uint64_t seed) : Chance(seed), m_program(program) {
  qApp->installEventFilter(this);
}

bool Steps::eventFilter(QObject* object, QEvent* event) {
  auto* widget = event->type() == QEvent::Show && object->isWidgetType() ? static_cast<QWidget*>(object) : nullptr;
  // The close waits for the event loop, as the dialog is still being shown here. With the widget
  // as its context the call lapses if the dialog is gone by then.
  if (widget && widget->isModal()) QTimer::singleShot(0, widget, &QWidget::close);
  return false;
}

// --- places to click ---

QWidget& Steps::front() const {
  // An open menu takes the input first, so nothing behind it counts as a place until it is closed.
  if (QWidget* menu = QApplication::activePopupWidget()) return *menu;
  QWidget* active = QApplication::activeWindow();
  return active && active->isVisible() ? *active : m_program.window();
}

Steps::Places Steps::places() const {
  Places places;
  QWidget* window = &front();
  if (auto* menu = qobject_cast<QMenu*>(window))
    for (QAction* entry : menu->actions())
      places["entry " + entry->text()] = {menu, menu->actionGeometry(entry).center()};

  for (VyrMacTabBarItem* tab : partsInSight<VyrMacTabBarItem>(window))
    places["page " + tab->itemTitle()] = {tab, tab->rect().center()};
  places.erase("page 资讯");  // of the web
  for (TabrelControl* bar : partsInSight<TabrelControl>(window))
    for (int tab = 0; const QString& title : bar->sectionTitles())
      places["tab " + title] = {bar, bar->segmentRect(tab++).center().toPoint()};
  for (EFxtSegment* bar : partsInSight<EFxtSegment>(window))
    for (int tab = 0; tab < bar->GetSegNum(); ++tab)
      places["period " + bar->GetTitle(tab)] = {bar, bar->tabFrame(tab).center().toPoint()};

  // The lists are numbered because one security may stand in several: "row 600000 2" is in the
  // second. A row without a stock ends the list.
  for (int number = 1; StockGrid * list : partsInSight<StockGrid>(window)) {
    for (int row = std::max(list->GetFirstRow(), 0); const StockRow* stock = list->stockAt(row); ++row)
      places[QString("row %1 %2").arg(stock->stock.code).arg(number)] = {
          list->viewport(), list->visualRect(list->model()->index(row, 0)).center()};
    ++number;
  }
  for (const TradeGrid* list : partsInSight<TradeGrid>(window))
    for (int row = 0; list->table() && row < list->table()->model()->rowCount(); ++row)
      places[QString("holding %1").arg(row + 1)] = {
          list->table()->viewport(), list->table()->visualRect(list->table()->model()->index(row, 1)).center()};
  for (NSLabelEx* label : partsInSight<NSLabelEx>(window))
    if (label->tag() == kAccountSelector) places["account"] = {label, label->rect().center()};

  // A widget can be in sight while its row or tab is scrolled out of it; a click there would miss.
  std::erase_if(places, [](const auto& each) { return !each.second.widget->rect().contains(each.second.at); });
  return places;
}

// --- steps ---

QString Steps::choose() {
  // The step before the last: after A and B comes A, then B again. The chances below apply to what
  // is left: 15 percent of the remaining 60 make 9.
  if (m_played.size() > 1 && percent(40)) return m_played[m_played.size() - 2];
  if (percent(15)) return "key " + oneOf(kKeys);
  if (percent(5)) return "type " + oneOf(kTyped);
  if (percent(5)) return "market " + oneOf(kMarket);
  if (percent(2)) return "size " + oneOf(kSizes);

  if (QApplication::activePopupWidget() && percent(75)) return "key Esc";

  const Places all = places();
  if (all.empty()) return "key Esc";
  QStringList names;
  // Draws kinds until one is present. This comes to an end because the names in places all begin
  // with a kind from kPlaces.
  while (names.empty())
    for (const QString kind = oneOf(kPlaces); const auto& [name, place] : all)
      if (name.startsWith(kind)) names << name;
  const QString name = oneOf(names);
  // Only a double click puts a holding into the ticket.
  const QStringList ways{"click", "click", "click", "open", "menu"};
  return (name.startsWith("holding") ? "open" : oneOf(ways)) + ' ' + name;
}

void Steps::play(const QString& step) {
  const QString what = step.section(u' ', 0, 0), rest = step.section(u' ', 1);
  m_played << step;
  m_wanted.clear();
  // This platform forgets it when a menu closes.
  if (!QGuiApplication::focusWindow()) m_input.then([this] { front().activateWindow(); });
  if (what == "key") {
    m_input.press(QKeySequence(rest)[0].key());
  } else if (what == "type") {
    // Asked before typing, which may change the answer. A code of six digits promises its page
    // when typed into the main window while IsJyGnTab is false; 03 or 06 is a command and promises
    // no security.
    const bool opensIt = &front() == &m_program.window() && !m_program.application->IsJyGnTab();
    if (opensIt && rest.size() == 6) m_wanted = rest;
    m_input.type(rest);
    m_input.press(Qt::Key_Return);
  } else if (what == "market") {
    m_program.market.run(rest.toStdString());
  } else if (what == "size") {
    m_program.window().resize(rest.section(u' ', 0, 0).toInt(), rest.section(u' ', 1).toInt());
  } else {
    click(what, rest);
  }
  // Events are processed after each input, so the program can react to one before the next
  // arrives.
  for (; !m_input.isEmpty(); QCoreApplication::processEvents()) m_input.giveNext();
}

// Nothing when there is no such place now.
void Steps::click(const QString& way, const QString& name) {
  const Places all = places();
  const auto found = all.find(name);
  if (found == all.end()) return;
  // The second word is the code: "row 600000 1" gives 600000. It is set after the search, so a row
  // that has vanished raises no expectation.
  if (name.startsWith("row")) m_wanted = name.section(u' ', 1, 1);
  const auto& [widget, at] = found->second;
  m_input.click(widget, at, way == "menu" ? Qt::RightButton : Qt::LeftButton, way == "open" ? 2 : 1);
}
