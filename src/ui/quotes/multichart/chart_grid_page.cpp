/*
 * Fills a grid of small charts with one page of the watched securities. Each appearance reads the
 * list again and runs ResetDgtlFace, which makes missing charts, settles the frame and the period,
 * and has loadZXGGroups hand out the securities by their place in the list; turning a page repeats
 * just that last step. The selected chart is not stored here but found by the charts' border
 * flags, and the tools, a double click and the enter key act on it. Charts left from a larger
 * layout stay in the array, so work on the visible ones goes through shownCharts.
 */
#include "ui/quotes/multichart/chart_grid_page.h"

#include <QApplication>
#include <QWheelEvent>
#include <algorithm>

#include "platform/base/notifications.h"
#include "platform/base/values.h"
#include "platform/presses.h"
#include "settings/screen_texts.h"
#include "ui/charts/parts/tile_press.h"
#include "ui/quotes/multichart/watched_securities.h"
#include "ui/quotes/stockpage/chart_page.h"
#include "ui/services/app_services.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/groups/group_notices.h"
#include "ui/theme/colour_set.h"
#include "ui/widgets/choice_menu.h"
#include "ui/widgets/list_notices.h"
#include "ui/widgets/segment_bar.h"

namespace {

struct GridLayout {
  int rows, columns;
};
// OnSelSubMenu uses the menu's index directly in this array, so the menu must keep one title per
// entry, in this order.
constexpr GridLayout kGridLayouts[] = {{2, 2}, {2, 3}, {3, 3}, {3, 4}, {4, 4}, {5, 5}};
constexpr int kMostChartsInLine = 5;
constexpr double kChartGap = 3;
constexpr double kLowestWithPanes = 180;  // a lower chart has room for its prices only
constexpr std::chrono::milliseconds kWheelRest{100};

QStringList inUsersScript(QStringList texts) {
  for (QString& text : texts) text = VyrUtil::F(text);
  return texts;
}

}  // namespace

// --- building ---

void VyrDgtlControllerEx::viewDidLoad() {
  const CustomSetting& settings = VyrCore::sharedInstance().GetCustomSetting();
  // Both numbers are divisors later on, so a stored 0 becomes 1, and a stored 9 becomes 5.
  m_nheightdiv = std::clamp(settings.m_ndgtlrownum, 1, kMostChartsInLine);
  m_nwidthdiv = std::clamp(settings.m_ndgtlcolnum, 1, kMostChartsInLine);
  GenSegment();
  // The filter sees the view's events before the view does, which is how eventFilter gets the
  // wheel.
  view()->installEventFilter(this);
  NotificationCenter& notices = NotificationCenter::shared();
  notices.observe(this, notice::kTilePressed, &VyrDgtlControllerEx::OnSelDgtlView);
  notices.observe(this, kTileSecurityChanged, &VyrDgtlControllerEx::OnSecurityChanged);
  notices.observe(this, GroupNotice::changed, &VyrDgtlControllerEx::UpdateToolBar);
  notices.observe(this, notice::kListEnter, &VyrDgtlControllerEx::OnMsgEnter);
}

void VyrDgtlControllerEx::GenSegment() {
  // The sections are made from builtInChartTabs, so a section's index is also an index there;
  // ResetDgtlFace compares charts by it.
  m_segment = new TabrelControl(inUsersScript(titlesOf(builtInChartTabs())));
  m_segment->setStyle(SegmentStyle::dropDown);
  m_segment->setAction(this, &VyrDgtlControllerEx::segmentAction);
  // These must stay in the order of Tool, because segmentAction_ToolBar casts the section's index
  // to it.
  m_segment_toolbar = new TabrelControl(inUsersScript({"换股", "窗口", "放大", "自选", "上一页", "下一页"}));
  m_segment_toolbar->setStyle(SegmentStyle::toolBar);
  m_segment_toolbar->SetSectionImage_Toolbar({"changegp", "multiview", "zoomview", "dgaddtozxg", "", ""});
  m_segment_toolbar->setAction(this, &VyrDgtlControllerEx::segmentAction_ToolBar);
  for (TabrelControl* bar : {m_segment, m_segment_toolbar}) {
    bar->m_fmaxwidth = 95;
    bar->AutoFitMaxWidth();
    view()->addSubview(bar);
  }
  // Both bars must exist by now: colourBars writes to each and ends in UpdateToolBar.
  colourBars();
}

