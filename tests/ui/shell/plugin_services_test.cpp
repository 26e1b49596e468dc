// What the core object offers to plug-ins alone.
#include <gtest/gtest.h>

#include "marketdata/base_quote.h"
#include "support/screen_fixture.h"
#include "ui/shell/core/answer_relay.h"
#include "ui/shell/core/breed_menus.h"
#include "ui/shell/core/quote_list_fetch.h"

namespace {

struct PluginServices : testing::Test, ScreenFixture, Receiver {};

}  // namespace

TEST_F(PluginServices, WhatOnlyMobileEditionsHadIsEmpty) {
  EXPECT_TRUE(core.GetEGetData().isNull() && core.GetParms(QVariantMap{{"MSGTYPE", "GETL2HQFLAG"}}).isNull());
  EXPECT_FALSE(core.AddZXG("600000", 1, "蓝豆电子", "zxg") || core.IsRealInZxg("600000", 1));
  EXPECT_EQ(core.GetReleaseDate() + core.getOID(), "2020-05-28 09:18");
}

TEST_F(PluginServices, FetchQuotesInBatchesAndAnswerInJson) {
  using marketdata::QuoteField;
  QString result;
  const Callback<const QString&> destination(this, [&](const QString& text) { result = text; });
  EXPECT_FALSE(FetchHqInfo2(R"({"ColID":[2]})", destination));
  ASSERT_TRUE(FetchHqInfo2(
      R"(%7B"ColID":[14,2,999,15],"StkInfo":[)" + QString(R"([1,"600000"],)").repeated(81) + R"([31,"00001"]]})",
      destination));
  const auto sent = requests<marketdata::BaseQuoteRequest>();
  ASSERT_EQ(sent.size(), 3u);
  EXPECT_EQ(sent[0].securities.size(), 80u);
  EXPECT_EQ(sent[2].securities.at(0).code, "00001");

  marketdata::QuoteRow row;
  row.security = {1, "600000"};
  row.name = "A\"B";
  for (const auto& [field, value] : {std::pair(QuoteField::previousClose, 10.0),
                                     {QuoteField::last, 10.5},
                                     {QuoteField::high, 11},
                                     {QuoteField::low, 9}})
    row.set(field, value);
  answer(marketdata::BaseQuoteAnswer{.fields = sent[0].fields, .rows = {row}});
  EXPECT_EQ(result, R"({"ColID":"[14,2,999,15]","StkInfo":[[1,"600000","A\"B","5.00%","10.00","","20.00%"]]})");
}

TEST_F(PluginServices, ReadTheMenusOfABreed) {
  folders.write("data/updates/menus.xml", R"(<Nodes><FxNodes/>
    <FxNodes><Menu ShowType="4"/><Menu Name="d" ShowType="2" Action="LAB_ZST_DR"/></FxNodes>
    <Cw1Nodes><Menu Action="LAB_GGYD"/><Menu Name="p" TypeID="1"><SecMenu OemAction="" TypeID="3"/></Menu></Cw1Nodes>
    <Cw2Nodes><Menu Action="LAB_GGYD" ReqNum="7"/></Cw2Nodes></Nodes>)");
  const BreedMenus& menus = GetBreedsArr("menus.xml");
  ASSERT_EQ(menus[0].size(), 1u);
  EXPECT_EQ(menus[0][0].html, "LAB_ZST_DUORZST");
  EXPECT_TRUE(menus[1].at(0).boemaction);
  EXPECT_EQ(menus[1].at(1).psegarr.at(0).ntypeid, -1);
  EXPECT_EQ(menus[2].at(0).ntypeid, 7);
  EXPECT_EQ(&GetBreedsArr("menus.xml"), &menus);
  EXPECT_TRUE(GetBreedsArr("../updates/menus.xml")[0].empty());
}

TEST_F(PluginServices, RelayAnAnswerOnlyToARegisteredView) {
  QObject view;
  int answers = 0;
  const SessionCallParam relay = relayedAnswer(RelayedView::trades, 7, {this, [&] { ++answers; }});
  core.CenterSetObject(&view, "VyrTickView_7");
  relay({});
  core.CenterRemoveObjectForKey("VyrTickView_7");
  relay({});
  EXPECT_EQ(answers, 1);
}
