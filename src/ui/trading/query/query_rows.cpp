#include "ui/trading/query/query_rows.h"

#include "platform/base/values.h"
#include "securities/account_kinds.h"
#include "settings/broker_codes.h"
#include "trading/answer_rows.h"
#include "trading/trade_fields.h"

namespace {

using namespace edition;

// --- columns ---

QString columnTitle(const TradeColumn& column, int queryIndex, const QString& broker) {
  static const QHash<int, QString> ofNewShares = {{140, "新股代码"}, {141, "新股名称"},   {145, "申购价格"},
                                                  {142, "申购日期"}, {965, "是否科创板"}, {213, "是否注册制"}};
  if (queryIndex == QueryKind::newShares && broker == VOLK) return ofNewShares.value(column.ncolid, column.title);
  const bool isMarket = queryIndex == QueryKind::allotmentNumbers && column.ncolid == TradeField::marketName;
  return isMarket && broker == VUJI ? QString("交易市场") : column.title;
}

constexpr int kProfitInPercent = 230;

constexpr int kProfits[] = {TradeField::profit, TradeField::profitInYuan, TradeField::profitInYuanOfVuka,
                            kProfitInPercent, TradeField::profitOfDay};

bool isTonedColumn(const QuerySetup& list, int queryIndex, int fieldId) {
  if (list.WTtag2 == QueryKind::positions || list.WTtag2 == QueryKind::fundsAndPositions)
    return fieldId == TradeField::profit || fieldId == TradeField::marketValue || fieldId == kProfitInPercent;
  if (list.IsHasBotViewBar()) return true;
  if (isStatement(queryIndex)) return isBookedAmount(fieldId);
  return fieldId == TradeField::business && list.WTtag2 != QueryKind::newShares;  // which have a quantity there
}

// --- rows that are left out ---

bool isOfMarketAbroad(const TradeRow& row, MarketFilter wanted, const QString& broker) {
  using namespace securities;
  const QString category = row.has(TradeField::category) ? row.text(TradeField::category) : QString("0");
  const QString market = row.text(broker == VIBU ? 5909 : TradeField::marketName);
  const std::string code = row.text(TradeField::code).toStdString(), account = category.toStdString();
  const bool isUnitedStates = wanted == MarketFilter::unitedStates;
  if (broker == "VUBLEM") return market == (isUnitedStates ? u"USEX" : u"HKEX");
  if (broker == VUNTAR) return category.isEmpty() || intOf(category) == (isUnitedStates ? 61 : 27);
  if (broker == "VUSTEN") return !isUnitedStates || isUnitedStatesCode(code, account);

  if (isUnitedStates) {
    if (broker == "VOLBRE") return market.contains(u"US");
    if (broker == "VUTO" && intOf(category) != 61) return false;
    return isUnitedStatesCode(code) && !code.starts_with('9') && !code.starts_with('2');
  }
  if (broker == "VUTO" && !isUnitedStatesCode(code, account)) return false;
  if (broker == "VEPLOR" && (isUnitedStatesCode(code, account) || isSingaporeCode(code, account))) return false;
  return code.size() <= 5 && !isUnitedStatesCode(code);
}

// Brokers list cancels and rejected orders among the day's fills.
bool isRealFill(const TradeRow& row, const QString& broker) {
  constexpr int cancelFlag = 167;
  const QString business = row.text(TradeField::business);
  if (business == "撤卖" || business == "撤买" || longOf(row.text(TradeField::orderNumber)) < 0) return false;
  return broker == VUKA || (intOf(row.text(cancelFlag)) != 1 && doubleOf(row.text(TradeField::filledQuantity)) >= 0);
}

bool isOfOtherCurrency(const TradeRow& row, const RowFilter& filter) {
  const int chosen = filter.currency.value_or(CurrencyCode::all);
  return chosen >= 0 && chosen != CurrencyCode::all && row.has(TradeField::currency) &&
         intOf(row.text(TradeField::currency)) != chosen;
}

bool isListedRow(const TradeRow& row, const QuerySetup& list, int queryIndex, const QString& broker,
                 const RowFilter& filter) {
  const bool looksAbroad = list.WTtag2 == QueryKind::positions && list.m_ngmgflag != MarketFilter::none;
  if (looksAbroad && !isOfMarketAbroad(row, list.m_ngmgflag, broker)) return false;
  if (isOneOf(broker, {VUJI, VUKA, VOSU}) && isOfOtherCurrency(row, filter)) return false;
  if (queryIndex == QueryKind::todaysFills && !isRealFill(row, broker)) return false;
  if (!filter.bondsOf) return true;
  const auto structure = filter.bondsOf->GetScStructInfo(row.text(TradeField::code), MarketStructures::kAnyMarket);
  return structure && structure->ngzbz >= 0;
}

// --- texts ---

void wordCells(TradeRow& row, int queryIndex, const RowFilter& filter) {
  constexpr int settlementCurrency = 277, remark = 1217;
  if (queryIndex == QueryKind::fundsFlow && isOfOtherCurrency(row, filter)) row.set(TradeField::currency, "");
  for (const int fieldId : {TradeField::currency, settlementCurrency})
    if (row.has(fieldId)) row.set(fieldId, GetBzStr(row.text(fieldId)));
  if (row.text(remark).contains(u"\\s")) row.set(remark, row.text(remark).replace("\\s", " "));
}

bool isBlankRow(const TradeRow& row, const TradeColumns& columns) {
  return std::ranges::all_of(columns, [&](const TradeColumn& column) { return row.text(column.ncolid).isEmpty(); });
}

int quotaFieldOf(const ParseRecv& answer) {
  constexpr int usual = 5774;
  static const QHash<QString, int> ofBroker = {{VIBU, 10064}, {VOPI, 5771},  {VEPU, 5771}, {VUMO, 5718}, {Q6J, 5718},
                                               {VOLK, 5564},  {VOMI, 10006}, {VUGE, 5601}, {VUNE, 5801}, {VOBE, 5543},
                                               {VUJI, 5685},  {VAKE, 5685},  {VUKA, 10031}};
  return answer.hasField(usual) ? usual : ofBroker.value(answer.brokerCode(), usual);
}

}  // namespace

