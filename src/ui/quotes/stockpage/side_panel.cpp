#include "ui/quotes/stockpage/side_panel.h"

#include <algorithm>

#include "platform/base/values.h"
#include "securities/index_codes.h"
#include "settings/broker_codes.h"
#include "settings/screen_texts.h"
#include "ui/quotes/lists/search_commands.h"
#include "ui/quotes/panels/base_quote_panel.h"
#include "ui/quotes/panels/order_book_panel.h"
#include "ui/quotes/panels/panel_messages.h"
#include "ui/quotes/panels/trade_list_panel.h"
#include "ui/quotes/panels/trade_list_view.h"
#include "ui/quotes/quotepanel/panel_layout.h"
#include "ui/quotes/stockpage/chart_page.h"
#include "ui/shell/containers/tab_page.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/quick_orders.h"
#include "ui/theme/colour_set.h"
#include "ui/theme/size_set.h"
#include "ui/widgets/overlay_scroll.h"

namespace {

constexpr double kLowestTabs = 502, kLowestChartTabs = 200, kChartTabsBelowChart = 190, kLowestWebPage = 480,
                 kAroundWebPage = 42;

double tabsHeightFor(double wanted) {
  constexpr int tableRows = 17;
  return std::max(wanted, tableRows * VyrSizeSet::sharedInstance().GetSize("SCGrid", "Height"));
}

// Unlike tables and web pages a chart needs no height of its own: in a low window it shrinks instead of being cut off.
bool hasChartsOnly(const VyrItemInfo& tabs) {
  return std::ranges::all_of(tabs.childItems, [](const VyrItemInfo& tab) {
    return tab.itemID == "ZST" || tab.itemID == "FXTHERI" || tab.itemID == "FSFX";
  });
}

}  // namespace

// What scrolls: it holds the parts, and paints the caption and the lines between them.
class VyrGgInfoComboController::Column : public View {
 public:
  explicit Column(VyrGgInfoComboController& panel) : m_panel(&panel) {}

 protected:
  void moveEvent(QMoveEvent*) override { send(m_panel, &VyrGgInfoComboController::placeParts); }

  void draw(Canvas& canvas) override {
    const VyrGgInfoComboController* panel = m_panel.get();
    if (!panel) return;
    if (panel->isWaitingForSecurity())
      return canvas.text(VyrUtil::F("输入证券代码后，这里显示行情"), bounds(), systemFont(13),
                         VyrColorSet::sharedInstance().GetColor("Default", "NoteTxtColor"), Qt::AlignCenter);
    canvas.setFill(panel->dividerColor());
    for (const QRectF& divider : panel->m_frames.dividers) canvas.fillRect(divider);

    const QRectF& caption = panel->m_frames.caption;
    if (caption.isEmpty()) return;
    const VyrCore& core = VyrCore::sharedInstance();
    const QFont font = systemFont(core.GetPosInfo().GGKPanKou_Font, core.GetPosInfo().GGKPanKou_FontBold != 0);
    canvas.setFill(core.GetColorInfo().GGKPanKou_TipBackColor);
    canvas.fillRect(caption);
    canvas.text(VyrUtil::F("盘口信息"), caption.adjusted(5, 0, 0, 0), font, core.GetColorInfo().GGKPanKou_TipTxtColor,
                Qt::AlignLeft | Qt::AlignVCenter);
  }

 private:
  const Weak<VyrGgInfoComboController> m_panel;
};

VyrGgInfoComboController::VyrGgInfoComboController(const VyrItemInfo& item, const QVariantMap& param, int mode)
    : ComposedPage(item, param), m_needs{.mode = sidePanelMode(mode)} {
  m_needs.quoteHeight = firstQuoteHeight(m_needs.mode);
  for (const char* name : {kQuickBuyNotice, kQuickSellNotice})
    NotificationCenter::shared().observe(this, QLatin1String(name), &VyrGgInfoComboController::OnQuickSearchOrder);
}

// --- building ---

void VyrGgInfoComboController::viewDidAppear() {
  if (m_column) return;
  m_scrollview = new SorvelScrollView("SCGrid", SorvelScrollView::Scrollers::vertical);
  auto* column = new Column(*this);
  column->setBackground(background());
  m_scrollview->setDocumentView(column);
  view()->addSubview(m_scrollview);
  buildParts();
  if (m_figures) column->addSubview(m_figures);
  m_column = column;
  ProcessGGInfo();
  layOutAgain();
}