// Ownership goes to addPart. The array keeps plain pointers in the order of creation, which is
// also the order of the cells.
void VyrDgtlControllerEx::addChart() {
  auto* chart = addPart(std::make_unique<VyrFxZstViewController>(m_item));
  chart->m_bhidesegflag = true;
  chart->m_btitleflag = true;
  chart->UpdateDgtlflag2(true);
  chart->SetZstMode(TrendForm::small);
  chart->SetFxtMode(KlineForm::small);
  m_zsfxtarr.push_back(chart);
}

void VyrDgtlControllerEx::viewDidAppear() {
  const QList<SecurityInfo> watched = watchedSecurities();
  // Choices are stored by place in the list. Once the list differs in length, order or content, a
  // place may mean another security, so they are dropped; with an equal list they outlast leaving
  // the page.
  if (!std::ranges::equal(watched, zxgarr, &SecurityInfo::isSame)) m_chosen.clear();
  zxgarr = watched;
  UpdateGgTitlex();
  postPageTitle("多股同列", true);
  // Forced, since the numbers are the present ones and the call would otherwise return at once. It
  // also keeps the page index.
  ResetDgtlFace(m_nwidthdiv, m_nheightdiv, true);
}

void VyrDgtlControllerEx::UpdateGgTitlex() { appServices().setM_fGgtitlex(0); }

// --- layout ---

std::vector<VyrFxZstViewController*> VyrDgtlControllerEx::shownCharts() const {
  // The array can be shorter than the layout: GenSegment gets here through UpdateToolBar before
  // the first chart is made, and the result is then empty.
  return {m_zsfxtarr.begin(), m_zsfxtarr.begin() + std::min<std::ptrdiff_t>(chartCount(), std::ssize(m_zsfxtarr))};
}

void VyrDgtlControllerEx::ResetDgtlFace(int columns, int rows, bool forced) {
  if (columns < 1 || rows < 1 || (!forced && columns == m_nwidthdiv && rows == m_nheightdiv)) return;
  if (!forced) m_npageindex = 0;
  m_nwidthdiv = columns;
  m_nheightdiv = rows;
  while (std::ssize(m_zsfxtarr) < chartCount()) addChart();

  // This has to follow the new numbers: if the selected chart lies outside a smaller layout, none
  // is found and the first chart gets the frame. The loop takes in the hidden charts too, so that
  // an old frame does not come back beside the new one in a larger layout.
  const VyrFxZstViewController* selected = GetCurSelFxzst() ? GetCurSelFxzst() : m_zsfxtarr.front();
  for (VyrFxZstViewController* chart : m_zsfxtarr) chart->ResetBorderflag(chart == selected);
  int index = 0;
  for (VyrFxZstViewController* chart : shownCharts()) {
    // The delay depends on the size of the layout and is set anew for each. In a 3x3 grid the
    // chart at index 3 gets 0.3 * 3 / 9 = 0.1 seconds, in a 2x3 grid 0.
    chart->m_askDelay = askDelayOf(index++, chartCount());
    // New charts, and those that were hidden when choosePeriod ran, catch up with the period here.
    // The others are left alone.
    if (chart->shownChart() != builtInChartTabs()[m_nlastsegindex].choice) chart->OnAutoClick(m_nlastsegindex);
  }
  loadZXGGroups();
  layOutAgain();
}

void VyrDgtlControllerEx::layOut(const QSizeF& size) {
  const double barHeight = int(VyrCore::sharedInstance().GetPosInfo().GGBAR_Height2);
  const double toolsWidth = m_segment_toolbar->GetStartX(0) + m_segment_toolbar->GetTotalSegWidth() + 8;
  const double room = std::max(0.0, size.width() - toolsWidth);
  const bool fits = m_segment->GetStartX(0) + m_segment->GetTotalSegWidth() <= room;
  m_segment->setStyle(fits ? SegmentStyle::dropDown : SegmentStyle::equal);  // else they share it
  m_segment->setFrame({0, 0, room, barHeight});
  m_segment_toolbar->setFrame({size.width() - toolsWidth, 0, toolsWidth, barHeight});

  // One gap comes off first, and each cell then gives up its own at the left and top. With a width
  // of 1203 and 4 columns the step is 300: the charts begin at 3, 303, 603 and 903, and the last
  // ends at 1200, which leaves 3 at the right.
  const QSizeF step((size.width() - kChartGap) / m_nwidthdiv, (size.height() - barHeight - kChartGap) / m_nheightdiv);
  int index = 0;
  for (VyrFxZstViewController* chart : m_zsfxtarr) {
    // The index arithmetic is done in whole numbers before the multiplication: with 3 columns,
    // index 7 goes to column 1 and row 2, counted from 0.
    const QRectF cell(QPointF(index % m_nwidthdiv * step.width(), barHeight + index / m_nwidthdiv * step.height()),
                      step);
    chart->HideFtflag(step.height() < kLowestWithPanes);
    place(chart, index++ < chartCount() ? cell.adjusted(kChartGap, kChartGap, 0, 0) : QRectF());
  }
}

