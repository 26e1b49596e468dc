#include "trading/trading_session.h"

#include "platform/base/values.h"
#include "securities/account_kinds.h"
#include "settings/broker_codes.h"
#include "trading/answer_parser.h"
#include "trading/trade_fields.h"

namespace {

template <class Test>
QList<GDInfo> ofCategories(QList<GDInfo> accounts, Test isWanted) {
  accounts.removeIf([&](const GDInfo& account) { return !isWanted(account.zhlb); });
  return accounts;
}

std::optional<GDInfo> mainShareholderOf(const QList<GDInfo>& accounts) {
  if (accounts.isEmpty()) return std::nullopt;
  const auto main = std::ranges::find_if(accounts, &GDInfo::yxgflag);
  return main == accounts.end() ? accounts.first() : *main;
}

// If the broker marks no main account, every row counts as one, unless it repeats the row before it.
int mainAccountFlag(const ParseRecv& answer, int row, const GDInfo& account, const QList<GDInfo>& before) {
  QString mark = answer.getFieldData(row, TradeField::isMainAccount);
  if (mark.isEmpty() && isOneOf(answer.brokerCode(), {edition::VUKA, edition::VOSU}))
    mark = QString(account.reserved).replace("主股东", "1");
  if (!mark.isEmpty()) return intOf(mark);
  const auto same = std::find_if(before.rbegin(), before.rend(), [&](const GDInfo& other) {
    return other.zhlb == account.zhlb && other.gddm == account.gddm;
  });
  return same == before.rend() || same->yxgflag != 1;
}

}  // namespace

std::optional<ZHInfo> VyrTC50ClientInfo::firstFundsAccount(HostType side) const {
  for (const ZHInfo& account : fundsAccounts())
    if (account.isFor(side)) return account;
  return std::nullopt;
}

QString VyrTC50ClientInfo::GetCurZjzh(HostType side) const {
  return side == HostType::ordinary ? curptzjzh : side == HostType::credit ? curxyzjzh : QString();
}

QString VyrTC50ClientInfo::GetFormatComboZjzh(const QString& brokerCode, const ZHInfo& account) const {
  const bool isCredit = account.isFor(HostType::credit);
  if (!isCredit && !account.isFor(HostType::ordinary)) return {};
  if (brokerCode == edition::VETU)
    return khh.account + QString::fromUtf8(isCredit ? " 信用 " : " ") + khh.accountname + u' ' + account.account;
  return account.account + "  " + account.accountname + QString::fromUtf8(isCredit ? " (信用)" : "");
}

QList<GDInfo> VyrTC50ClientInfo::GetGdInfos(HostType side) const {
  const QString current = GetCurZjzh(side), main = firstFundsAccount(side).value_or(mainzjzh).account;
  QList<GDInfo> accounts = allShareholders(side);
  accounts.removeIf([&](const GDInfo& account) { return (account.zjzh.isEmpty() ? main : account.zjzh) != current; });
  return accounts;
}

QList<GDInfo> VyrTC50ClientInfo::GetGdInfosGgtflag(HostType side, bool ofConnect) const {
  return ofCategories(GetGdInfos(side), [&](int category) {
    return (category == AccountCategory::shanghaiConnect || category == AccountCategory::shenzhenConnect) == ofConnect;
  });
}

QList<GDInfo> VyrTC50ClientInfo::GetGdInfosXsbflag(HostType side, bool ofNeeq) const {
  return ofCategories(GetGdInfos(side),
                      [&](int category) { return securities::isEquitiesExchangeAccount(category) == ofNeeq; });
}

QList<GDInfo> VyrTC50ClientInfo::GetGdInfosBjsflag(HostType side, bool ofBeijing) const {
  return ofCategories(GetGdInfos(side),
                      [&](int category) { return securities::isBeijingAccount(category) == ofBeijing; });
}

QList<GDInfo> VyrTC50ClientInfo::GetGdInfosZhlb(HostType side, int category) const {
  return ofCategories(GetGdInfos(side), [&](int each) { return each == category; });
}

QList<GDInfo> VyrTC50ClientInfo::GetGdInfosSzzqflag(HostType side, bool onlyShenzhen) const {
  return ofCategories(GetGdInfos(side), [&](int category) {
    return !onlyShenzhen || category == AccountCategory::shenzhenA || category == AccountCategory::shenzhenB;
  });
}

std::optional<GDInfo> VyrTC50ClientInfo::GetGddm(const QString& code, HostType side) const {
  const QList<GDInfo>& accounts = allShareholders(side);
  const auto found = std::ranges::find(accounts, code, &GDInfo::gddm);
  return found == accounts.end() ? std::nullopt : std::optional(*found);
}

std::optional<GDInfo> VyrTC50ClientInfo::GetGddm2(int category, HostType side) const {
  return mainShareholderOf(ofCategories(allShareholders(side), [&](int each) { return each == category; }));
}

std::optional<GDInfo> VyrTC50ClientInfo::GetGddm3(int market, HostType side) const {
  return mainShareholderOf(
      ofCategories(allShareholders(side), [&](int each) { return securities::marketOfAccount(each) == market; }));
}

bool VyrTC50ClientInfo::UpdateGdInfos(const ParseRecv& answer) {
  if (!answer.bsucflag) return false;
  const bool namesSides = answer.hasField(TradeField::creditFlag) && answer.brokerCode() != edition::VOSU;
  QList<GDInfo> all, ordinary, credit;
  for (int row = 0; row < answer.nrownum(); ++row) {
    const auto text = [&](int field) { return answer.getFieldData(row, field); };
    GDInfo account{.gddm = text(TradeField::shareholder),
                   .gdmc = text(TradeField::shareholderName),
                   .zjzh = text(TradeField::fundsAccount) == "0" ? QString() : text(TradeField::fundsAccount),
                   .xwdm = text(TradeField::seat),
                   .reserved = text(TradeField::reserved),
                   .zhlb = intOf(text(TradeField::category)),
                   .xyjyflag = namesSides ? intOf(text(TradeField::creditFlag)) : mainzjzh.xyjyflag};
    if (account.zhlb == AccountCategory::none) continue;
    account.yxgflag = mainAccountFlag(answer, row, account, all);
    all << account;
    if (account.xyjyflag == int(HostType::ordinary)) ordinary << account;
    if (account.xyjyflag == int(HostType::credit)) credit << account;
  }
  if (!ordinary.isEmpty()) gdinfo = ordinary;
  if (!credit.isEmpty()) xygdinfo = credit;
  return true;
}

QVariantMap loginInformation(const VyrTC50ClientInfo& session) {
  QStringList accounts;
  for (const ZHInfo& account : session.fundsAccounts()) accounts << account.account;
  const std::pair<QString, QString> texts[] = {{"KHH", session.khh.account},
                                               {"Name", session.khh.accountname},
                                               {"HostType", QString::number(int(session.inputsave.hostType))},
                                               {"AccontType", QString::number(session.inputsave.accoutType)},
                                               {"SessionID", QString::number(session.sessionid)},
                                               {"QSID", QString::number(session.qsid)},
                                               {"BranchID", session.inputsave.virtualbranchId}};
  QVariantMap information{{"ZJZH", accounts}};
  for (const auto& [key, text] : texts)
    if (!text.isEmpty()) information.insert(key, text);
  return information;
}
