// The questions of a lookup and what their answers lead to. Each handler first updates the state and sends the next
// request, and only then notifies the ticket, which may start another code from its callback.
#include "bridge/answer_record.h"
#include "bridge/session_bridge.h"
#include "securities/account_kinds.h"
#include "trading/ordering/lookup/price_fill.h"
#include "trading/ordering/lookup/security_information.h"
#include "trading/ordering/lookup/security_lookup.h"
#include "trading/ordering/order_flags.h"
#include "trading/ordering/price_types.h"
#include "trading/ordering/quantity_rules.h"
#include "trading/request_fields.h"
#include "trading/trade_fields.h"
#include "trading/trading_core.h"

namespace {

constexpr QStringView kProductCheckRemark = u"SDX.CHECK_RISK_PRODUCTCODE.ZCZ";

bool hasAnsweredRows(const TradeResult& result) { return result.isDone() && result.table.nrownum() > 0; }

bool isBrokersAnswer(const TradeResult& result) { return result.isDone() || result.outcome == TradeOutcome::refused; }

// An answer that can't be read counts as a refusal: the chain goes on with what is known here.
bool isAnswered(const TradeResult& result) {
  return result.outcome != TradeOutcome::notSent && !result.table.IsTimeOut();
}

bool isShareMarket(int market) { return securities::isMainland(market) || market == securities::kEquitiesExchange; }

// A share that moved from the NEEQ to Beijing is the same under both numbers.
bool areOtherSecurities(int market, int otherMarket) {
  const auto exchange = [](int each) { return each == securities::kEquitiesExchange ? securities::kBeijing : each; };
  return isShareMarket(market) && isShareMarket(otherMarket) && exchange(market) != exchange(otherMarket);
}

// Empty when the current credit funds account isn't among those of the session.
QString counterpartOf(const VyrTC50ClientInfo& session) {
  for (const ZHInfo& account : session.fundsAccounts())
    if (account.account == session.GetCurZjzh(HostType::credit)) return account.dffzcode;
  return {};
}

TicketQuestion questionOfCandidates(const QString& code, const QList<SecurityCandidate>& candidates) {
  TicketQuestion question{.text = QString("证券代码%1对应多只股票，\n请选择要交易的股票!").arg(code), .buttons = {}};
  // The buttons keep the order of the candidates, so the number of a button is the index of its
  // candidate. With two candidates these are 0 and 1, and the cancel button is 2.
  for (const SecurityCandidate& each : candidates) question.buttons << each.caption();
  question.buttons << "取消";  // closing the question counts as the last button, which must choose nothing
  return question;
}

}  // namespace

// Without a request nothing is sent and no handler runs, so the chain ends here. The round and the
// account are captured at sending: an answer from an earlier round is dropped, as the ticket has
// moved on to another code by then.
void SecurityLookup::ask(std::optional<TradeRequest> request, int function, const RequestFields& fields,
                         Handler handler) {
  if (!request) return;
  request->set(fields);
  const auto take = [this, handler, round = m_round, account = m_account](const TradeResult& result) {
    // Tells the handler that the account was changed while the question was under way. It is set
    // anew for each answer, so it must be read within the handler.
    m_isForFormerAccount = account != m_account;
    if (round == m_round && isAnswered(result)) (this->*handler)(result);
  };
  // A question that timed out is sent once more, with take as its receiver. If the second try
  // times out too, isAnswered drops it, so the question can't repeat without end. The request is
  // copied because the local one is gone by the time the answer comes.
  const auto takeOrRepeat = [this, take, function, question = *request, round = m_round](const TradeResult& result) {
    if (round == m_round && result.table.IsTimeOut()) return question.send(function, {this, take});
    take(result);
  };
  request->send(function, {this, takeOrRepeat});
}

std::optional<TradeRequest> SecurityLookup::sessionRequest(std::optional<int> category) const {
  if (!isCurrent()) return std::nullopt;
  VyrJyCoreV2& core = VyrJyCoreV2::sharedInstance();
  return category ? core.Create5XCommon6(m_session->sessionid, m_kind.host, *category)
                  : core.Create5XCommon(m_session->sessionid, m_kind.host);
}

// An issue is subscribed under another code than the one that it will trade under.
bool SecurityLookup::isAboutOtherCode(const TradeResult& result) const {
  // An answer that names no code is accepted.
  const QString code = result.field(TradeField::code);
  return !m_kind.tagIs(TradeType::subscription) && !code.isEmpty() && code != m_security.code;
}

