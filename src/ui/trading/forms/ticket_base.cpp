/*
 * Joins the input fields, the lookup of the security and the sending of orders into one ticket.
 * What the user enters goes to the lookup, and `showState` then refills the controls from the
 * lookup's state, so that they hold no second truth. The order button makes a draft from the
 * lookup, the visible fields and the sub-forms, in this order, and hands it to `m_orders`, whose
 * progress comes back as busy, sent or reported. `build` has to run after construction and before
 * the ticket is used. Answers can come late, so several handlers compare the session or the code
 * with the present one and drop what belongs to an earlier state.
 */
#include "ui/trading/forms/ticket_base.h"

#include "platform/alert.h"
#include "platform/base/values.h"
#include "settings/screen_texts.h"
#include "trading/login_notices.h"
#include "trading/ordering/lookup/price_fill.h"
#include "trading/ordering/quantity_rules.h"
#include "ui/charts/records/quote_snapshot.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/quick_orders.h"
#include "ui/trading/forms/cash_repayment.h"
#include "ui/trading/forms/collateral_transfer.h"
#include "ui/trading/forms/contract_choice.h"
#include "ui/trading/forms/contract_extension.h"
#include "ui/trading/forms/order_wording.h"
#include "ui/trading/forms/subscription.h"
#include "ui/trading/suitability/ticket_prompts.h"
#include "ui/trading/ticket_notices.h"

namespace {

// There is no default, so a field added to the enum without a case here would lead to the code.
TicketItem itemOf(TicketField field) {
  switch (field) {
    case TicketField::code: break;
    case TicketField::price: return TicketItem::price;
    case TicketField::quantity: return TicketItem::quantity;
    case TicketField::partQuantity: return TicketItem::partQuantity;
    case TicketField::amount: return TicketItem::amount;
    case TicketField::agreement: return TicketItem::agreement;
  }
  return TicketItem::code;
}

QString agreementTipOf(const TicketKind& kind) {
  if (kind.atBroker(edition::VEPU)) return "约定序号区间0---99999";
  if (kind.atBroker(edition::VUMO)) return "约定号区间1~999999";
  return "约定序号需大于0且小于1000000";
}

// The NEEQ lists are for information only. The user's choice is kept as long as it is offered.
void showInformingList(TicketChoice& choice, const QStringList& titles) {
  // With an empty list `value(0)` is an empty text, which clears the former choice.
  choice.setChoices(titles, titles.contains(choice.text()) ? choice.text() : titles.value(0));
}

// Maybe of another day, or the first one after the ticket's own has got lost.
bool isOfAnotherPhase(const EVyrSinHqInfo& quote, const KnownSecurity& security) {
  // Code and market must both match, as a code alone may exist in two markets. A changed previous
  // close means another day: 10.00 against 10.01 counts, while a rounding difference up to 0.0005
  // does not.
  const TicketQuote& known = security.quote;
  return quote.gpcode == security.code && quote.setcode == security.market &&
         (quote.ksszt != known.phase || std::abs(quote.closeP - known.previousClose) > 0.0005);
}

}  // namespace

// --- making it ---

OrderTicketBase::OrderTicketBase(const TicketKind& kind, const QSizeF& size)
    : TicketForm({{}, size}),
      m_services(makeTicketServices(this)),
      m_lookup(kind, *this),
      m_orders(m_services, this),
      m_riskTalk(m_services, this),
      m_codeEntry(field(TicketItem::code)) {}

// Comes before the members are destroyed, since a destructor's body runs first.
OrderTicketBase::~OrderTicketBase() { endLife(); }