ParseVariant parseVariantOf(const QuerySetup& list, const QString& broker, int answerIndex) {
  const int kind = list.WTtag2;
  if (kind == QueryKind::positions || kind == QueryKind::fundsAndPositions) {
    if (broker == VUJI) return ParseVariant::shortHoldings;
    if (broker == VAKE && list.m_nhostype == HostType::ordinary) return ParseVariant::holdings;
  }
  if (kind == QueryKind::allotmentNumbers && isOneOf(broker, {VAKE, VUJI})) return ParseVariant::withoutSeat;
  if (answerIndex == QueryKind::newShares && isOneOf(broker, {VUTE, VAKE, VETU, VOLK, VUJI, VUKA}))
    return ParseVariant::newShares;
  if (answerIndex == QueryKind::subscriptions && broker == VOBE) return ParseVariant::subscriptions;
  if (answerIndex == QueryKind::subscriptions && broker == VUKA) return ParseVariant::subscriptionForm;
  if (answerIndex == QueryKind::textStatement && broker == VOBE) return ParseVariant::preformatted;
  return QList{250, 251, 256, 258}.contains(answerIndex) ? ParseVariant::titledByCaller : ParseVariant::plain;
}

QueryFields QueryFields::of(const QuerySetup& list, const ParseRecv& answer) {
  const QString& broker = answer.brokerCode();
  const bool isNewShares = list.WTtag2 == QueryKind::newShares;
  // The usual field, or this broker's own one when the answer lacks that.
  const auto either = [&](int usual, const QHash<QString, int>& own, bool mayDiffer = true) {
    return answer.getVyrIdIndex2(usual) < 0 && mayDiffer ? own.value(broker, usual) : usual;
  };
  const bool isInquiry =
      list.board == QueryBoard::neeqOfferingInquiry || list.board == QueryBoard::beijingOfferingInquiry;
  const auto bound = [&](int usual, int ofInquiry, int ofOffering) {
    const int ofBoard = !list.IsBjsOrXsbFlag() ? usual : isInquiry ? ofInquiry : ofOffering;
    return either(usual, {{VUMO, ofBoard}, {VUKA, ofInquiry}}, isNewShares);
  };
  const bool hasOwnQuantity =
      list.isCredit() && (broker == VOBE || (broker == VUKA && list.WTtag2 == QueryKind::subscriptions));

  QueryFields fields{
      .code = either(TradeField::code, {{VUGE, 5603}}, isNewShares),
      .name = either(TradeField::securityName, {{VUGE, 5602}}, isNewShares),
      .contract = broker == VIBU                  ? 377
                  : isOneOf(broker, {VAKE, VOSU}) ? 146
                                                  : 759,
      .openDate = broker == VUGE ? 142 : 522,
      .serial = either(TradeField::orderNumber, {{VUKA, 759}}),
      .owedMoney = broker == VUKA ? 10202 : 5670,
      .issuePrice = isOneOf(broker, {VETU, VIBU, VUMO, VOMI, VOLK, VELI, VUKA, Q6J})
                        ? 145
                        : either(418, {{VUGE, 5609}}, isNewShares),
      .quantity = hasOwnQuantity   ? TradeField::subscribedQuantity
                  : broker == VOGI ? 10061
                                   : either(TradeField::business, {{VUKA, TradeField::subscribedQuantity}}),
      .leastQuantity = broker == VOBE && list.isCredit() ? 187 : either(962, {{VUGE, 5607}, {VOGI, 789}}, isNewShares),
      .mostQuantity = either(961, {{VUGE, 5608}, {VOGI, 788}}, isNewShares),
      .lowestPrice = bound(769, 789, 10016),
      .highestPrice = bound(770, 788, 10015),
      .issueDate = either(142, {{VUMO, 10014}})};
  if (list.WTtag2 != QueryKind::priorities) return fields;

  // The broker sends the priority first; the parser has put code and name before it.
  for (const RecvField& field : answer.sFieldColstr) {
    const int id = field.m_dwFieldId;
    if (field.m_sFieldName == "参数" || field.m_sFieldName == "(参数)操作数据") fields.parameter = id;
    const bool isOfSecurity = id == fields.code || id == fields.name || id == TradeField::category;
    if (!fields.priority && field.m_bvisible && !isOfSecurity) fields.priority = id;
  }
  return fields;
}

