// Holds every price on screen against the market's own.
#pragma once

#include <QTime>
#include <cmath>
#include <functional>

#include "support/program_fixture.h"
#include "ui/charts/intraday/trend_chart.h"
#include "ui/charts/kline/kline_chart.h"
#include "ui/quotes/lists/stock_grid.h"
#include "ui/quotes/panels/order_book_view.h"
#include "ui/quotes/panels/trade_list_view.h"
#include "ui/quotes/quotepanel/quote_panel.h"
#include "ui/trading/forms/ticket_base.h"
#include "ui/widgets/windows/index_strip.h"

// The constructor does all the work, and the caller then reads the three public results. Each
// check takes the security that a widget shows, asks the market about it through truthOf and hands
// pairs of numbers to expect. Widgets without a security are mostly skipped, so an empty `wrong`
// proves little unless figures were compared.
class ShownPrices {
 public:
  // `ask` gives the market's answer to a command. Its clock must stand.
  explicit ShownPrices(std::function<QString(const QString&)> ask) : m_ask(std::move(ask)) {
    // The second word of the answer, read as a number. It must be set before the checks, which
    // hold the charts' dates against it.
    m_date = m_ask("time").section(u' ', 1, 1).toInt();
    checkAll(&ShownPrices::checkTrend), checkAll(&ShownPrices::checkKline), checkAll(&ShownPrices::checkPanel);
    checkAll(&ShownPrices::checkBook), checkAll(&ShownPrices::checkTrades), checkAll(&ShownPrices::checkList);
    checkAll(&ShownPrices::checkTicket);
    // Taken before checkIndexes, which adds two figures for a visible strip even when the pages
    // show nothing.
    isBlank = figures == 0;
    checkAll(&ShownPrices::checkIndexes);
  }

  QStringList wrong;
  int figures = 0;       // that were compared
  bool isBlank = false;  // none of them outside the status bar

 private:
  struct Truth {
    double close = 0, last = 0, upper = 0, lower = 0;
    int minutes = 0;
    // Before the first trade there is no last price, and the previous close stands in: close 16.00
    // and last 0 give 16.00.
    double worth() const { return last > 0 ? last : close; }
  };

  template <class Widget>
  void checkAll(void (ShownPrices::*check)(Widget&)) {
    // The checks that take a const reference make Widget a const type, while the search needs the
    // plain one. A widget that is wholly covered has an empty visible region and is passed over.
    for (Widget* widget : ProgramFixture::allShown<std::remove_const_t<Widget>>())
      if (!widget->visibleRegion().isEmpty()) (this->*check)(*widget);
  }
  Truth truthOf(const QString& part, int market, const QString& code) {
    // expect names this subject in its messages, so a check has to call truthOf first.
    m_subject = part + ' ' + code;
    const QStringList words = m_ask(QString("quote %1|%2").arg(market).arg(code)).split(u' ');
    // Word 0 is not used. A missing or unreadable word becomes 0, so a short answer shows up as
    // differences and not as a crash.
    const auto number = [&](int index) { return words.value(index).toDouble(); };
    return {number(1), number(2), number(3), number(4), int(number(5))};
  }
  void expect(const char* figure, double shown, double real) {
    ++figures;
    // The leeway grows with the price, as single precision does: 3.2e-6 at 16, 0.0008 at 4000, and
    // 0.002 from 10000 up. The last term leaves a little room at a real value of 0.
    if (std::abs(shown - real) > std::min(0.002, 2e-7 * real) + 1e-9)
      wrong << QString("%1: %2 is %3, not %4")
                   .arg(m_subject, QLatin1String(figure))
                   .arg(shown, 0, 'g', 9)
                   .arg(real, 0, 'g', 9);
  }

  void checkTrend(const EVyrZstView& chart) {
    const TrendState& state = chart.state();
    if (state.security.code.isEmpty()) return;
    const Truth truth = truthOf("trend", state.security.market, state.security.code);
    const std::vector<Minute_Unit>& minutes = state.series.minutes;
    // Before its first trade, a new share has no day to show.
    if (state.mode.showsSeveralDays() && minutes.empty() && truth.minutes == 0) return;
    // A chart without a quote counts as date 0 and is reported, not skipped.
    expect("date", state.series.quote ? state.series.quote->hqdate : 0, m_date);
    expect("previous close", state.previousClose(), truth.close);
    if (!state.mode.showsSeveralDays()) expect("number of minutes", double(minutes.size()), truth.minutes);
    // Once the market has minutes, an empty series gives 0 and is reported as well.
    if (truth.minutes > 0) expect("last price", minutes.empty() ? 0 : minutes.back().now, truth.worth());
    if (state.baseQuote) expect("upper limit", state.baseQuote->fztj, truth.upper);
  }

