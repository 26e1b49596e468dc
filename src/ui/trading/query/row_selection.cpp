// Clicks on the rows of a query list, and what the order tickets get of a row.
#include "platform/base/activity.h"
#include "platform/base/values.h"
#include "securities/account_kinds.h"
#include "securities/market_numbers.h"
#include "settings/broker_codes.h"
#include "trading/trade_fields.h"
#include "trading/trading_core.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/core/order_book_fetch.h"
#include "ui/shell/shell_notices.h"
#include "ui/trading/query/query_list.h"
#include "ui/trading/ticket_notices.h"
#include "ui/trading/trade_alerts.h"
#include "ui/widgets/windows/window_host.h"

namespace {

constexpr int kMarketUnknown = -1, kShenzhenBInHongKong = 43;
constexpr int kIssuePhaseField = 1227;  // has no column; not 0 while prices are inquired

// Takes the index of a request, not a kind: kind 8 of a credit list stands for 111, which is
// listed here, while 8 is not.
bool listsSecurities(int queryIndex) {
  static const QList<int> indexes = {6, 106, 109, 110, 111, 112, 114, 124, 146, 156, 157, 164, 165, 194, 220, 221};
  return indexes.contains(queryIndex);
}

// Puts the cells in the order of their visible places, not in that of the answer. Fields with a
// negative place are left out, and a place that no field claims stays empty: places 2, -1 and 0
// give three cells, the middle one empty.
QStringList visibleCells(const ParseRecv& answer, int row) {
  QStringList cells;
  for (const RecvField& field : answer.sFieldColstr) {
    if (field.nvisibleindex < 0) continue;
    if (cells.size() <= field.nvisibleindex) cells.resize(field.nvisibleindex + 1);
    cells[field.nvisibleindex] = answer.sData.value(row).value(field.index);
  }
  return cells;
}

void nameColumnsOfNewShare(DateSave& save, const ParseRecv& answer, const QueryFields& fields) {
  // Pairs each member that holds a column with the field to be looked for. Numbers that differ
  // between answers come from the QueryFields, the others are fixed. A further column needs only a
  // further pair.
  const std::pair<int DateSave::*, int> columns[] = {{&DateSave::m_nxgsg_sgjgindex, fields.issuePrice},
                                                     {&DateSave::m_nxgsg_sgxxindex, fields.leastQuantity},
                                                     {&DateSave::m_nxgsg_sgsxindex, fields.mostQuantity},
                                                     {&DateSave::m_nxgsg_msgsindex, 133},
                                                     {&DateSave::m_nxgsg_zhlbindex, TradeField::category},
                                                     {&DateSave::m_nxgsg_sclbindex, TradeField::marketName},
                                                     {&DateSave::m_nxgsg_zdksindex, fields.quantity},
                                                     {&DateSave::m_nxgsg_kcbxgsgedindex, TradeField::subscriptionQuota},
                                                     {&DateSave::m_nxgsg_jgxxindex, fields.lowestPrice},
                                                     {&DateSave::m_nxgsg_jgsxindex, fields.highestPrice},
                                                     {&DateSave::m_nxgsg_fxztindex, 147},
                                                     {&DateSave::m_nxgsg_fxrqindex, fields.issueDate},
                                                     {&DateSave::m_nxgsg_ksrqindex, 126},
                                                     {&DateSave::m_nxgsg_zzrqindex, 127}};
  for (const auto& [column, fieldId] : columns) save.*column = answer.getVyrIdIndex2(fieldId);
}

// The row's own category wins; the market's name is read only where there is none. A name that
// begins with 上海 but ends with 创业板 counts as Shenzhen, and so does an unknown or empty name.
QString categoryOfCollateral(const TradeRow& row) {
  if (row.has(TradeField::category)) return row.text(TradeField::category);
  const QString market = row.text(TradeField::marketName);
  const bool isShanghai = (market.startsWith("上海") || market.startsWith("科创板")) && !market.endsWith("创业板");
  return QString::number(isShanghai ? AccountCategory::shanghaiA : AccountCategory::shenzhenA);
}

// The last check before a security is handed to a ticket. A Connect list takes five-character
// codes of Hong Kong, another list six-character codes of the markets named here. An unknown
// market is in neither set, so a row whose market was not found stops here.
bool canTicketTake(const QString& code, int market, const QuerySetup& list) {
  using namespace securities;
  if (list.IsGGTFlag()) return code.size() == 5 && (market == kHongKong || market == kHongKongConnect);
  return code.size() == 6 &&
         QList{kShenzhen, kShanghai, kBeijing, kShenzhenBInHongKong, kEquitiesExchange}.contains(market);
}

}  // namespace

