// Requests by dictionaries: the bytes that go out, and the values that come back.
#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QJsonDocument>

#include "marketdata/list_answers.h"
#include "marketdata/order_book.h"
#include "marketdata/symbol_search.h"
#include "support/byte_fixtures.h"
#include "support/fakes/fake_core.h"
#include "support/qt_printers.h"
#include "support/test_folders.h"

namespace {

struct QuoteCall : testing::Test, Receiver {
  std::string body() const { return vyr::textAt(quotes.submitted.back()->Get("Body"), 0); }
  QVariant answered(const std::string& bytes) {
    quotes.answer(bytes);
    QCoreApplication::processEvents();
    return std::exchange(m_data, {});
  }
  static QVariantMap security(const QString& code) { return {{"ZQCODE", code}, {"ZQSETCODE", "1"}}; }

  TestFolders folders;
  vyr::test::FakeBridge fake;
  vyr::test::FakeSession& quotes = fake.connect(SessionType::quotes);
  SessionMgrBridge& bridge = fake.bridge;
  QVariant m_data;
  const SessionCallParam reply{this, [this](const Answer& answer) { m_data = answer.keyData; }};
};

}  // namespace

TEST_F(QuoteCall, AsksForColumnsByNameAndAnswersWithATable) {
  ASSERT_TRUE(bridge.GetCombHQ({{"Secu", QVariantList{security("600000")}},
                                {"WantCol", QStringList{"CLOSE", "VOL", "HYZF", "now", "ZANGSU"}},
                                {"WantCol2", QStringList{"ZTPRICE"}}},
                               0, 0, SessionType::quotes, reply));
  EXPECT_EQ(body(),
            ByteFixture(48).u16(0, 4651).u32(2, 0x20000021).u32(6, 1).u16(22, 1).i16(24, 1).text(26, "600000").bytes());
  // Two rows are promised, one and a half come.
  const QVariantList table = answered(ByteFixture(26 + 80 + 40)
                                          .u32(0, 0x20000021)
                                          .i16(24, 2)
                                          .i16(26, 1)
                                          .text(28, "600000")
                                          .text(50, "\xD6\xD0\xD6")
                                          .f32(94, 10.5f)
                                          .i32(98, 1200)
                                          .f32(102, -1.5f))
                                 .toList();
  ASSERT_EQ(table.size(), 2);
  EXPECT_EQ(table[0].toStringList(), (QStringList{"ZQSETCODE", "ZQCODE", "ZQNAME", "CLOSE", "VOL", "HYZAF"}));
  EXPECT_EQ(table[1].toStringList(), (QStringList{"1", "600000", "中", "10.5", "1200", "-1.5"}));

  ASSERT_TRUE(bridge.GetMultiHQ(
      {{"SetDomain", 6}, {"ColType", 14}, {"Startxh", 40}, {"WantNum", 20}, {"SortType", 2}, {"HASBJS", 1}}, 0, 0,
      SessionType::quotes, reply));
  EXPECT_EQ(body(),
            ByteFixture(45).u16(0, 4652).i16(2, 6).i16(15, 14).i32(17, 40).i16(21, 20).i16(23, 2).u8(44, 1).bytes());
  EXPECT_EQ(answered(ByteFixture(26).u32(0, 1)).toList().value(0).toList().size(), 3);
}

TEST_F(QuoteCall, DoesNotSendWhatCannotTravel) {
  for (const QVariantList& securities :
       {QVariantList(), QVariantList(81, security("600000")), QVariantList{security("😀")}})
    EXPECT_FALSE(bridge.GetCombHQ({{"Secu", securities}}, 0, 0, SessionType::quotes, reply)) << securities.size();
  EXPECT_FALSE(bridge.GetHQInfo(security("😀"), 0, 0, SessionType::quotes, reply));
  EXPECT_FALSE(bridge.GetSymbol({{"Code", "😀"}}, 0, 0, SessionType::quotes, reply));
  EXPECT_TRUE(quotes.submitted.empty());
}

