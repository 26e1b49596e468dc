/*
 * Builds an order ticket from the run tag of its item and routes messages between it and the
 * panels around it. viewDidLoad works out the kind, lets the subclass make the ticket, adds the
 * price cage or the unlock panel where the kind asks for one, and subscribes to picks in lists
 * unless this is a flash order. Securities then reach the ticket through SetZqInfo, prices through
 * ChangeWtPrice and UpdateBhxj. The ticket is null until the view is made, which ticket() does on
 * demand.
 */
#include "ui/trading/screens/order_screen.h"

#include "platform/base/values.h"
#include "trading/ordering/lookup/price_fill.h"
#include "ui/quotes/panels/order_book_panel.h"
#include "ui/quotes/panels/panel_messages.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/shell_notices.h"
#include "ui/trading/olderticket/older_ticket.h"
#include "ui/trading/screens/collateral_unlock.h"
#include "ui/trading/ticket/order_ticket.h"
#include "ui/trading/ticket_notices.h"

namespace {

// Positions in the comma-separated run tag, counted from 0. The tags that FlashOrders builds end
// with the account side.
enum OrderRunTag { ticketTagField, tradeTypeField, accountSideField, subscriptionField = 5 };

constexpr double kDepthPanelWidth = 220, kDepthPanelHeight = 60, kBelowDepthPanel = 10;

}  // namespace

OrderTicketBase* VyrTradeController::makeTicket(const TicketKind& kind, const QSizeF& size) {
  return new ETradeWTView(kind, size);
}

OrderTicketBase* VyrTradeController2022::makeTicket(const TicketKind& kind, const QSizeF& size) {
  return new ETradeWTView_New(kind, size);
}

// --- building ---

bool OrderScreen::IsSdmmFlag() const { return m_item.itemID == "VYR_SDMR" || m_item.itemID == "VYR_SDMC"; }

// Worked out anew at each call. It uses the pure virtual generation(), so it must not be called
// from the constructor of this class.
TicketKind OrderScreen::ticketKind() const {
  TicketKind kind = TicketKind::of(runTagNumber(ticketTagField), runTagNumber(tradeTypeField),
                                   runTagNumber(accountSideField), runTagNumber(subscriptionField));
  kind.generation = generation();
  kind.isFlash = IsSdmmFlag();
  kind.broker = VyrCore::sharedInstance().GetCustomSetting().m_qsjc;
  kind.menuFeatureID = featureId(kind.IsBjsGn() || kind.IsXsbGn());
  return kind;
}

// The one flash order without a panel is a newer ticket for the NEEQ; an older ticket has it
// whatever its trade type.
bool OrderScreen::hasDepthPanel() const {
  const TicketKind kind = ticketKind();
  return kind.isFlash && (kind.isOlder() || !kind.tagIs(TradeType::neeqBuy, TradeType::neeqSell));
}

OrderTicketBase& OrderScreen::ticket() {
  // Called for its effect: making the view runs viewDidLoad, which sets m_wtview.
  view();
  return *m_wtview;
}

VyrMmpViewController* OrderScreen::GetMMpVcID() {
  // Made at the first request and then kept; viewDidLoad calls this method just for that.
  if (!m_xjmmpview && hasDepthPanel()) {
    m_xjmmpview = addPart(std::make_unique<VyrMmpViewController>(m_item));
    m_xjmmpview->vcdelegate = this;
    m_xjmmpview->SetTickFlag(BookLayout::cageOnly);
  }
  return m_xjmmpview;
}

