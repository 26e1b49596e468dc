// The whole program at ten o'clock on a quiet market, and what a user does to order: log in, open a page, confirm.
#pragma once

#include <gtest/gtest.h>

#include <QTableView>

#include "support/login_typing.h"
#include "support/program_fixture.h"
#include "support/ticket_typing.h"
#include "ui/widgets/segment_bar.h"

struct OrderFixture : ProgramFixture {
  using enum TicketItem;

  explicit OrderFixture(const market::Options& options = {}) : ProgramFixture(options) { market.run("quiet"); }

  [[nodiscard]] bool logIn(const QString& account, const QString& way = "普通资金账号") {
    if (!application && !launch()) return false;
    if (application->menuBar()) application->PopTradeLoginWindow2();
    LoginTyping{application->tradeLogin()}.logIn(account, "123456", way);
    if (!reaches([&] { return !application->tradeLogin().window().isVisible(); })) return false;
    showAndSettle(window());
    window().activateWindow();
    return true;
  }

  // Opens a page by the title of its function tab and those of the segments below that, from the top bar down.
  [[nodiscard]] bool open(const QStringList& path) {
    if (!clickTab(path.first())) return false;
    TabrelControl* above = nullptr;
    for (const QString& title : path.mid(1)) {
      std::vector<TabrelControl*> bars = allShown<TabrelControl>();
      std::ranges::stable_sort(bars, {}, [](const QWidget* each) { return each->mapToGlobal(QPoint()).y(); });
      const auto bar = std::ranges::find_if(bars, [&](TabrelControl* each) {
        const bool isBelow = !above || (each != above && above->parentWidget()->isAncestorOf(each));
        return isBelow && each->sectionTitles().contains(title);
      });
      if (bar == bars.end()) return false;
      above = *bar;
      const QRectF segment = above->segmentRect(int(above->sectionTitles().indexOf(title)));
      click(above, segment.center().toPoint());
      settle();
    }
    return true;
  }

  static TicketTyping user() { return {*shown<OrderTicketBase>()}; }
  [[nodiscard]] static bool comesTo(TicketItem item, const QString& text) {
    return reaches([&] { return user().text(item) == text; });
  }
  // Types a code into the ticket and waits for all that the ticket asks the broker about it.
  [[nodiscard]] static bool enter(const QString& security) {
    user().type(code, security);
    SecurityLookup& lookup = user().ticket.lookup();
    return reaches([&] { return !lookup.funds().isEmpty() && !lookup.isMaximumDue(); });
  }
  // Waits for a row with a cell of this text in any visible list, or in those of `window`, and gives the texts of all
  // its cells; with `picks` it double-clicks the row.
  static QStringList rowWith(const QString& text, bool picks = false, const QWidget* window = nullptr) {
    QStringList cells;
    (void)reaches([&] {
      for (QTableView* table : allShown<QTableView>()) {
        const QAbstractItemModel& rows = *table->model();
        for (int row = 0; row < rows.rowCount() && (!window || table->window() == window); ++row) {
          cells.clear();
          for (int column = 0; column < rows.columnCount(); ++column)
            cells << rows.index(row, column).data().toString();
          if (!cells.contains(text)) continue;
          const QPoint at = table->visualRect(rows.index(row, 1)).center();
          if (picks) QTest::mouseClick(table->viewport(), Qt::LeftButton, {}, at);
          if (picks) QTest::mouseDClick(table->viewport(), Qt::LeftButton, {}, at);
          return true;
        }
      }
      cells.clear();
      return false;
    });
    return cells;
  }
  [[nodiscard]] static bool pick(const QString& text, const QWidget* window = nullptr) {
    return !rowWith(text, true, window).isEmpty();
  }
  static QString nextAlert(const QString& button = "确定") {
    // The login window is modal, too.
    const auto isOpen = [] { return qobject_cast<QMessageBox*>(QApplication::activeModalWidget()) != nullptr; };
    return reaches(isOpen) ? answerAlert(button) : QString();
  }
  // Presses the order button and agrees. Gives the texts of the question and of the report.
  QString confirm() {
    user().click(order);
    const QString question = nextAlert();
    return question + '\n' + nextAlert();
  }
  // The values of these fields in the last request with this function number, separated by blanks.
  std::string sent(int function, std::initializer_list<int> fields) {
    std::vector<market::Seen> all = market.seen({.function = function});
    std::string values;
    for (const int field : fields)
      values += (values.empty() ? "" : " ") + (all.empty() ? "?" : all.back().fields[field]);
    return values;
  }
  std::size_t orders() { return market.seen({.function = 202}).size(); }
};

inline testing::AssertionResult says(const QString& text, const QStringList& parts) {
  for (const QString& part : parts)
    if (!text.contains(part))
      return testing::AssertionFailure() << part.toStdString() << " not in " << text.toStdString();
  return testing::AssertionSuccess();
}
