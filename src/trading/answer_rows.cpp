/*
 * Derives colours, money by currency, quotas and sums from parsed answers, reading cells by field
 * number. `getItemData` finds the rule for a query index and hands one field's text to its tone
 * function, while statements look through several fields. `getItemData2` fills one currency's
 * entry in the caller's array, and `updateSged` writes into the caller's answer. The sums of fills
 * are a new answer with the same columns, so lookups by field number work on it as before.
 */
#include "trading/answer_rows.h"

#include <algorithm>

#include "platform/base/values.h"
#include "securities/market_numbers.h"
#include "securities/security_kinds.h"
#include "settings/broker_codes.h"
#include "trading/account_records.h"
#include "trading/ordering/order_flags.h"
#include "trading/trade_fields.h"

namespace {

// --- colours ---

struct ToneRule {
  // A plain function pointer, so the lambdas in the table can't capture anything. It gets the text
  // of `fieldId`, which is empty when the answer lacks that field.
  RowTone (*toneOf)(const QString&);
  int fieldId;
  QList<int> queries;
};

RowTone toneOfCurrency(const QString& code) {
  const int currency = intOf(code);
  if (currency == CurrencyCode::yuan) return RowTone::up;
  return currency == CurrencyCode::dollar ? RowTone::sell : RowTone::normal;
}

const QList<ToneRule>& toneRules() {
  static const QList<ToneRule> rules = {
      {toneOfProfit, TradeField::profit, {6, 10, 17, 30, 73, 146, 187, 188}},
      {toneOfProfit, 5528, {36}},
      {toneOfSide, TradeField::buySellFlag, {7,   12,  31,  32,  33,  57,  58,  59,  120, 134, 135, 136,
                                             137, 138, 162, 169, 170, 171, 172, 173, 175, 176, 192, 198,
                                             199, 200, 201, 202, 208, 209, 211, 218, 219, 248}},
      {toneOfSide, 400, {18, 23, 27, 34, 74, 75, 76, 87, 90, 91, 92}},
      {[](const QString& flag) { return intOf(flag) == 1 ? RowTone::red : RowTone::normal; }, 411, {19, 21}},
      {[](const QString&) { return RowTone::red; }, 0, {61, 84, 85, 100, 124}},
      {toneOfCurrency, TradeField::currency, {143, 145}},
  };
  return rules;
}

// The order counts: `toneOfBooking` stops at the first filled amount. With 265 empty and 1165 at
// "-500" the row gets the tone of a loss, whatever 303 holds.
constexpr std::array kBookedAmounts = {265, 1165, 303};

// Of a line in a statement: by the first of the amounts that the broker fills.
RowTone toneOfBooking(const ParseRecv& answer, int row) {
  // Being filled is enough here; the value itself is not looked at.
  if (!answer.getFieldData(row, 1231).isEmpty()) return RowTone::up;
  for (const int fieldId : kBookedAmounts)
    if (const QString amount = answer.getFieldData(row, fieldId); !amount.isEmpty()) return toneOfProfit(amount);
  return RowTone::normal;
}

// --- new shares ---

std::optional<QString> quotaOfRow(const ParseRecv& answer, int row, const DateSave& quotas) {
  // This broker's market name is taken from 5909 only when the usual field is missing.
  const bool hasOwnField = answer.brokerCode() == edition::VIBU && !answer.hasField(TradeField::marketName);
  const QString market = answer.getFieldData(row, hasOwnField ? 5909 : TradeField::marketName);
  // ChiNext has its own quota only from 1 upwards: with "0" there and "5000" for Shenzhen, its
  // rows show "5000".
  const QString chiNext = intOf(quotas.xgsg_ed_szcyb) >= 1 ? quotas.xgsg_ed_szcyb : quotas.xgsg_ed_sz;
  if (market.endsWith("科创板")) return quotas.xgsg_ed_shkcb;
  if (market.endsWith("创业板")) return chiNext;

  QString category = answer.getFieldData(row, TradeField::category);
  // A market name that tells the exchange overrides the category field. The code then decides
  // whether the security belongs to the exchange's special board.
  if (market == "上海A股" || market.endsWith("上海")) category = QString::number(AccountCategory::shanghaiA);
  if (market == "深圳A股" || market.endsWith("深圳")) category = QString::number(AccountCategory::shenzhenA);
  // No value means that `updateSged` leaves the cell alone, whereas an empty quota would overwrite
  // it.
  if (category.isEmpty()) return std::nullopt;

  const std::string code = answer.getFieldData(row, TradeField::code).toStdString();
  using securities::Kind;
  if (intOf(category) == AccountCategory::shanghaiA)
    return securities::kindOf(securities::kShanghai, code) == Kind::KCB ? quotas.xgsg_ed_shkcb : quotas.xgsg_ed_sh;
  if (intOf(category) == AccountCategory::shenzhenA)
    return securities::kindOf(securities::kShenzhen, code) == Kind::CYB ? chiNext : quotas.xgsg_ed_sz;
  return std::nullopt;
}

// --- fills ---

ParseRecv fillsSummedBy(const ParseRecv& fills, std::initializer_list<int> keyFields) {
  // A missing field gives -1. Reading with `value` then yields an empty text, but writing needs
  // the tests for `>= 0` below.
  const int quantityAt = fills.getVyrIdIndex3(TradeField::filledQuantity),
            amountAt = fills.getVyrIdIndex3(TradeField::filledAmount),
            priceAt = fills.getVyrIdIndex3(TradeField::filledPrice);
  ParseRecv sums = fills;
  sums.sData.clear();
  QHash<QStringList, qsizetype> placeOfKey;
  for (int row = 0; row < fills.nrownum(); ++row) {
    QStringList key;
    for (const int fieldId : keyFields) key << fills.getFieldData(row, fieldId);
    const QStringList& fill = fills.sData[row];
    // Rows whose first key field is empty are not merged with each other, since nothing shows that
    // they belong together.
    if (key.first().isEmpty() || !placeOfKey.contains(key)) {
      placeOfKey.insert(key, sums.sData.size());
      sums.sData << fill;
      continue;
    }
    QStringList& sum = sums.sData[placeOfKey[key]];
    // 100 pieces for 1000 and 300 for 3300 give 400, "4300.000" and the average price "10.750". A
    // row that is alone with its key keeps the broker's texts.
    const qint64 quantity = longOf(sum.value(quantityAt)) + longOf(fill.value(quantityAt));
    const double amount = doubleOf(sum.value(amountAt)) + doubleOf(fill.value(amountAt));
    if (quantityAt >= 0) sum[quantityAt] = QString::number(quantity);
    if (amountAt >= 0) sum[amountAt] = QString::number(amount, 'f', 3);
    if (priceAt >= 0 && amountAt >= 0 && quantity > 0)
      sum[priceAt] = QString::number(amount / double(quantity), 'f', 3);
  }
  sums.ntotalnum = sums.nrownum();
  return sums;
}

}  // namespace

