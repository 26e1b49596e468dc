// Where the rows of the newer ticket stand: 30 points apart, captions at the left, units at the right, in one or two
// columns. Notes follow each other as high as their texts need.
#pragma once

#include "ui/trading/forms/ticket_form.h"

struct TicketShape {
  enum class Columns { one, halves, besideTip };  // block trades have halves; subscriptions leave room for a tip

  double width = 0;
  Columns columns = Columns::one;
  bool hasWideUnits = false;  // "港元"
  bool isQuickOrder = false;

  double columnWidth() const;
  double GetWtWidth() const;  // of the entries
};

TicketArrangement layOutTicket(const TicketRows& rows, const TicketShape& shape, const NoteHeight& noteHeight);
