/*
 * Turns notices into floating windows or list switches, and keeps the pages it has made. A ranking
 * notice leads to `OnZhSort`, which finds the item in the frame configuration, makes the page once
 * and shows it in the one shared window; a list notice goes straight to `SwitchHq_Zfb`. The
 * drawing palette is separate: when a chart is hidden, it closes unless another one can be drawn
 * on. A change of scheme goes to the kept pages too, shown or not.
 */
#include "app/tool_windows.h"

#include <QApplication>
#include <algorithm>

#include "settings/screen_texts.h"
#include "ui/services/app_services.h"
#include "ui/services/chart_keys.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/frame/frame_config.h"
#include "ui/shell/frame/page_factory.h"
#include "ui/shell/shell_notices.h"
#include "ui/shell/window/floating_frame.h"
#include "ui/theme/size_set.h"

namespace {

// The texts are also keys: `GetZhSortItem` compares them with the titles in the frame
// configuration, so a text changed only here finds no page.
constexpr std::pair<QLatin1String, const char*> kRankedMarkets[] = {
    {notice::kRankingShanghai, "上证A股"}, {notice::kRankingShenzhen, "深证A股"}, {notice::kRankingBeijing, "北证A股"},
    {notice::kRankingStar, "科创板"},      {notice::kRankingAll, "全部A股"},      {notice::kRankingChiNext, "创业板"}};

constexpr std::pair<QLatin1String, const char*> kListedZones[] = {
    {notice::kListShanghai, "sha_gg_zfb"},  {notice::kListShenzhen, "sza_gg_zfb"}, {notice::kListAll, "hs_gg_zfb"},
    {notice::kListSmallCaps, "zxb_gg_zfb"}, {notice::kListBeijing, "bz_gg_zfb"},   {notice::kListChiNext, "cyb_gg_zfb"},
    {notice::kListSectors, "bk_bk_hybk"},   {notice::kListStar, "hs_gg_zfb_kc"}};

const VyrItemInfo* GetZhSortItem(const QString& market) {
  return findItem(FrameConfigInfo::sharedInstance().frameItems, [&](const VyrItemInfo& item) {
    return item.itemID == "QJKPCOMBO" && item.title == market && item.subtitle == "ZHSORT";
  });
}

QSizeF rankingSize() {
  constexpr int rows = 26, bars = 4;
  const double row = std::floor(VyrSizeSet::sharedInstance().GetSize("SCGrid", "Height2"));
  return {1000, rows * row + bars * VyrCore::sharedInstance().GetPosInfo().GGBAR_Height};
}

}  // namespace

ToolWindows::ToolWindows() {
  NotificationCenter& notices = NotificationCenter::shared();
  // `row` may be held by reference, because it is an element of a constant array that lasts as
  // long as the program.
  for (const auto& row : kRankedMarkets)
    notices.observe(this, row.first, [this, &row] { OnZhSort(QString::fromUtf8(row.second)); });
  for (const auto& row : kListedZones)
    notices.observe(this, row.first, [&row] { appServices().SwitchHq_Zfb(QLatin1String(row.second)); });
  // Another chart that takes studies may appear in its place.
  notices.observe(this, notice::kDrawingChartHidden, [this] { after(0, this, &ToolWindows::closeUselessPalette); });
}

void ToolWindows::OnZhSort(const QString& market) {
  if (!m_rankings.contains(market)) {
    const VyrItemInfo* item = GetZhSortItem(market);
    // Leaves before the map is touched: an empty entry would pass for a made page, and
    // `ChangeFastVcScheme` would follow its null pointer.
    if (!item) return;
    Page& made = *(m_rankings[market] = createPageOrNotice(*item));
    made.m_bzhsortflag = made.m_bpopupflag = true;
  }
  Page& page = *m_rankings[market];
  VyrWindowController& host = VyrWindowController3::sharedInstance();
  host.SetWindowTitle(VyrUtil::F("综合排名 - " + market));
  placeFloatingWindow(host, rankingSize());
  // The window is shared, so the delegate is set each time, to null for a page that is no
  // `VyrWndDelegate`.
  host.setM_delegate(dynamic_cast<VyrWndDelegate*>(&page));
  host.RunFeModal_NoCenter(page.view());
}

void ToolWindows::OnDrawTool() {
  if (!m_palette) m_palette = std::make_unique<DrawingToolPalette>();
  m_palette->ShowView();
}

void ToolWindows::closeUselessPalette() {
  if (!m_palette || canDraw()) return;
  // A chosen tool is ended even if the palette itself is no longer on screen.
  if (drawingTool() != 0) NotificationCenter::shared().post(notice::kEndDrawing);
  if (m_palette->isOnScreen()) m_palette->CloseWindow();
}

bool ToolWindows::canDraw() {
  return std::ranges::any_of(QApplication::allWidgets(), [](const QWidget* widget) {
    const auto* kline = dynamic_cast<const GgFxtDelegate*>(widget);
    return kline && kline->IsNowFxtGn();
  });
}

void ToolWindows::testCloudServers() {
  m_cloudTest.m_bautoxtcsflag = true;
  m_cloudTest.OnKscs();
}

void ToolWindows::ChangeFastVcScheme() {
  m_pages.changeScheme();
  for (const auto& [market, page] : m_rankings) page->changeScheme();
  if (m_palette) m_palette->OnChangeScheme();
}
