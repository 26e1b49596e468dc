/*
 * Holds the rules that tell the lists of orders apart: which query each one sends, with which
 * fields, and which rows of the answer it keeps. `CancelMode::ofFrameId` reads the kind of list
 * from a frame's id, and `orderListsOf` maps that kind to a pair of lists, from which `m_bdrwtcx`
 * picks one. `orderListQuery` adds account, board and date fields to the function of that list.
 * When the answer comes, `getCXInfo` filters its rows and prepares them for display. A `WTtag`
 * other than 0 has no query here.
 */
#include "ui/trading/cancel/cancel_queries.h"

#include "platform/base/values.h"
#include "settings/broker_codes.h"
#include "trading/trade_fields.h"

namespace {

// `index` goes to the grid as its type of display, `function` into the request. An empty `feature`
// means that the request gets no such field from this table.
struct OrderList {
  int index, function;
  QStringView feature{};
};

// The orders that can be cancelled, and all of the day.
std::pair<OrderList, OrderList> orderListsOf(const CancelMode& mode) {
  constexpr OrderList kToday{12, 1102};
  switch (mode.m_ncdType) {
    case CancelKind::collateral: return {{120, 3260}, kToday};
    case CancelKind::afterHours:
      if (mode.m_bcybphwtflag) return {{170, 1560, u"PC.Stock.cdcx_cybph"}, {169, 1560, u"PC.Stock.drwtcx_cybph"}};
      return {{138, 1544, u"PC.Stock.KCB_wtcd"}, {135, 1544, u"PC.Stock.Drwtcx_kcb"}};
    case CancelKind::shanghaiConnect: return {{200, 1460, u"PC.StockHGT.CDCX"}, {199, 1462, u"PC.StockHGT.DRWTCX"}};
    case CancelKind::shenzhenConnect: return {{202, 1460, u"PC.StockSGT.CDCX"}, {201, 1462, u"PC.StockSGT.DRWTCX"}};
    case CancelKind::neeq: return {{209, 1412, u"PC.Stock.XSBWTCD"}, {208, 1414}};
    case CancelKind::beijing: return {{219, 1412, u"PC.Stock.XSBWTCD_bjs"}, {218, 1414}};
    default: return {{7, 1100}, kToday};
  }
}

OrderList orderListOf(const CancelMode& mode) {
  return mode.m_bdrwtcx ? orderListsOf(mode).second : orderListsOf(mode).first;
}

// Of the NEEQ or of Beijing: these lists reach into the past.
bool isBoardHistory(const CancelMode& mode) {
  return mode.m_bdrwtcx && (mode.m_ncdType == CancelKind::neeq || mode.m_ncdType == CancelKind::beijing);
}

RequestFields todaysOrderFields(const CancelMode& mode) {
  using namespace edition;
  constexpr QLatin1String kExtendedListBroker("VUTO");
  RequestFields fields;
  // The subscription list takes precedence, so it sends "1" at the extended broker too, even with
  // `m_bdrwtcxex`. Other brokers get no selector for their ordinary list.
  if (mode.m_bxgsgflag)
    fields.append({OrderListField::selector, "1"});
  else if (mode.broker == kExtendedListBroker)
    fields.append({OrderListField::selector, mode.m_bdrwtcxex ? QString("2") : "1"});
  const bool isBlank =
      isOneOf(mode.broker, {VUJI, VUKA}) || (mode.broker == VUGE && mode.m_nhostype == HostType::credit);
  fields.append({OrderListField::scope, isBlank ? QString("") : "1"});
  return fields;
}

bool isListedOrder(const TradeRow& row, const CancelMode& mode) {
  using namespace OrderListField;
  // What is already cancelled or completely filled leaves the after-hours list of cancellable
  // orders: 500 ordered and 500 filled is dropped, 500 and 200 stays.
  if (mode.m_ncdType == CancelKind::afterHours && !mode.m_bdrwtcx)
    return intOf(row.text(isCancel)) != 1 && longOf(row.text(quantity)) != longOf(row.text(filled));
  if (mode.m_bxgsgflag && mode.broker != edition::VUKA)
    return (row.text(business) == "新股配售" || row.text(business) == "配售申购") && intOf(row.text(side)) == 0;
  return true;
}

}  // namespace

// Broker, host type and `WTtag` can't be read from the id and keep their defaults, so the caller
// has to set them where they matter. "ComboJY_XGSGWT" ends with "WT" and sets both `m_bdrwtcx` and
// `m_bxgsgflag`, but holds none of the parts below and keeps the default kind.
CancelMode CancelMode::ofFrameId(const QString& id) {
  using enum CancelKind;
  const std::pair<QStringView, CancelKind> kinds[] = {
      {u"_DBPHZ", collateral},    {u"_PH", afterHours}, {u"_CybPH", afterHours}, {u"_HGT", shanghaiConnect},
      {u"_SGT", shenzhenConnect}, {u"_XSB", neeq},      {u"_BJS", beijing}};
  CancelMode mode{
      .m_bdrwtcx = id.endsWith("WT"), .m_bcybphwtflag = id.contains("_CybPH"), .m_bxgsgflag = id == "ComboJY_XGSGWT"};
  // The loop doesn't stop at a match, so the last matching part in the table would win. "_CybPH"
  // doesn't contain "_PH", which keeps these two apart.
  for (const auto& [part, kind] : kinds)
    if (id.contains(part)) mode.m_ncdType = kind;
  return mode;
}