void VyrDgtlControllerEx::openLayoutMenu() {
  QStringList titles;
  // Stays -1 when the stored numbers match no entry, such as 1 row of 5.
  int current = -1;
  for (const auto& [rows, columns] : kGridLayouts) {
    if (rows == m_nheightdiv && columns == m_nwidthdiv) current = int(titles.size());
    titles << QString("%1图 (%2行x%3列)").arg(rows * columns).arg(rows).arg(columns);
  }
  const QPointF below(m_segment_toolbar->GetStartX(int(Tool::layout)), m_segment_toolbar->frame().height());
  ChoiceMenu::open(m_segment_toolbar, below, inUsersScript(titles), current,
                   {this, &VyrDgtlControllerEx::OnSelSubMenu});
}

void VyrDgtlControllerEx::OnSelSubMenu(int index) {
  // The array holds rows first, while ResetDgtlFace takes columns first.
  ResetDgtlFace(kGridLayouts[index].columns, kGridLayouts[index].rows);
}

// --- pages ---

int VyrDgtlControllerEx::pageCount() const {
  // Rounds up: 10 securities in a 2x2 grid make (10 + 3) / 4 = 3 pages. An empty list still counts
  // as one page, which keeps pageCount() - 1 from falling below 0 where it serves as a limit.
  return std::max(1, (int(zxgarr.size()) + chartCount() - 1) / chartCount());
}

void VyrDgtlControllerEx::loadZXGGroups() {
  m_npageindex = std::min(m_npageindex, pageCount() - 1);  // the list may have become shorter
  // On page index 2 of a 3x3 grid the first chart has place 18.
  int place = m_npageindex * chartCount();
  for (VyrFxZstViewController* chart : shownCharts()) {
    chart->m_nzxgindex = place++;
    // A choice made for this place wins over the list. Past the end of the list, value() gives a
    // default SecurityInfo, and the chart gets that.
    chart->InitWithGGInfos(m_chosen.value(chart->m_nzxgindex, zxgarr.value(chart->m_nzxgindex)));
  }
  UpdateToolBar();
}

void VyrDgtlControllerEx::turnPage(int step) {
  const int page = std::clamp(m_npageindex + step, 0, pageCount() - 1);
  // At either end the clamp gives the present page again, and nothing is loaded.
  if (std::exchange(m_npageindex, page) != page) loadZXGGroups();
}

bool VyrDgtlControllerEx::eventFilter(QObject*, QEvent* event) {
  if (event->type() != QEvent::Wheel) return false;
  const int turned = static_cast<QWheelEvent*>(event)->angleDelta().y();
  const auto now = std::chrono::steady_clock::now();
  // A sideways turn has 0 here. Turns within the rest are dropped and do not prolong it: of turns
  // at 0, 40 and 110 ms, the first and the last each change the page.
  if (turned != 0 && now - m_lastWheelTurn >= kWheelRest) {
    m_lastWheelTurn = now;
    turnPage(turned < 0 ? 1 : -1);
  }
  // Wheel events end here even when no page was turned, so the view itself does not get them.
  return true;
}

// --- the bars ---

void VyrDgtlControllerEx::segmentAction() { choosePeriod(m_segment->selectedIndex()); }

void VyrDgtlControllerEx::choosePeriod(int index) {
  // The range check must come before the exchange, or a bad index would be stored as the period.
  // Choosing the present period again also ends here.
  if (index < 0 || index >= m_segment->sectionTitles().size() || std::exchange(m_nlastsegindex, index) == index) return;
  m_segment->showSelectedIndex(index);
  for (VyrFxZstViewController* chart : shownCharts()) chart->OnAutoClick(index);
}

