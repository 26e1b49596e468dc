// The pure parts of the query list: its catalogue, its rows, and the sums of an account.
#include <gtest/gtest.h>

#include "support/trade_tables.h"
#include "ui/trading/query/account_summary.h"
#include "ui/trading/query/query_catalogue.h"
#include "ui/trading/query/query_rows.h"
#include "ui/trading/query/repayment_priority.h"
#include "ui/trading/query/shareholder_list.h"

namespace {

// "1104 126=1 127=2": the fields by their numbers, but for the usual 1207.
QString queryText(const QString& runTag, const QString& broker, QueryInput input = {}) {
  // The broker, the day and both dates are set here whatever a case brings. So 126=1 127=2 in an
  // expected text means that the given dates went through unchanged, while 126=20240131
  // 127=20240510 is a span counted back from today: May 10 is day 131 of 2024 and January 31 is
  // day 31, 100 days earlier.
  input.broker = broker;
  input.today = QDate(2024, 5, 10);
  input.nStartDate = 1;
  input.nEndDate = 2;
  const QuerySetup list = QuerySetup::ofRunTag(runTag);
  TradeQuery query = tradeQuery(list.GetQueryindexFromTag(broker), list, input);
  // Sorted by number, so that an expected text does not depend on the order in which the fields
  // were added.
  std::ranges::sort(query.fields, {}, &RequestField::fieldId);
  // Where no request can be made the function is 0 and the hint follows it directly, as for the
  // code 60000, which has five digits instead of six.
  QString text = QString::number(query.function) + query.hint;
  for (const RequestField& field : query.fields)
    if (field != RequestField{1207, "P"}) text += QString(" %1=%2").arg(field.fieldId).arg(field.value);
  return text;
}

// An empty cell still brings its separator, so a surplus row shows beside others even if it has
// nothing in this field.
QString cellsOf(const TradeRows& rows, int field) {
  QStringList cells;
  for (const TradeRowPtr& row : rows) cells << row->text(field);
  return cells.join(u' ');
}

}  // namespace

TEST(QueryCatalogue, RequestsFollowListAndBroker) {
  // Some cases differ in one thing only, to show what a request turns on: for 2,57,0 the same
  // input puts startIndex into 1207 for VYR but position for VIBU, and 0,193,1 lacks the dates
  // that 2,193,1 sends.
  const struct {
    QString runTag, broker, request;
    QueryInput input{};
  } cases[] = {
      {"2,146,0", "VYR", "1114"},
      {"2,146,1", "VUKA", "1230 362=PC.Credit.zjgf"},
      {"2,6,0,0,0,0,1", "VUNTAR", "1458 362=PC.StockHGT.GFCX 397=8"},
      {"2,243,0,0,0,0,2", "VYR", "1478 126=1 127=2 362=PC.StockSGT.GFJSMXCX"},
      {"2,6,1,0,0,0,7,0,1", "VYR", "1114 123= 125= 362=PC.Credit.NEWGZSell_bjs"},
      {"2,6,0,0,0,0,5", "VEPU", "1114 113=2 123= 125=-1 130=94 362=PC.Stock.bj_phdzjymr"},
      {"2,211,0,0,0,0,3", "VYR", "1416 126=20240131 127=20240510 362=PC.Stock.XSBCJCX"},
      {"2,211,1", "VUGE", "1108 113="},
      {"2,124,0,0,0,0,11", "VUMO", "1394 123= 125= 362=PC.Stock.GzPLXJ_bjs"},
      {"2,220,1,0,0,0,12", "VYR", "1408 113=0 130=0 362=PC.Credit.bj_yxmr_bjs"},
      {"2,221,0,0,0,0,4,0,1", "VYR", "1404 113=92 123= 125=0 130=92 362=PC.Stock.bj_hbqrmc"},
      {"2,60,0", "VUGE", "514 126=1 127=2 132=0 1207= 1286= 1287=1 1288=300 1289=900000"},
      {"2,57,0", "VYR", "1104 126=1 127=2 1207=5", {.startIndex = 5, .position = "X"}},
      {"2,57,0", "VIBU", "1104 126=1 127=2 1207=X", {.startIndex = 5, .position = "X"}},
      {"2,143,0", "VYR", "902 126=1 127=2 132=-1 1101= 1207=0"},
      {"2,143,0", "VYR", "0没有对应的银行信息", {.bank = "", .whyNoBank = "没有对应的银行信息"}},
      {"2,258,0", "VYR", "0请输入6位证券代码", {.code = "60000"}},
      {"2,258,0", "VUKA", "182 391=600000 4188=10072", {.code = "600000"}},
      {"2,134,0", "VYR", "1548 362=MAC.Own", {.menuFeatureID = "MAC.Own"}},
      {"2,10,0", "VUKA", "104 113=0 132=-1 362=PC.Stock.zjgf", {.menuFeatureID = "MAC.Own"}},
      {"2,11,1", "VYR", "0"},
      {"2,14,1", "VETU", "3220 126=1 127=2 140=a", {.code = ""}},
      {"2,20,1", "VUKA", "3246 126=0 127=0 130=76"},
      {"2,20,1", "VETU", "3248"},
      {"2,29,1", "VUGE", "3318 113=3"},
      {"2,8,1", "VOBE", "0"},
      {"2,8,1", "VOBE", "3242 166=0 298=20002", {.m_strdbpdfkhh = "20002"}},
      {"2,8,1", "VUKA", "3202 130=74 166=1", {.m_nHZFX = 1}},
      {"2,195,1,0,0,22", "VYR", "3204 130=75"},
      {"2,193,1", "VOBE", "3324 113=0 126=1 127=2 362=CHROM,XYHYZQ"},
      {"0,193,1", "VOBE", "3324 113=0 362=CHROM,XYHYZQ"},
  };
  for (const auto& one : cases)
    EXPECT_EQ(queryText(one.runTag, one.broker, one.input), one.request) << qPrintable(one.runTag + one.broker);
}

