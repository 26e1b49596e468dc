#include <random>

#include "bridge/answer.h"
#include "trading/answer_parser.h"
#include "trading/trading_session.h"

namespace {

// Lines of the table text are separated by "/".
ParseRecv parsed(QString table, const ParseOptions& options = {}, const QString& broker = {}) {
  ParseRecv parser(broker);
  parser.parseit({.keyData = table.replace("/", "\r\n") + "\r\n"}, options);
  return parser;
}

QString visibleTitles(const ParseRecv& parser) {
  QMap<int, QString> titles;
  for (const RecvField& column : parser.sFieldColstr)
    if (column.m_bvisible) titles[column.nvisibleindex] = column.m_sFieldName;
  return titles.values().join(u' ');
}

QString codesOf(const QList<GDInfo>& accounts) {
  QStringList codes;
  for (const GDInfo& account : accounts) codes << account.gddm + u':' + QString::number(account.yxgflag);
  return codes.join(u' ');
}

}  // namespace

TEST(ParseRecv, TellsWhatWentWrong) {
  const auto failure = [](const Answer& answer) {
    ParseRecv parser;
    EXPECT_FALSE(parser.parseit(answer));
    return parser.psErrorSign + u' ' + parser.psErrorNum + u' ' + parser.psErrorData +
           QString(parser.IsTimeOut(), u'!');
  };
  EXPECT_EQ(failure({7, 10001, "late"}), "S1 10001 late!");
  EXPECT_EQ(failure({6, 10001, "no"}), "S1 10001 no");
  EXPECT_EQ(failure({}), "S -1 取回空包");
  EXPECT_EQ(failure({.keyData = "-5|0|x\r\n"}), "S2 -5 x");
  EXPECT_EQ(failure({.keyData = "0|0|暂不支持此功能\r\n"}), "S2 0 暂不支持此功能");
  const ParseRecv empty = parsed("0|0|/F140|证券代码|1|");
  EXPECT_TRUE(empty.bsucflag && empty.nrownum() == 0 && empty.ncolnum() == 1);
}

TEST(ParseRecv, OrdersColumnsAndReadsCells) {
  const ParseRecv parser = parsed(
      "0|2|/F130|买卖|1|F141|名称|0|F9|证券代码|1|F125|参数|1|F1289|总数|1|F1286|位置|1|"
      "/1|東<v8q%br2>方|600000|(null)|45||/0|a\\\\b|000001|1|0|p2|");
  EXPECT_EQ(visibleTitles(parser), "证券代码 名称 参数");
  EXPECT_EQ(parser.sData[0], (QStringList{"600000", "東\n方", "1", "", "45", ""}));
  EXPECT_EQ(parser.getFieldData(1, 141), "a\\b");
  EXPECT_EQ(parser.getFieldData(0, 130), "1");
  EXPECT_EQ(parser.getFieldData(2, 130) + parser.getFieldData(0, 999), "");
  EXPECT_EQ((QList{parser.getVyrIdIndex2(130), parser.getVyrIdIndex2(125), parser.getVyrIdIndex3(125)}),
            (QList{-1, 2, 3}));
  EXPECT_EQ(parser.ntotalnum, 45);
  EXPECT_EQ(parser.strpos, "p2");
  int measured = 0;
  EXPECT_EQ(parser.maxwidth(0, [&](const QString& text) { return ++measured, text.size() * 500.0; }), 2000);
  EXPECT_EQ(measured, 2);
}

TEST(ParseRecv, AColumnIsAsWideAsItsWidestCellNotItsLongest) {
  const auto widthOf = [](const QString& text) {
    double width = 0;
    for (const QChar each : text) width += each.isDigit() ? 10 : each.unicode() > 0xff ? 16 : 5;
    return width;
  };
  EXPECT_EQ(parsed("0|2|/F144|量|1|/-1.50|/1000|").maxwidth(0, widthOf), 40);
  EXPECT_EQ(parsed("0|2|/F144|量|1|/已报待撤|/20240103|").maxwidth(0, widthOf), 80);
}

