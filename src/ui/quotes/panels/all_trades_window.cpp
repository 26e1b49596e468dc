/*
 * Shows a long table of one security's trades in the shared window and follows the newest. A new
 * security or segment clears the rows and asks again; FetchTickInfo sends the request,
 * OnHQTickRecive checks the answer, and setTrades replaces the rows. The model gives the table
 * just the number of rows, while the painter reads the trades from the controller. The scroll
 * position has a say too: away from the bottom, neither a request nor an answer gets through.
 */
#include "ui/quotes/panels/all_trades_window.h"

#include <QAbstractItemDelegate>
#include <QAbstractListModel>
#include <QHeaderView>
#include <QPainter>
#include <QScreen>
#include <QScrollBar>
#include <QTableView>

#include "bridge/answer_record.h"
#include "settings/screen_texts.h"
#include "ui/quotes/panels/trade_list_view.h"
#include "ui/shell/core/core_object.h"
#include "ui/widgets/overlay_scroll.h"
#include "ui/widgets/segment_bar.h"
#include "ui/widgets/windows/window_host.h"

namespace {

constexpr int kAllTradesWidth = 325, kAllTradesHeight = 800, kAllTradesWanted = 1000;
constexpr int kSummedTrades = 0;  // the first segment

QFont allTradesFont() {
  const PositionInfo& sizes = VyrCore::sharedInstance().GetPosInfo();
  return systemFont(sizes.GGKPanKou_Font2, sizes.GGKPanKou_Font2Bold != 0);
}

int allTradesRowHeight() { return allTradesFont().pixelSize() + 6; }

securities::QuoteRoute allTradesRoute(const ShownSecurity& security) {
  return VyrCore::sharedInstance().quoteRoute(securities::QuoteRequester::allTrades, security.market, security.code);
}

class TradeRowPainter : public QAbstractItemDelegate {
 public:
  TradeRowPainter(const EMFullTickController& trades, QObject* parent)
      : QAbstractItemDelegate(parent), m_trades(trades) {}

  void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override {
    constexpr double margin = 20;
    const TradeTexts trade = m_trades.row(index.row());
    const ColourInfo& colours = VyrCore::sharedInstance().GetColorInfo();
    const auto byDirection = [&](Direction direction) {
      return colours.GetUpDownColor("GGKPanKou_PriceColor", direction);
    };
    const double markWidth = trade.mark.size() > 1 ? 35 : 20;
    // At a width of 325 with a mark of one character, each column gets (325 - 40 - 20 - 11) / 3,
    // about 84.7. The 11 stays free at the right of the mark.
    const double column = (option.rect.width() - 2 * margin - markWidth - 11) / 3;

    // Starts with no width. Each put begins where the cell before it ended, so the order of the
    // calls is the order of the columns.
    QRectF cell(option.rect.x() + margin, option.rect.y(), 0, option.rect.height());
    const auto put = [&](const QString& text, double width, const QColor& colour, Qt::Alignment alignment) {
      cell = {cell.right(), cell.y(), width, cell.height()};
      painter->setPen(colour);
      painter->drawText(cell, int(alignment | Qt::AlignVCenter), text);
    };
    painter->setFont(option.font);
    put(trade.time, column, colours.GGK_TimeColor, Qt::AlignLeft);
    put(trade.price, column, byDirection(trade.priceTone), Qt::AlignHCenter);
    put(trade.volume, column, tradeVolumeColour(colours, trade), Qt::AlignRight);
    put(trade.mark, markWidth, byDirection(trade.markTone), Qt::AlignRight);
  }

  QSize sizeHint(const QStyleOptionViewItem&, const QModelIndex&) const override {
    return {kAllTradesWidth, allTradesRowHeight()};
  }

 private:
  const EMFullTickController& m_trades;
};

}  // namespace

// Tells the table how many rows there are; the painter reads the trades themselves.
class EMFullTickController::Rows : public QAbstractListModel {
 public:
  explicit Rows(const EMFullTickController& trades) : m_trades(trades) {}

