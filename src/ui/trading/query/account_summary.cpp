#include "ui/trading/query/account_summary.h"

#include "platform/base/values.h"
#include "settings/broker_codes.h"
#include "trading/trade_fields.h"

namespace {

using namespace edition;

size_t currencyOfPosition(const AccountSummary& account, const ParseRecv& positions, int row) {
  const auto text = [&](int fieldId) { return positions.getFieldData(row, fieldId); };
  QString currency = text(TradeField::currency);
  if (currency.isEmpty() && positions.brokerCode() == VOBE) currency = text(5710);
  static const QStringList names = {"人民币", "美元", "港币"};
  if (const qsizetype known = names.indexOf(GetBzStr(currency)); known >= 0) return size_t(known);

  const QString category = text(TradeField::category);
  return size_t(AccountSummary::GetBzFromZhlb(
      category.isEmpty() ? account.GetZhlbFromGddm(text(TradeField::shareholder)) : intOf(category)));
}

// This broker lists the funds of all accounts of a customer, with columns that are known by their places only. The
// total assets are those of all of them.
void takeFundsOfCustomer(const ParseRecv& funds, const QString& ownAccount, const FundsRules& rules,
                         st_zjgfinfo& sums) {
  constexpr int accountAt = 0, currencyAt = 1, valueAt = 7, assetsAt = 8;
  std::array<double, 3> assets{};
  for (int row = 0; row < funds.nrownum(); ++row) {
    const QStringList& cells = funds.sData[row];
    const int currency = intOf(cells.value(currencyAt));
    if (CurrencyCode::isSingle(currency)) assets[size_t(currency)] += doubleOf(cells.value(assetsAt));
    if (row == funds.nrownum() - 1)
      for (size_t slot = 0; slot < sums.size(); ++slot) sums[slot].zzc = assets[slot];
    if (ownAccount.size() < 2 || cells.value(accountAt) != ownAccount) continue;

    getItemData2(funds, row, rules, sums);
    if (const double value = doubleOf(cells.value(valueAt)); value > 0.001 && CurrencyCode::isSingle(currency)) {
      sums[size_t(currency)].zsz = value;
      sums[size_t(currency)].zzc = assets[size_t(currency)];
    }
  }
}

}  // namespace

void AccountSummary::GetGfcxInfo(const ParseRecv& positions, st_zjgfinfo& sums) const {
  constexpr int rowKind = 213, owedPosition = 10;
  if (positions.nrownum() == 0) return;
  const QString& broker = positions.brokerCode();
  const int valueField = !isConnect       ? TradeField::marketValue
                         : broker == VUKA ? TradeField::valueInYuanOfVuka
                                          : TradeField::valueInYuan;
  const int profitField = !isConnect       ? TradeField::profit
                          : broker == VUKA ? TradeField::profitInYuanOfVuka
                                           : TradeField::profitInYuan;
  const bool skipsOtherAccounts = isOneOf(broker, {VUTE, VERU});

  for (CurrencyFunds& money : sums) money.zzc -= std::exchange(money.lastzsz, 0);
  for (int row = 0; row < positions.nrownum(); ++row) {
    const auto amount = [&](int fieldId) { return doubleOf(positions.getFieldData(row, fieldId)); };
    const QString account = positions.getFieldData(row, TradeField::fundsAccount);
    if (skipsOtherAccounts && !account.isEmpty() && account != "－" && account != session.GetCurZjzh(side)) continue;

    CurrencyFunds& money = sums[currencyOfPosition(*this, positions, row)];
    const double value = amount(rowKind) == owedPosition ? -amount(valueField) : amount(valueField);
    money.fdyk += amount(profitField);
    money.drfdyk += amount(TradeField::profitOfDay);
    money.zsz += value;
    money.lastzsz += value + (broker == VUKA ? amount(632) - amount(630) : 0);
  }
  for (CurrencyFunds& money : sums) money.zzc += money.lastzsz;
}

st_zjgfinfo AccountSummary::getCXInfo(const ParseRecv& funds, st_zjgfinfo sums) const {
  const bool isCredit = side == HostType::credit;  // only its totals follow the branch's file
  const FundsRules rules{.isCredit = isCredit,
                         .isConnect = isConnect,
                         .gtzzc = isCredit && session.gtzzc,
                         .zjcxczbz = isCredit && session.zjcxczbz};
  if (funds.brokerCode() == VUTE)
    takeFundsOfCustomer(funds, session.GetCurZjzh(side), rules, sums);
  else
    for (int row = 0; row < funds.nrownum(); ++row) getItemData2(funds, row, rules, sums);
  return sums;
}

int AccountSummary::GetZhlbFromGddm(const QString& shareholder) const {
  for (const GDInfo& account : session.GetGdInfos(side))
    if (account.gddm == shareholder) return account.zhlb;
  return 0;
}

int AccountSummary::GetBzFromZhlb(int category) {
  using namespace AccountCategory;
  if (category == shenzhenB || category == neeqHongKongDollar) return CurrencyCode::hongKongDollar;
  return category == shanghaiB || category == neeqDollar ? CurrencyCode::dollar : CurrencyCode::yuan;
}

std::array<QString, 3> balanceTexts(const ParseRecv& funds) {
  std::array<QString, 3> texts;
  if (funds.brokerCode() != VUKA) return texts;
  for (int row = 0; row < funds.nrownum(); ++row)
    if (const int currency = intOf(funds.getFieldData(row, TradeField::currency)); CurrencyCode::isSingle(currency))
      texts[size_t(currency)] = funds.getFieldData(row, 1227);
  return texts;
}

st_zjgfinfoex creditFundsOf(const ParseRecv& answer) {
  const auto amount = [&](int fieldId) { return doubleOf(answer.getFieldData(0, fieldId)); };
  return {.xy_jzc = amount(296), .xy_zfz = amount(1193), .xy_kybzj = amount(1173), .bgnflag = answer.nrownum() > 0};
}