int CancelMode::GetQueryindexFromTag() const { return WTtag == 0 ? orderListOf(*this).index : 0; }

bool CancelMode::IsLscxFlag() const {
  if (WTtag != 0) return false;
  // The user chooses the range for the cancellable collateral orders, and for the board histories
  // at VUKA. At other brokers these histories have a fixed range, which is why `hasPastOrders`
  // asks for them separately.
  return (m_ncdType == CancelKind::collateral && !m_bdrwtcx) || (isBoardHistory(*this) && broker == edition::VUKA);
}

bool CancelMode::hasPastOrders() const { return IsLscxFlag() || isBoardHistory(*this); }

bool CancelMode::IsGGTFlag() const {
  return WTtag == 0 && (m_ncdType == CancelKind::shanghaiConnect || m_ncdType == CancelKind::shenzhenConnect);
}

// Without a category the grid creates its request with the other call, which takes none. Beijing
// shares the account category of the NEEQ.
std::optional<int> CancelMode::category() const {
  switch (m_ncdType) {
    case CancelKind::shanghaiConnect: return AccountCategory::shanghaiConnect;
    case CancelKind::shenzhenConnect: return AccountCategory::shenzhenConnect;
    case CancelKind::neeq:
    case CancelKind::beijing: return AccountCategory::neeqYuan;
    default: return std::nullopt;
  }
}

QString CancelMode::featureId() const {
  // The histories of the two boards have no feature in the table because it depends on the broker.
  // Beijing at VUKA, for example, gives "PC.Stock.XSBLSWTCX_bjs".
  if (!isBoardHistory(*this)) return orderListOf(*this).feature.toString();
  const QString list = broker == edition::VUKA   ? QString("PC.Stock.XSBLSWTCX")
                       : broker == edition::VEPU ? QString("PC.Stock.XSBWTCX")
                                                 : QString("PC.Stock.XSBWTCXEX");
  return m_ncdType == CancelKind::beijing ? list + "_bjs" : list;
}

std::optional<OrderListQuery> orderListQuery(const CancelMode& mode, const DateSave& chosen, const QDate& today) {
  using namespace OrderListField;
  constexpr int kTodaysOrders = 12, kHistoryDays = 100;
  if (mode.WTtag != 0) return std::nullopt;
  const OrderList list = orderListOf(mode);
  RequestFields fields{{TradeField::paging, "P"}};
  // `kTodaysOrders` must equal the index of `kToday` in `orderListsOf`; otherwise the general list
  // of the day loses its selector and scope.
  if (list.index == kTodaysOrders) fields += todaysOrderFields(mode);
  if (mode.IsGGTFlag())
    fields.append({connectBoard, mode.m_ncdType == CancelKind::shanghaiConnect ? QString("8") : "12"});
  if (!mode.featureId().isEmpty()) fields.append({feature, mode.featureId()});
  // The chosen dates are numbers in the form yyyyMMdd, the same as the text made from `today`
  // below. Without a choice, a board history runs from 100 days before `today` up to it.
  if (mode.IsLscxFlag())
    fields += {{startDate, QString::number(chosen.nStartDate)}, {endDate, QString::number(chosen.nEndDate)}};
  else if (isBoardHistory(mode))
    fields += {{endDate, today.toString("yyyyMMdd")}, {startDate, today.addDays(-kHistoryDays).toString("yyyyMMdd")}};
  return OrderListQuery{list.function, fields};
}

TradeRows getCXInfo(const ParseRecv& answer, const CancelMode& mode) {
  constexpr int kCurrencies[] = {132, 277}, kProductNote = 1217;
  TradeRows rows = rowsOf(answer);
  // Filtering comes first, so that only rows which stay get a tone and readable texts. The grid
  // takes the accent of its cancel question from this tone.
  std::erase_if(rows, [&](const TradeRowPtr& row) { return !isListedOrder(*row, mode); });
  for (const TradeRowPtr& row : rows) {
    row->tone = toneOfSide(row->text(OrderListField::side));
    for (const int field : kCurrencies)
      if (row->has(field)) row->set(field, GetBzStr(row->text(field)));
    // This overload of `replace` takes plain text, not a pattern: it looks for a backslash
    // followed by an s or S, so the text "A\sB" becomes "A B".
    if (row->has(kProductNote))
      row->set(kProductNote, row->text(kProductNote).replace("\\s", " ", Qt::CaseInsensitive));
  }
  return rows;
}
