/*
 * Reads what is in sight in the main window and turns it into claims that can be compared as plain
 * text. A Reader does the whole pass in its constructor: panels, charts, lists, trading and the
 * title bar in turn add to one list, which claimsIn hands out. Figures lose plus and percent signs
 * on the way, so that two ways of writing a number don't count as a contradiction. The order
 * matters to whoever compares, since the first to speak of a thing is the one that the others are
 * measured against. An unknown figure makes no claim, but a part without a security claims "none".
 */
#include "agreement/claims.h"

#include <QSet>
#include <map>

#include "platform/base/values.h"
#include "support/visible_parts.h"
#include "trading/trade_fields.h"
#include "ui/charts/intraday/trend_chart.h"
#include "ui/charts/kline/kline_chart.h"
#include "ui/quotes/lists/stock_grid.h"
#include "ui/quotes/pages/list_with_side_panel.h"
#include "ui/quotes/panels/order_book_view.h"
#include "ui/quotes/panels/trade_list_view.h"
#include "ui/quotes/quotepanel/quote_panel.h"
#include "ui/quotes/stockpage/stock_title_bar.h"
#include "ui/shell/window/main_window.h"
#include "ui/trading/forms/ticket_base.h"
#include "ui/trading/query/query_list.h"
#include "ui/trading/screens/trade_page.h"
#include "ui/widgets/number_texts.h"

namespace {

using Figures = std::map<QString, QString>;  // by their captions

const QSet<QString> kCaptions{"现价", "涨跌", "涨幅", "昨收", "今开", "最高", "最低", "换手", "量比",
                              "振幅", "市盈", "市净", "涨停", "跌停", "金额", "总值", "流值"};

// +0.98% becomes 0.98, and -0.00 becomes 0.00, because a change that rounds to nothing may be
// written either way. Any other minus stays.
QString plain(QString text) {
  text = text.remove(u'+').remove(u'%').trimmed();
  return text == "-0.00" ? QString("0.00") : text;
}

// "12.30  0.12  0.98%", "12.30  0.98%  ▲ 0.12" or, without the price, "+0.12  +0.98%". False for any other text.
bool readChange(QString text, Figures& figures) {
  QStringList numbers = text.remove(u'▲').remove(u'▼').split(u' ', Qt::SkipEmptyParts);
  const auto percent = std::ranges::find_if(numbers, [](const QString& each) { return each.endsWith(u'%'); });
  if (numbers.size() < 2 || percent == numbers.end()) return false;
  figures["涨幅"] = *percent;
  // With the percentage out of the way the change is last in either order: 12.30, 0.98%, 0.12
  // leaves 12.30 and 0.12. When a single number is left, there was no price.
  numbers.erase(percent);
  figures["涨跌"] = numbers.back();
  if (numbers.size() > 1) figures["现价"] = numbers.front();
  return true;
}

// Each behind its caption.
Figures figuresIn(const QStringList& texts) {
  Figures figures;
  for (int i = 1; i < texts.size(); ++i) {
    if (const QString caption = texts[i - 1].trimmed(); kCaptions.contains(caption)) figures[caption] = texts[i];
    // A change without a price stands behind the price: +0.12  +0.98% comes after 12.30, so the
    // text before it is taken.
    if (readChange(texts[i], figures)) figures["现价"] = texts[i - 1];
  }
  return figures;
}

class Reader {
 public:
  // The members' order counts: window() reads m_program, which therefore has to be declared before
  // m_titles.
  explicit Reader(VyrAppMainWindowController& program)
      : m_program(program), m_titles(partsInSight<VyrGpTitleView>(window())) {
    readPanels();
    readCharts();
    readLists();
    readTrading();
    readTitleBar();
  }

  std::vector<Claim> claims;

 private:
  QWidget* window() const { return &m_program.myWindow(); }

