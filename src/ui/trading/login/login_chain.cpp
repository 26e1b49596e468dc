#include "ui/trading/login/login_chain.h"

#include "bridge/trading/trade_calls.h"
#include "platform/base/activity.h"
#include "platform/base/notifications.h"
#include "platform/base/values.h"
#include "platform/presses.h"
#include "settings/user_settings.h"
#include "trading/branch_profile.h"
#include "trading/login_notices.h"
#include "trading/trade_fields.h"
#include "ui/trading/login/assessment_step.h"
#include "ui/trading/trade_alerts.h"

namespace {

constexpr double kConnectingSeconds = 60;
constexpr QStringView kCannotConnect = u"无法连接交易服务器!\n请检查网络和通讯设置。";
constexpr QStringView kInterrupted = u"登录失败,与交易服务器的通讯中断!";

QString branchOfLogin(const LoginInput& input) {
  if (!input.branchId.isEmpty()) return input.branchId;
  const qint64 mapped = TradeCalls::UseMapFindYYBID(input.broker.qsid, input.account);
  if (mapped >= 0) return QString::number(mapped);
  const QList<Yybs> branches = input.broker.branchesFor(input.mode.hosttype);
  return branches.size() == 1 ? branches.first().yybid : QString("0");
}

ClientInfoPtr sessionOfLogin(const LoginInput& input) {
  const auto session = std::make_shared<VyrTC50ClientInfo>();
  session->qsid = input.broker.qsid;
  session->inputsave = {input.account,        input.password,      input.secondPassword,
                        branchOfLogin(input), input.mode.hosttype, input.mode.zhlx};
  return session;
}

// A credit account may have logged in by the ordinary way.
bool isSameLogin(const VyrTC50ClientInfo& listed, const VyrTC50ClientInfo& wanted) {
  const JYInputSave &was = listed.inputsave, &is = wanted.inputsave;
  return listed.qsid == wanted.qsid && was.account == is.account && was.accoutType == is.accoutType &&
         was.virtualbranchId == is.virtualbranchId &&
         (fitsHostType(was.hostType, is.hostType) || listed.mainzjzh.isFor(is.hostType));
}

QString orElse(const QString& text, const QString& fallback) { return text.isEmpty() ? fallback : text; }

// In the order of the rows. The first row may name just the customer.
QList<ZHInfo> fundsAccountsOf(const ParseRecv& answer, const ZHInfo& customer, const JYInputSave& input) {
  QList<ZHInfo> accounts;
  const auto add = [&](const QString& number, int row) {
    const auto text = [&](int field) { return answer.getFieldData(row, field); };
    if (number.isEmpty() || std::ranges::count(accounts, number, &ZHInfo::account) > 0) return;
    const QString side = text(TradeField::creditFlag);
    accounts << ZHInfo{.account = number,
                       .accountname = orElse(text(TradeField::holderName), customer.accountname),
                       .branchId = orElse(text(TradeField::branch), customer.branchId),
                       .dffzcode = text(TradeField::counterpart),
                       .zhlb = kFundsAccountLogin,
                       .wtfs = customer.wtfs,
                       .xyjyflag = side.isEmpty() ? input.hostType == HostType::credit : intOf(side)};
  };
  for (int row = 0; row < answer.nrownum(); ++row) {
    const bool namesCustomer = row == 0 && customer.zhlb == kCustomerNumberLogin;
    add(orElse(answer.getFieldData(row, TradeField::fundsAccount),
               namesCustomer ? QString() : answer.getFieldData(row, TradeField::customer)),
        row);
  }
  if (accounts.isEmpty()) add(input.account, 0);
  return accounts;
}

void takeAccounts(VyrTC50ClientInfo& session, const TradeResult& answer) {
  session.khh = ZHInfo{.account = orElse(answer.field(TradeField::customer), session.inputsave.account),
                       .accountname = answer.field(TradeField::holderName),
                       .branchId = orElse(answer.field(TradeField::branch), session.inputsave.virtualbranchId),
                       .zhlb = intOf(answer.field(TradeField::category)),
                       .wtfs = intOf(answer.field(TradeField::orderMethod))};
  session.m_straxinfo = answer.field(TradeField::message);
  session.subzjzh = fundsAccountsOf(answer.table, session.khh, session.inputsave);
  session.mainzjzh = session.subzjzh.takeFirst();
  session.khh.xyjyflag = session.mainzjzh.xyjyflag;
  session.curptzjzh = session.firstFundsAccount(HostType::ordinary).value_or(ZHInfo()).account;
  session.curxyzjzh = session.firstFundsAccount(HostType::credit).value_or(ZHInfo()).account;
}

}  // namespace

// Callbacks are bound to their attempt and die with it, since a later attempt may reuse the session's number.
struct LoginChain::Attempt : Receiver {
  enum class Stage { connecting, checking, accounts, failed };

  const int press = lastPress();  // that asked for the login
  Stage stage = Stage::connecting;
  HostType side = HostType::both;
  bool lacksShareholders = false;
  ClientInfoPtr session;
  std::unique_ptr<CentreLogin> login;  // handed to the session keeper once the login is accepted
  std::unique_ptr<AssessmentStep> assessment;
};

LoginChain::LoginChain(VyrJyCoreV2& core, SessionKeeper& keeper, LoginChainDelegate& delegate)
    : m_core(core), m_keeper(keeper), m_delegate(delegate) {}

LoginChain::~LoginChain() { logoutsys(); }

