// The colours and fonts of the order tickets, in the present scheme.
#pragma once

#include <QColor>
#include <QFont>

// Which way an order goes, as far as colours tell it.
enum class TicketTone { plain, buy, sell };

struct TicketColours {
  QColor background, caption, text, figure, line, button, buttonUnderPointer, warning;
  QColor buy, sell;          // of captions and titles
  QColor buyFill, sellFill;  // of the order button
  QColor neutralFill;        // in questions about what is neither bought nor sold
  QColor onFill;
  QColor buyTint, sellTint;  // behind a minus, a plus and a lit button

  static TicketColours now();
  QColor textOf(TicketTone tone) const {
    return tone == TicketTone::buy ? buy : tone == TicketTone::sell ? sell : caption;
  }
  QColor fillOf(TicketTone tone) const { return tone == TicketTone::buy ? buyFill : sellFill; }
  QColor tintOf(TicketTone tone) const { return tone == TicketTone::buy ? buyTint : sellTint; }
};

QFont ticketCaptionFont();
QFont ticketTextFont();
