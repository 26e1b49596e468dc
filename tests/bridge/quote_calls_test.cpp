// Requests by dictionaries: the bytes that go out, and the values that come back.
#include <gtest/gtest.h>

#include <QCoreApplication>

#include "marketdata/list_answers.h"
#include "marketdata/order_book.h"
#include "marketdata/symbol_search.h"
#include "support/byte_fixtures.h"
#include "support/fake_core.h"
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
}
