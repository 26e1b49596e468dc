/*
 * Holds the state of one quote panel, composes it into a picture and answers the mouse. What
 * changes the state ends in `reloadData`, which composes anew, repaints only a changed picture and
 * tells the delegate of a new height. `ReInit` has to come first for a security, since it sets the
 * context and the items that `showBase` and `SetBdPrice` build on. Clicks are looked up in the
 * composed picture, so the clickable areas follow what is drawn. Folding and the compact layout
 * come from settings that all panels share.
 */
#include "ui/quotes/quotepanel/quote_panel.h"

#include <QMouseEvent>
#include <QTime>
#include <utility>

#include "platform/base/values.h"
#include "settings/broker_config.h"
#include "ui/charts/kline/model/breed.h"
#include "ui/quotes/panels/panel_messages.h"
#include "ui/quotes/quotepanel/panel_top.h"
#include "ui/services/app_services.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/groups/stock_groups.h"
#include "ui/shell/shell_notices.h"

namespace {

CustomSetting& panelSettings() { return VyrCore::sharedInstance().GetCustomSetting(); }

}  // namespace

EVyrBaseInfoView::EVyrBaseInfoView(PanelForm form, bool onStockPage) {
  m_panel.form = form;
  m_panel.onStockPage = onStockPage;
  m_panel.isExpanded = panelSettings().bbaseextraflag;
  // Without tracking, moves arrive only while a button is held, and the cursor wouldn't change
  // over a link.
  setMouseTracking(true);
  NotificationCenter::shared().observe(this, GroupNotice::changed, &EVyrBaseInfoView::OnSubViewZxg);
  changeScheme();
}

// --- what it shows ---

// The row of marks and tip keeps its visibility until the first quote arrives, so that the panel doesn't resize twice.
void EVyrBaseInfoView::ReInit(const SecurityInfo& security) {
  // The order matters: the context comes from the new quote, `LoadPzxx` chooses the items by the
  // context, and `OnSubViewZxg` asks the items whether a watch button is allowed. The last step
  // also reloads the panel.
  m_panel.quote = {.setcode = security.setcode, .gpcode = security.code, .gpname = security.name};
  m_panel.context = figureContextOf(m_panel.quote);
  m_panel.tip = {};
  m_panel.marks.clear();
  LoadPzxx();
  OnSubViewZxg();
}

// Bonds have figures of their own where the file gives them some.
void EVyrBaseInfoView::LoadPzxx() {
  using enum securities::Kind;
  m_panel.items = {};
  if (m_panel.quote.gpcode.isEmpty()) return;
  const auto figuresOf = [](securities::Kind kind) {
    return VyrCore::sharedInstance().GetGgPzxxDict(VyrCore::kindText(kind));
  };
  const auto [kind, bondKind, underlyingPrice] = m_panel.context;
  const BreedFigures* general = figuresOf(kind);
  const BreedFigures* ofBond =
      kind == ABOTHER && (bondKind == ZQOTHER || bondKind == KZZ) ? figuresOf(bondKind) : nullptr;
  // The most specific set wins. A bond of kind ABOTHER and bond kind KZZ takes the figures of KZZ,
  // else those of ABOTHER, else those of NONE; without any the items stay empty.
  const BreedFigures* figures = ofBond ? ofBond : general ? general : figuresOf(NONE);
  if (!figures) return;
  // A bond's own set may lack extra columns; it then borrows those of the general kind but keeps
  // its own items.
  const bool takesGeneralColumns = figures->extraColumns.isEmpty() && general;
  m_panel.items = panelItems(kind, figures->items, (takesGeneralColumns ? general : figures)->extraColumns);
}