// Call it once: a second run would connect the buttons and observe the notices again, and each
// event would be handled twice. The fields and sub-forms have to exist before the `showState` at
// the end, which goes through them.
void OrderTicketBase::build() {
  addEntries();
  addQuickQuantities();
  addFixedTexts();
  addSubForms();

  // The index goes straight to the lookup, so `showChoices` must list accounts and price types in
  // the lookup's own order.
  choice(TicketItem::shareholder).onChoice = {this, [this](int index) { m_lookup.selectAccount(index); }};
  // The keys move on only when the field shows the code of the looked-up security; otherwise the
  // user still has a code to enter.
  choice(TicketItem::priceType).onChoice = {this, [this](int index) {
                                              m_lookup.selectPriceType(index);
                                              if (!shownCode().isEmpty()) m_keys.OnPriceChosen();
                                            }};
  // A choice here changes nothing but the list's own text; the lookup isn't told.
  for (const TicketItem item : {TicketItem::tier, TicketItem::tradeKind})
    choice(item).onChoice = {this, [&list = choice(item)](int index) { list.setText(list.titles().at(index)); }};

  TicketButton& order = button(TicketItem::order);
  order.setTone(toneOf(kind()));
  order.setFocusDelegate(&m_keys);
  connect(&order, &QAbstractButton::clicked, this, &OrderTicketBase::doneButtonClick);

  NotificationCenter::shared().observe(this, notice::kTradeLoggedOut, &OrderTicketBase::OnQuitJy);
  // Only what is still missing is asked for, and only on screen.
  NotificationCenter::shared().observe(this, notice::kTradeReconnected, [this] {
    if (!isOnScreen()) return;
    m_lookup.askForMissingFunds();
    for (const auto& form : m_subForms) form->OnAppear();
  });
  // One sub-form with an open window is enough to keep the alert from counting as an interruption,
  // since the alert may be that window's own.
  NotificationCenter::shared().observe(this, kAlertOpens, [this] {
    if (std::ranges::none_of(m_subForms, &SubForm::asksInWindow)) m_keys.OnAlert();
  });
  // What he goes on typing must not make an order for the security before. While he is to choose one, there is none. An
  // order that he has asked for comes to its question all the same.
  NotificationCenter::shared().observe(this, kTypingLost, [this] {
    if (!isOnScreen() || m_lookup.draft().security.code.isEmpty()) return;
    // Must come before `cleanscreen`, which notes new input and thereby withdraws the pending
    // order. After `insist` the order that was asked for still reaches its question.
    m_orders.insist();
    cleanscreen();
  });
  // Nobody who goes on with a flash order is asked about this one any more.
  for (const char* flash : {kQuickBuyNotice, kQuickSellNotice})
    NotificationCenter::shared().observe(this, QLatin1String(flash), [this] { m_orders.withdraw(); });
  // A code may stay in the ticket over the close and over night.
  NotificationCenter::shared().observe(this, notice::kTradeUnlocked, [this] { m_lookup.refreshHqData(); });
  NotificationCenter::shared().observe(this, notice::kListRefreshed, [this] {
    if (!isOnScreen()) return;  // it asks when it comes on screen
    m_lookup.followFunds();
    OnGetWcdbbl();
  });
  // Quotes come for other securities as well, and most change neither phase nor previous close.
  // The lookup is refreshed only for one that does.
  NotificationCenter::shared().observe(this, kBaseQuoteNotice, [this](const Notice& notice) {
    if (const auto quote = baseQuoteOf(notice); quote && isOfAnotherPhase(*quote, m_lookup.security()))
      m_lookup.refreshHqData();
  });
  // From here on `setFrame` lays out the rows.
  m_isBuilt = true;
  showState();
}

// `m_subForms` owns the forms; `m_transfer` and `m_contracts` only point into it and stay null for
// other kinds of ticket. The conditions are independent, so a ticket may have several forms. They
// are called in the order in which they are added here, and a later one can overwrite what an
// earlier one put into the security or the draft.
void OrderTicketBase::addSubForms() {
  const auto add = [this]<class Form>(std::unique_ptr<Form> form) {
    return static_cast<Form*>(m_subForms.emplace_back(std::move(form)).get());
  };
  if (kind().is(TradeType::collateralTransfer)) m_transfer = add(std::make_unique<CollateralTransfer>(*this));
  if (kind().isRepayment() || showsDebtWhileSelling(kind())) add(std::make_unique<CashRepayment>(*this));
  if (kind().is(TradeType::subscription)) add(std::make_unique<Subscription>(*this));
  if (kind().isExtension()) add(std::make_unique<ContractExtension>(*this));
  if (ContractChoice::isOffered(kind())) m_contracts = add(std::make_unique<ContractChoice>(*this));
}