RowTone toneOfProfit(const QString& profit) {
  const double value = doubleOf(profit);
  return value > 0 ? RowTone::up : value < 0 ? RowTone::down : RowTone::normal;
}

RowTone toneOfSide(const QString& buySellFlag) {
  // Besides the flags of orders, brokers answer with these.
  static const QStringList sales = {"A", "3", "4", "5", "7"}, purchases = {"6"};
  if (buySellFlag == "V") return RowTone::red;
  // These lists come before the lookup by number, so "3" to "7" are settled here and don't reach
  // `sideOfFlag`.
  if (sales.contains(buySellFlag)) return RowTone::sell;
  if (purchases.contains(buySellFlag)) return RowTone::up;
  bool isNumber = false;
  // `toInt` gives 0 for a text that is no number, so the side found for it must be dropped by way
  // of `isNumber`.
  const OrderSide side = sideOfFlag(buySellFlag.toInt(&isNumber));
  if (!isNumber || side == OrderSide::none) return RowTone::normal;
  return side == OrderSide::buy ? RowTone::up : RowTone::sell;
}

bool isStatement(int queryIndex) {
  static const QList<int> statements = {60, 142, 144, 246, 247};
  return statements.contains(queryIndex);
}

bool isBookedAmount(int fieldId) { return std::ranges::count(kBookedAmounts, fieldId) > 0; }

