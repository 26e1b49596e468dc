#include "ui/quotes/lists/stock_grid.h"

#include <QApplication>
#include <QMouseEvent>
#include <QPainter>
#include <QScrollBar>
#include <algorithm>

#include "platform/view.h"
#include "settings/screen_texts.h"
#include "ui/quotes/lists/stock_cells.h"
#include "ui/theme/colour_set.h"
#include "ui/theme/size_set.h"
#include "ui/theme/skin_images.h"

namespace {

// A Chinese character is about as wide as two letters.
qsizetype lettersWide(const QString& text) {
  return text.size() + std::ranges::count_if(text, [](QChar letter) { return letter.unicode() > 0x7f; });
}

}  // namespace

// Covers the header above the names that stay in sight, and takes its clicks.
class StockGrid::NamesTitle : public View {
 public:
  explicit NamesTitle(StockGrid& grid) : m_grid(grid) {}

 protected:
  void mousePressEvent(QMouseEvent*) override {}

  void draw(Canvas& canvas) override {
    const NSVyrHeaderView& header = *m_grid.headerView();
    canvas.setFill(header.m_gridcolor);
    canvas.fillRect(bounds());
    canvas.setFill(header.m_backcolor);
    canvas.fillRect(bounds().adjusted(0, 0, -1, -1));
    canvas.text(m_grid.model()->headerData(m_grid.heldColumn(), Qt::Horizontal).toString(),
                bounds().adjusted(kGridCellMargin, 0, 0, 0), header.font(), header.m_textcolor,
                Qt::AlignLeft | Qt::AlignVCenter);
  }

 private:
  const StockGrid& m_grid;
};

// Cells are made when they are painted. Rows come and go at the end, so that the table keeps its place.
class StockGrid::Model : public QAbstractTableModel {
 public:
  explicit Model(StockGrid* grid) : QAbstractTableModel(grid), cells(grid->m_look.rows), m_grid(*grid) {}

  int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : m_rows; }
  int columnCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : int(columns.size()); }

  QVariant data(const QModelIndex& index, int role) const override {
    if (role == GridRole::cell) return QVariant::fromValue(m_grid.cellAt(index.row(), index.column()));
    if (role == GridRole::rowKind)
      return int(m_grid.isAddRow(index.row()) ? TableRow::Kind::closing : TableRow::Kind::data);
    return role == Qt::DisplayRole ? m_grid.cellAt(index.row(), index.column()).text : QVariant();
  }

  QVariant headerData(int section, Qt::Orientation orientation, int role) const override {
    if (orientation != Qt::Horizontal || section < 0 || section >= columnCount()) return {};
    const ZXGColumn& column = columns[size_t(section)];
    if (role == Qt::TextAlignmentRole) return int(columnAlignment(column.colid));
    return role == Qt::DisplayRole ? VyrUtil::F(column.name) : QVariant();
  }

  void reset(std::vector<ZXGColumn> newColumns) {
    beginResetModel();
    columns = std::move(newColumns);
    m_rows = 0;
    endResetModel();
  }

  void showRows(int rows) {
    if (rows > m_rows) {
      beginInsertRows({}, m_rows, rows - 1);
      m_rows = rows;
      endInsertRows();
    } else if (rows < m_rows) {
      beginRemoveRows({}, rows, m_rows - 1);
      m_rows = rows;
      endRemoveRows();
    }
    if (rows > 0 && !columns.empty()) Q_EMIT dataChanged(index(0, 0), index(rows - 1, columnCount() - 1));
  }

  std::vector<ZXGColumn> columns;
  StockCells cells;

 private:
  const StockGrid& m_grid;
  int m_rows = 0;
};

StockGrid::StockGrid(StockGridLook look)
    : m_look(std::move(look)), m_model(new Model(this)), m_namesTitle(new NamesTitle(*this)) {
  m_namesTitle->setParent(headerView());
  m_namesTitle->hide();
  setModel(m_model);
  setAutoScroll(false);
  headerView()->setSectionResizeMode(QHeaderView::Fixed);
  headerView()->m_btopgridflag = m_look.hasTopLine;
  headerView()->onTitle = {this, [this](int column) {
                             send(m_delegate, &StockGridDelegate::OnHeaderClicked,
                                  m_model->columns[size_t(column)].colid);
                           }};
  changeScheme();
}