TEST_F(QuoteCall, GivesTheBlocksOfOneSecurity) {
  QVariantMap request = security("600000");
  request.insert({{"HasHQinfo", 1}, {"HasCwinfo", 1}, {"Bspnum", 1}});
  ASSERT_TRUE(bridge.GetHQInfo(request, 0, 0, SessionType::quotes, reply));
  EXPECT_EQ(body(), ByteFixture(42).u16(0, 4650).i16(2, 1).text(4, "600000").u8(26, 1).u8(29, 1).u8(31, 1).bytes());
  const QVariantMap quote = answered(ByteFixture(476)
                                         .u8(0, 1)
                                         .u8(3, 1)
                                         .u8(5, 1)
                                         .text(10, "600000")
                                         .u8(76, 3)
                                         .f32(96 + 28, 9.5f)
                                         .f32(96 + 106, 2.5f)
                                         .f32(216 + 110, 7)
                                         .f32(456 + 10, 9.75f))
                                .toMap();
  EXPECT_EQ(quote.keys(), (QStringList{"BspInfo", "Code", "CwInfo", "HQInfo", "Setcode", "XSFlag"}));
  EXPECT_EQ(quote["HQInfo"].toMap()["Now"], 9.5f);
  EXPECT_EQ(quote["HQInfo"].toMap()["Cas_UpperPx"], 2.5f);
  EXPECT_EQ(quote["CwInfo"].toMap()["JLY"], 7.0f);
  EXPECT_EQ(quote["BspInfo"].toList()[0].toMap()["SellP"], 9.75f);
}

TEST_F(QuoteCall, GivesTradesFromAnyStart) {
  QVariantMap request = security("00700");
  request.insert({{"ZQSETCODE", 31}, {"Startxh", 40000}, {"WantNum", 5}});
  ASSERT_TRUE(bridge.GetTickInfo(request, 1, 0, SessionType::quotes, reply));
  EXPECT_EQ(body(), ByteFixture(46).u16(0, 4655).i16(2, 31).text(4, "00700").i32(30, 40000).i16(34, 5).bytes());
  const QVariantMap ticks = answered(ByteFixture(57).i16(0, 31).i16(29, 3).i32(39, 34200).u8(55, 2).u8(56, 1)).toMap();
  EXPECT_EQ(ticks["num"], 1);
  const QVariantMap tick = ticks["array"].toList().value(0).toMap();
  EXPECT_EQ((QVariantList{tick["second"], tick["hkttFlag"], tick["hkInOutFlag"], tick["inOutFlag"]}),
            (QVariantList{34200, 2, 1, 0}));
}

TEST_F(QuoteCall, TellsOfNewIssues) {
  ASSERT_TRUE(bridge.GetXGNum({{"GetGG", 1}}, 0, 0, SessionType::quotes, reply));
  EXPECT_EQ(body(), ByteFixture(48).u16(0, 4651).u32(2, 0x400000).u16(22, 1).text(26, "399001").bytes());
  EXPECT_EQ(answered(ByteFixture(98).u32(0, 0x400000).i16(24, 1).i32(94, 12'034'005)).toMap(),
            (QVariantMap{{"SGSL", 12}, {"XGSL", 34}, {"ZQSL", 5}}));

  ASSERT_TRUE(bridge.GetXGSG2(0, 0, SessionType::quotes, reply));
  const QVariantMap shares =
      answered(ByteFixture(86).i16(0, 1).i32(2, 20260105).text(12, "001205").f32(38, 8.5f)).toMap();
  EXPECT_EQ(shares["lCurDate"], 20260105);
  const QVariantMap share = shares["XGSG_Cfg"].toList().value(0).toMap();
  EXPECT_EQ(share["SGPrice"], 8.5f);
  EXPECT_FALSE(share.contains("name"));
}

TEST_F(QuoteCall, SearchesSymbols) {
  ASSERT_TRUE(bridge.GetSymbol({{"Code", "中"}, {"WantCount", 20}, {"FindSHSZ", 1}, {"FindMG", 1}, {"SetCode", 9}}, 0,
                               0, SessionType::quotes, reply));
  EXPECT_EQ(body(), ByteFixture(107).text(0, "\xD6\xD0").u8(55, 20).u8(56, 0x24).u8(66, 0x20).bytes());
  const marketdata::SymbolSearchAnswer found{.symbols = {{{2, "830799"}, "纸月重工", "ZYZG"}}};
  EXPECT_EQ(answered(*marketdata::write(found)).toList(),
            (QVariantList{QVariantMap{{"ZQCODE", "830799"}, {"ZQNAME", "纸月重工"}, {"ZQSETCODE", 2}, {"TARGET", 1}}}));
  ASSERT_TRUE(bridge.GetSymbol({{"Code", "Q"}}, 0, 0, SessionType::quotes, reply));
  EXPECT_EQ(answered("").typeId(), QMetaType::QVariantList);
  // Broken off before its first security.
  bool isUsable = true;
  const SessionCallParam asked(this, [&](const Answer& answer) { isUsable = answer.usable(); });
  ASSERT_TRUE(bridge.GetSymbol({{"Code", "Q"}}, 0, 0, SessionType::quotes, asked));
  answered(marketdata::write(found)->substr(0, 8));
  EXPECT_FALSE(isUsable);
}

