/*
 * Drops down a menu of a selector's titles and reports the chosen place to its owner. A click or
 * the Down key opens the menu, whose rows lead to choose(); that calls beforeChoice and then
 * onChoice. The text shown isn't changed on the way: the owner does that through setChoices().
 */
#include "ui/trading/forms/ticket_menus.h"

#include <QKeyEvent>
#include <QPainter>

#include "ui/shell/core/core_object.h"
#include "ui/trading/forms/ticket_controls.h"
#include "ui/widgets/choice_menu.h"

TicketChoice::TicketChoice() {
  setAttribute(Qt::WA_Hover);
  setFocusPolicy(Qt::TabFocus);
  connect(this, &QAbstractButton::clicked, this, &TicketChoice::openMenu);
}

void TicketChoice::setChoices(const QStringList& titles, const QString& current) {
  // The frame and triangle depend only on whether there are titles at all, so other changes of the
  // list need no repaint here.
  if (std::exchange(m_titles, titles).isEmpty() != titles.isEmpty()) update();
  setText(current);
}

void TicketChoice::openMenu() {
  if (m_titles.isEmpty()) return;
  auto* menu = new ChoiceMenu(this);
  menu->setAttribute(Qt::WA_DeleteOnClose);
  menu->setRowWidth(std::max(width() - 2.0, VyrCore::sharedInstance().GetPosInfo().SCGrid_MenuWidth));
  for (const QString& title : m_titles)
    menu->addChoice(title, Callback<>(this, &TicketChoice::choose, title), title == text());
  menu->popup(mapToGlobal(QPoint(0, height() + 1)));
}

void TicketChoice::choose(const QString& title) {
  // The menu hands back a title, not a place, since the list may have changed meanwhile. If A, B
  // has become B, C, choosing B reports 0, and choosing A reports nothing.
  if (!m_titles.contains(title)) return;
  beforeChoice();
  onChoice(int(m_titles.indexOf(title)));
}

void TicketChoice::keyPressEvent(QKeyEvent* event) {
  if (event->key() == Qt::Key_Down) return openMenu();
  Placed::keyPressEvent(event);
}

void TicketChoice::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  drawChoiceBox(painter, *this, isEnabled() && !m_titles.isEmpty());
  drawFittedText(painter, text(), QRectF(rect()).adjusted(6, 0, -22, 0), ticketTextFont(), TicketColours::now().text);
}

void drawChoiceBox(QPainter& painter, const QWidget& field, bool opens) {
  const TicketColours colours = TicketColours::now();
  drawTicketBox(painter, field.rect(), colours.background,
                field.hasFocus()              ? colours.sellFill
                : opens && field.underMouse() ? colours.caption
                                              : colours.line);
  // The triangle points down and is centred vertically: at a height of 26 its tip is at 15.5 and
  // its base at 10.5.
  const QPointF tip(field.width() - 12, field.height() / 2.0 + 2.5);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(Qt::NoPen);
  painter.setBrush(opens ? colours.caption : colours.line);
  painter.drawPolygon(QPolygonF({tip, tip + QPointF(-4, -5), tip + QPointF(4, -5)}));
}
