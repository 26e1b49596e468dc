// The state of a lookup, and what the ticket and the user do to it. The questions are in lookup_chain.cpp.
#include "trading/ordering/lookup/security_lookup.h"

#include "platform/base/values.h"
#include "trading/branch_profile.h"
#include "trading/ordering/lookup/price_fill.h"
#include "trading/ordering/price_steps.h"
#include "trading/ordering/price_types.h"
#include "trading/trading_core.h"

namespace {

// Keeps what an order ticket knows of its security, account, price type, price and maximum
// quantity fit for each other while the code, the login or the user's input changes. A new code
// wipes the former state, gets a provisional market at once and sends the first question; answers
// may correct the market later. Each new market refits first the account, then the price type. The
// account and the price each carry a source, and that decides whether a later step may replace
// them. A round number and two serials tell current questions from outdated ones.
bool isMarketOfTicket(const TicketKind& kind, int market) {
  if (kind.isConnect()) return market == securities::kHongKongConnect;
  return securities::isMainland(market) || market == securities::kEquitiesExchange;
}

std::optional<PriceType> priceTypeWithCode(const QList<PriceType>& types, int code) {
  const auto found = std::ranges::find(types, code, &PriceType::code);
  return found == types.end() ? std::nullopt : std::optional(*found);
}

// A broker's list need not begin with the limit order, and a market order must never be the default.
PriceType usualPriceTypeOf(const QList<PriceType>& types) {
  // The list must not be empty: the argument of value_or() is evaluated even when the limit order
  // is found.
  return priceTypeWithCode(types, PriceType::kLimit).value_or(types.first());
}

}  // namespace

SecurityLookup::SecurityLookup(const TicketKind& kind, LookupDelegate& delegate)
    : m_kind(kind), m_delegate(delegate), m_session(VyrJyCoreV2::sharedInstance().GetActiveClientInfo(kind.host)) {
  // The order matters: forgetSecurity() builds the blank security with the code lists that
  // takeSession() loads, and priceTypes() then reads that security.
  takeSession();
  forgetSecurity();
  m_priceType = priceTypes().first();
  fitAccount();
}

// --- what is known ---

BoardRules SecurityLookup::rules() const {
  // Stands in while nobody is logged in. It is static so that it outlives the rules that are
  // returned.
  static const BranchProfile kUsualProfile;
  return {m_kind, VyrJyCoreV2::sharedInstance(),
          m_session ? static_cast<const BranchProfile&>(*m_session) : kUsualProfile, m_codeLists};
}

// Dereferences the session, so there must be one; accounts() tests for it first.
AccountChoice SecurityLookup::accountChoice() const {
  return {m_kind, m_security, *m_session, VyrJyCoreV2::sharedInstance(), m_sureMarket};
}

MaximumWish SecurityLookup::maximumWish() const {
  return {m_kind, m_security, m_account, m_priceType.code, orderPrice(), m_funds};
}

// A subscription that isn't a board's goes at the issue price from the list, whatever m_price
// holds.
QString SecurityLookup::orderPrice() const {
  return m_kind.is(TradeType::subscription) && !m_kind.isBoardSubscription() ? m_entered.issuePrice : m_price;
}

QVariantMap SecurityLookup::shownSecurity() const {
  // The market of the quotes, once decided, goes before the market of the security.
  const QString market = QString::number(m_quoteMarket >= 0 ? m_quoteMarket : m_security.market);
  return {{"ZQCODE", m_security.code}, {"ZQNAME", m_security.name}, {"SETCODE", market}, {"ZQSETCODE", market}};
}

QList<GDInfo> SecurityLookup::accounts() const { return m_session ? accountChoice().GetMMGdInfos() : QList<GDInfo>(); }

QList<PriceType> SecurityLookup::priceTypes() const { return priceTypesOf(m_kind, m_security); }

OrderDraft SecurityLookup::draft() const {
  OrderDraft draft{.kind = m_kind,
                   .session = m_session,
                   .security = m_security,
                   .shareholder = m_account,
                   .shareholderText = m_account ? describe(*m_account) : QString(),
                   .seat = m_kind.is(TradeType::collateralTransfer) ? m_entered.seat : m_seat,
                   .priceType = m_priceType,
                   .price = orderPrice(),
                   .lastPrice = m_security.quote.last,
                   .maximum = m_maximum};
  // With the code gone, codeFault() finds that the typed code differs from it and refuses the
  // order.
  if (!m_candidates.isEmpty()) draft.security.code.clear();
  return draft;
}

