#include "ui/trading/login/centre_login.h"

#include "bridge/session_bridge.h"
#include "platform/base/values.h"
#include "settings/user_settings.h"
#include "trading/request_fields.h"
#include "trading/trade_fields.h"

static void tellLoginNotSent(const TradeReply& receiver, const QString& reason = "登录请求发送失败!") {
  onMainThread(receiver, TradeResult{.outcome = TradeOutcome::notSent, .reason = reason});
}

CentreLogin::CentreLogin(VyrJyCoreV2& core, const JYQSInfo& broker, ClientInfoPtr session)
    : m_core(core), m_broker(broker), m_session(std::move(session)) {}

bool CentreLogin::connect() {
  SessionMgrBridge& bridge = m_core.bridge();
  bridge.SetBrokerCode(m_broker.qsjc);
  if (m_core.GetAllQSInfo().size() > 1) bridge.SetMultiQsInfo(m_broker.qsjc, int(m_broker.qsid));
  const CentreCallback event(this, [this](const QString& failure) {
    if (!m_session->hasEnded) m_connectionEvent(failure);
  });
  m_session->sessionid = bridge.TCJYConnectSession(event, m_broker.clusterFor(m_session->inputsave.hostType));
  return m_session->sessionid != 0;
}

void CentreLogin::check(const TradeReply& receiver) {
  SessionMgrBridge& bridge = m_core.bridge();
  CustomSetting& settings = m_core.settings();
  const int id = m_session->sessionid;
  bridge.TCJYSetBranchID(intOf(m_session->inputsave.virtualbranchId), id);
  bridge.TCJYSetCliType(m_broker.nclitype, id);
  const QString address = bridge.adoptInternetAddress(id, settings.m_qsjc);
  if (!address.isEmpty()) settings.strinternetip = address;
  bridge.GetMachineInfo(TerminalCaller::ofProgram(settings.m_qsjc), id);

  if (!settings.m_bjysslShake) return sendLogin(receiver);
  if (!bridge.Call5xhSSLTouch(id, {this, &CentreLogin::OnTouched, receiver})) tellLoginNotSent(receiver);
}

void CentreLogin::OnTouched(const Answer& answer, const TradeReply& receiver) {
  if (answer.usable() && !m_session->hasEnded) return sendLogin(receiver);
  answer.errInfo.isEmpty() ? tellLoginNotSent(receiver) : tellLoginNotSent(receiver, answer.errInfo);
}

void CentreLogin::sendLogin(const TradeReply& receiver) {
  const JYInputSave& input = m_session->inputsave;
  RequestFields fields{{TradeField::category, QString::number(input.accoutType)},
                       {TradeField::customer, input.account},
                       {TradeField::password, input.password.reveal(), true}};
  if (!m_broker.txpwdname.isEmpty()) fields.append({TradeField::secondPassword, input.txpassword.reveal(), true});
  const SessionCallParam answered(
      this, [this, receiver](const Answer& answer) { receiver(TradeResult::of(answer, m_core.settings().m_qsjc)); });
  if (!m_core.bridge().TCJYCall5xHCheck(TradeFunction::login, fields, m_session->sessionid, answered))
    tellLoginNotSent(receiver);
  wipeRequestFields(fields);
}

void CentreLogin::confirm(const TradeResult& answer) {
  const JYInputSave& input = m_session->inputsave;
  m_core.bridge().TCJYLoginSuccess(answer.field(TradeField::customer), input.account, input.virtualbranchId,
                                   int(m_session->qsid), m_session->sessionid);
  m_session->m_bconlogflag = true;
}
