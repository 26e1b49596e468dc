#include "ui/trading/ticket/ticket_layout.h"

#include <cmath>

namespace {

constexpr double kFirstRow = 9, kRowPitch = 30, kEntryHeight = 26, kQuickHeight = 22, kOrderHeight = 28;
constexpr double kCaptionLeft = 8, kEntryLeft = 70, kBesideWidth = 40, kGap = 4;

// Fills one column from the top.
class TicketColumn {
 public:
  TicketColumn(TicketArrangement& arrangement, const TicketShape& shape, double left)
      : m_arrangement(arrangement), m_shape(shape), m_left(left), m_entryWidth(shape.GetWtWidth()) {}

  void addEntry(const TicketRow& row) {
    const double width = m_entryWidth - (row.beside ? kBesideWidth + kGap : 0);
    place(row.item, kEntryLeft, width, kEntryHeight);
    if (row.beside) place(*row.beside, kEntryLeft + width + kGap, kBesideWidth, kEntryHeight);
    write(row.caption, kCaptionLeft, kEntryLeft - kCaptionLeft - 2, row.tone);
    write(row.unit, kEntryLeft + m_entryWidth + 3, m_shape.hasWideUnits ? 34 : 16, TicketTone::plain);
    m_top += kRowPitch;
  }

  void addFractions() {
    const double pitch = (m_entryWidth + kGap) / 4;
    for (int i = 0; i < 4; ++i)
      place(TicketItem(int(TicketItem::half) + i), kEntryLeft + std::round(i * pitch),
            std::round((i + 1) * pitch) - std::round(i * pitch) - kGap, kQuickHeight);
    m_top += kQuickHeight + kGap;
  }

  void addOrderButton() {
    m_top += kGap;
    place(TicketItem::order, kEntryLeft, m_entryWidth, kOrderHeight);
    m_top += kOrderHeight + kGap + 2;
  }

  void addLine(TicketItem item, double width, double height) {
    if (height <= 0) return;
    place(item, kCaptionLeft, width, height);
    m_top += height + 2;
  }

 private:
  void place(TicketItem item, double x, double width, double height) {
    m_arrangement.controls.push_back({item, {m_left + x, m_top, width, height}});
  }
  void write(const QString& text, double x, double width, TicketTone tone) {
    if (!text.isEmpty()) m_arrangement.texts.push_back({text, {m_left + x, m_top, width, kEntryHeight}, tone});
  }

  TicketArrangement& m_arrangement;
  const TicketShape& m_shape;
  const double m_left, m_entryWidth;
  double m_top = kFirstRow;
};

}  // namespace

double TicketShape::columnWidth() const {
  return std::floor(columns == Columns::halves ? width / 2 : columns == Columns::besideTip ? (width - 130) / 2 : width);
}

double TicketShape::GetWtWidth() const {
  return std::max(columnWidth() - 90 - (hasWideUnits ? 20 : 0) - (isQuickOrder ? 10 : 0), 2 * kBesideWidth);
}

TicketArrangement layOutTicket(const TicketRows& rows, const TicketShape& shape, const NoteHeight& noteHeight) {
  TicketArrangement arrangement;
  TicketColumn first(arrangement, shape, 0), second(arrangement, shape, shape.columnWidth());
  for (const TicketRow& row : rows) {
    TicketColumn& column = row.inSecondColumn ? second : first;
    const double line =
        (row.inSecondColumn ? shape.width - shape.columnWidth() : shape.columnWidth()) - 2 * kCaptionLeft;
    if (row.item == TicketItem::half)
      column.addFractions();
    else if (row.item == TicketItem::order)
      column.addOrderButton();
    else if (TicketForm::isCheckBox(row.item))
      column.addLine(row.item, line, kQuickHeight);
    else if (TicketForm::isNote(row.item))
      column.addLine(row.item, line, noteHeight(row.item, line));
    else
      column.addEntry(row);
  }
  return arrangement;
}
