#include "ui/trading/screens/composite_order_screen.h"

#include "platform/base/values.h"
#include "trading/login_notices.h"
#include "trading/trading_core.h"
#include "ui/charts/intraday/trend_page.h"
#include "ui/quotes/panels/order_book_panel.h"
#include "ui/quotes/panels/panel_messages.h"
#include "ui/quotes/stockpage/trade_strip.h"
#include "ui/shell/containers/tab_page.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/frame/page_registry.h"
#include "ui/theme/size_set.h"
#include "ui/trading/ticket_notices.h"

namespace {

constexpr int kHostTypeField = 2;
constexpr int kRowMode = int(SidePanelMode::strip), kTradeStripMode = 5;
constexpr double kLowestPrice = 0.00001;

}  // namespace

// --- building ---

void CompositeOrderScreen::viewDidLoad() {
  using enum CompositePlan::Arrangement;
  m_plan = compositePlan(m_generation, m_item, VyrCore::sharedInstance().GetCustomSetting().m_qsjc,
                         VyrSizeSet::sharedInstance().GetSize("TradeComponent", "ConfirmHeight"));
  addTicket();
  addQuotes();
  if (m_plan.arrangement != ticketAlone) m_uptab = addQueryTabs(m_plan.tabsId);
  if (m_plan.arrangement == bookAndChart) m_downtab = addQueryTabs(m_plan.lowerTabsId);
  m_besideTicket = addLine();
  m_belowTicket = addLine();
  layOutAgain();
}

void CompositeOrderScreen::addTicket() {
  const QLatin1String className(m_generation == ScreenGeneration::newest ? "VyrTradeController2022"
                                                                         : "VyrTradeController");
  m_buyvc = dynamic_cast<TicketScreen*>(addPart(PageRegistry::sharedInstance().make(className, m_item)));
  Q_ASSERT(m_buyvc);
  m_buyvc->vcdelegate = this;
  m_buyvc->m_delegate = this;
  m_buyvc->m_fwtwidth = m_plan.ticket.width();
  m_buyvc->m_fwtheight = m_plan.ticket.height();
  m_buyvc->view();
  m_plan.ticket = m_plan.ticket.expandedTo(m_buyvc->neededSize());
}

void CompositeOrderScreen::addQuotes() {
  if (m_plan.arrangement == CompositePlan::Arrangement::quotesAndList) {
    if (m_plan.hasTradeStrip)
      m_gginfovc = addPart(std::make_unique<VyrGgInfoComboControllerEx2021>(m_item, QVariantMap(), kTradeStripMode));
    else
      m_gginfovc = addPart(std::make_unique<VyrGgInfoComboController>(m_item, QVariantMap(), kRowMode));
    m_gginfovc->vcdelegate = this;
  }
  if (m_plan.arrangement == CompositePlan::Arrangement::bookAndChart) {
    m_mmpvc = addPart(std::make_unique<VyrMmpViewController>(m_item));
    m_mmpvc->vcdelegate = this;
    m_mmpvc->SetTickFlag(BookLayout::withFigures);
    m_mmpvc->ResetMenu(kRowMode);
    m_zstvc = addPart(std::make_unique<VyrZstViewController>(m_item));
    m_zstvc->vcdelegate = this;
  }
}

void CompositeOrderScreen::layOut(const QSizeF& size) {
  if (!m_belowTicket) return;
  const CompositeFrames frames = compositeFrames(m_plan, size);
  place(m_buyvc, frames.ticket);
  place(m_gginfovc, frames.quotes);
  place(m_mmpvc, frames.quotes);
  place(m_zstvc, frames.chart);
  place(m_uptab, frames.tabs);
  place(m_downtab, frames.lowerTabs);
  m_besideTicket->setFrame(frames.besideTicket);
  m_besideTicket->raise();  // the parts were added later and would cover it
  m_belowTicket->setFrame(frames.belowTicket);
}

// --- the query pages ---

// The ticket reads the first list. The tabs make that only when they come on screen.
void CompositeOrderScreen::viewDidAppear() {
  if (!m_uptab) return;
  if (Page* first = m_uptab->CreateSubTab(0)) first->view();
  m_buyvc->SetQueryDelegate(m_uptab->GetFirstTabView());
}

bool CompositeOrderScreen::IsSameTradeQueryView(const Page* queryPage) const {
  return (m_uptab && m_uptab->IsSameTradeQueryView(queryPage)) ||
         (m_downtab && m_downtab->IsSameTradeQueryView(queryPage));
}

// --- messages ---

void CompositeOrderScreen::OnPushVC(const PageMessage& message) {
  const QString type = messageType(message), price = message.value("WTJG").toString();
  if (type == MessageType::security) return showSecurity(securityOf(message));
  if (type == MessageType::ticketLimits) {
    const QVariantMap limits = message.value("PARAM0").toMap();
    if (m_gginfovc) m_gginfovc->UpdateZdxPrice(limits);
    if (m_mmpvc) m_mmpvc->UpdateZdxPrice(limits);
  }
  const SecurityInfo quoted = SecurityInfo::fromMap(message);
  if (doubleOf(price) <= kLowestPrice || (!curcode.isEmpty() && quoted.code != curcode)) return;
  if (type == MessageType::chosenPrice) m_buyvc->ChangeWtPrice(quoted, price);
  if (type == MessageType::protectivePrices) m_buyvc->UpdateBhxj(message);
}

// The quotes stay when the ticket is emptied, until the next code is typed.
void CompositeOrderScreen::showSecurity(const SecurityInfo& security) {
  setCurrentSecurity(security);
  if (security.isEmpty()) return;
  for (Page* part : std::initializer_list<Page*>{m_gginfovc, m_mmpvc, m_zstvc})
    if (part) part->InitWithGGInfos(security);
}

void CompositeOrderScreen::OnQuitJy(const Notice& notice) {
  const ClientInfoPtr traded = VyrJyCoreV2::sharedInstance().GetActiveClientInfo(hostTypeAt(kHostTypeField));
  const bool isOwn = traded && traded->sessionid == intOf(notice.userInfo.value("SessionID"));
  if (isOwn || notice.object.toString() == notice::kAllAccountsQuit) clearQuotes();
}

void CompositeOrderScreen::clearQuotes() {
  setCurrentSecurity({});
  if (m_gginfovc) m_gginfovc->cleanscreen();
  if (m_mmpvc) m_mmpvc->cleanscreen();
  if (m_zstvc) m_zstvc->cleanscreen();
}
