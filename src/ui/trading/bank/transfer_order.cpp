/*
 * Checks a bank transfer or balance question, words its confirmation and outcome, and turns it
 * into requests to the broker. An order is a snapshot. fault() has to pass before question() or
 * send(), since these read the link, the session and the target without testing them again. send()
 * picks the function and fields by kind and broker; a balance may be followed by pollBalance() or
 * fetchBalance(), which share askAgain(). The requests leave through submit(), which compares
 * session and funds account with the order's and wipes the fields afterwards.
 */
#include "ui/trading/bank/transfer_order.h"

#include "platform/base/values.h"
#include "settings/broker_codes.h"
#include "trading/request_fields.h"
#include "trading/trade_fields.h"
#include "trading/trading_core.h"
#include "ui/trading/bank/bank_fields.h"
#include "ui/trading/bank/capital_numerals.h"
#include "ui/trading/forms/ticket_colours.h"
#include "ui/trading/trade_alerts.h"

namespace {

// Brokers write a line break as the four characters \r\n.
QString withRealBreaks(QString text) { return text.replace("\\r\\n", "\n"); }

}  // namespace

BankProfile BankProfile::of(const QString& broker, TransferKind kind, HostType side) {
  using namespace edition;
  // VUKA is the one broker whose flags depend on the kind: a transfer in or out has both the
  // currency choice and ranked links, a balance just the currency choice, a transfer between
  // accounts just the ranking.
  return {.IsSelBzFlag = isOneOf(broker, {VUGE, VOLK, VOPI, VUTE, VOMI, VOGI, VIBU, VERU, VUJI, VAKE}) ||
                         (broker == VUKA && kind != TransferKind::betweenAccounts),
          .IsZdkzFlag = isOneOf(broker, {VAKE, VUJI}),
          .ranksLinks = broker == VUKA && kind != TransferKind::balance,
          .sweeps = broker != VUKA,
          .showsBalance = broker != VUJI,
          .pollsBalance = isOneOf(broker, {VOLK, VUNE, VUKA}),
          .confirmsBalance = isOneOf(broker, {VUTE, VUJI}),
          .showsCreditFigures = broker == VOBE && side == HostType::credit};
}

int GetYhxxFromYhmc(const QList<Yhxxmx>& links, int chosen, std::optional<int> currency, bool isRanked) {
  if (chosen < 0 || chosen >= links.size()) return -1;
  const Yhxxmx& own = links[chosen];
  if (!currency || own.nbz == *currency) return chosen;
  // With links for bank A in yuan, bank B in yuan and bank A in dollars, choice 0 and dollars give
  // 2. Choice 1 finds nothing: that is -1, or 1 again if the links are ranked. Ranked links must
  // also agree in zjzh.
  const auto fitting = std::ranges::find_if(links, [&](const Yhxxmx& link) {
    return link.yhdm == own.yhdm && link.nbz == *currency && (!isRanked || link.zjzh == own.zjzh);
  });
  return fitting != links.end() ? int(fitting - links.begin()) : isRanked ? chosen : -1;
}

PasswordNeeds PasswordNeeds::of(const std::optional<Yhxxmx>& link, TransferKind kind) {
  if (!link || kind == TransferKind::betweenAccounts) return {};
  const int need = kind == TransferKind::in    ? link->nzrmmflag
                   : kind == TransferKind::out ? link->nzcmmflag
                                               : link->nyemmflag;
  // Written as exclusions, so a flag that is neither noPassword, bankPassword nor fundsPassword
  // asks for both.
  return {need != Yhxxmx::noPassword && need != Yhxxmx::bankPassword,
          need != Yhxxmx::noPassword && need != Yhxxmx::fundsPassword};
}

// --- before it is sent ---

