/*
 * Checks the tables and switches behind the core object: kinds and trading hours of securities,
 * formulas, colour schemes, industries, zones, fixed blocks and share pairs. Some tests read the
 * shipped data, others first write a small XML file into the test folders and then call the
 * loader, as the files are not picked up until then. Several expectations concern state that
 * callers hold on to, such as a reference to the colours.
 */
#include "formula/engine/storage/formula_store.h"
#include "support/screen_fixture.h"
#include "ui/shell/core/share_pairs.h"

using securities::Kind;

namespace {

struct CoreObjectTest : testing::Test, ScreenFixture {};

}  // namespace

TEST_F(CoreObjectTest, AppliesTheShippedSwitchesAndTables) {
  EXPECT_EQ(core.kindOf(44, "899001"), Kind::SBZS);
  EXPECT_EQ(core.hoursOf(1, "600000").minutes(), 240);
  // Session times are minutes since midnight, so 16:00 is 960.
  EXPECT_EQ(core.hoursOf(31, "00001").sessions.back().close, 16 * 60);
  // The formula is dereferenced two lines down, so a missing one has to end the test here.
  ASSERT_TRUE(core.GetKRumb().FindFormulaByName(0, "MACD"));
  EXPECT_EQ(CustomSetting::GetZbIndex(&core.GetKRumb(), "MACD"),
            core.GetKRumb().FindFormulaByName(0, "MACD")->nIndexNo);
  EXPECT_EQ(CustomSetting::GetZbIndex(&core.GetKRumb(), "没有"), -1);

  const auto marketAsked = [&] { return core.quoteRoute(securities::QuoteRequester::orderBook, 71, "00700").market; };
  // The route is worked out afresh on every call, so the changed setting takes effect without a
  // reload.
  EXPECT_EQ(marketAsked(), 71);
  settings.m_nggqsflag = 1;
  EXPECT_EQ(marketAsked(), 31);
}

TEST_F(CoreObjectTest, SchemeChangesTheColoursInPlaceAndKeepsRiseAndFallSwapped) {
  const ChartColours& charts = core.GetFxtColorData().colorcfg();
  // A copy, because `charts` refers to the live colours and changes with the scheme.
  const QColor darkPage = charts.HQ_BACKCOLOR;
  for (const int unknown : {-1, 2}) core.ChangeScheme(unknown);
  // Unknown schemes are ignored. The two numberings differ: style 1 is reported here, yet it takes
  // ChangeScheme(1) to get to "white".
  EXPECT_EQ(core.GetColorStyle(), 1);

  core.reverse_redgreen(1);
  // The argument sets the state and does not toggle it. If it toggled, the second call would undo
  // the first and the green check below would fail.
  core.reverse_redgreen(1);
  core.ChangeScheme(1);
  EXPECT_EQ(settings.skin_foldername, "white");
  EXPECT_NE(charts.HQ_BACKCOLOR, darkPage);
  EXPECT_GT(charts.HQ_KPCOLOR.green(), charts.HQ_KPCOLOR.red());
  EXPECT_EQ(core.GetFxtColorData_Black().colorcfg().HQ_BACKCOLOR, darkPage);
}

TEST_F(CoreObjectTest, IndustryFollowsFromKindAndNumber) {
  folders.write("data/updates/config/breedconst.xml", R"(<Nodes><ConstNodes>
    <Node ID="T0120" Name="a" BKCode="880001"/><Node ID="X0012" Name="b" BKCode="880002"/>
    <Node ID="880" Name="c" BKCode="HSI"/><Node ID="T0007" BKCode="nameless"/></ConstNodes></Nodes>)");
  core.InitHyDict();
  // The number is turned into a node ID by kind: 120 becomes T0120, 80012 becomes X0012, and 880
  // on market 31 is used as it stands.
  EXPECT_EQ(core.GetHyBkCode(1, "600000", 120), "880001");
  EXPECT_EQ(core.GetHyBkCode(0, "300001", 80012), "880002");
  EXPECT_EQ(core.GetHyBkCode(31, "00001", 880), "HSI");
  // The same number 120 that worked for 600000 gives nothing here, because this kind of security
  // has no industry. Number 7 fails for another reason: its node has no Name.
  EXPECT_EQ(core.industryOf(1, "510050", 120), nullptr);
  EXPECT_EQ(core.industryOf(1, "600000", 7), nullptr);
}

TEST_F(CoreObjectTest, LaterEntriesOfZonesAndFixedBlocksHold) {
  folders.write("data/updates/config/z.xml", R"(<ProfileOfSystem><Zone ID="hs_sj_xgrl" name="first"/>
    <Zone ID="hs_sj_xgrl" type="xgrl" NoToolBar="1" OtherParam="style,UseDividerLine:1">
      <StkInfo><Node Code="00001" SetCode="31"/></StkInfo></Zone></ProfileOfSystem>)");
  core.LoadScxxDict("z.xml");
  const Zone* zone = core.GetZoneInfo("hs_sj_xgrl");
  ASSERT_TRUE(zone);
  // Both entries share one ID, and the later one replaces the first. NoToolBar is stored inverted,
  // so 1 gives a header flag of 0, and the stock's target of 1 follows from SetCode 31.
  EXPECT_EQ(zone->ntype, ZoneKind::mainlandNewIssues);
  EXPECT_EQ(std::tuple(zone->nheadershowflag, zone->busedivideline, zone->StkInfoList.at(0).ntarget),
            std::tuple(0, 1, 1));

  folders.write("data/updates/config/fixblock.xml",
                R"(<r><b><ITEM code="1"/></b><x><b><ITEM code="2" setcode="31"/></b></x></r>)");
  // Blocks are found at different depths, and the later one of the same name counts.
  EXPECT_EQ(VyrCore::LoadFixBlockFromXML("b").value().at(0).code, "2");
  EXPECT_FALSE(VyrCore::LoadFixBlockFromXML("*"));
}

TEST_F(CoreObjectTest, LockIndexesGoRound) {
  for (int i = 0; i < 999'999; ++i) core.GetLockIndex();
  // The millionth call returns 999,999, so counting in ones starts at 0. After the top it goes on
  // with 1, and 0 does not come round again.
  EXPECT_EQ(core.GetLockIndex(), 999'999);
  EXPECT_EQ(core.GetLockIndex(), 1);
}

TEST_F(CoreObjectTest, TheShippedSharePairsLeadBothWays) {
  AHBlockInfo& pairs = AHBlockInfo::sharedInstance();
  ASSERT_FALSE(pairs.ahInfo().empty());
  // The binding copies the pair, so the codes remain usable after initXML() has dropped the table.
  const auto [hongKong, mainland] = pairs.ahInfo().back();
  EXPECT_EQ(pairs.GetHStock(QString::fromStdString(mainland.code))->code, hongKong.code);
  EXPECT_EQ(pairs.GetABStock(QString::fromStdString(hongKong.code))->code, mainland.code);
  folders.write("data/updates/config/ahblock.xml", "<profileOfsystem><Class");
  pairs.initXML();
  // A damaged file leaves no pairs at all; the earlier ones are not kept.
  EXPECT_FALSE(pairs.GetHStock(QString::fromStdString(mainland.code)));
}