void OrderScreen::viewDidLoad() {
  const TicketKind kind = ticketKind();
  m_wtview = makeTicket(kind, {m_fwtwidth, m_fwtheight});
  // A flash ticket reports to this screen, whose OnPushVC feeds the price cage. Other tickets get
  // the screen's own delegate as it is at this moment, so it has to be set before the view is
  // made.
  m_wtview->vcdelegate = kind.isFlash ? Weak<VyrVCProtocol>(this) : vcdelegate;
  m_wtview->m_dbpDelegate = this;
  view()->addSubview(m_wtview);
  GetMMpVcID();

  m_dbphzlockview = nullptr;
  if (kind.is(TradeType::collateralTransfer) && kind.isCredit() && !kind.atBroker(edition::VOLK)) {
    view()->addSubview(m_dbphzlockview = new DBPHZLockScreen);
    m_dbphzlockview->hide();
    m_dbphzlockview->tradeDelegate = this;
    m_dbphzlockview->menuFeatureID = kind.menuFeatureID;
    // Comes last because it may start the unlocking at once, which needs the delegate and the
    // feature ID. Until it decides, the panel stays hidden.
    SwitchDbpLockScreen();
  }

  if (kind.isFlash) return;  // what is picked in a list belongs to the ticket of its page
  NotificationCenter& notices = NotificationCenter::shared();
  notices.observe(this, notice::kSecurityPicked, &OrderScreen::OnNotifyChangeZqdm);
  notices.observe(this, notice::kHoldingPicked, &OrderScreen::OnHoldingPicked);
  notices.observe(this, notice::kHoldingForNewTicket, &OrderScreen::OnHoldingPicked);
}

QSizeF OrderScreen::neededSize() const {
  if (!m_wtview) return {};
  // Must agree with layOut. A ticket that needs 300 asks for 300 + 60 + 10 = 370 with a panel;
  // layOut then gives the ticket 300, puts the panel at 300 to 360, and leaves 10 free.
  return m_wtview->neededSize() + QSizeF(0, hasDepthPanel() ? kDepthPanelHeight + kBelowDepthPanel : 0);
}

void OrderScreen::layOut(const QSizeF& size) {
  if (!m_wtview) return;
  const double below = hasDepthPanel() ? kDepthPanelHeight + kBelowDepthPanel : 0;
  m_wtview->setFrame({0, 0, size.width(), size.height() - below});
  if (m_dbphzlockview) m_dbphzlockview->setFrame({{}, size});
  const double left = generation() == TicketGeneration::older ? 7 : 3;  // its texts begin below the captions
  if (hasDepthPanel()) place(m_xjmmpview, {left, size.height() - below, kDepthPanelWidth, kDepthPanelHeight});
}

// --- its life ---

void OrderScreen::viewDidAppear() {
  // Lets picks from lists in, and allows the unlock panel and the ticket to take the focus when
  // they are switched.
  m_bappearflag = true;
  m_wtview->viewDidAppear();
  if (m_dbphzlockview && m_dbphzlockview->isVisible()) m_dbphzlockview->focusFirstEntry();
}

void OrderScreen::viewDidDisappear() {
  m_bappearflag = false;
  m_wtview->viewDidDisappear();
  if (IsSdmmFlag()) cleanscreen();  // or a late answer would still ask which security is meant
}

void OrderScreen::OnLoginSuc(const Notice&) {
  if (m_dbphzlockview) m_dbphzlockview->OnUserLogin();
  if (m_wtview) m_wtview->OnUserLogin();
}

void OrderScreen::UpdateHostType(HostType side) {
  if (m_wtview) m_wtview->UpdateHostType(side);
}

void OrderScreen::changeScheme() {
  TicketScreen::changeScheme();
  if (m_dbphzlockview) m_dbphzlockview->changeScheme();
  if (m_wtview) m_wtview->changeScheme();
}

void OrderScreen::cleanscreen() {
  if (m_wtview) m_wtview->cleanscreen();
  if (m_xjmmpview) m_xjmmpview->cleanscreen();
}

void OrderScreen::SetQueryDelegate(View* queryList) {
  // A list that isn't a WtTradeDelegate is ignored, and the ticket keeps the delegate it has.
  if (auto* list = dynamic_cast<WtTradeDelegate*>(queryList); list && m_wtview) m_wtview->setM_queryDelegate(list);
}

// --- securities and prices from elsewhere ---

void OrderScreen::OnNotifyChangeZqdm(const Notice& notice) {
  if (m_bappearflag && view()->alpha() > 0 && m_wtview->alpha() > 0)
    InitWithGGInfos(SecurityInfo::fromMap(notice.userInfo));
}