// Candidates share one code, so after a choice only the name can tell their answers apart. A
// missing name on either side counts as a match.
bool SecurityLookup::isAboutOtherChoice(const TradeResult& result) const {
  const QString name = result.field(TradeField::securityName);
  return m_isChosen && !m_choice->name.isEmpty() && !name.isEmpty() && name != m_choice->name;
}

void SecurityLookup::announce() {
  m_delegate.OnLookupChanged();
  m_delegate.OnSecurityAnnounced();
}

void SecurityLookup::finishStep() {
  // Any step may end here, since a maximum query equal to the last one isn't sent again.
  OnGpMaxBuySell();
  m_delegate.OnLookupChanged();
  m_delegate.OnLimitsChanged();
}

// --- the quote server ---

void SecurityLookup::askQuote(bool isRefresh) {
  VyrJyCoreV2& core = VyrJyCoreV2::sharedInstance();
  // The market that the quote server itself named goes first, then the sure one, and the one
  // worked out from the code comes last.
  int market = m_quoteMarket >= 0 ? m_quoteMarket : m_sureMarket;
  if (market < 0) market = marketToAskQuoteIn(m_kind, core, m_security.code);
  const std::string code = m_security.code.toStdString();
  const securities::QuoteRoute route =
      securities::quoteRoute(securities::QuoteRequester::baseQuote, market, code, m_delegate.quoteEntitlements());
  const auto record = marketdata::write(marketdata::BaseQuoteRequest{kTicketQuoteFields, {{route.market, code}}});

  const SessionCallParam reply(this, &SecurityLookup::OnHQBaseRecive, m_round, isRefresh);
  // When the request can't be written or sent, the handler gets a failed answer instead. Without
  // it, a first lookup would wait for a reply that never comes.
  if (!record || !core.bridge().CallRedirectJob(marketdata::BaseQuoteRequest::function, route.target, 0,
                                                QByteArray::fromStdString(*record), SessionType::quotes, reply))
    onMainThread(reply, Answer{.errType = -1});  // trading goes on without quotes
}

void SecurityLookup::OnHQBaseRecive(const Answer& answer, int round, bool isRefresh) {
  if (round != m_round) return;
  const auto record = recordOf<marketdata::BaseQuoteAnswer>(answer);
  const bool hasRow = record && !record->rows.empty();
  const marketdata::QuoteRow* row =
      hasRow && record->rows.front().security.code == m_security.code.toStdString() ? &record->rows.front() : nullptr;
  // Ignore a quote for another security than the chosen one: it would restart the chain of requests endlessly.
  if (row && m_choice && areOtherSecurities(row->security.market, m_choice->market)) row = nullptr;

  if (!isRefresh && row) return takeFullQuote(*row);
  // Only an answer that was read and has no rows means that the quote server doesn't know the
  // code. A failed answer, or a row that was rejected above, passes false, and the broker is then
  // asked for the market.
  if (!isRefresh) return m_isFirstQuoteDue ? goOnWithoutQuote(record && !hasRow) : goOnToPrice();
  // A refresh ends with new quote values on the ticket. It sends no further requests, which is why
  // takeMarketRow can ask for one in the middle of the chain.
  if (!row || areOtherSecurities(row->security.market, m_security.market)) return;
  takeTicketQuote(m_security, m_kind, *row);
  m_delegate.OnLookupChanged();
  m_delegate.OnLimitsChanged();
}

void SecurityLookup::takeFullQuote(const marketdata::QuoteRow& row) {
  // The flag is cleared at once, so the name, the market and the broker's chain are started by one
  // quote per lookup. Later full quotes only bring new prices, and are ignored if they are for
  // another security.
  const bool isFirst = std::exchange(m_isFirstQuoteDue, false);
  if (!isFirst && areOtherSecurities(row.security.market, m_security.market)) return;
  m_quoteMarket = row.security.market;
  if (isFirst) {
    // A name that came with the user's choice must not be replaced by the quote server's.
    if (!m_kind.is(TradeType::subscription) && !m_choice) m_security.name = QString::fromStdString(row.name);
    takeMarket(m_quoteMarket, true);
  }
  // The first quote sets the decimals even if they were sure already; a later one does so only
  // while they aren't.
  if (isFirst || !m_security.areDecimalsSure) setPriceDecimals(m_security, row.decimals());
  m_security.areDecimalsSure = true;
  m_security.quote.phase = int(row.value(marketdata::QuoteField::phase));
  takeTicketQuote(m_security, m_kind, row);
  fitPriceType();
  followQuote();
  if (isFirst) {
    OnQueryScInfo();
    announce();
  }
  finishStep();
}