TEST(ParseRecv, VariantsHideAndAddColumns) {
  const QString table = "0|1|/F114|a|1|F173|b|1|F965|c|1|F5899|d|1|F958|e|1|/1|2|3|x  y|5|";
  using enum ParseVariant;
  const std::pair<ParseVariant, QString> cases[] = {
      {plain, "a b c d e"},     {newShares, "a b d e"},      {holdings, "a b c e"},
      {withoutSeat, "a c d e"}, {subscriptions, "b c d e"},  {subscriptionForm, "a b 申购数量 申购额度 c d e"},
      {shortHoldings, "c"},     {titledByCaller, "席位 c e"}};
  for (const auto& [variant, titles] : cases)
    EXPECT_EQ(visibleTitles(parsed(table, {variant, {{173, "席位"}}})), titles) << int(variant);
  EXPECT_EQ(parsed(table, {preformatted}).getFieldData(0, 5899), "x    y");
}

TEST(ParseRecv, BearsNoise) {
  const QString table = "0|2|\r\nF140|证券代码|1|F1289|n|1|F123|g|1|\r\n600000|9|A|\r\n1|\\\\|<v8q&br1>|\r\n";
  std::mt19937 random(1);
  for (int round = 0; round < 2000; ++round) {
    QString damaged = table;
    for (int change = 0; change < 3; ++change)
      damaged.replace(random() % damaged.size(), random() % 3, table.mid(random() % table.size(), random() % 4));
    ParseRecv parser;
    parser.parseit({.keyData = damaged}, {ParseVariant(round % 11)});
    for (const QStringList& row : parser.sData) ASSERT_EQ(row.size(), parser.ncolnum());
    VyrTC50ClientInfo().UpdateGdInfos(parser);
  }
}

TEST(TradingSession, SortsShareholdersBySideAndFundsAccount) {
  VyrTC50ClientInfo session;
  session.mainzjzh = {.account = "1001"};
  session.subzjzh = {{.account = "1002"}, {.account = "2001", .accountname = "李四", .xyjyflag = 1}};
  session.curptzjzh = "1001";
  session.curxyzjzh = "2001";
  const QString columns = "/F123|a|1|F125|b|1|F121|c|1|F281|d|1|F246|e|1|";
  EXPECT_FALSE(session.UpdateGdInfos(parsed("-1|0|no")));
  EXPECT_TRUE(session.UpdateGdInfos(parsed("0|8|" + columns +
                                           "/A1|0|1001|0||/A1|0|0|0||/A1|0|1002|0||/X|255||0||/Y|1||7||"
                                           "/B1|1||0|0|/B2|1|1002|0|1|/J|12||0||")));
  EXPECT_TRUE(session.UpdateGdInfos(parsed("0|1|" + columns + "/E1|1||1||")));

  EXPECT_EQ(codesOf(session.gdinfo), "A1:1 A1:0 A1:1 B1:0 B2:1 J:1");
  EXPECT_EQ(codesOf(session.GetGdInfos(HostType::ordinary)), "A1:1 A1:0 B1:0 J:1");
  EXPECT_EQ(codesOf(session.GetGdInfos(HostType::credit)), "E1:1");
  EXPECT_EQ(codesOf(session.GetGdInfosBjsflag(HostType::ordinary, true)), "J:1");
  EXPECT_EQ(session.GetGddm3(1, HostType::ordinary)->gddm, "B2");
  EXPECT_FALSE(session.GetGddm2(40, HostType::ordinary));
  const GDInfo neeq = *session.GetGddm("J", HostType::ordinary);
  EXPECT_EQ(neeq.GetGdDescribe() + u',' + neeq.GetGdDescribe3(true), "股转A J,京A J");
  EXPECT_EQ(session.GetFormatComboZjzh("VYR", session.subzjzh[1]), "2001  李四 (信用)");
}