void StockGrid::setSource(StockSource* source) {
  if (StockSource* former = m_source.get()) former->m_changed = {};
  m_source = source;
  m_press.reset();
  const std::vector<ZXGColumn> columns = source ? source->columnArray() : std::vector<ZXGColumn>();
  if (columns != m_model->columns) {
    m_model->reset(columns);
    m_needs.assign(columns.size(), 0);
  }
  m_hasMeasuredQuotes = false;
  if (source) source->m_changed = Callback<>(this, &StockGrid::OnRowsChanged);
  changeScheme();
  OnRowsChanged();
}

void StockGrid::changeScheme() {
  setScheme(m_look.rows, m_look.header);
  m_model->cells = StockCells(m_look.rows);
  if (m_look.height > 0) headerView()->setHeight(m_look.height);
  const double height = m_look.height > 0 ? m_look.height : VyrSizeSet::sharedInstance().GetSize(m_look.rows, "Height");
  const bool hasTwoLines = std::ranges::any_of(m_model->columns, [](const ZXGColumn& column) {
    return column.colid == ColumnId::nameAndCode || column.colid == ColumnId::changeAndPercent;
  });
  setRowHeights(hasTwoLines ? 1.5 * height : height);
}

void StockGrid::setEmptyText(const QString& text) {
  if (std::exchange(m_emptyText, text) != text) viewport()->update();
}

// --- rows ---

int StockGrid::stockCount() const { return m_source ? int(m_source.get()->array().size()) : 0; }

const StockRow* StockGrid::stockAt(int row) const {
  return row >= 0 && row < stockCount() ? &m_source.get()->array()[size_t(row)] : nullptr;
}

GridCell StockGrid::cellAt(int row, int column) const {
  if (isAddRow(row) && column == 0) return {.image = VyrUtil::GetVyrSkinImg2("VyrController_Resource", "zxgaddgp")};
  const StockRow* stock = stockAt(row);
  if (!stock || column < 0 || column >= m_model->columnCount()) return {};
  return m_model->cells.getValueForeColID(m_model->columns[size_t(column)].colid, *stock,
                                          m_source.get()->GetStart() + row + 1);
}

void StockGrid::OnRowsChanged() {
  m_model->showRows(stockCount() + (m_look.hasAddRow ? 1 : 0));
  markChosenRow();
  if (!m_hasMeasuredQuotes || !underMouse()) measureColumns();
  if (const StockSource* source = m_source.get()) {
    const auto shows = [&](const ZXGColumn& column) {
      return column.colid == source->getSortColID() ||
             (column.colid == ColumnId::changeAndPercent && source->getSortColID() == ColumnId::percent);
    };
    const auto sorted = std::ranges::find_if(m_model->columns, shows);
    headerView()->setSortMark(sorted == m_model->columns.end() ? -1 : int(sorted - m_model->columns.begin()),
                              source->getSortType());
  }
  viewport()->update();
  send(m_delegate, &StockGridDelegate::OnRowsShown);
}

int StockGrid::chosenRow() const { return m_chosen && m_source ? m_source.get()->IndexOf(*m_chosen) : -1; }

void StockGrid::choose(std::optional<StockKey> stock) {
  m_chosen = std::move(stock);
  markChosenRow();
}