// The broker is asked for the market, unless that is known for sure by now.
void SecurityLookup::goOnWithoutQuote(bool isUnknownThere) {
  m_isFirstQuoteDue = false;
  // A failed quote says nothing about the code, and a connect ticket has its category without the
  // structures, so both go straight to the broker.
  if (!isUnknownThere || m_kind.isConnect()) return OnCxSc();
  const MarketStructures& structures = VyrJyCoreV2::sharedInstance();
  const auto structure =
      structures.GetScStructInfo(m_security.code, GetDomainFromCode(structures, m_security.code, m_sureMarket));
  // The structure can be one that carries another code. Its market is then just a guess, taken
  // only if no sure one is known, and the broker is still asked.
  const bool isListed = structure && structure->zqdm == m_security.code;
  if (structure && (isListed || m_sureMarket < 0))
    takeMarket(structure->nzhlb == AccountCategory::neeqYuan ? securities::kEquitiesExchange : structure->setcode,
               isListed);
  if (isListed || (!structure && m_sureMarket >= 0))
    OnQueryScInfo();
  else
    OnCxSc();
  // With neither a structure nor a sure market there is nothing to announce yet; OnCxScRecv does
  // it after the broker's answer.
  if (structure || m_sureMarket >= 0) announce();
}

// --- the broker's word on the market ---

RequestFields SecurityLookup::shortQuoteQuestion(bool namesMarket) const {
  RequestFields fields{{TradeField::code, m_security.code}};
  if (namesMarket) fields.append({LookupField::market, QString::number(m_security.market)});
  fields.append({LookupField::feature, featureField(m_kind, m_security, FeatureForm::blanking)});
  return fields;
}

void SecurityLookup::OnCxSc() {
  // A mainland market is named even while it is a guess, but the equities exchange only once it is
  // sure.
  const bool namesMarket = securities::isMainland(m_security.market) || m_sureMarket == securities::kEquitiesExchange;
  ask(sessionRequest(), LookupFunction::shortQuote, shortQuoteQuestion(namesMarket), &SecurityLookup::OnCxScRecv);
}

// Rows aren't required here: after a refusal the chain must still go on to the market information,
// or the ticket would never be announced on this path.
void SecurityLookup::OnCxScRecv(const TradeResult& result) {
  if (isAboutOtherCode(result)) return;
  const LookupRow row{result.table};
  const QString buyTick = row.text(LookupField::buyTick);
  takeDecimalsOfTick(m_security, buyTick.isEmpty() ? row.text(LookupField::sellTick) : buyTick);
  // A connect ticket keeps its own market, whatever the broker answers.
  if (!row.text(LookupField::market).isEmpty() && !m_kind.isConnect())
    takeMarket(row.number(LookupField::market), true);
  OnQueryScInfo();
  announce();
  finishStep();
}

void SecurityLookup::OnQueryScInfo() {
  ask(ticketRequest(m_kind, m_session, m_account), LookupFunction::marketInformation, rules().question(m_security),
      &SecurityLookup::OnRecvScInfo);
}

void SecurityLookup::OnRecvScInfo(const TradeResult& result) {
  // Candidates that are already there mean that the user is being asked, so a second answer must
  // not ask again.
  if (isAboutOtherCode(result) || !m_candidates.isEmpty()) return;
  const ParseRecv& answer = result.table;
  if (answer.nrownum() > 1 && !m_choice) m_candidates = rules().candidates(answer);
  if (!m_candidates.isEmpty()) {
    // The page or the position that it was picked from has told which one it is. A typed code may be the other one's.
    const bool isHeld = !m_entered.shareholder.isEmpty();
    const int market = isHeld ? securities::marketOfAccount(m_entered.category) : m_entered.market;
    const auto isMeant = [market](const SecurityCandidate& each) { return each.market == market; };
    // Exactly one candidate must be in the expected market. With two of them there, or none, the
    // user decides.
    if (m_entered.isPicked && std::ranges::count_if(m_candidates, isMeant) == 1)
      return choose(int(std::ranges::find_if(m_candidates, isMeant) - m_candidates.begin()));
    return m_delegate.OnChoiceNeeded(questionOfCandidates(m_security.code, m_candidates));
  }

  // Several rows without a choice give -1, as does an empty answer. The rules' fallback then
  // stands in for the row, and the chain goes on to the funds.
  const int row = m_choice ? rules().rowOf(answer, *m_choice) : answer.nrownum() == 1 ? 0 : -1;
  if (row >= 0) return takeMarketRow({answer, row});
  rules().takeFallback(m_security);
  fitToMarket();
  OnQueryZqxx();
  m_delegate.OnLookupChanged();
  m_delegate.OnLimitsChanged();
}

