#include "trading/request_fields.h"

#include "settings/broker_codes.h"
#include "trading/trade_fields.h"

namespace {

RequestFields fieldsOfShareholder(const GDInfo& account, const QString& currentFunds) {
  return {{TradeField::shareholder, account.gddm},
          {TradeField::category, QString::number(account.zhlb)},
          {TradeField::fundsAccount, account.zjzh.isEmpty() ? currentFunds : account.zjzh}};
}

// Those of the current funds account come first.
template <class Test>
std::optional<GDInfo> findShareholder(const VyrTC50ClientInfo& session, HostType side, Test fits) {
  for (const GDInfo& account : session.GetGdInfos(side) + session.allShareholders(side))
    if (fits(account)) return account;
  return std::nullopt;
}

}  // namespace

void setRequestField(RequestFields& fields, const RequestField& field) {
  const auto known = std::ranges::find(fields, field.fieldId, &RequestField::fieldId);
  if (known == fields.end())
    fields << field;
  else
    *known = field;
}

void wipeRequestFields(RequestFields& fields) {
  for (RequestField& field : fields) wipeText(field.value);
}

RequestFields firstShareholderFields(const VyrTC50ClientInfo& session, HostType side) {
  const QString funds = session.GetCurZjzh(side);
  if (funds.isEmpty()) return {};
  const QList<GDInfo> accounts = session.GetGdInfos(side);
  if (accounts.isEmpty()) return {{TradeField::fundsAccount, funds}};
  const auto own = std::ranges::find(accounts, funds, &GDInfo::zjzh);
  return fieldsOfShareholder(own == accounts.end() ? accounts.first() : *own, funds);
}

RequestFields shareholderFields(const VyrTC50ClientInfo& session, HostType side, const QString& code, int category) {
  const auto found =
      findShareholder(session, side, [&](const GDInfo& each) { return each.gddm == code && each.zhlb == category; });
  return fieldsOfShareholder(found.value_or(GDInfo{.gddm = code, .zhlb = category}), session.GetCurZjzh(side));
}

RequestFields categoryFields(const VyrTC50ClientInfo& session, HostType side, int category, bool prefersBeijing) {
  const auto firstOf = [&](int wanted) {
    return findShareholder(session, side, [&](const GDInfo& each) { return each.zhlb == wanted; });
  };
  auto found = prefersBeijing ? firstOf(AccountCategory::beijing) : std::nullopt;
  if (!found) found = firstOf(category);
  return fieldsOfShareholder(found.value_or(GDInfo{.zhlb = category}), session.GetCurZjzh(side));
}

RequestFields commonFields(const VyrTC50ClientInfo& session, const RequestFields& accounts, const QString& brokerCode,
                           int machineFlag) {
  const bool namesCustomer = !session.khh.account.isEmpty() && session.khh.zhlb == kCustomerNumberLogin &&
                             isOneOf(brokerCode, {edition::VUKA, edition::VOSU});
  const bool hasEngineRecord = machineFlag == 2 || machineFlag == 3;
  return RequestFields{{TradeField::customer, namesCustomer ? session.khh.account : session.inputsave.account},
                       {TradeField::password, QString()}} +
         accounts +
         RequestFields{{hasEngineRecord ? TradeField::engineTerminal : TradeField::terminal, "ulmex"},
                       {TradeField::orderMethod, QString::number(session.khh.wtfs)},
                       {TradeField::abilities, "1,KCB,GZ,CYBXG,BJS,#0300000100#,"}};
}