// --- the security ---

void SecurityLookup::takeSession() {
  // Remembered so that rebind() notices a switch of the funds account within the same session.
  m_fundsAccount = m_session ? m_session->GetCurZjzh(m_kind.host) : QString();
  if (!m_session) return;
  GetServerTradeCCf(*m_session);
  m_codeLists.loadTradeccf(m_session->qsid);
}

void SecurityLookup::forgetAnswers() {
  ++m_round;
  // The security is built anew from the entered code, so what the list or the page knew of it has
  // to be put back afterwards.
  m_security = rules().blank(m_entered.code);
  m_security.name = m_choice ? m_choice->name : m_entered.name;
  m_security.subscriptionUnit = m_entered.subscriptionUnit;
  m_security.inquiryFlag = m_entered.inquiryFlag;
  m_isFirstQuoteDue = m_hasAnnouncedRisk = false;
  m_candidates.clear();
  // A price from the user or from a page survives a new round; a proposed one belongs to the
  // former quote.
  if (m_priceSource == Source::program) m_price.clear();
  m_funds.clear();
  forgetMaximum();
}

void SecurityLookup::forgetMaximum() {
  // Equal serials mean that no answer is due. With 4 asked and 3 answered, both become 5, and an
  // answer to 4 is out of date. The maximum falls back to the quota of the issue, if it has one.
  m_answeredSerial = ++m_maximumSerial;
  m_maximumQuery.reset();
  m_maximum = m_entered.quota;
}

// The sources and the entered data are reset before forgetAnswers(), which reads them: only with
// the source back at program does it clear the price too. The price type and the account stay for
// the next code.
void SecurityLookup::forgetSecurity() {
  m_entered = {};
  m_choice.reset();
  m_isChosen = false;
  m_sureMarket = m_quoteMarket = kUndecidedMarket;
  m_accountSource = m_priceSource = Source::program;
  m_seat.clear();
  m_isPriceTypeOfUser = m_hasAskedForMissingFunds = false;
  forgetAnswers();
}

bool SecurityLookup::start(const EnteredSecurity& entered) {
  if (m_kind.isExtension() || !IsRightZqdm(m_kind, entered.code)) return false;
  const EnteredSecurity security = entered;  // a copy: `entered` may refer to state that is cleared next
  forgetSecurity();
  // priceTypes() below already reads the security, while begin() fills it from m_entered only
  // later.
  m_security.code = security.code;
  m_entered = security;
  if (m_entered.seat == u"－") m_entered.seat.clear();
  // A market that this kind of ticket doesn't trade is ignored; begin() then falls back on its
  // guess.
  if (isMarketOfTicket(m_kind, security.market)) m_sureMarket = security.market;
  m_price = security.price;
  // Without this mark, forgetAnswers() in begin() would clear the price again as a mere proposal.
  if (!m_price.isEmpty()) m_priceSource = Source::page;
  // A picked security begins with the limit order, and a page's price is a limit; one broker wants that for all.
  if (security.isPicked || !m_price.isEmpty() || m_kind.atBroker(edition::VIBU)) m_priceType = priceTypes().first();

  // Both the shareholder code and the category must match. The account is set directly, because
  // adoptAccount() would clear the seat that came with the position. If none matches, the former
  // account stays as a starting point for fitAccount().
  for (const GDInfo& each : m_session ? m_session->GetGdInfos(m_kind.host) : QList<GDInfo>()) {
    if (security.shareholder.isEmpty() || each.gddm != security.shareholder || each.zhlb != security.category) continue;
    m_account = each;
    m_accountSource = Source::page;
    m_seat = m_entered.seat;
    break;
  }
  begin();
  return true;
}