// --- clicks ---

void ETradeUserInfoView::singleClick(const TradeRowPtr& row, int field) {
  // The field is bound now, because the editor hands back only the row and the text.
  const Callback<TradeRowPtr, QString> keep(this, &ETradeUserInfoView::keepEdit, field);
  if (kind() == QueryKind::subscriptions && field == m_fields.quantity) {
    // Without a quota the quantity can't be edited, except at one broker.
    if (quotaOf(*row) > 0 || isFor(edition::VUKA)) editCell(row, field, {.maxLength = 9}, keep);
  } else if (kind() == QueryKind::priorities && field == m_fields.priority) {
    editCell(row, field, {.maxLength = 6}, keep);
  } else if (m_setup.IsHasBotViewBar()) {
    OperClickbut(row, field);
  } else if (m_setup.m_bxgcbjflag && field == TradeField::costPrice) {
    // Unlike the edits above, a new cost price is not kept in the row: it leads to a question and
    // a request of its own.
    OnXgCbj2(row);
  }
}

void ETradeUserInfoView::doubleClick(const TradeRowPtr& row) {
  // On the list of extensions a double click acts on the contract, as a batch of one row;
  // elsewhere it picks the row for a ticket.
  if (kind() != QueryKind::extensions) return OnDSelRow(row);
  OnHyZqEx({row});
}

// --- a security for a ticket ---

int ETradeUserInfoView::marketOf(const TradeRow& row) const {
  constexpr int boardInHongKong = 38;
  // Without a category in the row, the board of the list is all that tells the market.
  if (!row.has(TradeField::category) && m_setup.IsBjsOrXsbFlag())
    return m_setup.isNeeq() ? securities::kEquitiesExchange : securities::kBeijing;
  const int category = intOf(row.text(TradeField::category));
  // The record is looked up under Shenzhen. A B share counts as moved only if that record has the
  // row's category and the type 38 as well; otherwise the grid's common rule decides.
  const auto structure = VyrJyCoreV2::sharedInstance().GetScStructInfo(row.text(m_fields.code), securities::kShenzhen);
  const bool hasMoved = structure && structure->nzhlb == category && structure->ntype == boardInHongKong;
  return category == AccountCategory::shenzhenB && hasMoved ? kShenzhenBInHongKong : TradeGrid::marketOf(row);
}