void EVyrBaseInfoView::showBase(const EVyrSinHqInfo& quote, int delayMinutes) {
  // The kind is the one that `ReInit` found. The context isn't derived again from each quote,
  // which also keeps the underlying's price.
  const securities::Kind kind = m_panel.context.kind;
  m_panel.quote = quote;
  m_panel.marks = statusMarks(quote, kind);
  m_panel.tip = listingTip(quote, kind,
                           {.delayMinutes = delayMinutes,
                            .showsReceipts = intOf(VyrQsCfg::sharedInstance().GetValue("HQ", "HQGGCDR", "0")) == 1,
                            .phaseHasOwnLine = m_panel.form == PanelForm::line});
  if (!m_panel.tip.phase.isEmpty())
    m_panel.tip.phase = "交易状态:" + m_panel.tip.phase + u' ' + QTime::currentTime().toString(u"HH:mm:ss");
  // Decided before the compact layout drops the marks, so that the row still counts as present
  // there.
  m_panel.hasTipRow = !m_panel.marks.empty() || !m_panel.tip.tip.isEmpty();
  if (panelSettings().m_bxcssxsflag) m_panel.marks.clear();
  reloadData();
}

void EVyrBaseInfoView::SetBdPrice(float underlyingPrice) {
  m_panel.context.underlyingPrice = underlyingPrice;
  reloadData();
}

void EVyrBaseInfoView::SetBaseLine(int rows) {
  // 0 is a real number of rows, so “not forced” needs a state of its own.
  m_panel.forcedRows = rows >= 0 ? std::optional(rows) : std::nullopt;
  reloadData();
}

void EVyrBaseInfoView::ResetExtra() {
  m_panel.isExpanded = panelSettings().bbaseextraflag;
  reloadData();
}

void EVyrBaseInfoView::changeScheme() {
  setBackground(VyrCore::sharedInstance().GetColorInfo().GGKPanKou_BackColor);
  reloadData();
  redraw();  // the new scheme's images have the same names
}

// The base class goes first because `compose` reads the new bounds. The delegate isn't told from
// here: a page that answers a height by setting the frame would otherwise be called back from its
// own call.
void EVyrBaseInfoView::setFrame(const QRectF& frame) {
  View::setFrame(frame);
  compose();
}

double EVyrBaseInfoView::contentHeight() const {
  return contentHeightOf(m_panel, VyrCore::sharedInstance().GetPosInfo());
}

void EVyrBaseInfoView::reloadData() {
  // Must precede `contentHeight`, which reads the width and the flags that `compose` refreshes in
  // `m_panel`.
  compose();
  // Without a delegate the exchange isn't evaluated, so a height reached before one is attached is
  // still told at a later reload. The height is stored before the message goes out; a reload made
  // by the receiver at the same height sends nothing more.
  if (const double height = contentHeight(); vcdelegate && std::exchange(m_toldHeight, height) != height)
    send(vcdelegate, &VyrVCProtocol::OnPushVC, PageMessage{{"MSGTYPE", MessageType::panelHeight}, {"HEIGHT", height}});
}

// An unchanged panel isn't repainted.
void EVyrBaseInfoView::compose() {
  const VyrCore& core = VyrCore::sharedInstance();
  m_panel.width = bounds().width();
  m_panel.height = bounds().height();
  m_panel.isCompact = panelSettings().m_bxcssxsflag;
  m_panel.stacksMarks = panelSettings().nssxs_style == 0;

  const PanelTheme theme{core.GetColorInfo(), core.GetPosInfo()};
  PanelPicture picture;
  addPanelTop(picture, m_panel, theme);
  addFigures(picture, m_panel, theme);
  if (picture == m_picture) return;
  m_picture = std::move(picture);
  redraw();
}

// --- the watch list ---

void EVyrBaseInfoView::OnSubViewZxg() {
  const EVyrSinHqInfo& quote = m_panel.quote;
  const bool hasButton = m_panel.form != PanelForm::line && !quote.gpcode.isEmpty() && panelSettings().bggzxgflag &&
                         m_panel.items.allowsWatchButton && !panelSettings().m_bxcssxsflag;
  // Three states: no value means no button, false a button that adds, true one that removes. The
  // layout of the figures depends on the first distinction, `perform` on the second.
  m_panel.isWatched.reset();
  if (hasButton) m_panel.isWatched = !VyrZXGManager::getZXGGroupName(quote.gpcode, quote.setcode).isEmpty();
  reloadData();
}