void VyrDgtlControllerEx::segmentAction_ToolBar() { useTool(Tool(m_segment_toolbar->selectedIndex())); }

void VyrDgtlControllerEx::useTool(Tool tool) {
  // The layout and the pages need no selected chart, so they come before the lookup that may end
  // the call.
  if (tool == Tool::layout) return openLayoutMenu();
  if (tool == Tool::previousPage) return OnPrePage();
  if (tool == Tool::nextPage) return OnNextPage();
  VyrFxZstViewController* selected = GetCurSelFxzst();
  if (!selected) return;
  if (tool == Tool::otherSecurity) selected->PopUpKeyGuy();
  if (tool == Tool::open) selected->SwitchToGg();
  if (tool == Tool::watch) selected->AutoChangeZxgFlag();
}

void VyrDgtlControllerEx::UpdateToolBar() {
  const VyrColorSet& colours = VyrColorSet::sharedInstance();
  const QColor dimmed = colours.GetColor("Default", "DisabledColor");
  const QColor usual = VyrCore::sharedInstance().GetColorInfo().GGBAR_BtnTxtColor;
  // Dimming changes the colour alone; a press on a dimmed button still arrives, and the clamp in
  // turnPage leaves it without effect.
  m_segment_toolbar->SpecToolBar_Color(int(Tool::previousPage), m_npageindex > 0 ? usual : dimmed);
  m_segment_toolbar->SpecToolBar_Color(int(Tool::nextPage), m_npageindex < pageCount() - 1 ? usual : dimmed);
  // The button shows what a press would do: for a watched security it has the picture and colour
  // for removing it.
  const bool isWatched = GetCurSelFxzst() && GetCurSelFxzst()->IsZxgFlag();
  m_segment_toolbar->SpecToolBar_ColorAndImage(int(Tool::watch), QLatin1String(isWatched ? "dgdelzxg" : "dgaddtozxg"),
                                               colours.GetColor("GGBAR", isWatched ? "DelZxgColor" : "AddZxgColor"));
}

void VyrDgtlControllerEx::colourBars() {
  const ColourInfo& colours = VyrCore::sharedInstance().GetColorInfo();
  for (TabrelControl* bar : {m_segment, m_segment_toolbar}) {
    bar->backgroundColor = colours.GGBAR_BtnbackColor2;
    bar->textColor = colours.GGBAR_BtnTxtColor;
    bar->selectLableTextColor = colours.GGBAR_BtnTxtColor_Sel;
    bar->selectLableBackgroundColor = colours.GGBAR_BtnbackColor_Sel;
    bar->redraw();
  }
  UpdateToolBar();
}

void VyrDgtlControllerEx::changeScheme() {
  ComposedPage::changeScheme();
  // Before the view is loaded the bars are null. GenSegment colours them when it makes them, so
  // nothing is lost.
  if (isViewLoaded()) colourBars();
}

// --- the selected chart ---

VyrFxZstViewController* VyrDgtlControllerEx::GetCurSelFxzst() const {
  for (VyrFxZstViewController* chart : shownCharts())
    if (chart->m_bborderflag()) return chart;
  return nullptr;
}

void VyrDgtlControllerEx::OnSelDgtlView(const Notice& press) {
  // The notice may come from a tile on another page, so a page that is off screen ignores it.
  if (!view()->isOnScreen()) return;
  for (VyrFxZstViewController* chart : shownCharts()) chart->UpdateBorderFlag(press);
  UpdateToolBar();
  // The frame has to move first, because the tool opens whichever chart has it.
  if (intOf(press.userInfo["CLICKCOUNT"]) == 2) useTool(Tool::open);
}

// Not when it is for a list in a window above. The page that it opens must not handle the same key again.
void VyrDgtlControllerEx::OnMsgEnter() {
  if (view()->isOnScreen() && view()->window() == QApplication::activeWindow())
    afterPress({this, [this] { useTool(Tool::open); }});
}

// The security that the user chose for a tile is kept until his lists change.
void VyrDgtlControllerEx::OnSecurityChanged(const Notice& change) {
  const VyrFxZstViewController* selected = GetCurSelFxzst();
  if (!change.isFrom(selected)) return;
  // The key is the place in the whole list, not the tile: the second tile on the second page of a
  // 2x2 grid has 5. The choice is therefore found again after turning away and back.
  m_chosen[selected->m_nzxgindex] = SecurityInfo::fromMap(change.userInfo);
  UpdateToolBar();
}