void SecurityLookup::restart() {
  if (m_security.code.isEmpty()) {
    // Set before clear(), which keeps the type only if it is the after-hours one.
    m_priceType = usualPriceTypeOf(priceTypes());  // clearing keeps the one for after the close
    return clear();
  }
  // The user still has to pick one of the securities, so the open question is left as it is.
  if (!m_candidates.isEmpty()) return;
  m_isPriceTypeOfUser = false;
  // An emptied field counts as the user's and would block every proposal; on return to the ticket
  // a price may be proposed again.
  if (m_price.isEmpty()) m_priceSource = Source::program;
  adoptPriceType(usualPriceTypeOf(priceTypes()));
  begin();
}

// An order may be sent before any answer: board, unit and account follow the code at once.
void SecurityLookup::begin() {
  if (m_session) GetServerTradeCCf(*m_session);
  forgetAnswers();
  // Has to follow forgetAnswers(), which resets the flag.
  m_isFirstQuoteDue = true;
  const int ownBoard = m_kind.IsBjsGn() ? securities::kBeijing : m_kind.IsXsbGn() ? securities::kEquitiesExchange : -1;
  const int guess = GetDomainFromCode(VyrJyCoreV2::sharedInstance(), m_security.code, ownBoard);
  // A sure market wins, then the fixed one of Hong Kong connect, then the guess. It is passed as
  // not sure, so a guess never enters m_sureMarket.
  takeMarket(m_sureMarket >= 0 ? m_sureMarket : m_kind.isConnect() ? securities::kHongKongConnect : guess, false);
  askQuote(false);
  announce();  // also while the market is a guess: the page must not show the prices of the former security
}

void SecurityLookup::clear() {
  const bool staysAfterHours = m_priceType.code == PriceType::kAfterHours;
  forgetSecurity();
  if (!staysAfterHours) m_priceType = priceTypes().first();
  fitAccount();
  m_delegate.OnLookupChanged();
  m_delegate.OnSecurityAnnounced();
}

void SecurityLookup::choose(int button) {
  if (m_candidates.isEmpty()) return;
  // No button of the list was pressed, so the ticket is emptied instead of keeping an ambiguous
  // code.
  if (button < 0 || button >= m_candidates.size()) return clear();
  if (m_candidates[button].market != m_security.market) {  // what the user has set was meant for the other security
    m_priceSource = Source::program;
    m_isPriceTypeOfUser = false;
  }
  m_isChosen = true;
  beginWith(m_candidates[button]);
}

// m_choice keeps its own copy, since begin() empties the list of candidates. The choice itself
// survives begin() and gives the security its name.
void SecurityLookup::beginWith(SecurityCandidate chosen) {
  m_choice = std::move(chosen);
  if (m_choice->market != m_security.market) {
    // Back at program, a page's price is cleared by forgetAnswers(), and an account that doesn't
    // serve the new market may be replaced by fitAccount(). A price of the user's stays here;
    // choose() has already given it up where the market differs.
    if (m_priceSource == Source::page) m_priceSource = Source::program;
    if (m_account && !servesMarket(m_kind, *m_account, m_choice->market)) m_accountSource = Source::program;
  }
  m_sureMarket = m_quoteMarket = m_choice->market;
  begin();
}

bool SecurityLookup::rebind(HostType side) {
  const ClientInfoPtr active = VyrJyCoreV2::sharedInstance().GetActiveClientInfo(side);
  // The same session isn't enough: the side and the funds account must be unchanged too, and the
  // selected shareholder must still be in the list. Without a selected account the lookup always
  // starts afresh.
  if (active && active == m_session && side == m_kind.host && active->GetCurZjzh(side) == m_fundsAccount && m_account) {
    const auto isMine = [&](const GDInfo& each) { return isSameShareholder(each, *m_account); };
    if (std::ranges::any_of(active->allShareholders(side), isMine)) return true;
  }
  // The side is set first, since takeSession() reads the funds account of that side. The account
  // is dropped before clear(), which would otherwise offer the former login's account to
  // AutoResetGd().
  m_kind.host = side;
  m_session = active;
  m_account.reset();
  takeSession();
  clear();
  return false;
}

// --- market, account, price type and price, kept fit for each other ---

void SecurityLookup::takeMarket(int market, bool isSure) {
  if (isSure) m_sureMarket = market;
  rules().takeMarket(m_security, market);
  fitToMarket();
}

