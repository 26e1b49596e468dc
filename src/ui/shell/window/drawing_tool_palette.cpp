#include "ui/shell/window/drawing_tool_palette.h"

#include "platform/base/values.h"
#include "settings/screen_texts.h"
#include "ui/shell/frame/frame_config.h"
#include "ui/shell/shell_notices.h"
#include "ui/shell/window/floating_frame.h"

namespace {

constexpr int kPointerTool = 0, kSegmentTool = 1, kEraserTool = 10, kLastTool = 14;
constexpr int kToolColumns = 4;
constexpr double kPaletteWidth = 108, kToolSize = 24, kToolMargin = 5;

std::vector<TabButton> toolButtons() {
  std::vector<TabButton> buttons;
  const VyrItemInfo* group = FrameConfigInfo::sharedInstance().GetFrameItem("HQDRAWTOOL");
  if (!group) return buttons;
  for (const VyrItemInfo& tool : group->childItems) {
    const int row = int(buttons.size()) / kToolColumns, column = int(buttons.size()) % kToolColumns;
    const QRectF frame(2 + (kToolSize + 2) * column, kToolMargin + (kToolSize + kToolMargin) * row, kToolSize,
                       kToolSize);
    buttons.push_back({intOf(tool.runTag), tool.image, VyrUtil::F(tool.title), frame});
  }
  return buttons;
}

}  // namespace

DrawingToolPalette::DrawingToolPalette() : VyrMacTabBar(toolButtons(), VyrMacTabBarItem::Form::iconOnly) {
  delegate = this;
  NotificationCenter::shared().observe(this, notice::kEndDrawing, &DrawingToolPalette::OnEndDrawToolMode);
}

void DrawingToolPalette::ShowView() {
  VyrWindowController& host = VyrWindowController::sharedInstance();
  const double rows = items().empty() ? 0 : items().back()->frame().bottom();
  host.SetWindowTitle({});
  host.setM_delegate(this);
  host.myWindow().setAttribute(Qt::WA_AlwaysShowToolTips);  // while one draws, the main window is the active one
  placeFloatingWindow(host, {kPaletteWidth, host.myWindow().titleBarHeight() + rows + kToolMargin});
  host.RunFeModal_NoCenter(this);
}

void DrawingToolPalette::OnTabChanged(int index) {
  NotificationCenter& notices = NotificationCenter::shared();
  if (index != kPointerTool && index != kEraserTool) {
    m_tool = index >= kSegmentTool && index <= kLastTool ? index : kSegmentTool;
    return notices.post(notice::kStartDrawing);
  }
  if (m_tool != kPointerTool) notices.post(notice::kEndDrawing);
  showSelection(kPointerTool);
  if (index == kEraserTool) notices.post(notice::kDeleteDrawings);
}

void DrawingToolPalette::OnTabTouchSelectTabAtIndex(int index) {
  if (index == kPointerTool || index == kEraserTool) OnTabChanged(index);
}

void DrawingToolPalette::OnEndDrawToolMode() {
  m_tool = kPointerTool;
  showSelection(kPointerTool);
}
