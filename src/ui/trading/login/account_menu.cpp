#include "ui/trading/login/account_menu.h"

#include <QMouseEvent>
#include <QPainter>

AccountMenu::AccountMenu(const QStringList& titles, Callback<int> chosen, Callback<int> deleted, QWidget* parent)
    : QMenu(parent), m_deleted(std::move(deleted)) {
  const QString roomForMark(6, u' ');
  for (int at = 0; at < titles.size(); ++at)
    addAction(QString(titles[at]).replace("&", "&&") + roomForMark, this, [chosen, at] { chosen(at); });
  connect(this, &QMenu::aboutToHide, this, &QObject::deleteLater);
}

QRect AccountMenu::deleteMark(QAction* entry) const {
  QRect area = actionGeometry(entry);
  area.setLeft(area.right() - 28);
  return area;
}

void AccountMenu::paintEvent(QPaintEvent* event) {
  QMenu::paintEvent(event);
  QPainter painter(this);
  painter.setRenderHint(QPainter::Antialiasing);
  for (QAction* entry : actions()) {
    QRectF cross(0, 0, 7, 7);
    cross.moveCenter(QRectF(deleteMark(entry)).center());
    painter.setPen({palette().color(entry == activeAction() ? QPalette::HighlightedText : QPalette::Text), 1.2});
    painter.drawLine(cross.topLeft(), cross.bottomRight());
    painter.drawLine(cross.topRight(), cross.bottomLeft());
  }
}

void AccountMenu::mouseReleaseEvent(QMouseEvent* event) {
  QAction* entry = actionAt(event->pos());
  if (!entry || event->button() != Qt::LeftButton || !deleteMark(entry).contains(event->pos()))
    return QMenu::mouseReleaseEvent(event);
  close();
  m_deleted(int(actions().indexOf(entry)));
}
