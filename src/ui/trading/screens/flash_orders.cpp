/*
 * Turns the notice of a quick order into a small floating ticket. OnQuickOrder settles the account
 * side, gets a ticket from screenFor, empties it and shows it, and only then fills in the security
 * and sets the focus. Which ticket is open isn't stored anywhere: shownScreen looks for the kept
 * screen whose view is on screen, and the handlers for quotes, accounts and closing go by its
 * answer.
 */
#include "ui/trading/screens/flash_orders.h"

#include "platform/base/timers.h"
#include "platform/type_ahead.h"
#include "securities/index_codes.h"
#include "securities/market_numbers.h"
#include "trading/ordering/lookup/price_fill.h"
#include "trading/trading_core.h"
#include "ui/charts/records/quote_snapshot.h"
#include "ui/quotes/panels/order_book_panel.h"
#include "ui/shell/core/core_object.h"
#include "ui/trading/forms/ticket_base.h"
#include "ui/trading/trade_alerts.h"
#include "ui/widgets/windows/window_host.h"

namespace {

constexpr double kFlashWidth = 320, kBeijingFlashWidth = 290;

// The market is tested before the plain types. A Beijing order on the credit side passes both
// tests and ends as an ordinary buy or sell type.
TradeType flashTradeType(const QuickOrder& order, HostType side) {
  const bool buys = order.side == QuickOrder::Side::buy;
  if (order.market == securities::kEquitiesExchange) return buys ? TradeType::neeqBuy : TradeType::neeqSell;
  if (order.market == securities::kBeijing && side == HostType::ordinary)
    return buys ? TradeType::beijingBuy : TradeType::beijingSell;
  return buys ? TradeType::buy : TradeType::sell;
}

// An index, or a security of another exchange, leaves the ticket empty.
bool fillsFlashTicket(const QuickOrder& order) {
  return !order.code.isEmpty() &&
         (securities::isMainland(order.market) || order.market == securities::kEquitiesExchange) &&
         !securities::isIndex(VyrCore::sharedInstance().kindOf(order.market, order.code));
}

}  // namespace

FlashOrders::FlashOrders(VyrJyCoreV2& core) : m_core(core) {
  appServices().CenterSetObject(this, kQuickOrderDesk);
  NotificationCenter& notices = NotificationCenter::shared();
  notices.observe(this, kQuickBuyNotice, &FlashOrders::OnQuickOrder);
  notices.observe(this, kQuickSellNotice, &FlashOrders::OnQuickOrder);
  notices.observe(this, kBaseQuoteNotice, &FlashOrders::OnBaseQuote);
  notices.observe(this, notice::kTradeLocked, &FlashOrders::close);
  // Login and logout share a handler that looks at the open ticket first, while the lock above
  // closes the window outright.
  notices.observe(this, notice::kTradeLoggedIn, &FlashOrders::OnAccountsChanged);
  notices.observe(this, notice::kTradeLoggedOut, &FlashOrders::OnAccountsChanged);
}

// The body runs while m_screens is still filled, so an open window is closed before its screen is
// destroyed.
FlashOrders::~FlashOrders() { close(); }

OrderScreen* FlashOrders::shownScreen() const {
  // isViewLoaded is asked first, so that the search itself doesn't make a view.
  for (const auto& [runTag, screen] : m_screens)
    if (screen->isViewLoaded() && screen->view()->isOnScreen()) return screen.get();
  return nullptr;
}

// --- opening ---

// The login and the alert wait until the menu or the quick search has closed.
void FlashOrders::OnQuickOrder(const Notice& notice) {
  const std::optional<QuickOrder> order = quickOrderOf(notice);
  if (!order) return;
  if (m_core.isLocked()) return after(0, this, &FlashOrders::OnLockTip);

  // With only a credit account logged in, an order for either side goes to credit; with both it
  // goes to ordinary. An NEEQ order goes to ordinary even if it asks for credit, and may then
  // bring up the ordinary login.
  const bool hasCreditOnly =
      !m_core.GetActiveClientInfo(HostType::ordinary) && m_core.GetActiveClientInfo(HostType::credit);
  const bool wantsCredit =
      order->account == QuickOrder::Account::credit || (order->account == QuickOrder::Account::either && hasCreditOnly);
  const bool isCredit = wantsCredit && order->market != securities::kEquitiesExchange;  // no credit in the NEEQ
  const HostType side = isCredit ? HostType::credit : HostType::ordinary;
  if (!m_core.GetActiveClientInfo(side)) return after(0, this, [side] { appServices().PopTradeLoginWindow2(side); });

  OrderScreen& screen = screenFor(*order, side);
  // The ticket may still hold the input of its last order, which would stay if this order has no
  // security to fill in.
  screen.cleanscreen();
  show(screen, (isCredit ? QString("闪电信用") : QString("闪电")) +
                   (order->side == QuickOrder::Side::buy ? QString("买入") : QString("卖出")));
  if (fillsFlashTicket(*order)) {
    SecurityInfo security{.code = order->code, .setcode = order->market, .name = order->name};
    // The price and its flag go in together or not at all, so an order without a real price brings
    // only its security.
    if (isRealPrice(order->price)) security.extras = {{"SDPRICE", order->price}, {"SDPRICEFLAG", "1"}};
    screen.InitWithGGInfos(security);
  }
  // At once: a quantity that is typed before the broker has answered must not go into the code.
  screen.ticket().focus(screen.ticket().lookup().security().code.isEmpty() ? TicketItem::code : TicketItem::quantity);
}