void StockGrid::markChosenRow() {
  selectionModel()->select(m_model->index(chosenRow(), 0),
                           QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
}

// --- places ---

int StockGrid::GetViewShowRows() const {
  return std::max(0, height() - headerView()->sizeHint().height()) / verticalHeader()->defaultSectionSize();
}

int StockGrid::GetFirstRow() const { return verticalScrollBar()->value(); }
int StockGrid::GetEndRow() const { return std::min(stockCount(), GetFirstRow() + GetViewShowRows()) - 1; }

void StockGrid::scrollByPages(int pages) {
  verticalScrollBar()->setValue(GetFirstRow() + pages * std::max(1, GetViewShowRows()));
}

void StockGrid::scrollToRow(int row) {
  if (row < 0) return;
  executeDelayedItemsLayout();
  updateGeometries();  // the scroll bar may not know of new rows yet
  verticalScrollBar()->setValue(std::clamp(GetFirstRow(), row - std::max(1, GetViewShowRows()) + 1, row));
}

void StockGrid::setFrame(const QRectF& frame) {
  NSRightClickSelTableView::setFrame(frame);
  applyWidths();
  send(m_delegate, &StockGridDelegate::OnGridResized);
}

// --- widths ---

// Of each column only the rows that are likely to be the widest are measured: the first and the last, and those with
// the least and the greatest value or the longest name. A cell that is wider still gets a smaller font.
void StockGrid::measureColumns() {
  const int count = stockCount();
  bool hasGrown = false;
  for (size_t column = 0; column < m_needs.size(); ++column) {
    const ZXGColumn& shown = m_model->columns[column];
    const auto size = [&](const StockRow& row) {
      if (shown.colid == ColumnId::code) return double(row.stock.code.size());
      return columnValue(row, shown.colid).value_or(double(lettersWide(row.name) + row.marks.size()));
    };
    double need = headerView()->widthFor(VyrUtil::F(shown.name));
    if (count > 0) {
      const std::vector<StockRow>& rows = m_source.get()->array();
      const auto [least, greatest] = std::ranges::minmax_element(rows, {}, size);
      for (const int row : {count - 1, int(least - rows.begin()), int(greatest - rows.begin())}) {
        GridCell cell = cellAt(row, int(column));
        const double whole = gridCellWidth(cell, font());
        if (m_look.capsNames && (shown.colid == ColumnId::name || shown.colid == ColumnId::nameAndCode))
          cell.text = "股票股票股票";
        need = std::max(need, std::min(whole, gridCellWidth(cell, font())));
      }
    }
    hasGrown |= need > m_needs[column];
    m_needs[column] = std::max(m_needs[column], need);
  }
  m_hasMeasuredQuotes = count > 0 && stockAt(0)->hasQuote;
  if (hasGrown) applyWidths();
}

void StockGrid::applyWidths() {
  const std::vector<int> widths = columnWidths(m_model->columns, m_needs, width(), m_look.fillsWidth);
  for (size_t column = 0; column < widths.size(); ++column) setColumnWidth(int(column), widths[column]);
  placeHeldColumn();
}

// --- the names, while the table is scrolled sideways ---

int StockGrid::heldColumn() const {
  const auto names = std::ranges::find(m_model->columns, ColumnId::name, &ZXGColumn::colid);
  const int column = int(names - m_model->columns.begin());
  return names != m_model->columns.end() && columnViewportPosition(column) < 0 ? column : -1;
}

void StockGrid::placeHeldColumn() {
  const int column = heldColumn();
  if (column >= 0) m_namesTitle->setFrame(QRectF(0, 0, columnWidth(column), headerView()->height()));
  m_namesTitle->setVisible(column >= 0);
  viewport()->update();
}

void StockGrid::scrollContentsBy(int dx, int dy) {
  NSRightClickSelTableView::scrollContentsBy(dx, dy);
  if (dx != 0) placeHeldColumn();
}

void StockGrid::paintHeldColumn(QPainter& painter) const {
  const int column = heldColumn();
  if (column < 0) return;
  QStyleOptionViewItem option;
  initViewItemOption(&option);
  // From the first row in sight, of which a list that is scrolled to its end shows only a part.
  for (int row = rowAt(0); row >= 0 && row < stockCount() && rowViewportPosition(row) < viewport()->height(); ++row) {
    option.rect = QRect(0, rowViewportPosition(row), columnWidth(column), rowHeight(row));
    {
      Canvas canvas(painter, viewport()->size(), Origin::topLeft);
      m_row.draw(canvas, option.rect, {double(option.rect.width())}, row, TableRow::Kind::data, row == chosenRow());
    }
    itemDelegate()->paint(&painter, option, m_model->index(row, column));
  }
}

// --- the pointer ---

void StockGrid::mousePressEvent(QMouseEvent* event) {
  NSRightClickSelTableView::mousePressEvent(event);
  m_press.reset();
  const QPoint at = event->position().toPoint();
  const StockRow* found = stockAt(rowAt(at.y()));
  if (!found) return;
  const StockRow row = *found;
  if (event->button() == Qt::LeftButton) m_press = Press{row, at};
  choose(row.stock);
  send(m_delegate, &StockGridDelegate::OnRowClicked, row);
}

// The rows may have been sorted anew between the two clicks: it is the first one that has chosen the security.
void StockGrid::mouseDoubleClickEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton || !m_press) return mousePressEvent(event);
  const StockRow row = std::exchange(m_press, std::nullopt)->row;
  send(m_delegate, &StockGridDelegate::OnRowOpened, row);
}

