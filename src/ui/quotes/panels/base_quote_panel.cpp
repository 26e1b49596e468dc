/*
 * Keeps the current security's quote in `m_sinHqInfo` and spreads it whenever it changes.
 * `InitWithGGInfos` first puts in a bare record for the new security, and later each answer
 * replaces it in `OnHQBaseRecive`. From there the two delegates get a few figures, while the
 * panel, the mini view and the title bar are served from the stored quote. The getters for the
 * delay and the request for an option's underlying read the stored quote too, so it has to be set
 * before any of them runs.
 */
#include "ui/quotes/panels/base_quote_panel.h"

#include "bridge/answer_record.h"
#include "marketdata/order_book.h"
#include "platform/base/notifications.h"
#include "securities/index_codes.h"
#include "ui/quotes/panels/title_message.h"
#include "ui/quotes/quotepanel/price_pick_panel.h"
#include "ui/quotes/quotepanel/quote_panel.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/shell_notices.h"
#include "ui/widgets/windows/window_notices.h"

VyrBaseInfoViewController::VyrBaseInfoViewController(const VyrItemInfo& item, const QVariantMap& param)
    : VyrMacBaseViewController(item, param) {
  NotificationCenter::shared().observe(this, notice::kKeyF1, &VyrBaseInfoViewController::OnActionHqF1);
}

VyrBaseInfoViewController::~VyrBaseInfoViewController() = default;

// --- views ---

std::unique_ptr<View> VyrBaseInfoViewController::loadView() {
  // Before the view exists, `SetBaseLine` and `InitWithGGInfos` only store their values. A view
  // that is made later catches up with them here.
  auto panel = std::make_unique<EVyrBaseInfoView>(panelFormOf(m_ntickflag), m_bgggnflag);
  panel->SetBaseLine(m_ncustombaseline);
  panel->ReInit(m_life.security());
  panel->vcdelegate = vcdelegate;  // only now: the host can't place a view that is still being made
  return panel;
}

// The cast relies on `loadView` making no other type of view.
EVyrBaseInfoView& VyrBaseInfoViewController::panel() { return *static_cast<EVyrBaseInfoView*>(view()); }

double VyrBaseInfoViewController::contentHeight() { return panel().contentHeight(); }

void VyrBaseInfoViewController::viewDidAppear() {
  panel().ResetExtra();
  m_life.setOnScreen(true);
}

void VyrBaseInfoViewController::SetBaseLine(int rows) {
  m_ncustombaseline = rows;
  if (isViewLoaded()) panel().SetBaseLine(rows);
}

View* VyrBaseInfoViewController::GenMiniView() {
  m_ebasemini = new EVyrBaseInfoView_mini;
  m_ebasemini->vcdelegate = vcdelegate;
  m_ebasemini->SetTop(5);
  // The last known quote fills the new view at once, so it needn't wait for the next answer.
  m_ebasemini->showBase(m_sinHqInfo);
  return m_ebasemini.get();
}

void VyrBaseInfoViewController::changeScheme() {
  if (isViewLoaded()) panel().changeScheme();
  if (m_ebasemini) m_ebasemini->changeScheme();
  m_pfullvc.ChangeScheme();
}

// --- the security ---

void VyrBaseInfoViewController::InitWithGGInfos(const SecurityInfo& security) {
  // When `take` returns false, the views and the stored quote stay as they are and only a new
  // request goes out.
  if (m_life.take(security)) {
    m_gglb = VyrCore::sharedInstance().kindOf(security.setcode, security.code);
    // The fields that aren't named here fall back to their defaults, so no figure of the previous
    // security remains in view until the answer comes.
    m_sinHqInfo = {.setcode = security.setcode,
                   .gpcode = security.code,
                   .gpname = security.name,
                   .zsflag = securities::isIndex(m_gglb)};
    if (isViewLoaded()) {
      panel().vcdelegate = vcdelegate;
      panel().ReInit(security);
    }
    if (m_ebasemini) m_ebasemini->showBase(m_sinHqInfo);
    m_pfullvc.InitWithGGInfos(security);
    // An empty security clears the views but posts no title.
    if (!security.isEmpty()) OnGghq_Title();
  }
  m_life.askNow();
}