TEST(QueryCatalogue, LimitsTheDatesOfHistories) {
  // 2024 is a leap year: from January 1 it is 61 days to March 2 and 60 to March 1, so the limit
  // itself is still allowed.
  EXPECT_EQ(faultOfDateRange(57, "VUGE", 20240101, 20240302), "查询间隔不能大于60天");
  EXPECT_EQ(faultOfDateRange(57, "VUGE", 20240101, 20240301), "");
  EXPECT_EQ(faultOfDateRange(57, "VYR", 20220101, 20240301), "查询间隔不能大于365天");
  // The same two years and more pass for another broker or another list; the sum is empty only if
  // both faults are.
  EXPECT_EQ(faultOfDateRange(57, "VUJI", 20220101, 20240301) + faultOfDateRange(142, "VYR", 20220101, 20240301), "");
  // Dates in the wrong order are refused even for the broker that has no limit on the span.
  EXPECT_EQ(faultOfDateRange(57, "VUJI", 20240102, 20240101), "时间设置错误");
}

TEST(QueryRows, LeavesOutWhatIsNoFillAndWordsTheCells) {
  // Only the first row has a text in 1217, so "a b" without a trailing space proves that the other
  // four are left out: a cancellation, a 1 in 167, a negative number in 146 and a negative
  // quantity in 152. For VUKA the rows with the currencies 1 and 9 stay, and 9, which has no
  // wording, is shown as it is.
  const QStringList rows = {"1|买入|100|0|0|a\\\\sb", "2|撤买|100|0|0|", "3|卖出|100|1|1|", "-4|买入|100|0|0|",
                            "5|买入|-1|0|9|"};
  const QString columns = "146 131 152 167 132 1217";
  const QuerySetup fills = QuerySetup::ofRunTag("2,211,0");
  EXPECT_EQ(cellsOf(queryRows(fills, tableOf(columns, rows)), 1217), "a b");
  EXPECT_EQ(cellsOf(queryRows(fills, tableOf(columns, rows, "VUKA")), 132), "人民币 美元 9");
  EXPECT_EQ(cellsOf(queryRows(fills, tableOf(columns, rows, "VUKA"), {.currency = 1}), 146), "3");

  // The last row names no market in 101 and therefore appears in neither of the two lists.
  const ParseRecv abroad = tableOf("140 101", {"00700|HKEX", "ABC|USEX", "600000|"});
  EXPECT_EQ(cellsOf(queryRows({.WTtag2 = 6, .m_ngmgflag = MarketFilter::hongKong}, abroad), 140), "00700");
  EXPECT_EQ(cellsOf(queryRows({.WTtag2 = 6, .m_ngmgflag = MarketFilter::unitedStates}, abroad), 140), "ABC");
}

TEST(QueryRows, AStatementHasTheColourInItsAmount) {
  const auto toned = [](int kind) {
    QStringList fields;
    for (const TradeColumn& column : queryColumns({.WTtag2 = kind}, tableOf("140 131 303", {"600000|买入|-9"})))
      if (column.hasTone) fields << QString::number(column.ncolid);
    return fields.join(u' ');
  };
  EXPECT_EQ(toned(QueryKind::fundsFlow), "303");
  EXPECT_EQ(toned(QueryKind::todaysFills), "131");
}

TEST(QueryRows, ReadsQuotasByBoard) {
  // One save serves all three answers and starts with a 9, so each expected 0 shows that a quota
  // missing from an answer is reset and not left over from the one before.
  DateSave save{.xgsg_ed_sz = "9"};
  const auto quotas = [&](const ParseRecv& answer) {
    readQuotas(answer, save);
    return QStringList{save.xgsg_ed_sh, save.xgsg_ed_sz, save.xgsg_ed_shkcb, save.xgsg_ed_szcyb}.join(u' ');
  };
  // This broker gives both Shanghai quotas in one row; the next answer has a row for each board,
  // told apart by the name in 101.
  EXPECT_EQ(quotas(tableOf("125 5543 965", {"1|1000|500"}, "VOBE")), "1000 0 500 0");
  EXPECT_EQ(quotas(tableOf("125 101 5774", {"1|上海A股|1", "1|科创板|2", "0|深圳A股|3", "0|创业板|4"})), "1 3 2 4");
  EXPECT_EQ(quotas(ParseRecv()), "0 0 0 0");
}