void StockGrid::mouseMoveEvent(QMouseEvent* event) {
  m_pointer = event->position().toPoint();
  if (!m_press || !(event->buttons() & Qt::LeftButton) || !m_look.allowsDragging) return;
  if (!m_source || m_source.get()->getSortType() != SortType::none) return;
  if (!m_dragScroll && std::abs(m_pointer.y() - m_press->at.y()) < QApplication::startDragDistance()) return;
  if (!m_dragScroll)
    m_dragScroll = every(0.05, this, [this] {
      const int step = m_pointer.y() < 0 ? -1 : m_pointer.y() > viewport()->height() - 4 ? 1 : 0;
      verticalScrollBar()->setValue(GetFirstRow() + step);
      followDrag();
    });
  followDrag();
}

void StockGrid::followDrag() {
  if (!m_press) return m_dragScroll.reset();
  const int height = verticalHeader()->defaultSectionSize();
  // Scrolled to its end, the table shows a part of one more row above the first whole one.
  const int y = std::clamp(m_pointer.y(), 0, viewport()->height()) - rowViewportPosition(GetFirstRow());
  const int before = std::min(stockCount(), GetFirstRow() + (y + height / 2) / height);
  if (std::exchange(m_press->dropBefore, before) != before) viewport()->update();
}

void StockGrid::mouseReleaseEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return;
  m_dragScroll.reset();
  if (m_press && m_press->dropBefore >= 0) {
    const Press press = *std::exchange(m_press, std::nullopt);
    viewport()->update();
    const QRect target = viewport()->rect().adjusted(0, -horizontalHeader()->height(), 0, 0);
    if (target.contains(event->position().toPoint()))
      send(m_delegate, &StockGridDelegate::OnRowDropped, press.row.stock, press.dropBefore);
  } else if (!m_press && isAddRow(rowAt(int(event->position().y()))) && columnAt(int(event->position().x())) == 0) {
    send(m_delegate, &StockGridDelegate::OnAddRowClicked);
  }
}

void StockGrid::paintEvent(QPaintEvent* event) {
  NSRightClickSelTableView::paintEvent(event);
  const VyrColorSet& colors = VyrColorSet::sharedInstance();
  QPainter painter(viewport());
  paintHeldColumn(painter);
  if (stockCount() == 0) {
    painter.setPen(colors.GetColor("Default", "NoteTxtColor"));
    painter.drawText(viewport()->rect(), Qt::AlignCenter,
                     m_look.hasAddRow ? VyrUtil::F("暂无自选股，点击第一行的 + 添加") : m_emptyText);
  }
  if (m_press && m_press->dropBefore >= 0) {
    const int y = rowViewportPosition(GetFirstRow()) +
                  (m_press->dropBefore - GetFirstRow()) * verticalHeader()->defaultSectionSize();
    painter.fillRect(0, std::max(0, y - 1), viewport()->width(), 2, colors.GetColor("Default", "UnderlineColor"));
  }
}