void SecurityLookup::fitToMarket() {
  // The market rules have just been applied, so the list's knowledge that this is a bond is added
  // again before the price types are read from the security.
  m_security.isBond |= m_entered.isBond;
  fitAccount();
  fitPriceType();
}

void SecurityLookup::adoptAccount(const std::optional<GDInfo>& account) {
  // The seat and the board category belong to one shareholder and must not pass to another.
  if (!account || !m_account || !isSameShareholder(*account, *m_account)) {
    m_seat.clear();
    m_security.boardCategory.reset();
  }
  m_account = account;
}

// While the security is shown: what the broker has said of the former account is asked for again.
void SecurityLookup::changeAccount(const std::optional<GDInfo>& account) {
  const std::optional<GDInfo> former = m_account;
  adoptAccount(account);
  if (m_account != former && m_security.IsBjsOrXsbFlag()) OnQueryZqxx();
}

// Without a current session there is no account. An account of the user's stays even if it doesn't
// serve the market, a page's only while it does, and any other is chosen anew for the security.
void SecurityLookup::fitAccount() {
  if (!isCurrent()) return adoptAccount(std::nullopt);
  if (m_security.code.isEmpty()) return adoptAccount(accountChoice().AutoResetGd(m_account));
  if (m_account && m_accountSource == Source::user) return;
  if (m_account && m_accountSource == Source::page && servesMarket(m_kind, *m_account, m_security.market)) return;
  adoptAccount(accountChoice().forSecurity(m_account));
}

// A type that the user chose for this security is kept if it is offered. One left from an earlier
// code is kept only in the same market: chosen in market A, it stays for the next code in A and
// becomes the limit order for a code in B. What isn't offered gives way to the usual type.
void SecurityLookup::fitPriceType() {
  const QList<PriceType> types = priceTypes();
  int wanted = m_priceType.code;
  if (m_isPriceTypeOfUser) {
    m_marketOfPriceType = m_security.market;
  } else if (tradesAfterHours(m_security) && m_kind.tagIs(TradeType::buy, TradeType::sell)) {
    wanted = PriceType::kAfterHours;
    m_marketOfPriceType = kUndecidedMarket;  // the next day begins with the limit order again
  } else if (m_security.market != m_marketOfPriceType && !m_kind.isConnect()) {
    wanted = PriceType::kLimit;  // the same price-type code means another kind of order in that market
  }
  const std::optional<PriceType> offered = priceTypeWithCode(types, wanted);
  // Worked out before adoptPriceType() overwrites the type that it looks at.
  const bool losesMarketOrder = m_isPriceTypeOfUser && !offered && isMarketOrder(m_kind, m_priceType.code);
  adoptPriceType(offered.value_or(usualPriceTypeOf(types)));
  if (!losesMarketOrder || isMarketOrder(m_kind, m_priceType.code)) return;
  m_isPriceTypeOfUser = false;
  // Has to follow adoptPriceType(), whose dropPrice() sets the source to program. An empty price
  // with the user as its source gets no proposal.
  m_priceSource = Source::user;  // who wanted none is proposed none, and has to name one
}

// A limit price and a protective limit are different things: neither is carried over as the other.
void SecurityLookup::adoptPriceType(const PriceType& type) {
  if (isMarketOrder(m_kind, type.code) != isMarketOrder(m_kind, m_priceType.code)) dropPrice();
  m_priceType = type;
}

void SecurityLookup::dropPrice() {
  m_price.clear();
  m_priceSource = Source::program;
}

bool SecurityLookup::wantsPrice() const {
  return !isRealPrice(m_price) && !IsSj1Priceflag(m_kind, m_security, m_priceType.code);
}

void SecurityLookup::proposePrice(double price) {
  if (wantsPrice() && m_priceSource == Source::program && isRealPrice(price)) m_price = priceText(m_security, price);
}

void SecurityLookup::followQuote() {
  // The comparison below relies on the order program, page, user. Normally only a proposal gives
  // way: 10.50 becomes 10.62 when the quote now suggests that. At the closing price a page's price
  // gives way too, the user's never.
  const Source firstToStay = m_priceType.code == PriceType::kAfterHours ? Source::user : Source::page;
  const double price = proposedPrice(m_security, m_kind, m_priceType.code, QuoteOrigin::quoteServer);
  // Without a usable new price the old one stays, so a poor quote doesn't empty the field.
  if (m_priceSource < firstToStay && isRealPrice(price)) dropPrice();
  proposePrice(price);
}