void FlashOrders::OnLockTip() {
  openAlert(tradeAlert(kTradingLockedText.toString()), {this, [](int) { VyrJyCoreV2::UpdateOperTime(); }});
}

OrderScreen& FlashOrders::screenFor(const QuickOrder& order, HostType side) {
  const TradeType type = flashTradeType(order, side);
  const bool buys = order.side == QuickOrder::Side::buy;
  VyrItemInfo item;
  // OrderScreen::IsSdmmFlag knows a flash order by these two IDs.
  item.itemID = buys ? QString("VYR_SDMR") : QString("VYR_SDMC");
  // The first arg fills both places of %1, the ticket tag and the trade type; the side becomes the
  // third field. The whole tag is also the key of the kept ticket, so an ordinary and a credit buy
  // have one each.
  item.runTag = QString("%1,%1,%2").arg(int(type)).arg(int(side));
  item.menuFeatureID = buys ? QString("TroviBuy") : QString("TroviSell");

  std::unique_ptr<OrderScreen>& screen = m_screens[item.runTag];
  if (screen) return *screen;
  if (type == TradeType::buy || type == TradeType::sell)
    screen = std::make_unique<VyrTradeController>(item);
  else
    screen = std::make_unique<VyrTradeController2022>(item);
  // The width must be set before view() below, because viewDidLoad hands it to the new ticket.
  screen->m_fwtwidth =
      type == TradeType::beijingBuy || type == TradeType::beijingSell ? kBeijingFlashWidth : kFlashWidth;
  screen->view();
  return *screen;
}

// A flash window that is open stays where the user has put it.
void FlashOrders::show(OrderScreen& screen, const QString& title) {
  VyrWindowController& host = VyrWindowController::sharedInstance();
  // Asked before the window gets its new view, since afterwards this screen would itself count as
  // the open one.
  const bool isOpen = shownScreen() != nullptr;
  screen.changeScheme();
  host.OnChangeScheme();
  host.SetWindowTitle(VyrUtil::F(title));
  // neededSize covers the ticket and the price cage but not the title bar, so that is added here.
  host.SetWindowFrame({host.myWindow().pos(),
                       QSizeF(screen.m_fwtwidth, screen.neededSize().height() + host.myWindow().titleBarHeight())});
  host.setM_delegate({});
  isOpen ? host.RunFeModal_NoCenter(screen.view()) : host.RunFeModal(screen.view());
  holdKeysFor(host.myWindow());
}

// --- while it is open ---

// The price cage below the ticket depends on the phase of trading, which charts and quote panels ask for.
void FlashOrders::OnBaseQuote(const Notice& notice) {
  OrderScreen* screen = shownScreen();
  VyrMmpViewController* cage = screen ? screen->GetMMpVcID() : nullptr;
  // Without an open ticket that has a cage, the notice isn't even read.
  if (const auto quote = cage ? baseQuoteOf(notice) : std::nullopt)
    cage->UpdateMmpInfo(quote->ksszt, quote->fztj, quote->fdtj, quote->gpcode, quote->setcode);
}

void FlashOrders::OnAccountsChanged() {
  // Only the side of the open ticket counts: an ordinary ticket stays when the last credit account
  // logs out.
  if (OrderScreen* screen = shownScreen(); screen && !m_core.GetActiveClientInfo(screen->ticket().kind().host)) close();
}

void FlashOrders::close() {
  // The window is shared, so it is closed only while it shows one of these screens.
  if (shownScreen()) VyrWindowController::sharedInstance().CloseWindow();
}