TradeColumns queryColumns(const QuerySetup& list, const ParseRecv& answer) {
  constexpr double editorWidth = 100;
  const int kind = list.WTtag2, queryIndex = list.GetQueryindexFromTag(answer.brokerCode());
  const QueryFields fields = QueryFields::of(list, answer);
  TradeColumns columns = columnsOf(answer);
  if (queryIndex == QueryKind::allotmentNumbers && list.isCredit())
    std::erase_if(columns, [](const TradeColumn& column) { return column.ncolid == TradeField::seat; });

  for (TradeColumn& column : columns) {
    const int id = column.ncolid;
    column.title = columnTitle(column, queryIndex, answer.brokerCode());
    column.hasTone = isTonedColumn(list, queryIndex, id);
    column.isProfit = std::ranges::count(kProfits, id) > 0;
    if (id == fields.code || id == fields.name || kind == QueryKind::textStatement) column.alignment = Qt::AlignLeft;
    if (kind == QueryKind::subscriptions && id == fields.quantity) column.title = "申购数量";
    // The broker has one title for each field, and elsewhere this field is the business name, so retitle it here.
    if (kind == QueryKind::newShares && id == TradeField::business) column.title = "可申购数量";
    column.isEditable = id == (kind == QueryKind::subscriptions ? fields.quantity : fields.priority);
    if (column.isEditable) column.minimumWidth = editorWidth;
  }
  if (fields.priority)
    std::ranges::stable_partition(columns, [&](const TradeColumn& column) { return column.ncolid == fields.priority; });
  return columns;
}

TradeRows queryRows(const QuerySetup& list, const ParseRecv& answer, const RowFilter& filter) {
  const QString& broker = answer.brokerCode();
  const int queryIndex = list.GetQueryindexFromTag(broker);
  TradeRows rows = rowsOf(answer);
  std::erase_if(rows, [&](const TradeRowPtr& row) { return !isListedRow(*row, list, queryIndex, broker, filter); });
  for (const TradeRowPtr& row : rows) {
    row->tone = getItemData(answer, row->answerRow, queryIndex);
    wordCells(*row, queryIndex, filter);
  }
  // This broker says "none" with one row of empty texts.
  const bool mayBeBlank = broker == VETU && queryIndex == QueryKind::oneSecurity && rows.size() == 1;
  if (mayBeBlank && isBlankRow(*rows.front(), columnsOf(answer))) rows.clear();
  return rows;
}

void readQuotas(const ParseRecv& answer, DateSave& quotas) {
  quotas.xgsg_ed_sh = quotas.xgsg_ed_sz = quotas.xgsg_ed_shkcb = quotas.xgsg_ed_szcyb = "0";
  quotas.m_bcybedflag = false;
  const QString& broker = answer.brokerCode();
  const int quotaField = quotaFieldOf(answer);
  const int marketField = broker == VIBU && !answer.hasField(TradeField::marketName) ? 5909 : TradeField::marketName;
  const int starField =
      broker == VOBE && !answer.hasField(TradeField::subscriptionQuota) ? 5562 : TradeField::subscriptionQuota;

  for (int row = 0; row < answer.nrownum(); ++row) {
    const auto take = [&](QString& quota, int fieldId) {
      if (answer.hasField(fieldId)) quota = answer.getFieldData(row, fieldId);
    };
    const QString market = answer.getFieldData(row, marketField);
    const QString category = answer.getFieldData(row, TradeField::category);
    // The row of a board has its exchange's category, so check the board first: the exchange's own quota is in another
    // row.
    if (market.endsWith("科创板")) {
      take(quotas.xgsg_ed_shkcb, quotaField);
    } else if (market.endsWith("创业板")) {
      take(quotas.xgsg_ed_szcyb, quotaField);
      quotas.m_bcybedflag = answer.hasField(quotaField);
    } else if (market == "上海A股" || market.endsWith("上海") || category == "1") {
      take(quotas.xgsg_ed_sh, quotaField);
      take(quotas.xgsg_ed_shkcb, starField);
    } else if (market == "深圳A股" || market.endsWith("深圳") || category == "0") {
      take(quotas.xgsg_ed_sz, quotaField);
    }
  }
}
