#include "trading/own_trades.h"

#include "platform/base/notifications.h"
#include "securities/account_kinds.h"
#include "settings/broker_codes.h"
#include "settings/user_settings.h"
#include "trading/login_notices.h"
#include "trading/trade_fields.h"
#include "trading/trading_core.h"

namespace {

namespace OwnField {
constexpr int scope = 113, side = 130, business = 131, date = 142, time = 143, filled = 152, fillPrice = 153,
              isCancel = 167, held = 200, cost = 202;
}  // namespace OwnField

constexpr int kTodaysFillsFunction = 1108, kPositionsFunction = 1114, kCreditPositionsFunction = 1230;

std::pair<int, QString> securityOfOwnRow(const ParseRecv& table, int row) {
  return {securities::marketOfAccount(table.getFieldData(row, TradeField::category).toInt()),
          table.getFieldData(row, TradeField::code)};
}

// Credit trades and special order types have flags of their own, which differ from broker to broker.
std::optional<bool> isSaleRow(const ParseRecv& table, int row) {
  const QString flag = table.getFieldData(row, OwnField::side), business = table.getFieldData(row, OwnField::business);
  if (flag == u"0" || flag == u"1") return flag == u"1";
  const bool sells = business.contains(u"卖");
  return sells != business.contains(u"买") ? std::optional(sells) : std::nullopt;
}

std::optional<OwnTrade> ownTradeOf(const ParseRecv& table, int row) {
  const auto cell = [&](int field) { return table.getFieldData(row, field); };
  const std::optional<bool> sells = isSaleRow(table, row);
  const int date = cell(OwnField::date).remove(u'-').toInt(), time = cell(OwnField::time).remove(u':').toInt();
  const OwnTrade trade{.date = date != 0 ? date : DateSave::today(),
                       .minute = time / 10000 * 60 + time / 100 % 100,
                       .sells = sells.value_or(false),
                       .price = cell(OwnField::fillPrice).toDouble(),
                       .quantity = std::abs(cell(OwnField::filled).toDouble())};
  const bool isFill = sells && cell(OwnField::isCancel) != u"1" && trade.price > 0 && trade.quantity > 0;
  return isFill ? std::optional(trade) : std::nullopt;
}

void postOwnTradesChanged() { NotificationCenter::shared().post(notice::kOwnTradesChanged); }

}  // namespace

OwnTrades::OwnTrades() {
  NotificationCenter& center = NotificationCenter::shared();
  for (const QLatin1String name : {notice::kTradeLoggedIn, notice::kTradeLoggedOut, notice::kTradeLocked,
                                   notice::kTradeUnlocked, notice::kUnlockQuit})
    center.observe(this, name, &OwnTrades::forget);
  constexpr double timeToFill = 2;
  center.observe(this, notice::kOrderSent, [this] { after(timeToFill, this, &OwnTrades::expire); });
}

std::optional<OwnTrades::Account> OwnTrades::activeAccount() {
  if (!VyrJyCoreV2::exists() || VyrJyCoreV2::sharedInstance().isLocked()) return std::nullopt;
  const VyrJyCoreV2& core = VyrJyCoreV2::sharedInstance();
  const ClientInfoPtr session = core.GetActiveClientInfo(HostType::both);
  if (!session) return std::nullopt;
  return Account{session->sessionid, session->chosenFor, session->GetCurZjzh(session->chosenFor)};
}

OwnHolding OwnTrades::holdingOf(int market, const QString& code, Clock::time_point now) {
  if (const std::optional<Account> active = activeAccount(); active != m_account) {
    forget();
    m_account = active;
  }
  if (m_account && (!m_asked || now - *m_asked >= kFreshFor)) {
    m_asked = now;
    ask();
  }
  const auto trades = m_trades.find({market, code});
  const auto cost = m_costs.find({market, code});
  return {.cost = cost == m_costs.end() ? 0 : cost->second,
          .trades = trades == m_trades.end() ? std::vector<OwnTrade>() : trades->second};
}

void OwnTrades::forget() {
  ++m_round;
  m_trades.clear();
  m_costs.clear();
  expire();
}

void OwnTrades::expire() {
  m_asked.reset();
  postOwnTradesChanged();
}

void OwnTrades::ask() {
  VyrJyCoreV2& core = VyrJyCoreV2::sharedInstance();
  auto request = core.Create5XCommon(m_account->sessionId, m_account->side);
  if (!request || !request->session()->m_bconlogflag) return;
  request->set(TradeField::paging, "P");
  // One broker's centre has a function of its own for the positions of credit accounts.
  const bool hasOwnFunction = m_account->side == HostType::credit && core.settings().m_qsjc == edition::VUKA;
  request->send(hasOwnFunction ? kCreditPositionsFunction : kPositionsFunction,
                {this, &OwnTrades::OnPositions, m_round});
  request->set(OwnField::scope, 1).send(kTodaysFillsFunction, {this, &OwnTrades::OnFills, m_round});
}

// After a failure the marks are left as they were; the trading screens report the error.
void OwnTrades::OnFills(const TradeResult& result, int round) {
  if (round != m_round || !result.isDone()) return;
  m_trades.clear();
  for (int row = 0; row < result.table.nrownum(); ++row)
    if (const auto trade = ownTradeOf(result.table, row))
      m_trades[securityOfOwnRow(result.table, row)].push_back(*trade);
  postOwnTradesChanged();
}

void OwnTrades::OnPositions(const TradeResult& result, int round) {
  if (round != m_round || !result.isDone()) return;
  m_costs.clear();
  for (int row = 0; row < result.table.nrownum(); ++row)
    if (const QString held = result.table.getFieldData(row, OwnField::held); held.isEmpty() || held.toDouble() > 0)
      m_costs.emplace(securityOfOwnRow(result.table, row), result.table.getFieldData(row, OwnField::cost).toDouble());
  postOwnTradesChanged();
}