TEST(AccountSummary, PositionsCountInTheirCurrency) {
  VyrTC50ClientInfo session;
  session.gdinfo = {{.gddm = "B1", .zhlb = 2}};
  const AccountSummary account{session};
  const QString columns = "205 204 213 132 125 123";
  // The last row has neither a currency nor a category of its own; its shareholder B1 has category
  // 2 in the session, which takes its 30 to money[2].
  const ParseRecv positions = tableOf(columns, {"1000|7||人民币|1|", "500|-2|10|0|1|", "200|1||HKD|3|", "30|0||||B1"});
  st_zjgfinfo sums{};
  account.GetGfcxInfo(positions, sums);
  const st_zjgfinfo money = account.getCXInfo(tableOf("132 301 161 280", {"0|100|10|5"}), sums);
  // The total of 615 is the market value of 500 plus the 100, 10 and 5 of the funds, and the
  // profit of 5 is 7 less 2. The outer parentheses keep the commas of the arrays from splitting
  // the macro's arguments.
  EXPECT_EQ((std::array{money[0].zsz, money[0].zzc, money[0].fdyk, money[1].zzc, money[2].zzc}),
            (std::array{500.0, 615.0, 5.0, 200.0, 30.0}));

  account.GetGfcxInfo(tableOf(columns, {"800|0||0|1|"}), sums);
  EXPECT_EQ(sums[0].zzc, 800) << "in place of the former positions";
}

TEST(AccountSummary, OneBrokerAddsTheAssetsOfAllAccounts) {
  VyrTC50ClientInfo session;
  session.curptzjzh = "10001";
  const ParseRecv funds = tableOf("121 132 300 301 3 4 5 205 310",
                                  {"10002|0|1|1|||||70", "10003|5|1|1|||||9", "10001|0|20|10||||40|50"}, "VUTE");
  // The total adds field 310 of 10002 and 10001, 70 + 50 = 120, and passes over 10003, whose
  // currency is 5. Available money and market value come from the row of the current account
  // alone.
  const CurrencyFunds yuan = AccountSummary{session}.getCXInfo(funds, {})[0];
  EXPECT_EQ((std::array{yuan.keyong, yuan.zsz, yuan.zzc}), (std::array{10.0, 40.0, 120.0}));
}

TEST(AccountSummary, OnlyTotalsOfCreditAccountsFollowTheBranchsFile) {
  VyrTC50ClientInfo session;
  session.gtzzc = true;
  const ParseRecv funds = tableOf("132 301 310", {"0|100|70"});
  EXPECT_EQ((AccountSummary{session, HostType::credit}.getCXInfo(funds, {})[0].zzc), 70);
  EXPECT_EQ((AccountSummary{session, HostType::ordinary}.getCXInfo(funds, {})[0].zzc), 100);
}

TEST(ShareholderList, MarksCreditAndMainAccounts) {
  VyrTC50ClientInfo session;
  session.curxyzjzh = session.mainzjzh.account = "20001";
  session.xygdinfo = {{.gddm = "E1", .zhlb = 1, .xyjyflag = 1, .yxgflag = 1}, {.gddm = "X", .zhlb = 61, .xyjyflag = 1}};
  const TradeRows rows = GetGdInfo(session, HostType::credit, "VYR");
  // A row for the second entry, whose zhlb is 61, would put a space into each of the three joined
  // texts.
  EXPECT_EQ(cellsOf(rows, 123) + cellsOf(rows, 101) + cellsOf(rows, 121), "E1(信用)(主)沪A股东20001");
}

TEST(RepaymentPriority, GivenAwayPrioritiesAreClearedFirst) {
  // Each entry has its key, the priority it has now and the one chosen for it.
  const QList<ContractPriority> swapped = {{"a=", 1, 2}, {"b=", 2, 1}, {"c=", 0, 0}};
  // Since a wants the 2 that b holds and b the 1 that a holds, both are set to 0 before either
  // gets its new number, so no two contracts share one at any step. The unchanged c is not
  // written.
  EXPECT_EQ(SaveYxjSz(swapped), "b=0;a=0;a=2;b=1");
  EXPECT_EQ(SaveYxjSz({{"a=", 1, 0}, {"c=", 0, 0}}), "a=0");
  EXPECT_EQ(ClearAllYxjSz(swapped), "a=0;b=0");
  // Renumbering clears every contract, even c, which has no priority, and then counts from 1 in
  // the order of the list.
  EXPECT_EQ(SxYxjSz(swapped), "a=0;b=0;c=0;a=1;b=2;c=3");
}
