// The floating windows that the application opens for menus and for the quick search. Each page is made when it is
// first asked for, and kept.
#pragma once

#include <map>
#include <memory>

#include "ui/quotes/pages/tool_pages.h"
#include "ui/shell/page/page.h"
#include "ui/shell/speedtest/server_speed_test.h"
#include "ui/shell/window/drawing_tool_palette.h"

class ToolWindows : public Receiver {
 public:
  // Hears the notices that ask for a ranking or for a market's list.
  ToolWindows();

  // The overall ranking of the market with this title; nothing when the frame configuration has none.
  void OnZhSort(const QString& market);
  void OnDrawTool();
  static bool canDraw();  // whether a chart that takes line studies is on screen
  int drawingTool() const { return m_palette ? m_palette->drawingTool() : 0; }
  void OnServerTest() { m_pages.ShowTestView(); }
  void OnPeriodSettings() { m_pages.ShowHqZqSetView(); }
  // Unseen; the fastest one becomes the application's cloud server.
  void testCloudServers();
  void ChangeFastVcScheme();

 private:
  void closeUselessPalette();

  std::map<QString, std::unique_ptr<Page>> m_rankings;
  std::unique_ptr<DrawingToolPalette> m_palette;
  ToolPages m_pages;
  ServerSpeedTest m_cloudTest{ServerKind::cloud};
};