// --- what the user does ---

void SecurityLookup::setPrice(const QString& price) {
  m_price = price;
  // Also for an empty text, so that a field which the user clears isn't filled again by the next
  // quote.
  m_priceSource = Source::user;
}

void SecurityLookup::finishPrice() {
  const bool lacksMaximum = !m_maximum && !m_maximumQuery;  // a sale in Beijing needs a price to ask for it
  if (maximumFollowsPrice(m_kind, m_security) || lacksMaximum) OnGpMaxBuySell();
  m_delegate.OnLookupChanged();
}

bool SecurityLookup::ChangeWtPrice(const QString& price) {
  if (!m_kind.hasPrice() || IsSj1Priceflag(m_kind, m_security, m_priceType.code)) return false;
  m_price = priceText(m_security, doubleOf(price));
  m_priceSource = Source::page;
  // Leaves the price just taken from the book alone, except in an order for the closing price,
  // where the quote replaces it.
  followQuote();
  finishPrice();
  return true;
}

void SecurityLookup::UpdateBhxj(const QVariantMap& message) {
  if (!m_security.cage || textOf(message.value("ZQCODE")) != m_security.code ||
      intOf(message.value("ZQSETCODE")) != m_security.market)
    return;
  const double own = doubleOf(message.value("WTJG")), other = doubleOf(message.value("WTJG_NEXT"));
  using securities::ProtectivePrices;
  // The pair is always buy, then sell. Own 10.20 and other 9.80 on a buy give {10.20, 9.80}; a
  // sale has own 9.80 and other 10.20 and gives the same pair.
  setPriceCage(m_security, m_kind, m_kind.IsBuyGn() ? ProtectivePrices{own, other} : ProtectivePrices{other, own});
}

void SecurityLookup::selectAccount(int index) {
  const QList<GDInfo> offered = accounts();
  if (index < 0 || index >= offered.size()) return;
  changeAccount(offered[index]);
  // From now on fitAccount() leaves this account alone until another code is started or the ticket
  // is cleared.
  m_accountSource = Source::user;
  refreshMaximum();
}

void SecurityLookup::selectPriceType(int index) {
  const QList<PriceType> types = priceTypes();
  if (index < 0 || index >= types.size()) return;
  adoptPriceType(types[index]);
  m_isPriceTypeOfUser = true;
  m_marketOfPriceType = m_security.market;
  // adoptPriceType() drops the price only between a limit and a market order. Going from one
  // market order to another must drop it as well.
  if (isMarketOrder(m_kind, m_priceType.code)) dropPrice();
  followQuote();
  if (!IsSj1Priceflag(m_kind, m_security, m_priceType.code)) refreshHqData();
  refreshMaximum();
}

void SecurityLookup::refreshMaximum() {
  forgetMaximum();
  if (informationHasMaximum(m_kind)) OnQueryZqxx();
  OnGpMaxBuySell();
  m_delegate.OnLookupChanged();
}

void SecurityLookup::askFunds() {
  if (!m_candidates.isEmpty()) return;
  // Only the asked serial moves on, so 5 and 5 become 6 and 5: the maximum is due, while the old
  // one can still be shown.
  ++m_maximumSerial;
  m_maximumQuery.reset();
  OnQueryZqxx();
}

void SecurityLookup::refreshFunds() {
  m_funds.clear();
  askFunds();
}

void SecurityLookup::followFunds() {
  if (!m_funds.isEmpty()) askFunds();
}

void SecurityLookup::askForMissingFunds() {
  const bool isOnline = m_session && m_session->m_bconlogflag;  // another account may be back before this one
  // The exchange comes last, so the single attempt isn't used up while the session is offline or
  // the funds are known. forgetSecurity() allows a new one.
  if (isOnline && m_funds.isEmpty() && !std::exchange(m_hasAskedForMissingFunds, true)) refreshFunds();
}

void SecurityLookup::refreshHqData() {
  if (!m_security.code.isEmpty()) askQuote(false);
}