// Gathers what a ticket needs of a row: the security itself, and a DateSave with the row's account
// data and the columns in which the answer keeps the rest. An empty map means that the list holds
// no securities or the row has no code; OnDSelRow relies on this.
QVariantMap ETradeUserInfoView::selectionOf(const TradeRow& row) const {
  const int index = queryIndex();
  if (!listsSecurities(index) || !row.has(m_fields.code)) return {};

  // Works on a copy: what the bar view has kept goes along, and its own record stays unchanged.
  DateSave save = barView()->saveDate;
  save.m_nzqdmindex = m_pParsers.getVyrIdIndex2(m_fields.code);
  save.m_nxgsg_nameindex = m_pParsers.getVyrIdIndex2(m_fields.name);
  save.xwdm = row.text(TradeField::seat);
  save.strgddm = row.text(TradeField::shareholder);
  save.nzhlb = intOf(row.text(TradeField::category));

  const QString code = row.text(m_fields.code), market = QString::number(marketOf(row));
  // Both market entries start with the same value, and userselflag with 0. OnHQMmpRecive replaces
  // all three once the user has picked the row.
  QVariantMap selection{{"ZQCODE", code},
                        {"ZQNAME", row.text(m_fields.name)},
                        {"SETCODE", market},
                        {"ZQSETCODE", market},
                        {"userselflag", QString("0")},
                        {"querytag", QString::number(index)},
                        {"hosttype", QString::number(int(side()))}};
  if (index == QueryKind::collateral) {
    save.m_nkmslindex = m_pParsers.getVyrIdIndex2(TradeField::availableQuantity);
    save.DBPHZ_ptgddm = save.strgddm;
    save.DBPHZ_zhlb = categoryOfCollateral(row);
    selection["arrayDataDBPHZ"] = save.arrayDataDBPHZ = visibleCells(m_pParsers, row.answerRow);
  } else if (index == QueryKind::newShares || index == 194) {
    nameColumnsOfNewShare(save, m_pParsers, m_fields);
    save.arrayData = visibleCells(m_pParsers, row.answerRow);
    // Taken before the phase is appended, so it is the index of the phase: with 12 visible cells
    // it is 12, the thirteenth entry.
    save.m_nxgsg_xtparamindex = int(save.arrayData.size());
    selection["arrayData"] = save.arrayData << row.text(kIssuePhaseField);
  }
  // Must come after the branches above, as the map gets the record as it is at this moment.
  selection["saveDate"] = QVariant::fromValue(save);
  return selection;
}

// Several rows can have the same code under different shareholder accounts. The row of the given
// account wins; if there is none, or no account is given, the first row with the code is taken.
// Null when no row has the code.
TradeRowPtr ETradeUserInfoView::rowOf(const QString& code, const QString& gddm) const {
  TradeRowPtr found;
  for (const TradeRowPtr& row : showDataArray()) {
    if (row->text(m_fields.code) != code) continue;
    if (!gddm.isEmpty() && row->text(TradeField::shareholder) == gddm) return row;
    if (!found) found = row;
  }
  return found;
}

// Answers a ticket that asks by code. Nothing is posted, and userselflag stays 0, unlike after a
// double click.
QVariantMap ETradeUserInfoView::GetZqInfo(const QString& code, const QString& gddm) {
  const TradeRowPtr row = rowOf(code, gddm);
  return row ? selectionOf(*row) : QVariantMap();
}

void ETradeUserInfoView::select(const QString& code, const QString& gddm) {
  m_inTicket = {code, gddm};
  const TradeRowPtr chosen = selectedRow();  // by the user, maybe among several of this code
  const bool isOfHolder = chosen && (gddm.isEmpty() || chosen->text(TradeField::shareholder) == gddm);
  // The user's row stays selected while it fits the code and the account. Without this test his
  // second row of a code would jump back to the first, which rowOf finds when no account is given.
  if (!isOfHolder || chosen->text(m_fields.code) != code) selectRow(rowOf(code, gddm));
}

void ETradeUserInfoView::OnDSelRow(const TradeRowPtr& row) {
  if (kind() == QueryKind::contractChoice) return askAboutContract(row);
  const QVariantMap selection = selectionOf(*row);
  if (selection.isEmpty()) return;
  // What the user types next belongs to this row. Only a row that doesn't tell its market has to wait for a quote; once
  // he has gone on, it is too late.
  if (intOf(selection["ZQSETCODE"]) != kMarketUnknown) return OnHQMmpRecive({}, selection, m_account);
  // Account and last press are stored when the quote is asked for. The press is compared here, the
  // account in OnHQMmpRecive, so a late quote can't overwrite newer input or reach another
  // account.
  const auto take = [this, selection, account = m_account, press = lastPress()](const FetchedQuote& quote) {
    if (press == lastPress()) OnHQMmpRecive(quote, selection, account);
  };
  VyrCore::sharedInstance().FetchHqInfo(kMarketUnknown, textOf(selection["ZQCODE"]), 0, {this, take});
}