void SecurityLookup::takeMarketRow(const LookupRow& row) {
  if (const auto wrong = rules().wrongBoard(m_security, row, m_sureMarket)) {
    // The row isn't taken, but the funds and tips are still requested. The request goes out before
    // the ticket is told, as its callback may start another code.
    OnQueryZqxx();
    return m_delegate.OnWrongBoard(wrongBoardTip(*wrong, row));
  }
  const int market = rules().marketOf(m_security, row, m_sureMarket);
  if (m_quoteMarket >= 0 && areOtherSecurities(market, m_quoteMarket)) {
    // The quote server took the code for another security, such as an index: clear that one's name and price.
    return beginWith({market, row.text(TradeField::securityName)});
  }
  const std::optional<GDInfo> formerAccount = m_account;
  const bool isNewMarket = market != m_security.market;
  if (isNewMarket) takeMarket(market, true);
  rules().takeRow(m_security, row);
  // An account that serves the market stays, so that the broker's row doesn't undo a valid pick.
  if (!m_account || !servesMarket(m_kind, *m_account, market)) fitAccount();
  if (m_account != formerAccount) forgetMaximum();  // it is requested again with the next answer
  // Must come before the next question, which carries the code of the price type.
  fitPriceType();
  OnQueryZqxx();
  askQuote(true);

  // The callbacks below may start another code, which changes m_round. The remark in this row
  // would then belong to the former security, so the product check is left out.
  const int round = m_round;
  if (isNewMarket) announce();
  m_delegate.OnLookupChanged();
  m_delegate.OnLimitsChanged();
  if (round == m_round && row.text(LookupField::remark) == kProductCheckRemark)
    m_delegate.OnProductCheckWanted(kProductCheckRemark.toString());
}

// --- funds, tips and the risk flag ---

void SecurityLookup::OnQueryZqxx() {
  if (m_security.code.isEmpty()) return;
  ask(ticketRequest(m_kind, m_session, m_account),
      m_kind.isConnect() ? LookupFunction::connectInformation : LookupFunction::securityInformation,
      informationQuestion(m_kind, m_security, m_priceType.code), &SecurityLookup::OnRecvZqxx);
}

void SecurityLookup::OnRecvZqxx(const TradeResult& result) {
  const bool isOfOther = isAboutOtherChoice(result) && !m_kind.is(TradeType::subscription) && !m_kind.isOlder();
  const bool takesRow = hasAnsweredRows(result) && !isOfOther;
  const LookupRow row{result.table};
  if (takesRow) {
    // The board category in a late answer is that of the former account, so the value from before
    // is put back; the rest of the row is used.
    const std::optional<int> boardCategory = m_security.boardCategory;
    takeInformation(m_security, m_kind, *m_session, row);
    if (m_isForFormerAccount) m_security.boardCategory = boardCategory;
    // An answer without funds counts as none available, and shows as 0.00 instead of staying
    // blank.
    m_funds = row.text(LookupField::funds).isEmpty() ? "0.00" : row.text(LookupField::funds);
    m_hasAskedForMissingFunds = false;
    if (informationHasMaximum(m_kind))
      m_maximum = row.longNumber(m_kind.isOlder() ? LookupField::funds : LookupField::tradable);
    // This tests whether a maximum is known and not whether it is 0, so a known 0 is kept.
    if (m_kind.isConnect() && !m_maximum) m_maximum = maximumWish().answered({.form = MaximumQuery::connect}, row);
    fitPriceType();
    proposePrice(row.real(LookupField::price));
  }
  // A pledge gets the nominal price, unless the price comes from another source than the program,
  // such as the user.
  if (m_security.isPledge && m_priceSource == Source::program) m_price = kNominalPrice;
  m_security.daysOfUseTip = daysOfUseTip(m_security, m_kind, row);

  const int round = m_round;
  goOnToPrice();
  // The order of the tests matters: the flag is set only when this round has a usable row. A
  // failed answer thus doesn't use up the one announcement.
  if (round != m_round || !takesRow || std::exchange(m_hasAnnouncedRisk, true)) return;
  // Tickets that don't buy pass 0, whatever the row says.
  const int riskFlag = m_kind.is(TradeType::buy, TradeType::bondBuy) ? row.number(LookupField::riskFlag) : 0;
  m_delegate.OnRiskAnnounced(row.text(TradeField::message), riskFlag, row.text(LookupField::messageTitle));
}

// --- the broker's price ---

void SecurityLookup::goOnToPrice() {
  if (wantsPrice()) OnQueryHq();
  finishStep();
}

