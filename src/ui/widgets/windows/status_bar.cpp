#include "ui/widgets/windows/status_bar.h"

#include <QCoreApplication>
#include <QEvent>
#include <QSysInfo>

#include "platform/appearance.h"
#include "platform/base/notifications.h"
#include "settings/machine_facts.h"
#include "ui/theme/colour_set.h"
#include "ui/theme/skin_images.h"
#include "ui/widgets/windows/window_notices.h"

static constexpr double kLeft = 13, kIconSize = 12;

CalmothBottomBarView::CalmothBottomBarView()
    : CalmothWindowBackgroundView(Edge::bottom),
      m_indexes(new IndexStrip),
      m_status(addIcon(QStringLiteral("系统状态"), notice::kSystemStatus)),
      m_search(addIcon(QStringLiteral("键盘精灵"), notice::kQuickSearch)) {
  m_status->setTag(2210);
  m_search->setTag(2180);
  addSubview(m_indexes);
  changeScheme();
  ProcessDarkMode();
}

VyrNSImageView* CalmothBottomBarView::addIcon(const QString& tip, const QString& name) {
  auto* icon = new VyrNSImageView({0, 0, kIconSize, kIconSize});
  icon->setToolTip(tip);
  icon->setUserInteractionEnabled(true);
  icon->setAction(icon, [name] { NotificationCenter::shared().post(name); });
  addSubview(icon);
  return icon;
}

void CalmothBottomBarView::changeScheme() {
  m_status->setImage(VyrUtil::GetVyrSkinImg2("VyrSetting", "sysstatus"));
  m_search->setImage(VyrUtil::GetVyrSkinImg2("VyrSetting", "sysjpjl"));
}

void CalmothBottomBarView::changeEvent(QEvent* event) {
  if (event->type() == QEvent::PaletteChange) changeScheme();
  CalmothWindowBackgroundView::changeEvent(event);
}

void CalmothBottomBarView::ProcessDarkMode() {
  m_systemText = QStringLiteral("(%1:%2 version:%3 %4 %5)")
                     .arg(QSysInfo::productType(), QSysInfo::productVersion(), QCoreApplication::applicationVersion(),
                          QString::number(VyrUtil::GetBuildNumber()), isSystemDark() ? QStringLiteral("b") : QString());
  redraw();
}

void CalmothBottomBarView::setFrame(const QRectF& frame) {
  CalmothWindowBackgroundView::setFrame(frame);
  double right = frame.width() - 5;
  for (VyrNSImageView* icon : {m_status, m_search}) {
    icon->setFrame({right - kIconSize, std::floor((frame.height() - kIconSize) / 2) + 1, kIconSize, kIconSize});
    right -= kIconSize + 5;
  }
  const double strip = std::min(IndexStrip::kIndexes * IndexStrip::kSlotWidth, right - kLeft);
  m_indexes->setFrame({kLeft, 1, std::max(0.0, strip), std::max(0.0, frame.height() - 1)});
}

void CalmothBottomBarView::draw(Canvas& canvas) {
  CalmothWindowBackgroundView::draw(canvas);
  const double x = m_indexes->frame().right(), room = m_search->frame().left() - 5 - x;
  if (textSize(m_systemText, systemFont(12), 1e6).width() > room) return;  // no room beside the indexes
  canvas.text(m_systemText, {x, 1, room, bounds().height() - 1}, systemFont(12),
              VyrColorSet::sharedInstance().GetColor("Default", "NoteTxtColor"), Qt::AlignLeft | Qt::AlignVCenter);
}

// Gives the focus back to the window, whichever field had it.
void CalmothBottomBarView::mousePressEvent(QMouseEvent* event) {
  CalmothWindowBackgroundView::mousePressEvent(event);
  window()->setFocus();
}
