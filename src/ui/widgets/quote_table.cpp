#include "ui/widgets/quote_table.h"

#include <QMenu>
#include <QMouseEvent>

#include "platform/base/notifications.h"
#include "ui/services/app_services.h"
#include "ui/widgets/list_notices.h"

void NSRightClickSelTableView::mousePressEvent(QMouseEvent* event) {
  m_bmousdownflag = true;
  const QModelIndex index = indexAt(event->position().toPoint());
  const bool keepsChoice =
      !index.isValid() || (event->button() == Qt::RightButton && selectionModel()->isRowSelected(index.row()));
  if (!keepsChoice) GridTable::mousePressEvent(event);
}

void NSRightClickSelTableView::contextMenuEvent(QContextMenuEvent* event) {
  auto menu = std::make_unique<QMenu>(this);
  send(m_menuDelegate, &TableMenuDelegate::ResetMenu, *menu, rowAt(event->pos().y()));
  if (menu->isEmpty()) return;
  menu->setAttribute(Qt::WA_DeleteOnClose);
  menu.release()->popup(event->globalPos());
}

void NSRightClickSelTableView::wheelEvent(QWheelEvent* event) {
  if (turnsPage(*event)) return event->accept();
  GridTable::wheelEvent(event);
  send(m_scrollgate, &VyrScrollWheelDelegate::scrollWheelIt, event);
}

// A touch pad tells of many small steps: a page is turned for each notch that they add up to.
bool NSRightClickSelTableView::turnsPage(const QWheelEvent& event) {
  constexpr quint64 kPause = 100;  // milliseconds
  const QPoint delta = event.angleDelta();
  if (!m_bscrollwheelflag || !m_bpageflag || !model() || model()->rowCount() == 0) return false;
  if (std::abs(delta.y()) <= std::abs(delta.x())) return false;
  if (m_pageTime != 0 && event.timestamp() - m_pageTime < kPause) return true;
  m_wheelTravel = (m_wheelTravel > 0) == (delta.y() > 0) ? m_wheelTravel + delta.y() : delta.y();
  if (std::abs(m_wheelTravel) < QWheelEvent::DefaultDeltasPerStep) return true;
  m_pageTime = event.timestamp();
  const bool isDown = std::exchange(m_wheelTravel, 0) < 0;
  NotificationCenter::shared().post(isDown ? notice::kListPageDown : notice::kListPageUp, this);
  return true;
}

void NSRightClickSelTableView::keyPressEvent(QKeyEvent* event) {
  constexpr int kFromQuoteList = 2;
  event->accept();
  appServices().ProcesskeyDown(event, kFromQuoteList, this);
}