void VyrBaseInfoViewController::OnHQBaseRecive(const EVyrSinHqInfo& quote) {
  m_sinHqInfo = quote;
  // Code and market travel with the figures, so a receiver that shows another security by now can
  // ignore them, as the order book does.
  send(m_tickdelegate, &GgTickDelegate::UpdateXsflag, quote.xsflag, quote.gpcode, quote.setcode,
       quote.referencePrice());
  send(m_mmpdelegate, &GgMmpDelegate::UpdateMmpInfo, quote.ksszt, quote.fztj, quote.fdtj, quote.gpcode, quote.setcode);
  passQuoteOn();
  fetchUnderlying();
}

void VyrBaseInfoViewController::passQuoteOn() {
  panel().showBase(m_sinHqInfo, GetDelayHqNum2());
  if (m_ebasemini) m_ebasemini->showBase(m_sinHqInfo);
  // The strip form posts no title for a quote; `InitWithGGInfos` still posts one when the security
  // changes.
  if (panelFormOf(m_ntickflag) != PanelForm::tradeStrip) OnGghq_Title();
}

// --- an option's underlying ---

void VyrBaseInfoViewController::fetchUnderlying() {
  // `qq_bddm` packs market and code into one number: 1000300 gives market 1 and, padded to six
  // digits, the code "000300". Zero means that there is no underlying.
  constexpr std::uint32_t codes = 1'000'000;
  const std::uint32_t underlying = m_sinHqInfo.qq_bddm;
  if (underlying == 0 || !panel().needsUnderlying()) return;
  const marketdata::SecurityKey asked{int(underlying / codes),
                                      QString::asprintf("%06u", underlying % codes).toStdString()};
  // No levels are asked for, because `OnUnderlying` reads only the quote. `asked` goes along so
  // that the answer can be matched with its request.
  m_life.send(marketdata::OrderBookRequest{.security = asked, .levels = 0}, securities::quoteTarget(asked.market),
              {this, &VyrBaseInfoViewController::OnUnderlying, asked});
}

void VyrBaseInfoViewController::OnUnderlying(const Answer& answer, const marketdata::SecurityKey& asked) {
  const auto record = recordAbout<marketdata::OrderBookAnswer>(asked, answer);
  if (!record || !record->quote) return;
  // Without a last price, the previous close stands in for it.
  panel().SetBdPrice(isPrice(record->quote->last) ? record->quote->last : record->quote->previousClose);
}

// --- others ---

void VyrBaseInfoViewController::OnGghq_Title() const {
  const QString& broker = VyrCore::sharedInstance().GetCustomSetting().m_qsjc;
  NotificationCenter::shared().post(notice::kSecurityTitle, nullptr,
                                    titleMessage(m_sinHqInfo, m_gglb, broker, m_bgggnflag));
}

// The notice from the F1 key names no security; the one from a list of trades names that list's security. The stock
// page answers by itself.
void VyrBaseInfoViewController::OnActionHqF1(const Notice& notice) {
  if (m_bgggnflag) return;
  const SecurityInfo wanted = SecurityInfo::fromMap(notice.userInfo);
  const SecurityInfo& shown = m_life.security();
  // A notice without a security fits whichever one is shown, but only while this page is on
  // screen.
  if (m_life.isOnScreen() && !shown.isEmpty() && (wanted.isEmpty() || wanted.isSame(shown))) m_pfullvc.open(view());
}

QVariantMap VyrBaseInfoViewController::GetSecuAsDict() const {
  const SecurityInfo& security = m_life.security();
  return {{"ZQCODE", security.code},
          {"ZQNAME", QString()},
          {"ZQSETCODE", security.setcode},
          {"TARGET", securities::quoteTarget(security.setcode)}};
}

bool VyrBaseInfoViewController::IsDelayHq() const {
  return !VyrCore::sharedInstance().GetCustomSetting().m_bdelayhqshowtick && m_sinHqInfo.ndelaymin > 0;
}

int VyrBaseInfoViewController::GetDelayHqNum() const { return IsDelayHq() ? int(m_sinHqInfo.ndelaymin) : 0; }

int VyrBaseInfoViewController::GetDelayHqNum2() const {
  // The tip has a setting of its own. With a delay of 15 minutes and `m_bdelayhqshowtick` on,
  // `GetDelayHqNum` gives 0, yet this gives 15 if `m_bdelayhqshowtip` is on as well.
  return VyrCore::sharedInstance().GetCustomSetting().m_bdelayhqshowtip ? int(m_sinHqInfo.ndelaymin) : GetDelayHqNum();
}
