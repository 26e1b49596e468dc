/*
 * Asks the broker for the linked bank accounts, turns the answer into records and gives each a
 * distinct title. The records keep the order of the answer's rows and the titles that of the
 * records, so one index serves both lists.
 */
#include "ui/trading/bank/bank_links.h"

#include "platform/base/values.h"
#include "settings/broker_codes.h"
#include "settings/user_settings.h"
#include "trading/trade_fields.h"
#include "trading/trading_core.h"
#include "ui/trading/bank/bank_fields.h"

void QueryYhxx(const ClientInfoPtr& session, HostType side, const QString& featureId, const TradeReply& receiver) {
  using namespace edition;
  VyrJyCoreV2& core = VyrJyCoreV2::sharedInstance();
  std::optional<TradeRequest> request = core.Create5XCommon(session->sessionid, side);
  // The receiver learns of a missing session as of any other failed result, so callers need no
  // second path for it.
  if (!request) return onMainThread(receiver, TradeResult{.reason = "请登录交易系统!", .session = session});
  if (!featureId.isEmpty()) request->set(BankField::feature, featureId);
  const QString& broker = core.settings().m_qsjc;
  // For one broker the wider function is used on the ordinary side only.
  const bool listsAll = isOneOf(broker, {VIPO, VUKA}) || (broker == VOBE && side == HostType::ordinary);
  request->send(listsAll ? BankFunction::linksOfAllAccounts : BankFunction::links, receiver);
}

QList<Yhxxmx> getYHXXInfo(const ParseRecv& answer) {
  QList<Yhxxmx> links;
  for (int row = 0; row < answer.nrownum(); ++row) {
    const auto text = [&](int field) { return answer.getFieldData(row, field); };
    links.append({.yhdm = text(BankField::bankCode),
                  .yhmc = text(BankField::bankName),
                  .yhzh = text(BankField::bankAccount),
                  .zjzh = text(TradeField::fundsAccount),
                  .nbz = intOf(text(BankField::currency)),
                  .nzzhbz = intOf(text(TradeField::isMainAccount)),
                  .nzrmmflag = intOf(text(BankField::passwordsIn)),
                  .nzcmmflag = intOf(text(BankField::passwordsOut)),
                  .nyemmflag = intOf(text(BankField::passwordsOfBalance))});
  }
  return links;
}

QStringList FormatYhmc(const QList<Yhxxmx>& links, bool withRank) {
  QStringList titles;
  for (const Yhxxmx& link : links)
    titles << (withRank ? (link.nzzhbz == 1 ? QString("(主)") : "(辅)") + link.yhmc + link.zjzh
                        : link.yhdm + "  " + link.yhmc);
  // Counts in a copy, so that all titles of an equal group are extended; counting in the changing
  // list would leave the last of them bare.
  const auto tellApart = [&](const auto& addition) {
    const QStringList before = titles;
    for (int at = 0; at < links.size(); ++at)
      if (before.count(before[at]) > 1) titles[at] += addition(at);
  };
  tellApart([&](int at) { return "  尾号" + links[at].yhzh.right(4) + " " + links[at].GetBzStr(); });
  // Numbers what is still equal by its place in the whole list: equal titles at 0 and 2 get (1)
  // and (3).
  tellApart([](int at) { return QString(" (%1)").arg(at + 1); });
  return titles;
}