  void checkKline(const EVyrFxtView& chart) {
    const KlineState& state = chart.state();
    if (state.security.code.isEmpty()) return;
    const Truth truth = truthOf("K-line", state.security.market, state.security.code);
    const Analyse_Unit bar = state.series.empty() ? Analyse_Unit() : state.series.bars().back();
    expect("previous close", state.quote ? state.quote->closeP : 0, truth.close);
    // The newest bar has to be in the window, so a chart that was scrolled back counts as wrong.
    expect("end of the window", state.window.end(), state.series.size());
    // Without a trade and a minute today, the last bar need not be today's.
    if (truth.last > 0 && truth.minutes > 0)
      expect("last date", bar.date, m_date), expect("close", bar.closep, truth.last);
  }

  void checkPanel(const EVyrBaseInfoView& panel) {
    const EVyrSinHqInfo& quote = panel.quote();
    if (quote.gpcode.isEmpty()) return;
    const Truth truth = truthOf("quote", quote.setcode, quote.gpcode);
    expect("previous close", quote.closeP, truth.close);
    // The same fallback as Truth::worth, made from the panel's own figures.
    expect("last price", quote.nowP > 0 ? quote.nowP : quote.closeP, truth.worth());
    expect("upper limit", quote.fztj, truth.upper);
    expect("lower limit", quote.fdtj, truth.lower);
  }

  void checkBook(const OrderBookView& book) {
    if (book.security().code.isEmpty()) return;
    const Truth truth = truthOf("order book", book.security().market, book.security().code);
    expect("previous close", book.security().close, truth.close);
    // The limits are found by the labels of their rows; a book without such rows is only held to
    // its previous close.
    for (const BookRow& row : book.rows().rows) {
      if (row.label.startsWith("涨停")) expect("upper limit", row.price.toDouble(), truth.upper);
      if (row.label.startsWith("跌停")) expect("lower limit", row.price.toDouble(), truth.lower);
    }
  }

  void checkTrades(const TradeListView& trades) {
    if (trades.security().code.isEmpty()) return;
    const Truth truth = truthOf("trades", trades.security().market, trades.security().code);
    expect("previous close", trades.security().close, truth.close);
    // Compared with last and not with worth(): before the first trade an empty list gives 0, and
    // so does the market.
    expect("last price", trades.rows().empty() ? 0 : trades.rows().back().price.toDouble(), truth.last);
  }

  void checkList(const StockGrid& list) {
    // The first row may be negative, hence the lower bound of 0 here and in the loop.
    if (!list.stockAt(std::max(list.GetFirstRow(), 0))) wrong << "a list has no rows";
    for (int index = std::max(list.GetFirstRow(), 0); index <= list.GetEndRow(); ++index)
      if (const StockRow* row = list.stockAt(index)) {
        const Truth truth = truthOf("list", row->stock.setcode, row->stock.code);
        expect("previous close", row->close, truth.close);
        expect("last price", row->last, truth.worth());
      }
  }

  void checkTicket(OrderTicketBase& ticket) {
    const KnownSecurity& security = ticket.lookup().security();
    // Skips a code that is still being typed, such as "60000", and a security whose limits are not
    // there yet.
    if (security.code.size() < 6 || security.upperLimit == 0) return;
    const Truth truth = truthOf("ticket", security.market, security.code);
    expect("upper limit", security.upperLimit, truth.upper);
    expect("lower limit", security.lowerLimit, truth.lower);
  }

  void checkIndexes(const IndexStrip& strip) {
    const Truth truth = truthOf("status bar", 1, "999999");
    // A missing quote becomes a default one, which is compared like any other.
    const IndexQuote shown = strip.quote(0).value_or(IndexQuote());
    expect("previous close", shown.close, truth.close);
    expect("last price", shown.price, truth.worth());
  }

  const std::function<QString(const QString&)> m_ask;
  int m_date = 0;
  QString m_subject;
};
