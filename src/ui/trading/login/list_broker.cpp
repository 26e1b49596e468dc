#include "ui/trading/login/list_broker.h"

#include "ui/services/app_services.h"

static BrokerAnswer brokerAnswerOf(const TradeResult& result) {
  using State = BrokerAnswer::State;
  const State failure = result.outcome == TradeOutcome::unknown ? State::unknown : State::refused;
  BrokerAnswer answer{result.isDone() ? State::done : failure, result.reason};
  for (const RecvField& column : result.table.sFieldColstr)
    answer.fields.insert(column.m_dwFieldId, result.field(column.m_dwFieldId));
  return answer;
}

TradingListBroker::TradingListBroker(VyrJyCoreV2& core) : m_core(core) {
  appServices().CenterSetObject(this, centreKey);
}

bool TradingListBroker::call(int function, const RequestFields& fields, Callback<const BrokerAnswer&> answer) {
  for (const HostType side : {HostType::ordinary, HostType::credit}) {
    const ClientInfoPtr session = m_core.GetActiveClientInfo(side);
    if (!session) continue;
    m_core.Create5XCommon(session->sessionid, side)
        ->set(fields)
        .send(function, {this, [answer](const TradeResult& result) { answer(brokerAnswerOf(result)); }});
    return true;
  }
  return false;
}