void VyrGgInfoComboController::buildParts() {
  switch (m_needs.mode) {
    case SidePanelMode::withChart:
      m_zsfxtvc = addPart(std::make_unique<VyrFxZstViewController>(frameItemOrEmpty("ZXGUNIT")));
      [[fallthrough]];
    case SidePanelMode::plain:
      addQuotePanel(PanelForm::classic);
      addBookAndTrades(BookLayout::plain);
      return addTabs();
    case SidePanelMode::strip:
      addQuotePanel(PanelForm::tradeStrip);
      m_baseinfo->vcdelegate = vcdelegate;
      addBookAndTrades(BookLayout::withFigures);
      return addDockedChart();
    case SidePanelMode::smallCharts:
      addQuotePanel(PanelForm::head);
      m_baseinfo->SetBaseLine(0);
      addSmallCharts();
      return addTabs();
    case SidePanelMode::stockPage:
      addQuotePanel(PanelForm::expandable);
      m_baseinfo->SetBaseLine(-2);
      addBookAndTrades(BookLayout::withComputedCage);
      return addTabs();
  }
}

void VyrGgInfoComboController::addQuotePanel(PanelForm form) {
  m_baseinfo = addPart(std::make_unique<VyrBaseInfoViewController>(frameItemOrEmpty("ZXGUNIT")));
  m_baseinfo->vcdelegate = this;
  m_baseinfo->m_bgggnflag = m_bgggnflag;
  m_baseinfo->m_ntickflag = int(form);
}

void VyrGgInfoComboController::addBookAndTrades(BookLayout layout) {
  m_mmpvc = addPart(std::make_unique<VyrMmpViewController>(frameItemOrEmpty("ZXGUNIT")));
  m_mmpvc->vcdelegate = vcdelegate;
  m_mmpvc->SetTickFlag(layout);
  m_mmpvc->ResetMenu(int(m_needs.mode));
  m_tickvc = addPart(std::make_unique<VyrTickViewController>(frameItemOrEmpty("ZXGUNIT")));
  m_tickvc->vcdelegate = vcdelegate;
  m_tickvc->ShowDividflag(false);
  m_tickvc->list().ResetMenu(int(m_needs.mode));
  m_baseinfo->m_mmpdelegate = m_mmpvc;
  m_baseinfo->m_tickdelegate = m_tickvc;
}

void VyrGgInfoComboController::addDockedChart() {
  m_zsfxtvc = addPart(std::make_unique<VyrFxZstViewController>(frameItemOrEmpty("ZXGUNIT")));
  m_zsfxtvc->vcdelegate = vcdelegate;
  m_zsfxtvc->SetZstDckFlag(VyrCore::sharedInstance().GetCustomSetting().m_qsjc == edition::VETU);
}

void VyrGgInfoComboController::addSmallCharts() {
  const auto smallChart = [&](const QStringList& titles, const QList<int>& numbers) {
    auto* chart = addPart(std::make_unique<VyrFxZstViewController>(frameItemOrEmpty("ZXGUNIT")));
    chart->m_segstrarr = titles;
    chart->m_segindexarr = numbers;
    chart->SetZstMode(TrendForm::small);
    chart->SetFxtMode(KlineForm::small);
    return chart;
  };
  m_zsfxtvc2 = smallChart({"分时", "五日"}, {0, 1});
  m_zsfxtvc = smallChart({"日线", "周线", "月线", "年线", "60分", "30分", "15分", "5分"}, {7, 8, 9, 11, 6, 5, 4, 3});
  m_zsfxtvc->SetCheckMode(CheckMode::tinted);
}

// The tabs come from different frame items depending on whether the panel has a chart.
void VyrGgInfoComboController::addTabs() {
  const VyrItemInfo& withoutChart = frameItemOrEmpty("HQGGINFO_CustomGG");
  const bool takesThose = !m_zsfxtvc && !withoutChart.itemID.isEmpty();
  m_tabvc = addPart(std::make_unique<VyrTabViewController>(takesThose ? withoutChart : frameItemOrEmpty("HQGGINFO")));
  m_tabvc->m_bgginfognflag = true;
  m_tabvc->vcdelegate = this;
  if (hasChartsOnly(m_tabvc->GetItem()))
    m_needs.tabsHeight = m_zsfxtvc ? kChartTabsBelowChart : kLowestChartTabs;
  else
    m_needs.tabsHeight = tabsHeightFor(kLowestTabs);
}