  void add(const QString& part, const QString& about, const QString& text) {
    if (!text.isEmpty()) claims.push_back({part, about, text});
  }
  void addFigures(const QString& part, int market, const QString& code, const Figures& figures) {
    // Placeholders instead of numbers, among them those of a halted security. Skipping them keeps
    // a part that has no figure yet from contradicting one that has it.
    static const QSet<QString> kUnknown{"", "--", "停牌", "临停"};
    for (const auto& [caption, text] : figures)
      if (!code.isEmpty() && !kUnknown.contains(text))
        add(part, QString("%1 of %2|%3").arg(caption).arg(market).arg(code), plain(text));
  }
  // The part shows one security: that of its tile or of the page.
  void addShown(const QString& part, const QWidget& widget, int market, const QString& code, const Figures& figures) {
    // With one chart or none it is the page. With more, a part belongs to the tile whose title has
    // a parent that contains it, counted from 1; what lies in no tile stays with the page.
    QString place = "the page";
    for (std::size_t tile = 0; tile < m_titles.size() && m_titles.size() > 1; ++tile)
      if (m_titles[tile]->parentWidget()->isAncestorOf(&widget)) place = QString("tile %1").arg(tile + 1);
    // An empty part does make a claim here, so it contradicts a neighbour that shows a security.
    add(part, place + "'s code", code.isEmpty() ? "none" : code);
    if (!code.isEmpty()) add(part, place + "'s market", QString::number(market));
    addFigures(part, market, code, figures);
  }

  void readPanels() {
    for (const EVyrBaseInfoView* panel : partsInSight<EVyrBaseInfoView>(window())) {
      QStringList texts;
      for (const PanelText& text : panel->picture().texts) texts << text.text;
      Figures figures = figuresIn(texts);
      figures["name"] = panel->quote().gpname;
      addShown("quote panel", *panel, panel->quote().setcode, panel->quote().gpcode, figures);
    }
    for (const OrderBookView* book : partsInSight<OrderBookView>(window())) {
      const ShownSecurity& security = book->security();
      Figures figures;
      if (security.close > 0) figures["昨收"] = priceText(security.close, security.decimals);
      for (const BookRow& row : book->rows().rows)
        if (kCaptions.contains(row.label)) figures[row.label] = row.price;
      addShown("order book", *book, security.market, security.code, figures);
    }
    for (const TradeListView* trades : partsInSight<TradeListView>(window())) {
      const ShownSecurity& security = trades->security();
      Figures figures;
      // The last row is taken for the newest trade, whose price has to be the current one.
      if (!trades->rows().empty()) figures["现价"] = trades->rows().back().price;
      addShown("trades", *trades, security.market, security.code, figures);
    }
  }

  void readCharts() {
    for (const VyrGpTitleView* title : m_titles) {
      Figures figures{{"name", title->security().name}};
      for (const QString& text : title->shownTexts()) readChange(text, figures);
      addShown("title of the chart", *title, title->security().setcode, title->security().code, figures);
    }
    for (const EVyrZstView* chart : partsInSight<EVyrZstView>(window())) {
      const TrendState& state = chart->state();
      Figures figures;
      // The last minute of a past day doesn't have the current price.
      if (state.series.quote && !state.series.minutes.empty() && !state.mode.showsPastDay())
        figures["现价"] = priceText(state.series.minutes.back().now, state.series.quote->xsflag);
      addShown("trend", *chart, state.security.market, state.security.code, figures);
    }
    for (const EVyrFxtView* chart : partsInSight<EVyrFxtView>(window())) {
      const KlineState& state = chart->state();
      Figures figures;
      // Backward adjustment scales the latest bars too, so their prices rightly differ from the
      // quoted ones.
      if (state.quote && state.quote->nowP > 0 && !state.series.empty() &&
          state.adjustment != PriceAdjustment::backward) {
        const Analyse_Unit& bar = state.series.bars().back();
        figures["现价"] = priceText(bar.closep, state.decimals());
        // The last bar closes at the current price whatever its period, but its open, high and low
        // are comparable with today's figures when it spans a day.
        if (state.period.unit == marketdata::BarPeriod::day) {
          figures["今开"] = priceText(bar.openp, state.decimals());
          figures["最高"] = priceText(bar.highp, state.decimals());
          figures["最低"] = priceText(bar.lowp, state.decimals());
        }
      }
      addShown("K-lines", *chart, state.security.market, state.security.code, figures);
    }
  }

