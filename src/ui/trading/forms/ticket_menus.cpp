#include "ui/trading/forms/ticket_menus.h"

#include <QKeyEvent>
#include <QPainter>

#include "platform/base/activity.h"
#include "ui/shell/core/core_object.h"
#include "ui/trading/forms/ticket_controls.h"
#include "ui/widgets/choice_menu.h"

TicketChoice::TicketChoice() {
  setAttribute(Qt::WA_Hover);
  setFocusPolicy(Qt::TabFocus);
  connect(this, &QAbstractButton::clicked, this, &TicketChoice::openMenu);
}

void TicketChoice::setChoices(const QStringList& titles, const QString& current) {
  if (std::exchange(m_titles, titles).isEmpty() != titles.isEmpty()) update();
  setText(current);
}

void TicketChoice::openMenu() {
  stampUserActivity();
  if (m_titles.isEmpty()) return;
  auto* menu = new ChoiceMenu(this);
  menu->setAttribute(Qt::WA_DeleteOnClose);
  menu->setRowWidth(std::max(width() - 2.0, VyrCore::sharedInstance().GetPosInfo().SCGrid_MenuWidth));
  for (const QString& title : m_titles)
    menu->addChoice(title, Callback<>(this, &TicketChoice::choose, title), title == text());
  menu->popup(mapToGlobal(QPoint(0, height() + 1)));
}

void TicketChoice::choose(const QString& title) {
  if (m_titles.contains(title)) onChoice(int(m_titles.indexOf(title)));
}

void TicketChoice::keyPressEvent(QKeyEvent* event) {
  if (event->key() == Qt::Key_Down) return openMenu();
  Placed::keyPressEvent(event);
}

void TicketChoice::paintEvent(QPaintEvent*) {
  const TicketColours colours = TicketColours::now();
  QPainter painter(this);
  const bool opens = isEnabled() && !m_titles.isEmpty();
  drawTicketBox(painter, rect(), colours.background,
                hasFocus()              ? colours.sellFill
                : opens && underMouse() ? colours.caption
                                        : colours.line);
  drawFittedText(painter, text(), QRectF(rect()).adjusted(6, 0, -22, 0), ticketTextFont(), colours.text);
  const QPointF tip(width() - 12, height() / 2.0 + 2.5);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(Qt::NoPen);
  painter.setBrush(opens ? colours.caption : colours.line);
  painter.drawPolygon(QPolygonF({tip, tip + QPointF(-4, -5), tip + QPointF(4, -5)}));
}
