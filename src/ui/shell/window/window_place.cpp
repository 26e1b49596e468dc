/*
 * Restores a window's frame from the settings and records it again when the window has come to
 * rest. The constructor reads the record, brings it within reach of the present screens and starts
 * listening to the window and the screens. From then on a move, a resize or a change of state or
 * screens starts m_pending; when it fires, OnRest moves the window if needed and saves. m_pending
 * thus also tells whether there is something to save, which the destructor's call of save relies
 * on.
 */
#include "ui/shell/window/window_place.h"

#include <QEvent>
#include <QGuiApplication>
#include <QScreen>
#include <QWidget>
#include <numeric>

#include "foundation/diagnostics/log_file.h"
#include "platform/base/values.h"
#include "settings/broker_config.h"
#include "settings/home_paths.h"

namespace {

constexpr double kSecondsAtRest = 1;

QString placesFile() { return configFile("windows.ini"); }

// The rectangles of a QRegion don't overlap, so their areas can be added.
int areaOf(const QRegion& region) {
  return std::accumulate(region.begin(), region.end(), 0,
                         [](int sum, const QRect& part) { return sum + part.width() * part.height(); });
}

// A window may span several screens. But its title bar has to be in sight, and at least half of the rest.
QRect withinReach(const QRect& frame) {
  constexpr int titleHeight = 30;
  const QRect titleBar(frame.topLeft(), QSize(frame.width(), titleHeight));
  QRegion screens;
  // Another screen has to show more of the frame to replace the primary one, which therefore stays
  // when the frame touches none.
  QRect nearest = QGuiApplication::primaryScreen()->availableGeometry();
  for (const QScreen* screen : QGuiApplication::screens()) {
    screens += screen->availableGeometry();
    if (areaOf(screen->availableGeometry() & frame) > areaOf(nearest & frame)) nearest = screen->availableGeometry();
  }
  if ((QRegion(titleBar) - screens).isEmpty() && areaOf(screens & frame) >= areaOf(frame) / 2) return frame;
  // Shrunk first, since std::clamp needs an upper bound that isn't below the lower. On a screen
  // from 0 to 1920, a frame 800 wide at 1500 moves to 1120.
  const QSize size = frame.size().boundedTo(nearest.size());
  return {QPoint(std::clamp(frame.x(), nearest.x(), nearest.x() + nearest.width() - size.width()),
                 std::clamp(frame.y(), nearest.y(), nearest.y() + nearest.height() - size.height())),
          size};
}

std::optional<QRect> frameOfText(const QString& text) {
  constexpr int farthest = 30'000;
  const QStringList fields = text.split(u',');
  const auto field = [&](int index) { return std::clamp(intOf(fields[index]), -farthest, farthest); };
  // Has to precede the first call of field, which indexes the list. An empty text ends here too.
  if (fields.size() != 4) return std::nullopt;
  const QSize largest = QGuiApplication::primaryScreen()->virtualSize();
  const QRect frame(QPoint(field(0), field(1)), QSize(field(2), field(3)).boundedTo(largest));
  return frame.isValid() ? std::optional(withinReach(frame)) : std::nullopt;
}

// For when a window that fills the screen is restored.
QRect usualFrame() {
  const QRect screen = QGuiApplication::primaryScreen()->availableGeometry();
  QRect frame(QPoint(), screen.size() * 0.85);
  frame.moveCenter(screen.center());
  return frame;
}

}  // namespace

WindowPlace::WindowPlace(QWidget& window, const QString& name) : m_window(window), m_name(name) {
  const VyrQsCfg& files = VyrQsCfg::sharedInstance();
  const auto frame = frameOfText(files.GetValueDomain(placesFile(), name, "Frame"));
  window.setGeometry(frame.value_or(usualFrame()));
  // The frame is set before this, so that the window has one to return to when it is no longer
  // maximized.
  if (!frame || flagOf(files.GetValueDomain(placesFile(), name, "Maximized")))
    window.setWindowState(Qt::WindowMaximized);
  window.installEventFilter(this);
  const auto follow = [this](QScreen* screen) {
    connect(screen, &QScreen::geometryChanged, this, &WindowPlace::OnScreensChanged);
  };
  std::ranges::for_each(QGuiApplication::screens(), follow);
  connect(qGuiApp, &QGuiApplication::screenAdded, this, follow);
  connect(qGuiApp, &QGuiApplication::screenRemoved, this, &WindowPlace::OnScreensChanged);
}

bool WindowPlace::eventFilter(QObject*, QEvent* event) {
  const QEvent::Type type = event->type();
  // Each event replaces the timer, so a steady drag is saved once, a second after its end.
  if (m_window.isVisible() && (type == QEvent::Move || type == QEvent::Resize || type == QEvent::WindowStateChange))
    m_pending = every(kSecondsAtRest, this, &WindowPlace::OnRest);
  return false;
}

void WindowPlace::OnScreensChanged() {
  m_mayBeOutOfSight = true;
  m_pending = every(kSecondsAtRest, this, &WindowPlace::OnRest);
}

// A window that filled a lost screen is looked at once it has been restored.
void WindowPlace::OnRest() {
  // The exchange stands last in the condition: while the window fills the screen the flag stays
  // set for a later call.
  if (!m_window.isMaximized() && !m_window.isFullScreen() && std::exchange(m_mayBeOutOfSight, false))
    m_window.setGeometry(withinReach(m_window.geometry()));
  save();
}

void WindowPlace::save() {
  if (!m_pending) return;
  m_pending.reset();
  const bool fillsScreen = m_window.isMaximized() || m_window.isFullScreen();
  const QRect frame = fillsScreen ? m_window.normalGeometry() : m_window.geometry();
  const QString text = QString::asprintf("%d,%d,%d,%d", frame.x(), frame.y(), frame.width(), frame.height());
  VyrQsCfg& files = VyrQsCfg::sharedInstance();
  if (!files.SetValueDomain(placesFile(), m_name, "Frame", text) ||
      !files.SetValueDomain(placesFile(), m_name, "Maximized", textOf(fillsScreen)))
    XLog::shared().write(1, "the place of a window can't be saved");
}
