/*
 * Shows one small search window over the main window, on request or on a notice, and hands the
 * keys back when it closes. Window and panel are made together by the first `PopKeyGuy`, so the
 * other methods must cope without them: `SetKeyGuyGroup` then only stores the name for later. The
 * stored group and the window that was active before are kept between calls.
 */
#include "app/quick_search_window.h"

#include <QApplication>
#include <QScreen>

#include "platform/type_ahead.h"
#include "settings/screen_texts.h"
#include "ui/quotes/lists/quick_search.h"
#include "ui/services/app_services.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/groups/stock_groups.h"
#include "ui/widgets/windows/title_bar_window.h"
#include "ui/widgets/windows/window_notices.h"

QuickSearchWindow::QuickSearchWindow(QWidget* mainWindow) : m_mainWindow(mainWindow) {
  NotificationCenter::shared().observe(this, notice::kQuickSearch, [this] { PopKeyGuy(false, {}, {}); });
}

QuickSearchWindow::~QuickSearchWindow() = default;

void QuickSearchWindow::makeWindow() {
  m_window = std::make_unique<CalmothEx>();
  m_window->setResizable(false);
  m_window->setFixedSize(285, 434);  // fifteen whole rows
  m_window->keepAbove(m_mainWindow);
  m_keyguy = new VyrZXGAddView;
  m_keyguy->m_closed = Callback<>(this, &QuickSearchWindow::CloseKeyGuy);
  m_window->setContent(m_keyguy);
}

// Sits at the lower right corner of the main window, above the bottom bar of a `TitleBarWindow`,
// but within the screen. A main window whose right edge is at 2100, on a screen that ends at 1919,
// gives x = 1919 - 285 + 1 = 1635. The screen's upper left limit is applied last, so it wins when
// there is too little room.
void QuickSearchWindow::place() {
  if (!m_mainWindow) return;
  const auto* framed = dynamic_cast<const TitleBarWindow*>(m_mainWindow.data());
  const QRect above = m_mainWindow->geometry().adjusted(0, 0, 0, framed ? -pixelOf(framed->bottomBarHeight()) : 0);
  const QRect screen = m_mainWindow->screen()->availableGeometry();
  QRect frame = m_window->rect();
  frame.moveBottomRight({std::min(above.right(), screen.right()), std::min(above.bottom(), screen.bottom())});
  m_window->move(std::max(frame.x(), screen.x()), std::max(frame.y(), screen.y()));
}

void QuickSearchWindow::PopKeyGuy(bool adds, const QString& group, const QString& characters) {
  if (!m_window) makeWindow();
  m_keyguy->setAdds(adds);
  m_window->SetWindowTitle(VyrUtil::F(adds ? QString("添加自选股") : QString("键盘精灵")));
  SetKeyGuyGroup(group);
  const QString wanted = m_group.isEmpty() ? VyrCore::sharedInstance().GetCustomSetting().m_zxgGroupName : m_group;
  // It may have been deleted since it was named.
  const bool exists = std::ranges::count(VyrZXGManager::allGroups(), wanted, &StockGroup::key) > 0;
  m_keyguy->setGroupName(exists ? wanted : kDefaultGroup);
  // Noted only while hidden: a second call could find the search window itself active, and closing
  // would then hand the keys back to it.
  if (!m_window->isVisible()) {
    m_windowBefore = QApplication::activeWindow();
    place();
  }
  m_window->bringToFront();
  m_keyguy->readyinput(characters);
  holdKeysFor(*m_window);
}

void QuickSearchWindow::SetKeyGuyGroup(const QString& group) {
  if (group.isEmpty()) return;
  m_group = group;
  if (m_keyguy) m_keyguy->setGroupName(group);
}

void QuickSearchWindow::ChangeKeyGuyScheme() {
  if (m_keyguy) m_keyguy->changeschme();
}

void QuickSearchWindow::CloseKeyGuy() {
  if (!m_window || !m_window->isVisible()) return;
  // Must be read before `close`. If the user has already gone to another window, the focus stays
  // there.
  const bool hadFocus = m_window->isActiveWindow();
  m_window->close();
  QWidget* next = m_windowBefore && m_windowBefore->isVisible() ? m_windowBefore : m_mainWindow;
  if (!hadFocus || !next) return;
  holdKeysFor(*next);
  next->activateWindow();
}
