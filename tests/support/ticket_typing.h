// Using an order ticket as a user does, and reading what it shows.
#pragma once

#include <QTest>

#include "support/alerts.h"
#include "ui/trading/forms/ticket_base.h"

struct TicketTyping {
  OrderTicketBase& ticket;

  // Replaces the field's text key by key, without running the event loop between the keys.
  void type(TicketItem item, const QString& text) const {
    ticket.focus(item);
    if (!ticket.field(item).text().isEmpty()) QTest::keyClick(&ticket.field(item), Qt::Key_Backspace);
    QTest::keyClicks(&ticket.field(item), text);
  }
  void press(TicketItem item, Qt::Key key) const { QTest::keyClick(widget(item), key); }
  void click(TicketItem item) const { QTest::mouseClick(widget(item), Qt::LeftButton, {}, {8, 8}); }
  void step(TicketItem item, bool up) const { QTest::mouseClick(ticket.field(item).arrow(up), Qt::LeftButton); }
  // False when the selector doesn't offer it.
  [[nodiscard]] bool choose(TicketItem item, const QString& title) const {
    click(item);
    return chooseEntry(openMenu(), {title});
  }

  QString text(TicketItem item) const {
    if (!ticket.shows(item)) return "(none)";
    if (TicketForm::isEntry(item)) return ticket.field(item).text();
    if (TicketForm::isNote(item)) return ticket.note(item).text();
    if (auto* button = qobject_cast<QAbstractButton*>(widget(item))) return button->text();
    return ticket.value(item).text();
  }
  bool hasFocus(TicketItem item) const { return ticket.window()->focusWidget() == widget(item); }

  // Captions, units and the order button's title, separated by blanks.
  QString wording() const {
    QStringList words;
    for (const TicketArrangement::Text& each : ticket.arrangement().texts) words << each.text;
    return (words << text(TicketItem::order)).join(u' ');
  }

  QWidget* widget(TicketItem item) const { return ticket.viewWithTag(int(item))->widget(); }
};