  // The list is flat: a valid parent is one of its rows, and a row has no children.
  int rowCount(const QModelIndex& parent) const override { return parent.isValid() ? 0 : m_trades.numberOfRows(); }
  QVariant data(const QModelIndex&, int) const override { return {}; }
  using QAbstractListModel::beginResetModel;
  using QAbstractListModel::endResetModel;

 private:
  const EMFullTickController& m_trades;
};

// The model exists before the view does, so setTrades can run while there is no table yet.
EMFullTickController::EMFullTickController() : m_rows(std::make_unique<Rows>(*this)) {}

EMFullTickController::~EMFullTickController() {
  // The window shows this controller's view, so it is closed while the controller's members still
  // exist.
  if (isOpen()) VyrWindowController::sharedInstance().CloseWindow();
}

std::unique_ptr<View> EMFullTickController::loadView() {
  m_table = new QTableView;
  // The table does not take over the model, which stays with the controller. The painter belongs
  // to the table, its parent.
  m_table->setModel(m_rows.get());
  m_table->setItemDelegate(new TradeRowPainter(*this, m_table));
  m_table->setFont(allTradesFont());
  m_table->setShowGrid(false);
  m_table->setSelectionMode(QAbstractItemView::NoSelection);
  m_table->setFocusPolicy(Qt::NoFocus);
  m_table->horizontalHeader()->hide();
  // Stretches the single column over the table, so the painter gets the full width to divide.
  m_table->horizontalHeader()->setStretchLastSection(true);
  m_table->verticalHeader()->hide();
  // The header's own minimum could keep the rows higher than the font asks for, so it is lowered
  // before the size is set.
  m_table->verticalHeader()->setMinimumSectionSize(1);
  m_table->verticalHeader()->setDefaultSectionSize(allTradesRowHeight());

  auto page = std::make_unique<View>();
  page->addSubview(m_scroll = new SorvelScrollView("SCGrid", SorvelScrollView::Scrollers::vertical));
  m_scroll->setDocumentView(m_table);
  // Comes after the scroll view, which placeSegments moves up or down.
  GenL2Seg(*page);
  return page;
}

void EMFullTickController::GenL2Seg(View& page) {
  const PositionInfo& sizes = VyrCore::sharedInstance().GetPosInfo();
  page.addSubview(m_tickseg = new TabrelControl({VyrUtil::F("分笔成交"), VyrUtil::F("逐笔成交")}));
  m_tickseg->setStyle(SegmentStyle::parted);
  m_tickseg->setFont(systemFont(sizes.GGBAR_Font, sizes.GGBAR_FontBold != 0));
  m_tickseg->setAction(this, &EMFullTickController::OnTickL2Click);
  m_tickseg->setPins({.left = 0, .top = 0, .right = 0, .height = sizes.GGBAR_Height});
  placeSegments();
}

void EMFullTickController::placeSegments() {
  if (!m_tickseg) return;
  VyrCore& core = VyrCore::sharedInstance();
  // The bar needs both the user's setting and a level 2 route for this security. Without it the
  // table takes the full height.
  const bool isShown = core.GetCustomSetting().m_bfulltick_l2zbcjmx && allTradesRoute(m_security).level2;
  m_tickseg->setVisible(isShown);
  m_scroll->setPins({.left = 0, .top = isShown ? core.GetPosInfo().GGBAR_Height : 0, .right = 0, .bottom = 0});
}

// What is shown or under way belongs to the other segment.
void EMFullTickController::OnTickL2Click() {
  m_life.forgetRequests();
  // Emptying the table also brings it back to the bottom. Had the user scrolled up, FetchTickInfo
  // would otherwise refuse to ask.
  setTrades({});
  m_life.askNow();
}

void EMFullTickController::ChangeScheme() {
  // Without a view there are no widgets to colour; open calls this again once the window runs.
  if (!isViewLoaded()) return;
  m_scroll->changescheme();
  const ColourInfo& colours = VyrCore::sharedInstance().GetColorInfo();
  m_tickseg->textColor = colours.GGBAR_BtnTxtColor;
  m_tickseg->selectLableTextColor = colours.GGBAR_BtnTxtColor_Sel;
  m_tickseg->backgroundColor = colours.GGBAR_BtnbackColor;
  m_tickseg->selectLableBackgroundColor = colours.GGBAR_BtnbackColor_Sel;
  m_tickseg->redraw();
  QPalette palette = m_table->palette();
  palette.setColor(QPalette::Base, colours.GGKPanKou_BackColor);
  m_table->setPalette(palette);
}