  void readLists() {
    const std::vector<StockGrid*> lists = partsInSight<StockGrid>(window());
    for (const StockGrid* list : lists) {
      // The one with the keys; the arrows go on from its marked row.
      if (const auto& chosen = list->chosenStock(); chosen && (list->hasFocus() || lists.size() == 1))
        addShown("marked row", *list, chosen->setcode, chosen->code, {});
      for (int row = std::max(list->GetFirstRow(), 0); row <= list->GetEndRow(); ++row)
        if (const StockRow* stock = list->stockAt(row); stock && stock->hasQuote)
          addFigures("list", stock->stock.setcode, stock->stock.code, figuresOf(*list, row));
    }
  }
  static Figures figuresOf(const StockGrid& list, int row) {
    Figures figures{{"name", list.stockAt(row)->name}};
    for (int column = 0; column < list.model()->columnCount(); ++column) {
      // The title is trimmed like a figure, so that a column headed 涨幅% is found as 涨幅.
      const QString title = plain(list.model()->headerData(column, Qt::Horizontal).toString());
      const GridCell cell = list.cellAt(row, column);
      if (kCaptions.contains(title)) figures[title] = cell.text;
      // A cell of two lines has the change above and the percentage below. This has to follow the
      // assignment by title, which would otherwise leave the change under 涨幅.
      if (cell.lower.endsWith(u'%')) figures["涨幅"] = cell.lower, figures["涨跌"] = cell.text;
    }
    return figures;
  }

  void readTrading() {
    if (const auto* page = dynamic_cast<VyrJyComboController*>(m_program.currentPage()))
      add("account selector", "the account", page->shownAccount().section(u' ', 0, 0));
    for (OrderTicketBase* ticket : partsInSight<OrderTicketBase>(window())) {
      const SecurityLookup& lookup = ticket->lookup();
      const KnownSecurity& security = lookup.security();
      add("ticket", "the account", lookup.account().value_or(GDInfo()).zjzh);
      // Without a security the ticket still claims its account, which has been added above.
      if (security.code.isEmpty()) continue;
      Figures figures{{"name", security.name}};
      if (security.upperLimit > 0) figures["涨停"] = priceText(security.upperLimit, security.decimals);
      if (security.lowerLimit > 0) figures["跌停"] = priceText(security.lowerLimit, security.decimals);
      // Through addShown the ticket's security is also held against the page's.
      addShown("ticket", *ticket, intOf(lookup.shownSecurity()["ZQSETCODE"]), security.code, figures);
      add("ticket", "the ticket's code", security.code);
      if (ticket->shows(TicketItem::code)) add("field", "the ticket's code", ticket->field(TicketItem::code).text());
      // In the list that the ticket reads; in others the mark is the user's own.
      if (const auto* list = dynamic_cast<const TradeGrid*>(ticket->queryList().get()); list && list->isVisible())
        add("marked row below", "the ticket's code", list->selectedSecurity().code);
    }
    for (const TradeGrid* list : partsInSight<TradeGrid>(window())) {
      const auto* query = dynamic_cast<const ETradeUserInfoView*>(list);
      if (query && query->IsDBPHzflag()) continue;  // of the account that the collateral comes from
      for (const TradeRowPtr& row : list->showDataArray())
        add("rows below", "the account", row->text(TradeField::fundsAccount));
    }
  }

  // Over a list it names the security, since the panel doesn't.
  void readTitleBar() {
    const QString title = m_program.myWindow().mainTitleBar().strtitle();
    const bool isOverList = dynamic_cast<ListWithSidePanel*>(m_program.currentPage());
    // Over a list an empty title counts as "none"; elsewhere it makes no claim. The code is the
    // last word of the title.
    if (isOverList || !title.isEmpty())
      add("title bar", "the page's code", title.isEmpty() ? "none" : title.section(u' ', -1));
  }

  VyrAppMainWindowController& m_program;
  const std::vector<VyrGpTitleView*> m_titles;
};

}  // namespace

std::vector<Claim> claimsIn(VyrAppMainWindowController& program) { return Reader(program).claims; }
