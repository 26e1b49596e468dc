// The floating palette of tools for line studies: the children of the frame item "HQDRAWTOOL", each with its number as
// run tag. It tells the K-line chart by `notice::kStartDrawing`, `kEndDrawing` and `kDeleteDrawings`.
#pragma once

#include "ui/shell/window/function_tab_bar.h"
#include "ui/widgets/windows/window_host.h"

class DrawingToolPalette : public VyrMacTabBar, public VyrMacTabBarDelegate, public VyrWndDelegate {
 public:
  DrawingToolPalette();

  int drawingTool() const { return m_tool; }  // 1 to 14; 0 while the user has the pointer
  void ShowView();
  void CloseWindow() { VyrWindowController::sharedInstance().CloseWindow(); }

 private:
  void OnTabChanged(int index) override;
  void OnTabTouchSelectTabAtIndex(int index) override;
  void OnEndDrawToolMode();

  int m_tool = 0;
};