// Sets what depends on the kind alone, which stays the same for the life of the ticket. Texts that
// depend on the security belong to `showNotes` and `showFigures`.
void OrderTicketBase::addFixedTexts() {
  using VyrUtil::F;
  value(TicketItem::marketOrder).isFigure = false;
  note(TicketItem::information).isWarning = kind().isConversionOrPutBack();  // these can't be undone
  value(TicketItem::marketOrder).setText(F("市价委托"));
  if (kind().isConnect()) {  // these two have no caption
    value(TicketItem::tick).setToolTip(F("最小价差"));
    value(TicketItem::lot).setToolTip(F("每手股数"));
  }
  if (kind().isBlockTrade()) {
    for (const TicketItem tip : {TicketItem::limitsTip, TicketItem::agreementTip, TicketItem::blockTip})
      note(tip).isWarning = false;
    note(TicketItem::agreementTip).setText(F(agreementTipOf(kind())));
  }
  // All below is for the commitment, so other fixed texts have to be set above.
  if (!kind().needsCommitment()) return;
  // Each commitment is one sentence cut in two: the check box holds its beginning and the note
  // goes on with it. When selling, the cut is even within the word 委托, so box and note can only be
  // changed together.
  const bool buys = kind().is(TradeType::marginBuy);
  TicketCheckBox& box = checkBox(TicketItem::commitment);
  box.setText(
      F(buys ? QString("本人/本产品/本公司承诺,不为本交易委托") : QString("本人/本产品/本公司承诺,不持有本交易委")));
  box.setChecked(true);
  note(TicketItem::commitmentTip).isWarning = false;
  note(TicketItem::commitmentTip)
      .setText(F((buys ? QString() : QString("托股票的限售股票，不为本交易委托")) +
                 "股票所属上市公司的董事、监事、高级管理人员、持有该上市公司股份5%以上的股东"));
}

// --- showing the state ---

void OrderTicketBase::setFrame(const QRectF& frame) {
  // A frame may arrive before `build`. The rows are then left to the `showState` that ends it.
  TicketForm::setFrame(frame);
  if (m_isBuilt) showRows();
}

// Shows everything anew, whatever has changed. The rule for decimals is set before the price, so
// that the text meets the rule of its own security. The share of the maximum is followed last,
// when the sub-forms have shown their state.
void OrderTicketBase::showState() {
  const KnownSecurity& security = m_lookup.security();
  // While the code is being edited, the name of the former security must not stand beside it.
  m_codeEntry.setName(shownCode().isEmpty() ? QString() : security.name);
  TicketEntry& price = field(TicketItem::price);
  price.setFormatter({.maxLength = 9, .showDot = security.decimals > 0, .ndotnum = security.decimals});
  price.showText(m_lookup.price());
  showChoices();
  showFigures();
  showNotes();
  for (const auto& form : m_subForms) form->showState();
  showRows();
  followMaximum();
}

void OrderTicketBase::showChoices() {
  QStringList accounts, priceTypes;
  for (const GDInfo& account : m_lookup.accounts()) accounts << m_lookup.describe(account);
  for (const PriceType& type : m_lookup.priceTypes()) priceTypes << VyrUtil::F(type.name);
  const std::optional<GDInfo>& account = m_lookup.account();
  choice(TicketItem::shareholder).setChoices(accounts, account ? m_lookup.describe(*account) : QString());
  choice(TicketItem::priceType).setChoices(priceTypes, VyrUtil::F(m_lookup.priceType().name));
  showInformingList(choice(TicketItem::tier), m_lookup.security().layers);
  showInformingList(choice(TicketItem::tradeKind), m_lookup.security().tradeKinds);
}

void OrderTicketBase::showFigures() {
  const KnownSecurity& security = m_lookup.security();
  value(TicketItem::funds).setText(m_lookup.funds());
  // An unknown maximum is shown as nothing, which differs from a maximum of 0.
  value(TicketItem::maximum).setText(maximum() ? QString::number(*maximum()) : QString());
  if (kind().isConnect()) {
    const double price = doubleOf(m_lookup.price());
    // The tick depends on the tier in which the price lies, so it needs both a price and the
    // tiers.
    const bool isTickKnown = price > 0 && !security.priceTiers.isEmpty();
    value(TicketItem::tick).setText(isTickKnown ? priceText(security, GetUnitPrice(security, price)) : QString());
    value(TicketItem::lot).setText(security.lot > 0 ? QString::number(security.lot) : QString());
    value(TicketItem::exchangeRate).setText(security.exchangeRate);
  }
  if (kind().IsHaveBfxwflag()) {
    const std::optional<GDInfo>& account = m_lookup.account();
    // Without an account there is no seat to show. VUKA has one fixed seat, other brokers the seat
    // of the chosen account.
    value(TicketItem::ownSeat)
        .setText(!account                         ? QString()
                 : kind().atBroker(edition::VUKA) ? QString("720100")
                                                  : account->xwdm);
  }
}