void ETradeUserInfoView::OnHQMmpRecive(const FetchedQuote& quote, QVariantMap selection, int account) {
  const int asked = intOf(selection["ZQSETCODE"]);
  // The row's own market wins, and the quote's is used only where the row has none and the quote
  // names a code. A row with a known market comes here with an empty quote; an unknown one without
  // an answer stays at -1 and is refused by canTicketTake.
  const int market = asked >= 0 || quote.code.isEmpty() ? asked : quote.setcode;
  if (account != m_account || !canTicketTake(textOf(selection["ZQCODE"]), market, m_setup)) return;

  if (!quote.name.isEmpty()) selection["ZQNAME"] = quote.name;
  selection["SETCODE"] = selection["ZQSETCODE"] = QString::number(market);
  selection["userselflag"] = QString("1");
  // Only the list of funds and positions posts a picked holding, with flags for the two Connect
  // boards; the other lists post a picked security without them.
  if (kind() != QueryKind::fundsAndPositions)
    return NotificationCenter::shared().post(notice::kSecurityPicked, nullptr, selection);
  selection["HGTFLAG"] = textOf(m_setup.board == QueryBoard::shanghaiConnect);
  selection["SGTFLAG"] = textOf(m_setup.board == QueryBoard::shenzhenConnect);
  NotificationCenter::shared().post(notice::kHoldingPicked, nullptr, selection);
}

// --- a contract for the repayment ticket ---

void ETradeUserInfoView::askAboutContract(const TradeRowPtr& row) {
  constexpr int contractType = 1177, owedQuantity = 5669, interest = 1170, openDate = 522;
  // Types 20 and 22 repay money, so the debt is an amount; for the others it is a quantity of
  // shares.
  const bool owesMoney = m_setup.m_nzdhy_tradetype == 20 || m_setup.m_nzdhy_tradetype == 22;
  const Fact debt =
      owesMoney ? Fact{"负债金额", row->text(m_fields.owedMoney)} : Fact{"负债数量", row->text(owedQuantity)};
  const double money = doubleOf(debt.value) + doubleOf(row->text(interest));
  // Interest is added only to an amount: 1000 and 12.5 give "1012.50", while a quantity goes on as
  // it stands. An empty amount stays empty, or the interest alone would look like the whole debt.
  // The question itself shows the debt without interest.
  const QString owed = owesMoney && !debt.value.isEmpty() ? QString::number(money, 'f', 2) : debt.value;
  const AlertText text = AlertText().list({{"证券名称", row->text(TradeField::securityName)},
                                           {"合约类型", row->text(contractType)},
                                           debt,
                                           {"开仓日期", row->text(openDate)},
                                           {"流水号", row->text(m_fields.serial)}});

  using namespace AccountCategory;
  const int category = intOf(row->text(TradeField::category));
  // For these four categories the remainder by 2 serves as the market number. It would mean
  // nothing for another category, so there the market is given as unknown.
  const bool isOfExchange = QList{shenzhenA, shanghaiA, shenzhenB, shanghaiB}.contains(category);
  // Filled before the question is shown, so the answer concerns this contract even if the rows are
  // replaced meanwhile.
  const PageMessage contract{{"MSGTYPE", QString(MessageType::chosenContract)},
                             {"WTBH", row->text(m_fields.serial)},
                             {"KCRQ", row->text(openDate)},
                             {"OWED", owed},
                             {"ZQCODE", row->text(m_fields.code)},
                             {"ZQNAME", row->text(TradeField::securityName)},
                             {"ZQSETCODE", QString::number(isOfExchange ? category % 2 : kMarketUnknown)}};
  showAlert(tradeQuestion(text, window()), this, &ETradeUserInfoView::OnSelZdhy, contract, m_account);
}

void ETradeUserInfoView::OnSelZdhy(int button, const PageMessage& contract, int account) {
  if (button != 0) return;
  // A receiver of the choice may destroy this list.
  VyrWindowController& host = VyrWindowController::sharedInstance();
  // Has to be read before the send, because window() belongs to the list. After the send only this
  // local value and the shared host are used.
  const bool isHosted = window() == &host.myWindow();
  // After a change of account the contract is not passed on, but a hosted window closes all the
  // same.
  if (account == m_account) send(vcdelegate, &VyrVCProtocol::OnPushVC, contract);
  if (isHosted) host.CloseWindow();
}