// --- the security ---

void VyrGgInfoComboController::InitWithGGInfos(const SecurityInfo& security) {
  if (security.isEmpty()) return;
  m_ggdict = security;
  setCurrentSecurity(security);
  ProcessGGInfo();
}

void VyrGgInfoComboController::ProcessGGInfo() {
  if (!m_column || m_ggdict.isEmpty()) return;
  // The quote panel comes last: it may tell the others about the security.
  for (Page* part : std::initializer_list<Page*>{m_mmpvc, m_tickvc, m_zsfxtvc, m_zsfxtvc2, m_tabvc, m_baseinfo})
    if (part) part->InitWithGGInfos(m_ggdict);
  m_needs.isIndex = securities::isIndex(VyrCore::sharedInstance().kindOf(m_ggdict.setcode, m_ggdict.code));
  m_needs.hasDeepBook = VyrCore::sharedInstance()
                            .quoteRoute(securities::QuoteRequester::orderBook, m_ggdict.setcode, m_ggdict.code)
                            .levels > 5;
  layOutAgain();
}

void VyrGgInfoComboController::OnPushVC(const PageMessage& message) {
  const QString type = messageType(message);
  if (type == MessageType::security) return InitWithGGInfos(securityOf(message));
  if (type == MessageType::panelHeight)
    m_needs.quoteHeight = doubleOf(message["HEIGHT"]);
  else if (type == MessageType::resizeWeb)
    m_needs.tabsHeight = tabsHeightFor(std::max<double>(intOf(message["WEBHEIGHT"]), kLowestWebPage) + kAroundWebPage);
  else
    return;
  layOutAgain();
}

void VyrGgInfoComboController::OnQuickSearchOrder(const Notice& notice) {
  if (isViewLoaded() && view()->isOnScreen()) answerFlashOrder(notice, m_ggdict);
}

void VyrGgInfoComboController::cleanscreen() {
  m_ggdict = {};
  setCurrentSecurity({});
  if (m_baseinfo) m_baseinfo->InitWithGGInfos({});
  if (m_tickvc) m_tickvc->InitWithGGInfos({});
  if (m_mmpvc) m_mmpvc->cleanscreen();
  if (m_zsfxtvc) m_zsfxtvc->cleanscreen();
  if (m_zsfxtvc2) m_zsfxtvc2->cleanscreen();
  if (isWaitingForSecurity()) layOutAgain();
}

void VyrGgInfoComboController::UpdateZdxPrice(const QVariantMap& limits) {
  if (m_mmpvc) m_mmpvc->UpdateZdxPrice(limits);
}

// --- layout and colours ---

SidePanelFrames VyrGgInfoComboController::frames(const QSizeF& size) const { return sidePanelFrames(m_needs, size); }

void VyrGgInfoComboController::layOut(const QSizeF& size) {
  if (!m_column) return;
  m_frames = isWaitingForSecurity() ? SidePanelFrames{.content = size} : frames(size);
  m_scrollview->setFrame({{}, size});
  m_column->resize(m_frames.content.toSize());
  m_column->redraw();
  placeParts();
}

// The quote panel may ask for another height while it is placed, so each frame is read just before it is used.
void VyrGgInfoComboController::placeParts() {
  if (!m_column) return;
  const auto inSight = [&](const QRectF& frame) {
    return frame.intersects(m_scrollview->documentVisibleRect()) ? frame : QRectF();
  };
  place(m_baseinfo, QRectF(m_frames.quote), m_column);
  place(m_mmpvc, m_needs.isIndex ? QRectF() : m_frames.book, m_column);
  place(m_tickvc, m_frames.trades, m_column);
  place(m_zsfxtvc2, inSight(m_frames.smallTrend), m_column);
  place(m_zsfxtvc, inSight(m_frames.chart), m_column);
  place(m_tabvc, inSight(m_frames.tabs), m_column);
  if (m_figures) m_figures->setFrame(m_frames.figures);
}

QColor VyrGgInfoComboController::background() const {
  return VyrColorSet::sharedInstance().GetColor("SCGrid", "BackColor");
}

QColor VyrGgInfoComboController::dividerColor() const {
  return VyrColorSet::sharedInstance().GetColor("TOPBAR", "SpanColor");
}

void VyrGgInfoComboController::changeScheme() {
  ComposedPage::changeScheme();
  if (!m_column) return;
  m_scrollview->changescheme();
  m_column->setBackground(background());
  m_column->redraw();
}