void OrderScreen::InitWithGGInfos(const SecurityInfo& security) {
  if (security.isEmpty()) return;
  // Pages other than flash orders take a security only when loaded, not transparent and placed in
  // a parent. isViewLoaded goes first, so that asking doesn't make the view.
  if (!IsSdmmFlag() && (!isViewLoaded() || view()->alpha() == 0 || !view()->superview())) return;
  ticket().SetZqInfo(security);
}

// A picked position goes to the selling page of its account and market, even while that page is hidden.
void OrderScreen::OnHoldingPicked(const Notice& notice) {
  const QVariantMap& holding = notice.userInfo;
  if (!m_item.itemID.startsWith("ComboJY_Sell") || m_item.runTagField(accountSideField).isEmpty()) return;
  // The first flag wins if both are set; with neither, the position belongs to the plain selling
  // page.
  const TradeType wanted = intOf(holding.value("HGTFLAG"))   ? TradeType::shanghaiConnectSell
                           : intOf(holding.value("SGTFLAG")) ? TradeType::shenzhenConnectSell
                                                             : TradeType::sell;
  // A position with only SGTFLAG set goes to the shenzhenConnectSell page of its own side and to
  // no other. SetZqInfo is called directly, because InitWithGGInfos would turn away a hidden page.
  if (intOf(holding.value("hosttype")) == runTagNumber(accountSideField) && m_wtview->kind().tagIs(wanted))
    m_wtview->SetZqInfo(SecurityInfo::fromMap(holding));
}

void OrderScreen::ChangeWtPrice(const SecurityInfo& quoted, const QString& price) {
  if (m_wtview) m_wtview->ChangeWtPrice(quoted, price);
}

void OrderScreen::UpdateBhxj(const PageMessage& protectivePrices) {
  if (m_wtview) m_wtview->UpdateBhxj(protectivePrices);
}

// Between the ticket and the depth panel of a flash order.
void OrderScreen::OnPushVC(const PageMessage& message) {
  const QString type = messageType(message), price = textOf(message.value("WTJG"));
  if (m_xjmmpview && type == MessageType::security) m_xjmmpview->InitWithGGInfos(securityOf(message));
  if (m_xjmmpview && type == MessageType::ticketLimits) m_xjmmpview->UpdateZdxPrice(message.value("PARAM0").toMap());
  // The panel's messages above need no price. From here on a real one is required, so a chosen
  // price or protective prices with an empty WTJG are dropped.
  if (!m_wtview || !isRealPrice(price)) return;
  if (type == MessageType::chosenPrice) ChangeWtPrice(SecurityInfo::fromMap(message), price);
  if (type == MessageType::protectivePrices) UpdateBhxj(message);
}

// --- collateral transfers ---

bool OrderScreen::unlocksByItself() const {
  using namespace edition;
  return m_wtview->kind().atBroker(VUGE, VETU, VAKE, VUJI, VOBE, VUKA);
}

void OrderScreen::SwitchDbpLockScreen() {
  if (!m_dbphzlockview) return;
  // The panel stays hidden here, and its own confirming step is run in place of the user's click.
  if (unlocksByItself()) return m_dbphzlockview->doneButtonClick2();
  m_dbphzlockview->show();
  if (m_bappearflag) m_dbphzlockview->focusFirstEntry();
  // Transparency also makes OnNotifyChangeZqdm ignore picks until the ticket is unlocked.
  m_wtview->setAlpha(0);
}

void OrderScreen::SwitchDbpLockScreen2() {
  // Nothing to undo if the panel was never shown or has already been left.
  if (!m_dbphzlockview || m_dbphzlockview->isHidden()) return;
  m_wtview->setAlpha(1);
  // Only a page that is shown may move the focus, or it would take it from the page in use.
  if (m_bappearflag) m_wtview->focus(TicketItem::code);
  m_dbphzlockview->hide();
}

void OrderScreen::tradeDBPHZunlockscreen(const UnlockedAccount& ordinary) {
  // Done before the switch and regardless of it, so the ticket also gets the account when the
  // panel was never shown.
  m_wtview->getDBPHZGDDMData(ordinary);
  SwitchDbpLockScreen2();
}
