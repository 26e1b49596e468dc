// Windows with a title bar of the program's own, a bar below the content, and edges by which they are resized.
//
//   Calmoth window;                     // the main window, with the status bar
//   window.setTitleBarHeight(36);
//   window.setBottomBarHeight(19);
//   window.setContent(page);            // lies between the bars
//
// The desktop moves and resizes them, so that they snap and stack like all others. Keys that nobody inside uses go to
// the application.
#pragma once

#include <array>

#include "platform/base/notifications.h"
#include "platform/window.h"
#include "ui/widgets/windows/title_bar.h"
#include "ui/widgets/windows/window_buttons.h"

class TitleBarWindow : public Window {
 public:
  double titleBarHeight() const { return m_titleBarHeight; }
  // The window grows or shrinks with it, so that the content keeps its size.
  void setTitleBarHeight(double height, bool adjustWindowFrame = true);
  double bottomBarHeight() const { return m_bottomBarHeight; }
  void setBottomBarHeight(double height);
  CalmothTitlebarViewEx* titleBarView() const { return m_titleBar; }
  View* bottomBarView() const { return m_bottomBar; }
  bool hideTitleBarInFullScreen = false;

  // Also what the task bar says; the program's name when it is empty.
  void SetWindowTitle(const QString& title);
  // Whether the user may change the window's size.
  void setResizable(bool resizable);

  void AutoRefresh();  // lays the bars out and repaints them
  void changeScheme() { AutoRefresh(); }
  virtual void ProcessDarkMode() { AutoRefresh(); }  // the desktop has changed between light and dark

 protected:
  TitleBarWindow(CalmothTitlebarViewEx* titleBar, View* bottomBar, QWidget* owner);

  QRectF contentFrame() const override;
  void placeContent() override;
  void keyPressEvent(QKeyEvent* event) override;
  void changeEvent(QEvent* event) override;

  bool m_canZoom = true;  // a window that the user may resize may also fill the screen

 private:
  double shownTitleHeight() const;

  CalmothTitlebarViewEx* const m_titleBar;
  View* const m_bottomBar;
  CalmothWindowButton *const m_closeButton, *const m_minimiseButton, *const m_zoomButton;
  std::array<QWidget*, 8> m_edges;
  double m_titleBarHeight = 30;
  double m_bottomBarHeight = 0;
  bool m_isResizable = true;
};

class CalmothBottomBarView;

// The main window. Posts "MSG_FRAMEWIDTH_CHANGE" when its width has changed.
class Calmoth : public TitleBarWindow {
 public:
  explicit Calmoth(QWidget* owner = nullptr);
  CalmothTitlebarView& mainTitleBar() const { return *static_cast<CalmothTitlebarView*>(titleBarView()); }
  CalmothBottomBarView* statusBar() const { return m_statusBar; }
  void ProcessDarkMode() override;

 protected:
  void resizeEvent(QResizeEvent* event) override;

 private:
  explicit Calmoth(CalmothBottomBarView* statusBar, QWidget* owner);
  // "MSG_GGHQ_TITLE": a page of a single security comes or goes.
  void OnGgHqTitle(const Notice& notice);

  CalmothBottomBarView* const m_statusBar;
};

// All other windows. They never fill the screen.
class CalmothEx : public TitleBarWindow {
 public:
  explicit CalmothEx(QWidget* owner = nullptr);
};