RowTone getItemData(const ParseRecv& answer, int row, int queryIndex) {
  if (isStatement(queryIndex)) return toneOfBooking(answer, row);
  for (const ToneRule& rule : toneRules())
    if (rule.queries.contains(queryIndex)) return rule.toneOf(answer.getFieldData(row, rule.fieldId));
  return RowTone::normal;
}

QString GetBzStr(const QString& code) {
  return code == "0" ? "人民币" : code == "1" ? "美元" : code == "2" ? "港币" : code;
}

QStringList getItemData2(const ParseRecv& answer, int row, const FundsRules& rules, st_zjgfinfo& funds) {
  using namespace edition;
  const QString& broker = answer.brokerCode();
  const auto amount = [&](int fieldId) { return doubleOf(answer.getFieldData(row, fieldId)); };
  const int currency = int(amount(TradeField::currency));
  // The bound also keeps out `CurrencyCode::all`, which is 3 and has no entry in the array.
  if (currency < 0 || currency >= int(funds.size())) return {};

  // A reference into the caller's array: what is not assigned below, such as `fdyk`, keeps the
  // value from the positions.
  CurrencyFunds& money = funds[size_t(currency)];
  money.bzflag = true;
  money.ye = amount(300);
  money.keyong = amount(301);
  money.kqzj = amount(302);
  money.djzj = amount(161);
  money.ztzj = amount(280);
  money.xy_rqmcsyzj = rules.isCredit ? amount(1197) : 0;
  money.gtzzc = amount(rules.isConnect ? 350 : 310);
  // Otherwise `zsz` stays the sum that the positions gave.
  if (amount(214) == 1 || (rules.gtzzc && isOneOf(broker, {VUNE, VAKE, VUTE})))
    money.zsz = amount(TradeField::marketValue);

  // Available 1000, positions 5000, frozen 200 and in transit 50 make 6250, or 6200 for the broker
  // whose transit money is left out.
  money.zzc = money.keyong + money.zsz + money.djzj + (broker == VUKA ? 0 : money.ztzj);
  if (rules.zjcxczbz && amount(113) == 2) money.zzc += amount(TradeField::marketValue);
  // Comes last because the counter's own total replaces the sum above, additions included.
  if (rules.gtzzc || rules.isConnect || isOneOf(broker, {VUGE, VOGI, VIBU, VAKE}) ||
      (broker == VUJI && !rules.isCredit))
    money.zzc = money.gtzzc;

  QStringList cells{GetBzStr(QString::number(currency))};
  for (const double value : {money.ye, money.keyong, money.zsz, money.zzc, money.fdyk})
    cells << QString::number(value, 'f', currency == CurrencyCode::dollar ? 3 : 2);
  // Only the text shown changes; `money.fdyk` keeps its number.
  if (broker == VUNE) cells.last() = answer.getFieldData(row, TradeField::profit);
  return cells;
}

void updateSged(ParseRecv& newShares, const DateSave& quotas) {
  const int quotaAt = newShares.getVyrIdIndex3(TradeField::subscriptionQuota);
  if (quotaAt < 0) return;
  for (int row = 0; row < newShares.nrownum(); ++row)
    if (const auto quota = quotaOfRow(newShares, row, quotas)) newShares.sData[row][quotaAt] = *quota;
}

ParseRecv hzByHth(const ParseRecv& fills) { return fillsSummedBy(fills, {TradeField::orderNumber}); }

// A security both bought and sold gives two rows, as the direction is part of the key.
ParseRecv hzByGpdm(const ParseRecv& fills) { return fillsSummedBy(fills, {TradeField::code, TradeField::buySellFlag}); }