void SecurityLookup::OnQueryHq() {
  std::optional<int> category;
  // The connect categories are tested last and so win over the NEEQ one. If none applies, the
  // request goes out without a category.
  if (m_security.IsBjsOrXsbFlag()) category = AccountCategory::neeqYuan;
  if (m_kind.isShanghaiConnect()) category = AccountCategory::shanghaiConnect;
  if (m_kind.isShenzhenConnect()) category = AccountCategory::shenzhenConnect;
  ask(sessionRequest(category), LookupFunction::shortQuote,
      shortQuoteQuestion(securities::isMainland(m_security.market)), &SecurityLookup::OnRecvHqInfo);
}

void SecurityLookup::OnRecvHqInfo(const TradeResult& result) {
  // Nothing has changed when the answer is dropped, so the step isn't finished again either;
  // goOnToPrice did that right after asking.
  if (!hasAnsweredRows(result) || isAboutOtherChoice(result) || isAboutOtherCode(result)) return;
  takeShortQuote(m_security, {result.table});
  proposePrice(proposedPrice(m_security, m_kind, m_priceType.code, QuoteOrigin::broker));
  finishStep();
}

// --- the maximum ---

void SecurityLookup::OnGpMaxBuySell() {
  if (!isCurrent() || m_security.code.isEmpty()) return;
  const MaximumWish wish = maximumWish();
  const MaximumQuery query = wish.query();
  // Each finished step comes here, so the same question must not be sent twice.
  if (query.form == MaximumQuery::none || query == m_maximumQuery) return;
  if (query.form == MaximumQuery::unknowable) return forgetMaximum();

  // The positions are asked for without an account, because their answer is what shows which
  // account holds the security.
  auto request = query.form == MaximumQuery::positions ? sessionRequest() : ticketRequest(m_kind, m_session, m_account);
  // Leaves before the query is remembered, so the next step tries again.
  if (!request) return;
  const bool isTransfer = query.form == MaximumQuery::transfer;
  RequestFields fields =
      wish.fields(query, isTransfer ? m_delegate.transferAccount() : TransferAccount(), counterpartOf(*m_session));
  // Must be stored before sending, since the handler reads it. The raised serial makes answers to
  // earlier queries count as outdated.
  m_maximumQuery = query;
  request->set(fields).send(query.function(), {this, &SecurityLookup::OnRecvMaxBuySell, ++m_maximumSerial});
  // The request goes first, so that it no longer holds the fields when they are wiped.
  request.reset();
  wipeRequestFields(fields);
}

void SecurityLookup::OnRecvMaxBuySell(const TradeResult& result, int serial) {
  if (serial != m_maximumSerial) return;
  m_answeredSerial = serial;
  // A copy, because takePositions changes the stored query and a failure clears it.
  const MaximumQuery query = *m_maximumQuery;
  // Positions without rows are an answer too: nothing is held, and GetKmsl then gives 0.
  if (query.form == MaximumQuery::positions && result.isDone()) {
    takePositions(result.table);
  } else if (hasAnsweredRows(result)) {
    m_maximum = maximumWish().answered(query, {result.table});
    if (query.form == MaximumQuery::usual)
      takeBlockLimits(m_security, m_kind, {result.table}, BlockLimitSource::maximumQuantity);
  } else {
    // The maximum for an earlier price must not be shown for this price.
    const bool showsZero = m_kind.atBroker(edition::VUKA) && isBrokersAnswer(result) &&
                           !(m_kind.isOlder() && query.form == MaximumQuery::transfer);
    m_maximum = showsZero ? std::optional<qint64>(0) : std::nullopt;
  }
  // Forgetting a failed query lets the next step send the same one again; otherwise it would count
  // as asked.
  if (!result.isDone()) m_maximumQuery.reset();
  m_delegate.OnLookupChanged();
}

void SecurityLookup::takePositions(const ParseRecv& positions) {
  // An account that the user picked stays, even if another one holds the shares.
  if (m_accountSource != Source::user) changeAccount(accountChoice().holder(positions, m_account));
  if (!m_account) return;
  // An empty seat is filled before the count, which compares it with the seat of each row.
  if (m_seat.isEmpty()) m_seat = m_account->xwdm;
  // The account may just have changed. Noting it in the stored query keeps the next step from
  // taking the query for a new one and asking for the positions again.
  m_maximumQuery->shareholder = m_account->gddm;
  m_maximum = QuantityRules{m_kind, m_security, m_priceType.code}.GetRightSl(
      GetKmsl(positions, m_security.code, *m_account, m_seat));
}