void LoginChain::StartLogin(const LoginInput& input, HostType side) {
  if (m_attempt) return;
  m_attempt = std::make_unique<Attempt>();
  Attempt* attempt = m_attempt.get();
  attempt->side = side;
  attempt->session = sessionOfLogin(input);

  // Any account's password ends the lock, so a login now would let a stranger in, or guess passwords without limit.
  if (m_core.isLocked() && !m_core.GetAllClientInfo().isEmpty()) return fail(kTradingLockedText.toString());
  for (const ClientInfoPtr& listed : m_core.GetAllClientInfo()) {
    if (!isSameLogin(*listed, *attempt->session)) continue;
    if (listed->inputsave.password != input.password) return fail("该账户已经登录,如需重新登录请先退出该账户!");
    return after(0, attempt, [this, listed] { OnEndedLogin(listed); });
  }

  m_delegate.OnLoginProgress("正在连接交易服务器...");
  attempt->login = std::make_unique<CentreLogin>(m_core, input.broker, attempt->session);
  attempt->login->m_connectionEvent = {attempt, [this](const QString& failure) { OnConnectionEvent(failure); }};
  if (!attempt->login->connect()) return fail(kCannotConnect.toString());
  after(kConnectingSeconds, attempt, [this, attempt] {
    if (attempt->stage == Attempt::Stage::connecting) fail(kCannotConnect.toString());
  });
}

void LoginChain::OnConnectionEvent(const QString& failure) {
  const bool isConnecting = m_attempt->stage == Attempt::Stage::connecting;
  if (isConnecting && !failure.isEmpty()) return fail(kCannotConnect.toString() + u'\n' + failure);
  if (!failure.isNull()) return fail(orElse(failure, kCannotConnect.toString()));
  if (!isConnecting) return;
  m_attempt->stage = Attempt::Stage::checking;
  m_delegate.OnLoginProgress("正在校验账户...");
  m_attempt->login->check({m_attempt.get(), [this](const TradeResult& answer) { OnChecked(answer); }});
}

void LoginChain::OnChecked(const TradeResult& answer) {
  if (m_attempt->stage != Attempt::Stage::checking) return;
  if (answer.outcome == TradeOutcome::refused || answer.isUnverified) return fail(answer.reason);
  if (!answer.isDone()) return fail(kInterrupted.toString() + u'\n' + answer.reason);
  m_attempt->login->confirm(answer);
  m_keeper.keep(std::move(m_attempt->login));
  takeAccounts(*m_attempt->session, answer);

  m_attempt->stage = Attempt::Stage::accounts;
  m_delegate.OnLoginProgress("正在查询股东账户...");
  TradeRequest(m_core, m_attempt->session, {})
      .set(TradeField::paging, "P")
      .sendDuringLogin(TradeFunction::shareholders,
                       {m_attempt.get(), [this](const TradeResult& result) { OnShareholders(result); }});
}

// A failure doesn't stop the login: the list 股东代码 asks again.
void LoginChain::OnShareholders(const TradeResult& answer) {
  const ClientInfoPtr session = m_attempt->session;
  m_attempt->lacksShareholders = !session->UpdateGdInfos(answer.table) && !answer.isKickOut;
  GetServerTradeCCf(*session);
  after(0, m_attempt.get(), [this] { StartCp(); });
}

void LoginChain::StartCp() {
  const ClientInfoPtr session = m_attempt->session;
  if (session->hasEnded || !AssessmentStep::isWanted(m_core.settings())) return OnEndedLogin(session);
  m_delegate.OnLoginProgress("正在进行风险测评...");
  const auto onEnded = [this, session](bool isCompleted) { isCompleted ? OnEndedLogin(session) : fail({}); };
  m_attempt->assessment = std::make_unique<AssessmentStep>(m_core, session, Callback<bool>(m_attempt.get(), onEnded));
}

// The login window closes now, and the user may have begun to type for the page behind it.
void LoginChain::OnEndedLogin(const ClientInfoPtr& session) {
  afterTyping(m_attempt->press, {m_attempt.get(), [this, session] { enter(session); }});
}

void LoginChain::enter(const ClientInfoPtr& session) {
  if (session->hasEnded) return fail({});
  const bool lacksShareholders = m_attempt->lacksShareholders;
  const HostType side =
      session->firstFundsAccount(m_attempt->side) ? m_attempt->side : HostType(session->mainzjzh.xyjyflag);
  m_attempt.reset();
  m_core.AddClientInfo(session, side);
  m_core.UpdateOperTime();
  const JYInputSave& input = session->inputsave;
  const HistoryAccount entry{session->qsid, input.account, input.hostType, input.accoutType, input.virtualbranchId};
  m_core.settings().m_bsavejyzh ? m_core.AddHistAccount(entry) : m_core.RemoveHistAccount(entry);
  NotificationCenter::shared().post(notice::kTradeLoggedIn, nullptr, loginInformation(*session));
  m_delegate.OnLoginSucceeded(side);
  if (lacksShareholders) showAlert(tradeFault("未能取得股东代码,委托前请在\"查询\"的\"股东代码\"中刷新。"));
}

// Deferred: this quits the session, which must not happen inside one of its own callbacks.
void LoginChain::fail(const QString& text) {
  if (std::exchange(m_attempt->stage, Attempt::Stage::failed) == Attempt::Stage::failed) return;
  after(0, m_attempt.get(), [this, text] {
    logoutsys();
    m_delegate.OnLoginFailed(text);
  });
}

void LoginChain::logoutsys() {
  if (const auto attempt = std::move(m_attempt)) m_core.QuitClient(attempt->session);
}
