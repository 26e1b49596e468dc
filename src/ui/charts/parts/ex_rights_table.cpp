/*
 * Shows the dividend events of one security as a table in a floating window. PopUpCqcx sets the
 * security and the days to mark, fills the table with what is already held and has the rest asked
 * for. The answer replaces the held events and the rows are built anew from them. A change of
 * scheme or of the marked days rebuilds the rows in the same way, without a new request.
 */
#include "ui/charts/parts/ex_rights_table.h"

#include <QEvent>
#include <QStandardItemModel>
#include <ranges>

#include "bridge/answer_record.h"
#include "ui/shell/core/core_object.h"
#include "ui/widgets/grid_rows.h"
#include "ui/widgets/number_texts.h"
#include "ui/widgets/overlay_scroll.h"
#include "ui/widgets/windows/window_host.h"

namespace {

constexpr double kExRightsRowHeight = 20;

// Serves the headers and the cells, so that both line up.
Qt::Alignment exRightsAlignment(int column) {
  return (column == 0 ? Qt::AlignHCenter : Qt::AlignRight) | Qt::AlignVCenter;
}

QStringList exRightsTexts(const marketdata::CapitalChange& change) {
  QStringList texts{QString::number(change.date)};
  // The order must be that of the header labels after the date. A value of 0.0001 or less leaves
  // its cell empty, but the cell is still added, or later values would slip into the wrong column.
  for (const float value : {change.bonusShares, change.cash, change.rightsShares, change.rightsPrice})
    texts << (value > 0.0001f ? priceText(value, 2) : QString());
  return texts;
}

}  // namespace

// The timer's rounds only repeat a request that has failed, or whose answer was cut short.
EVyrCqcxView::EVyrCqcxView()
    : View({0, 0, 335, 200}),
      m_life(Callback<>(this, &EVyrCqcxView::FetchGbbq), [] { return 5.0; }),
      m_rows(new QStandardItemModel(this)),
      m_table(new GridTable),
      m_scroll(new SorvelScrollView("SCGrid")) {
  m_rows->setHorizontalHeaderLabels({"权息日", "送转股", "分红", "配股", "配股价"});
  for (int column = 0; column < m_rows->columnCount(); ++column)
    m_rows->setHeaderData(column, Qt::Horizontal, int(exRightsAlignment(column)), Qt::TextAlignmentRole);
  m_table->setModel(m_rows);
  m_table->setSelectionMode(QAbstractItemView::NoSelection);
  m_table->setFocusPolicy(Qt::NoFocus);
  m_table->headerView()->setSectionResizeMode(QHeaderView::Stretch);
  // This must follow the call for all sections, which would otherwise make the date column stretch
  // too.
  m_table->headerView()->setSectionResizeMode(0, QHeaderView::Fixed);
  m_table->setColumnWidth(0, 84);
  m_scroll->setDocumentView(m_table);
  addSubview(m_scroll);
  m_scroll->setPins({.left = 0, .top = 0, .right = 0, .bottom = 0});
}

EVyrCqcxView::~EVyrCqcxView() {
  // The window shows this view, so it is closed before the view is gone.
  if (isVisible()) VyrWindowController::sharedInstance().CloseWindow();
}

void EVyrCqcxView::PopUpCqcx(const SecurityInfo& security, Days days, QWidget* opener) {
  // An empty list is dropped even for the same security, so each new opening asks again whether
  // there are events by now.
  if (m_life.take(security) || (m_changes && m_changes->empty())) m_changes.reset();
  m_days = days;
  // This also fills the rows, so events that are still held appear at once with the new days
  // marked.
  ChangeScheme();
  m_life.askNow();
  VyrWindowController& window = VyrWindowController::sharedInstance();
  window.setM_delegate({});
  window.SetWindowTitle(security.name + " 除权除息");
  // A window that is already open keeps its frame and just gets the new content.
  if (isVisible()) return window.BringToFront();
  window.SetWindowFrame({0, 0, 335, 595});
  window.RunFeModal(this, opener);
}

void EVyrCqcxView::changeEvent(QEvent* event) {
  // A hidden table can wait, since PopUpCqcx sets the colours before it shows it.
  if (event->type() == QEvent::PaletteChange && isVisible()) ChangeScheme();
  View::changeEvent(event);
}

void EVyrCqcxView::FetchGbbq() {
  // A complete list needs no request. One that was cut short stays on show while it is asked for
  // again.
  if (m_changes && !m_isCut) return;
  m_life.send(marketdata::CapitalChangesRequest{m_life.security().key()}, m_life.security().target(),
              {this, &EVyrCqcxView::OnGbbqReceive});
}

void EVyrCqcxView::OnGbbqReceive(const Answer& answer) {
  auto record = recordAbout<marketdata::CapitalChangesAnswer>(m_life.security().key(), answer);
  // A reply without error and without content means that there are no events. The default record
  // gives m_changes a value, which tells this apart from an answer that hasn't come.
  if (answer.errCode == 0 && answer.errType == 0 && answer.keyData.toByteArray().isEmpty()) record.emplace();
  // Without a record the events held so far stay, and the next round may ask again.
  if (record) {
    m_changes = std::move(record->changes);
    m_isCut = record->cut;
  }
  fillRows();
}

void EVyrCqcxView::ChangeScheme() {
  const ColourInfo& theme = VyrCore::sharedInstance().GetColorInfo();
  m_table->setScheme("SCGrid", "SCGridHead");
  m_table->m_row.m_backcolor = theme.GGCQCZ_BackColor;
  m_table->headerView()->m_textcolor = theme.GGCQCZ_HeadTxtColor;
  m_table->setFont(systemFont(13));
  m_table->headerView()->setFont(systemFont(12));
  m_table->headerView()->setHeight(kExRightsRowHeight + 4);
  m_table->setRowHeights(kExRightsRowHeight);
  m_scroll->changescheme();
  fillRows();
}

void EVyrCqcxView::fillRows() {
  const ColourInfo& theme = VyrCore::sharedInstance().GetColorInfo();
  // Removes the rows but keeps the header labels, which clear() would take away as well.
  m_rows->setRowCount(0);
  if (!m_changes) return;
  for (const marketdata::CapitalChange& change : *m_changes | std::views::reverse) {
    if (change.kind != marketdata::CapitalChange::dividend) continue;
    // Both ends count: for the days 20240226 to 20240301 an event of 20240301 stands out.
    const bool standsOut = change.date >= m_days.first && change.date <= m_days.last;
    QList<QStandardItem*> cells;
    for (const QString& text : exRightsTexts(change)) {
      auto* cell = new QStandardItem(text);
      // The size before the cell is added is the cell's own column.
      cell->setData(int(exRightsAlignment(int(cells.size()))), Qt::TextAlignmentRole);
      cell->setData(standsOut ? theme.GGCQCZ_TxtColor2 : theme.GGCQCZ_TxtColor, Qt::ForegroundRole);
      cells << cell;
    }
    m_rows->appendRow(cells);
  }
}