TEST_F(QuoteCall, AlertsReadByTheirTypes) {
  const auto alert = [](int type, int subKind) {
    return ByteFixture(32).i16(0, 1).text(2, "600000").i16(9, type).u8(15, subKind).u8(29, 9).i16(30, 3005);
  };
  const struct {
    std::string record;
    QString reads;
  } cases[] = {
      {alert(1, 0).f32(16, 10.5f).u8(20, 4).i32(21, 100).i32(25, 50).bytes(), "拖拉机买|10.50/(100-250)×4|Up|0"},
      {alert(2, 3).f32(16, 5000).f32(20, 400).bytes(), "撤大卖量|12.50/4|Up|5"},
      {alert(2, 4).bytes(), "|0.00/0|Level|"},
      {alert(11, 0).f32(16, 3.26f).bytes(), "区间放量|3.3倍|VolumeColor|18"},
      {alert(17, 0).f32(16, 12.3f).f32(20, 50000).bytes(), "大单压盘|12.30/500|Down|20"},
      {alert(20, 1).u8(16, 5).f32(17, 9).f32(21, 70).bytes(), "打开跌停|9.00/70|Up|34"},
      {alert(20, 0).u8(16, 3).bytes(), "||Level|"},
      {alert(21, 7).f32(16, 0.0125f).f32(20, 8).bytes(), "|1.25％/+8|Level|-1"},
  };
  for (const auto& [record, reads] : cases) {
    ASSERT_TRUE(bridge.GetDeepWarn({{"XSFLAG", 2}, {"WANTNUM", 9}}, 0, 0, SessionType::quotes, reply));
    const QVariantMap entry = answered(ByteFixture(2).i16(0, 1).bytes() + record + "A,B").toList().value(0).toMap();
    EXPECT_EQ(QString("%1|%2|%3|%4")
                  .arg(entry["Description"].toString(), entry["BigVolDescription"].toString(),
                       entry["Color"].toString(), entry["WarnMoreType"].toString()),
              reads);
    EXPECT_EQ(entry["DetailTime"].toString() + entry["Name"].toString(), "09:30:05A");
  }
  EXPECT_EQ(body(), ByteFixture(24).u16(0, 4663).i32(4, -1).i32(8, 9).u8(12, 1).bytes());
  EXPECT_FALSE(bridge.GetDeepWarn({{"Secu", QVariantList(81, security("600000"))}}, 0, 0, SessionType::quotes, reply));
}