std::optional<TransferFault> TransferOrder::fault() const {
  using Fault = TransferFault;
  // The order of the checks decides which error is told, and later ones rely on earlier ones: past
  // this line there is a session, and past the link checks there is a link.
  if (!session) return Fault{"请登录交易系统!", TransferTag::bank};
  if (kind == TransferKind::betweenAccounts) {
    if (!link) return Fault{"没有对应的转出帐号信息", TransferTag::source};
    if (!target) return Fault{"没有对应的转入帐号信息", TransferTag::target};
    // Both have to match, as two banks may use the same account number.
    if (link->yhzh == target->yhzh && link->yhdm == target->yhdm)
      return Fault{"转入账号不要与转出账号相同!", TransferTag::target};
  }
  if (!link) return Fault{lacksCurrency ? QString("没有对应币种的银行信息") : "没有对应的银行信息", TransferTag::bank};
  const PasswordNeeds needs = PasswordNeeds::of(link, kind);
  if (needs.bank && bankPassword.isEmpty()) return Fault{"请输入银行密码", TransferTag::bankPassword};
  if (needs.funds && fundsPassword.isEmpty()) return Fault{"请输入资金密码", TransferTag::fundsPassword};
  if (kind != TransferKind::balance && !isSweep && amount.toDouble() <= 0)
    return Fault{"请输入转账金额", TransferTag::amount};
  return std::nullopt;
}

QString TransferOrder::echo() const {
  const QString unit = link ? GetBzMs(currency, 0) : QString();
  return amount.isEmpty() ? unit : unit + " " + GetHanMoney(amount, currency);
}

Alert TransferOrder::question() const {
  const QString unit = GetBzMs(currency, 0), way = kind == TransferKind::in ? QString("入") : "出";
  QString title = "转账提示";
  AlertText text;
  if (isSweep) {
    title = "资金归集提示";
    text.add("请确认以下信息:").add("您确定将所有资金账号上的资金归集到 " + linkTitle + " 吗？");
  } else if (kind == TransferKind::betweenAccounts) {
    text = "您确定将 " + linkTitle + " 的资金" + amount + unit + "转到 " + targetTitle + " 吗？";
  } else if (broker == edition::VUGE) {
    title = "确认提示";
    text = "你确定要转" + way + "资金" + amount + unit + GetHanMoney(amount, currency) + "吗?";
  } else {
    // right(4) turns 6200001234 into 1234 and leaves a shorter number whole. The link is there
    // because fault() has passed.
    const QString account = link->yhzh.isEmpty() ? QString() : "  尾号" + link->yhzh.right(4);
    const QString operation = kind == TransferKind::in ? QString("银行转证券") : "证券转银行";
    text.add("请确认以下信息:")
        .list({{"操作类别", operation + "(转" + way + ")", true},
               {"资金账号", fundsAccount},
               {"银行", link->yhmc + account},
               {"转" + way + "金额", amount + " " + unit}});
  }
  Alert alert = tradeQuestion(text);
  alert.text = VyrUtil::F(title);
  alert.accent = TicketColours::now().neutralFill;
  return alert;
}

// --- requests ---

RequestFields TransferOrder::bankFields(bool withAccount) const {
  RequestFields fields{{BankField::fundsPassword, fundsPassword.reveal()},
                       {BankField::bankCode, link->yhdm},
                       {BankField::bankPassword, bankPassword.reveal()}};
  if (withAccount) fields.append({BankField::bankAccount, link->yhzh});
  return fields;
}

void TransferOrder::send(const TradeReply& receiver) const {
  using namespace edition;
  const RequestField money{BankField::currency, QString::number(currency)};
  if (kind == TransferKind::betweenAccounts) {
    RequestFields fields{{BankField::sourceAccount, link->yhzh}, {BankField::targetAccount, target->yhzh}};
    // A sweep names no sum: direction "1" goes in place of the amount.
    fields << (isSweep ? RequestField{BankField::direction, "1"} : RequestField{BankField::amount, amount}) << money;
    // PasswordNeeds is empty between accounts, so the form has asked for no password; the one kept
    // in the session is sent.
    if (!isSweep && broker == VUKA) fields.append({BankField::fundsPassword, session->inputsave.txpassword.reveal()});
    return submit(isSweep ? BankFunction::sweep : BankFunction::betweenAccounts, std::move(fields), receiver);
  }
  RequestFields fields = bankFields(true);
  if (kind == TransferKind::balance) {
    const bool hasSerialNumber = isOneOf(broker, {VUGE, VOLK, VUNE, VELI, VEPU});
    // A broker that takes a serial number also starts at step 0. The number is still empty, since
    // it comes with the answer. VUTE, for example, gets step 1 and no serial number field.
    const bool startsAtZero = hasSerialNumber || isOneOf(broker, {VOBE, VUKA, VOPI, VIBU});
    fields += {money, {BankField::step, startsAtZero ? QString("0") : "1"}};
    if (hasSerialNumber) fields.append({BankField::serialNumber, ""});
    return submit(BankFunction::balance, std::move(fields), receiver);
  }
  fields += {{BankField::direction, kind == TransferKind::in ? QString("0") : "1"},
             {BankField::amount, amount},
             money,
             {BankField::step, "0"},
             {BankField::orderMethod, "7"}};
  submit(BankFunction::transfer, std::move(fields), receiver);
}