void OrderTicketBase::showNotes() {
  const KnownSecurity& security = m_lookup.security();
  const ClientInfoPtr& session = m_lookup.session();
  // Conversion and putting back show the session's notice. Without a session they fall back to the
  // trading days like other kinds.
  const QString ofKind = kind().isConversionOrPutBack() && session ? session->m_strzghstip : security.tradingDays;
  note(TicketItem::information).setText(ofKind + u'\n' + m_ratio);
  note(TicketItem::repoDays).setText(security.daysOfUseTip);
  note(TicketItem::blockTip).setText(security.blockTip);
  note(TicketItem::limitsTip).setText(security.limitsTip);
}

// The button has no caption beside it, so its text is taken from the row's caption. `rows` is
// asked once, so that text and layout agree.
void OrderTicketBase::showRows() {
  const TicketRows shown = rows();
  const auto order = std::ranges::find(shown, TicketItem::order, &TicketRow::item);
  if (order != shown.end()) button(TicketItem::order).setText(VyrUtil::F(order->caption));
  arrange(layOut(shown));
}

// Asks for the ratio that `showNotes` puts on the second line of the information; only credit
// tickets without a special view have one.
void OrderTicketBase::OnGetWcdbbl() {
  if (!kind().isCredit() || kind().IsSpecialView()) return;
  m_riskTalk.OnGetWcdbbl(m_lookup.draft(), {this, [this, session = m_lookup.session()](const QString& ratio) {
                                              // The account may have changed since the question.
                                              // The ratio of the former session must not appear
                                              // under the new one.
                                              if (session != m_lookup.session()) return;
                                              m_ratio = ratio;
                                              showState();
                                            }});
}

// --- what the lookup tells and asks ---

void OrderTicketBase::OnSecurityAnnounced() {
  send(vcdelegate, &VyrVCProtocol::OnPushVC, securityMessage(SecurityInfo::fromMap(m_lookup.shownSecurity())));
}

void OrderTicketBase::OnLimitsChanged() {
  const PageMessage message{{"MSGTYPE", QString(MessageType::ticketLimits)},
                            {"PARAM0", orderBookLimits(m_lookup.security(), kind())}};
  send(vcdelegate, &VyrVCProtocol::OnPushVC, message);
}

// The code is kept with the question. If the user has gone on to another one before he answers,
// the answer is dropped instead of being applied to the wrong security.
void OrderTicketBase::OnChoiceNeeded(const TicketQuestion& question) {
  m_services->ask(question, {this, [this, code = m_lookup.security().code](int button) {
                               if (code != m_lookup.security().code) return;
                               m_lookup.choose(button);
                               // The choice can end without a security. The code field would still
                               // hold the old text, so the whole ticket is cleared.
                               if (m_lookup.security().code.isEmpty()) cleanscreen();
                             }});
}

void OrderTicketBase::OnRiskAnnounced(const QString& text, int riskFlag, const QString& messageTitle) {
  m_riskTalk.OnWtSdx(m_lookup.draft(), text, riskFlag, messageTitle);
}

void OrderTicketBase::OnProductCheckWanted(const QString& remark) { m_riskTalk.checkProduct(m_lookup.draft(), remark); }

securities::QuoteEntitlements OrderTicketBase::quoteEntitlements() const {
  return VyrCore::sharedInstance().entitlements();
}

// Empty both when the ticket offers no contracts and when the form names no debt; `maximum` then
// ignores contracts.
QString OrderTicketBase::owedByContract() const { return m_contracts ? m_contracts->owed() : QString(); }

// Settling a short sale is limited by the debt of the contract as well: with a maximum of 1000 and
// 300 owed, returning gives 300. For buying back, the debt is first put through `leastToCover`, so
// the result may differ from the bare debt.
std::optional<qint64> OrderTicketBase::maximum() const {
  if (!kind().settlesShortSales() || owedByContract().isEmpty()) return m_lookup.maximum();
  qint64 owed = longOf(owedByContract());
  const QuantityRules rules{kind(), m_lookup.security(), m_lookup.priceType().code};
  if (kind().is(TradeType::buyToReturn)) owed = rules.leastToCover(owed);
  // An empty optional is smaller than any value, so an unknown maximum stays unknown even when the
  // debt is known.
  return std::min(m_lookup.maximum(), std::optional(owed));
}

