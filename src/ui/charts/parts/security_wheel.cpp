#include "ui/charts/parts/security_wheel.h"

#include <QWheelEvent>
#include <utility>

#include "platform/base/notifications.h"
#include "ui/widgets/list_notices.h"

void SecurityWheel::turn(const QWheelEvent& event) {
  constexpr quint64 pause = 100;  // milliseconds
  const int delta = event.angleDelta().y();
  if (delta == 0 || (m_lastStep && event.timestamp() - *m_lastStep < pause)) return;
  m_travel = (m_travel > 0) == (delta > 0) ? m_travel + delta : delta;
  if (std::abs(m_travel) < QWheelEvent::DefaultDeltasPerStep) return;
  m_lastStep = event.timestamp();
  NotificationCenter::shared().post(std::exchange(m_travel, 0) < 0 ? notice::kListArrowDown : notice::kListArrowUp);
}