TEST_F(QuoteCall, SmallRequestsAndTheirAnswers) {
  const auto about = [](int size, int function) {
    return ByteFixture(std::size_t(size)).u16(0, function).i16(2, 1).text(4, "600000");
  };
  const auto head = [](int size) { return ByteFixture(std::size_t(size)).i16(0, 1).text(2, "600000"); };
  const struct {
    decltype(&QuoteCalls::GetTMGPX) call;
    QVariantMap param;
    std::string request, answer;
    QByteArray result;
  } cases[] = {
      {&QuoteCalls::GetTMGPX,
       {{"NUM", 5}},
       about(37, 4672).u16(26, 5).bytes(),
       head(47).i16(34, 2).f32(36, 9.5f).i32(40, 7).i16(45, 3).bytes(),
       R"({"Buy":[],"Code":"600000","MaxSeq1":0,"MaxSeq2":0,"Sell":[{"HasBig":0,"Price":9.5,"TkNum":3,"Volume":7}],"Setcode":1})"},
      {&QuoteCalls::GetTMGTK,
       {{"ISBUY", 1}, {"PRICE", "10.5"}},
       about(45, 4673).u8(26, 1).f32(27, 10.5f).i32(31, -1).u16(35, 5000).bytes(),
       head(32).i16(28, 1).u16(30, 0xFFFF).bytes(),
       R"({"Code":"600000","SIM_TMGTK":[{"Tk_Volume":-1}],"Setcode":1,"nTkBlockNo":0})"},
      {&QuoteCalls::GetZSTInfo,
       {{"DATE", 20240102}},
       about(40, 4653).i32(26, 20240102).bytes(),
       head(53).i16(33, 1).i16(35, 570).u32(45, 4000000000u).bytes(),
       R"({"code":"600000","fClose":0,"ldate":0,"list":[{"A":0,"M":570,"N":0,"NV":0}],"num":1,"setcode":1})"},
      {&QuoteCalls::GetFXTInfo,
       {{"LINETYPE", 4}, {"WANTNUM", 2}},
       about(48, 4654).u16(26, 4).u16(34, 2).bytes(),
       head(69).i16(27, 2).i32(33, 20240102).i32(61, 77).bytes(),
       R"({"code":"600000","linetype":0,"list":[{"amount":0,"close":0,"high":0,"low":0,"open":0,"second":0,"settle":0,"volume":77,"ymd":20240102}],"num":1,"setcode":1,"startxh":0})"},
      {&QuoteCalls::GetTipInfo,
       {{"TYPE", 2}},
       about(44, 4668).u8(26, 2).bytes(),
       head(29).u8(24, 2).i16(25, 2).text(27, "ok").bytes(),
       R"({"CODE":"600000","SETCODE":1,"TXT":"ok","TXTLEN":2,"TYPE":2})"},
      {&QuoteCalls::GetTipInfo,
       {},
       about(44, 4668).bytes(),
       head(29).i16(25, 2).u16(27, 0xFFFF).bytes(),
       R"({"CODE":"600000","SETCODE":1,"TXTLEN":2,"TYPE":0})"},
      {&QuoteCalls::GetKeyLine,
       {{"DATAS", QVariantList{1.5}}},
       ByteFixture(119)
           .u16(0, 4690)
           .text(2, "ShapeMatch.dll")
           .u32(53, 62)
           .u16(57, 1000)
           .f32(59, 90)
           .u16(63, 4)
           .f32(101, 100)
           .u16(113, 10)
           .f32(115, 1.5f)
           .bytes(),
       ByteFixture(38).i32(0, 1).i16(6, 1).text(10, "000001").text(19, "N").f32(34, 95).bytes(),
       R"([{"CODE":"000001","MATCH":95,"NAME":"N","SETCODE":0}])"},
      {&QuoteCalls::GetMarketChange,
       {{"REQ", 4680}},
       ByteFixture(50).u16(0, 4680).i32(2, 1).bytes(),
       ByteFixture(28).i32(20, 300).i32(24, 201).bytes(),
       R"({"GetNum":201,"TotalNum":300})"},
      {&QuoteCalls::GetXmlBlockInfo,
       {{"BLOCKID", "x"}},
       about(49, 4632).text(28, "x").bytes(),
       ByteFixture(29).i32(23, 2).text(27, "ab").bytes(),
       R"({"blockstyle":0,"blocktype":0,"buf":"ab","num":2,"totalrow":0})"},
      {&QuoteCalls::GetXmlBlockInfo,
       {},
       about(49, 4632).bytes(),
       ByteFixture(29).i32(23, 9).text(27, "ab").bytes(),
       R"({"blockstyle":0,"blocktype":0,"num":9,"totalrow":0})"},
      {&QuoteCalls::GetQQSearchInfo,
       {{"items", QVariantList{QVariantMap{{"value1", 12}}}}},
       ByteFixture(354).u16(0, 4667).u16(30, 500).u16(32, 1).f32(38, 12).bytes(),
       ByteFixture(26).i16(0, 1).text(4, "000001").bytes(),
       R"([{"code":"000001","market":0}])"},
      {&QuoteCalls::GetCalcDate,
       {{"basedate", 20240102}, {"day", QVariantList{3}}},
       ByteFixture(174).u16(0, 4666).i32(2, 20240102).u16(12, 1).i16(14, 3).bytes(),
       ByteFixture(6).i16(0, 1).i32(2, 20240105).bytes(),
       "[20240105]"},
      {&QuoteCalls::GetHotInfo,
       {{"WANTNUM", 4}},
       ByteFixture(16).u16(0, 4664).i16(4, 4).bytes(),
       "",
       R"({"DATA":[],"DATE":0})"},
      {&QuoteCalls::GetOptionInfo,
       {},
       ByteFixture(16).u16(0, 4660).bytes(),
       ByteFixture(14).u16(2, 10).text(4, "1,510050,2").bytes(),
       R"([{"ZQCODE":"510050","ZQSETCODE":1}])"},
  };
  for (auto [call, param, request, answer, result] : cases) {
    param.insert(security("600000"));
    ASSERT_TRUE(std::invoke(call, static_cast<QuoteCalls&>(bridge), param, 0, 0, SessionType::quotes, reply));
    EXPECT_EQ(body(), request) << result.data();
    EXPECT_EQ(QJsonDocument::fromVariant(answered(answer)).toJson(QJsonDocument::Compact).toStdString(),
              result.toStdString());
    ASSERT_TRUE(std::invoke(call, static_cast<QuoteCalls&>(bridge), param, 0, 0, SessionType::quotes, reply));
    EXPECT_TRUE(answered("").isValid()) << "an empty container";
  }
  ASSERT_TRUE(bridge.GetSeatInfo(security("600000"), 0, 0, SessionType::quotes, reply));
  EXPECT_EQ(answered(head(1306).u8(24, 3).text(437, "B").bytes()).toMap()["SEATSTR"].toStringList().mid(0, 3),
            (QStringList{"", "B", ""}));
}