TransferAccount OrderTicketBase::transferAccount() const {
  return m_transfer ? m_transfer->account() : TransferAccount();
}

// --- ordering ---

OrderDraft OrderTicketBase::draft() {
  // A field may keep its text while it is hidden. Only what the user can see goes into an order.
  const auto typed = [this](TicketItem item) { return shows(item) ? field(item).text() : QString(); };
  OrderDraft order = m_lookup.draft();
  order.typedCode = typed(TicketItem::code);
  order.quantity = typed(TicketItem::quantity);
  order.partQuantity = typed(TicketItem::partQuantity);
  // The unit goes along with the text, since the one shown may have changed after the user typed
  // the quantity. It is empty where no quantity has been noted.
  order.quantityTypedIn = typedUnit(TicketItem::quantity);
  order.partQuantityTypedIn = typedUnit(TicketItem::partQuantity);
  order.counterparty = {typed(TicketItem::counterShareholder), typed(TicketItem::counterSeat),
                        typed(TicketItem::agreement)};
  // A ticket without the box makes an order that isn't committed, although the box itself starts
  // checked.
  order.isCommitted = shows(TicketItem::commitment) && checkBox(TicketItem::commitment).isChecked();
  // Comes last, so the sub-forms see the completed draft and can change it.
  for (const auto& form : m_subForms) form->addTo(order);
  return order;
}

void OrderTicketBase::doneButtonClick() {
  // A ticket that is fully transparent must not order.
  if (alpha() == 0 || confirmsUnasked()) return;
  m_keys.OnAsked();
  // Pressing again without any new input is taken for a repetition and ignored. After new input
  // the user means another order, so he is told that it wasn't sent.
  if (m_orders.isBusy())
    return m_hasNewInput ? m_services->tell("上一笔委托还没有答复,这一笔没有发出,请等答复后再下单!") : void();
  // From now on only input made after this press counts as new; `noteNewInput` sets the flag
  // again.
  m_hasNewInput = false;
  TicketEntry& quantity = field(TicketItem::quantity);
  // The checked quantity is put back into the field before `draft` reads it, so the order has the
  // figure that the user sees.
  quantity.showText(AutoCheckWtsl(quantity.text()));
  // The first sub-form that takes the button ends the search, and no draft is made. An extension,
  // for example, handles the press itself.
  if (std::ranges::none_of(m_subForms, &SubForm::takesOrderButton)) m_orders.start(draft());
}

// While the user changes the code, the ticket shows no security.
QString OrderTicketBase::shownCode() const {
  return m_codeEntry.text() == m_lookup.security().code ? m_lookup.security().code : QString();
}

void OrderTicketBase::focusField(TicketField field) { m_keys.moveTo(itemOf(field)); }

// `followMaximum` does nothing while an order is busy. This call catches up with a maximum that
// changed in the meantime.
void OrderTicketBase::OnBusyChanged() {
  button(TicketItem::order).setWaiting(m_orders.isBusy());
  followMaximum();
}

void OrderTicketBase::OnOrderReported(const OrderDraft& order, TradeOutcome outcome) {
  // The report may belong to an account that has since been left; neither the forms nor the funds
  // of the present one are touched by it.
  if (order.session != m_lookup.session()) return;
  for (const auto& form : m_subForms) form->OnOrderReported(outcome);
  if (outcome == TradeOutcome::refused) m_lookup.refreshFunds();  // the input stays, with funds from before the order
  OnGetWcdbbl();
}

// Clears the ticket as soon as the order is sent, without waiting for the report. A refused order
// isn't cleared by its report, so its input can be corrected.
void OrderTicketBase::OnOrderSent(const OrderDraft& order) {
  if (order.session != m_lookup.session()) return;
  // `cleanscreen` empties the code and the quantities, but not the agreement number, which would
  // otherwise go into the next order.
  if (shows(TicketItem::agreement)) field(TicketItem::agreement).showText({});
  cleanscreen();
  if (kind().isFlash) window()->close();
}
