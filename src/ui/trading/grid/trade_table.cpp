#include "ui/trading/grid/trade_table.h"

#include <QKeyEvent>
#include <QPainter>
#include <QScrollBar>

#include "settings/screen_texts.h"
#include "ui/services/app_services.h"
#include "ui/theme/colour_set.h"
#include "ui/trading/forms/ticket_controls.h"

namespace {

QColor colourOfTone(RowTone tone) {
  const VyrColorSet& colours = VyrColorSet::sharedInstance();
  switch (tone) {
    case RowTone::up: return colours.GetColor("Default", "Up");
    case RowTone::down: return colours.GetColor("Default", "Down");
    case RowTone::sell: return colours.GetColor("Default", "Mmbz_Sell");
    case RowTone::red: return TicketColours::now().warning;
    default: return colours.GetColor("TradeList", "NoteTxtColor");
  }
}

}  // namespace

// --- the model ---

TradeTableModel::TradeTableModel(const TradeColumns& columns, const TradeRows& rows, QObject* parent)
    : QAbstractTableModel(parent), m_columns(columns), m_rows(rows) {}

void TradeTableModel::change(const std::function<void()>& alter) {
  beginResetModel();
  alter();
  endResetModel();
}

QVariant TradeTableModel::data(const QModelIndex& index, int role) const {
  if (!index.isValid()) return {};
  const TradeRow& row = *m_rows[index.row()];
  const TradeColumn& column = m_columns[index.column()];
  switch (role) {
    case Qt::DisplayRole: return row.shown(column.ncolid);
    case Qt::ForegroundRole:
      return colourOfTone(column.isProfit  ? toneOfProfit(row.text(column.ncolid))
                          : column.hasTone ? row.tone
                                           : RowTone::normal);
    case Qt::TextAlignmentRole: return int(column.alignment);
    case Qt::FontRole: return cellFont ? QVariant(*cellFont) : QVariant();
    default: return {};
  }
}

QVariant TradeTableModel::headerData(int section, Qt::Orientation orientation, int role) const {
  if (orientation != Qt::Horizontal || section < 0 || section >= columnCount()) return {};
  if (role == Qt::DisplayRole) return VyrUtil::F(m_columns[section].title);
  return role == Qt::TextAlignmentRole ? QVariant(int(m_columns[section].alignment)) : QVariant();
}

// --- the table ---

myTableView2::myTableView2() {
  headerView()->m_btopgridflag = true;
  headerView()->setSectionResizeMode(QHeaderView::Fixed);
  // Else a click into a cell at the edge would scroll the columns between the clicks of a double click.
  setAutoScroll(false);
  changeScheme();
}

void myTableView2::changeScheme() {
  constexpr int kRowHeight = 25;
  const VyrColorSet& colours = VyrColorSet::sharedInstance();
  setScheme("SCGrid", "SCGridHead");
  setRowHeights(std::max(kRowHeight, verticalHeader()->defaultSectionSize()));
  headerView()->m_gridcolor = m_row.m_gridcolor;
  m_row.m_ckboxcolor = TicketColours::now().caption;
  m_row.m_ckselcolor = colours.GetColor("Default", "Up");
  m_row.m_ckselcolor_fail = TicketColours::now().sell;
  if (m_inputview) m_inputview->changeScheme();
}

void myTableView2::setTip(const QString& text, bool isWarning) {
  m_tip = text;
  m_isWarning = isWarning;
  viewport()->update();
}

void myTableView2::paintEvent(QPaintEvent* event) {
  GridTable::paintEvent(event);
  QPainter painter(viewport());
  for (int row = std::max(0, rowAt(0)); row < model()->rowCount() && rowViewportPosition(row) < height(); ++row)
    for (const int column : std::as_const(editableColumns))
      drawTicketBox(painter, visualRect(model()->index(row, column)).adjusted(0, 1, -1, -2), Qt::transparent,
                    TicketColours::now().line);
  if (m_tip.isEmpty()) return;
  painter.setFont(systemFont(13));
  painter.setPen(m_isWarning ? colourOfTone(RowTone::red)
                             : VyrColorSet::sharedInstance().GetColor("Default", "NoteTxtColor"));
  painter.drawText(viewport()->rect().adjusted(10, 5, -10, 0),
                   int(m_isWarning ? Qt::AlignLeft : Qt::AlignCenter) | Qt::TextWordWrap, VyrUtil::F(m_tip));
}

void myTableView2::mousePressEvent(QMouseEvent* event) {
  onCommit();
  m_pressedRow = event->button() == Qt::LeftButton ? rowAt(event->pos().y()) : -1;
  GridTable::mousePressEvent(event);
}

void myTableView2::mouseReleaseEvent(QMouseEvent* event) {
  GridTable::mouseReleaseEvent(event);
  const int row = std::exchange(m_pressedRow, -1);
  if (row >= 0 && row == rowAt(event->pos().y())) onClick(event->pos(), false);
}

void myTableView2::mouseDoubleClickEvent(QMouseEvent* event) {
  m_pressedRow = -1;
  if (event->button() == Qt::LeftButton) onClick(event->pos(), true);
}

void myTableView2::keyPressEvent(QKeyEvent* event) {
  constexpr int kFromTradeTable = 1;
  event->accept();
  if (m_inputview && !m_inputview->isHidden()) return;  // ignore keys that the cell editor didn't use
  switch (event->key()) {
    case Qt::Key_Up:
    case Qt::Key_Down:
    case Qt::Key_PageUp:
    case Qt::Key_PageDown: {
      const int left = horizontalScrollBar()->value();
      // The first row becomes the current one unseen when the table gets the keys, and so is the first to be chosen.
      if (!selectionModel()->hasSelection() && currentIndex().isValid())
        selectRow(currentIndex().row());
      else
        GridTable::keyPressEvent(event);
      scrollTo(currentIndex());
      horizontalScrollBar()->setValue(left);
      return event->accept();
    }
    case Qt::Key_Return:
    case Qt::Key_Enter:
      if (!event->isAutoRepeat()) onReturn();
      return;
    default: appServices().ProcesskeyDown(event, kFromTradeTable, this);
  }
}

bool myTableView2::focusNextPrevChild(bool next) {
  if (!next || !m_inputview || m_inputview->isHidden()) return GridTable::focusNextPrevChild(next);
  onNext();
  return true;
}

void myTableView2::openField(const QModelIndex& cell, const QString& text, const InputRule& rule) {
  if (!m_inputview) {
    m_inputview = new TicketEntry;
    m_inputview->moveInto(*viewport());
    m_inputview->setFocusDelegate(this);
    m_inputview->setFont(font());
    m_inputview->onLeave = onCommit;
  }
  scrollTo(cell);
  m_inputview->setAlignment(Qt::Alignment(cell.data(Qt::TextAlignmentRole).toInt()));
  m_inputview->setFormatter(rule);
  moveField(cell);
  m_inputview->setText(text);
  m_inputview->selectAll();
  m_inputview->show();
  m_inputview->setFocus();
}

void myTableView2::moveField(const QModelIndex& cell) {
  m_inputview->setFrame(visualRect(cell).adjusted(0, 0, -1, -1));
}

QString myTableView2::closeField() {
  if (!m_inputview) return {};
  if (m_inputview->hasFocus()) setFocus();
  m_inputview->hide();
  return m_inputview->text();
}