void EMFullTickController::open(QWidget* opener) {
  VyrWindowController& host = VyrWindowController::sharedInstance();
  // Loads the view if need be, since the next line uses the table.
  view();
  // A table left scrolled up would get no new trades, so each opening starts at the newest.
  m_table->scrollToBottom();
  if (isOpen()) {
    m_life.askNow();
    return host.BringToFront();
  }
  host.setM_delegate(nullptr);  // notifies the window's previous owner
  // On a screen with 768 available the window is 728 high instead of 800.
  const int room = host.myWindow().screen()->availableGeometry().height() - 40;
  host.SetWindowFrame(QRectF(0, 0, kAllTradesWidth, std::min(kAllTradesHeight, room)));
  host.RunFeModal(view(), opener);
  ChangeScheme();
  // Comes last, because showTitle does nothing until the window is open.
  showTitle();
}

void EMFullTickController::showTitle() const {
  if (!isOpen()) return;
  const QString name = m_security.name.trimmed();
  // The outer trim removes the leading space when the name is empty.
  VyrWindowController::sharedInstance().SetWindowTitle(VyrUtil::F((name + " 成交明细").trimmed()));
}

void EMFullTickController::InitWithGGInfos(const SecurityInfo& security) {
  if (!m_life.take(security)) return;
  m_security = shownSecurityOf(security);
  // m_security is already the new one here, as the title and the next request read it.
  setTrades({});
  showTitle();
  m_life.askNow();
}

bool EMFullTickController::showsLatest() const {
  const QScrollBar* bar = m_table->verticalScrollBar();
  // A table that is empty or fits its window has 0 for both, and so counts as being at the bottom.
  return bar->value() == bar->maximum();
}

void EMFullTickController::FetchTickInfo() {
  // While the user reads older trades nothing is asked for, as new rows would pull the table back
  // to the end.
  if (!showsLatest()) return;
  // The setting or the security may have changed since the last request, and the choice of target
  // below depends on whether the bar is visible.
  placeSegments();
  securities::QuoteRoute route = allTradesRoute(m_security);
  // For summed trades only the target is replaced; the market stays that of the route. With the
  // bar hidden the route's own target holds, whatever segment is selected.
  if (m_tickseg && !m_tickseg->isHidden() && m_tickseg->selectedIndex() == kSummedTrades)
    route.target = securities::quoteTarget(m_security.market);
  // Travels with the request, so the answer is read against the security that was asked for, even
  // if m_security has changed by then.
  const marketdata::SecurityKey asked{route.market, m_security.code.toStdString()};
  m_life.send(marketdata::TradesRequest{.security = asked, .wanted = kAllTradesWanted, .trailer = true}, route.target,
              {this, &EMFullTickController::OnHQTickRecive, asked});
}

void EMFullTickController::OnHQTickRecive(const Answer& answer, const marketdata::SecurityKey& asked) {
  // The scroll position is tested again below, since the user may have scrolled up between request
  // and answer.
  auto record = recordAbout<marketdata::TradesAnswer>(asked, answer);
  // An answer that ends early lacks just the newest trades.
  if (!record || record->cut || !showsLatest()) return;
  if (const auto& quote = record->trailer) {
    // An empty name in the answer leaves the known one in place.
    if (!quote->name.empty()) m_security.name = QString::fromStdString(quote->name);
    m_security.decimals = quote->decimals;
    m_security.close = marketdata::Quote{.previousClose = quote->previousClose, .last = quote->last}.reference();
    showTitle();
  }
  setTrades(std::move(record->trades));
}

void EMFullTickController::setTrades(std::vector<TickInfo> trades) {
  // The painter reads m_tickarr through the controller, so the exchange must lie between these two
  // calls; otherwise the table could ask for rows that are gone.
  m_rows->beginResetModel();
  m_tickarr = std::move(trades);
  m_rows->endResetModel();
  // The table does not exist before the view is loaded.
  if (isViewLoaded()) m_table->scrollToBottom();
}