void TransferOrder::pollBalance(const QString& serialNumber, const TradeReply& receiver) const {
  askAgain(BankFunction::balance, serialNumber, receiver);
}

void TransferOrder::fetchBalance(const TradeReply& receiver) const {
  askAgain(BankFunction::balanceResult, "", receiver);
}

void TransferOrder::askAgain(int function, const QString& serialNumber, const TradeReply& receiver) const {
  // A repeated balance question names the bank account again; the one for balanceResult goes
  // without it.
  RequestFields fields = bankFields(function == BankFunction::balance);
  fields += {{BankField::currency, QString::number(currency)},
             {BankField::step, "1"},
             {BankField::serialNumber, serialNumber}};
  submit(function, std::move(fields), receiver);
}

// Sends only if the session and the funds account are still those that the user saw.
void TransferOrder::submit(int function, RequestFields fields, const TradeReply& receiver) const {
  // The session is looked up anew by its id, since a login or a change of the funds account may
  // have come between the confirmation and this call.
  std::optional<TradeRequest> request = VyrJyCoreV2::sharedInstance().Create5XCommon(session->sessionid, side);
  if (request && request->session() == session && session->GetCurZjzh(side) == fundsAccount) {
    request->set(fields);
    if (!featureId.isEmpty()) request->set(BankField::feature, featureId);
    request->send(function, receiver);
  } else {
    // Nothing was sent, but the receiver must still hear of it: the form has locked itself and
    // waits for an answer to unlock.
    onMainThread(receiver, TradeResult{.reason = "请登录交易系统!", .session = session});
  }
  // The request goes before the wipe because Qt strings are shared: writing to one that is still
  // held elsewhere detaches it and leaves the other copy as it was.
  request.reset();
  wipeRequestFields(fields);
}

QString TransferOrder::inOneLine() const {
  if (isSweep) return "资金归集到 " + linkTitle;
  const QString sum = ' ' + amount + GetBzMs(currency, 0) + ' ';
  if (kind == TransferKind::betweenAccounts) return "资金调拨" + sum + linkTitle + " 到 " + targetTitle;
  return (kind == TransferKind::in ? QString("银行转证券") : "证券转银行") + sum + link->yhmc;
}

QString TransferOrder::outcomeText(const TradeResult& result) const {
  const QString message = withRealBreaks(result.field(TradeField::message)), reason = withRealBreaks(result.reason);
  if (kind == TransferKind::balance) return result.isDone() ? message : "查询失败:\n" + reason;
  const QString subject = isSweep ? QString("资金归集") : "转账请求";
  switch (result.outcome) {
    // An unknown outcome must not read like a failure, or the user might send the money twice.
    case TradeOutcome::unknown: return kOutcomeUnknownText.toString();
    case TradeOutcome::notSent: return subject + "失败,未提交:\n" + reason;
    case TradeOutcome::refused: return refusalText(subject, reason);
    case TradeOutcome::done: break;
  }
  const QString serialNumber = result.field(BankField::serialNumber);
  // What gets past this line is a transfer to or from a bank that has a serial number.
  if (kind == TransferKind::betweenAccounts || serialNumber.isEmpty())
    return message.isEmpty() ? subject + "已提交" : message;
  return broker == edition::VUNE ? "银行流水号" + serialNumber + ",请在转账查询中查看转账结果"
                                 : "转账请求已提交,请在转账查询中查看转账结果!流水号:" + serialNumber;
}