// The quote is copied so that the arguments hold even if the panel's quote is replaced while the
// groups change. The button isn't updated here; `OnSubViewZxg` does that on the notice of changed
// groups.
void EVyrBaseInfoView::OnAddZxg() {
  const EVyrSinHqInfo quote = m_panel.quote;
  VyrZXGManager::AddZXG(quote.gpcode, quote.setcode, quote.gpname, panelSettings().m_zxgGroupName);
}

void EVyrBaseInfoView::OnDelZxg() {
  const EVyrSinHqInfo quote = m_panel.quote;
  VyrZXGManager::deleteZXGFromGroup(VyrZXGManager::getZXGGroupName(quote.gpcode, quote.setcode), quote.gpcode,
                                    quote.setcode);
}

// --- clicks ---

void EVyrBaseInfoView::OnclickBase() {
  // These forms and the compact layout don't fold.
  if (m_panel.form == PanelForm::head || m_panel.form == PanelForm::line || m_panel.isCompact) return;
  panelSettings().bfirstload = false;
  // The choice goes into the shared settings first, because `ResetExtra` reads it back from there.
  // Other panels follow when their own `ResetExtra` is called.
  panelSettings().bbaseextraflag = !m_panel.isExpanded;
  panelSettings().flush();
  ResetExtra();
}

void EVyrBaseInfoView::OnclickHy() {
  // A copy, since opening another security may replace this panel's quote before the second call
  // uses the code.
  const QString code = m_panel.quote.hycode;
  if (code.isEmpty() || !isMainlandShare(m_panel.context.kind)) return;
  postSecurityOpened(code, securities::kShanghai);
  appServices().SWitchGg(code, securities::kShanghai, {});
}

// The button stays down until `ResetSuperPKImage` releases it.
void EVyrBaseInfoView::OnXcPk() {
  m_panel.isCompactButtonDown = true;
  reloadData();
}

void EVyrBaseInfoView::ResetSuperPKImage() {
  m_panel.isCompactButtonDown = false;
  reloadData();
}

void EVyrBaseInfoView::mousePressEvent(QMouseEvent* event) {
  m_pressed = event->button() == Qt::LeftButton ? m_picture.clickAt(event->position()) : PanelClick::none;
}

void EVyrBaseInfoView::mouseReleaseEvent(QMouseEvent* event) {
  // Clearing the press makes a stray release perform nothing. Kinds of click are compared, not
  // places: pressing on the industry's name and releasing on its change still counts, while
  // releasing elsewhere cancels.
  const PanelClick pressed = std::exchange(m_pressed, PanelClick::none);
  if (pressed == m_picture.clickAt(event->position())) perform(pressed);
}

void EVyrBaseInfoView::mouseMoveEvent(QMouseEvent* event) {
  const PanelClick click = m_picture.clickAt(event->position());
  // The expand area reacts in other forms too, but gets the hand only where `IsNewBaseMode` holds.
  const bool isLink = click != PanelClick::none && (click != PanelClick::expand || IsNewBaseMode(m_panel.form));
  setCursor(isLink ? Qt::PointingHandCursor : Qt::ArrowCursor);
}

void EVyrBaseInfoView::perform(PanelClick click) {
  switch (click) {
    case PanelClick::expand: return OnclickBase();
    case PanelClick::industry: return OnclickHy();
    case PanelClick::watchList: return m_panel.isWatched.value_or(false) ? OnDelZxg() : OnAddZxg();
    case PanelClick::compactView: return OnXcPk();
    case PanelClick::price:
    case PanelClick::none: return;
  }
}
