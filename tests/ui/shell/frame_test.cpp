/*
 * Checks how the frame configuration is read and searched, how the factory turns an item into a
 * page, and how a plugin library is admitted. The configuration tests feed XML to the shared
 * FrameConfigInfo and look items up by ID, run tag or position. The factory tests compare the
 * class made with the one expected, and the plugin test changes the signature step by step until
 * the library loads.
 */
#include "probe_page.h"
#include "settings/home_paths.h"
#include "support/signed_libraries.h"
#include "ui/shell/frame/page_factory.h"
#include "ui/shell/frame/plugin_loader.h"

namespace {

struct FrameTest : testing::Test, ProbeFixture {
  void load(const QByteArray& ui) { config.loadxml(XmlDocument::parse("<Root><UI>" + ui + "</UI></Root>").root()); }
  // A missing item gives "none", while an item without a title gives an empty string, so the two
  // can be told apart.
  static QString titleOf(const VyrItemInfo* item) { return item ? item->title : "none"; }

  FrameConfigInfo& config = FrameConfigInfo::sharedInstance();
};

// Takes the mode as a third constructor argument and keeps it, so that a test can read back what
// the factory passed.
struct SidePanel : Page {
  SidePanel(const VyrItemInfo& item, const QVariantMap& param, int mode) : Page(item, param), mode(mode) {}
  int mode;
};

// Bases are constructed in the order listed, so `folders` from FrameTest exists by the time
// SignedInstallation receives it.
struct PluginTest : FrameTest, SignedInstallation {
  PluginTest() : SignedInstallation(folders, "sample_plugin") {}
};

}  // namespace

TEST_F(FrameTest, SearchesGoDepthFirstAndTakeTheFirstMatch) {
  load(R"(<Nav><Frame FirstItem="A">
            <Item ID="A"><Item ID="B" Title="child"><Item ID="X" Title="grandchild" RunTag="7"/></Item></Item>
            <Item ID="X" Title="tab"/>
            <Item ID="Trade1"/><Item ID="Trade2"><Item ID="Buy" Title="second"/></Item>
          </Frame></Nav>
          <Tool><Item ID="StockTool"><Item ID="T" Title="tool" RunTag="8"/></Item></Tool>
          <SecViewDef><Item ID="Trade"><Item ID="Not"/></Item>
                      <Item ID="Trade.More"><Item ID="T" Title="view" RunTag="8"/></Item></SecViewDef>
          <Skin initSkin="b"><Item ID="a"/><Item ID="b" vyrcore="3x"/></Skin>)");
  // The search goes down through A before it looks at A's neighbour, so the grandchild wins over
  // the tab with the same ID. The dictionary fciDict, checked below, holds the tab instead.
  EXPECT_EQ(titleOf(config.GetFrameItem("X")), "grandchild");
  EXPECT_EQ(titleOf(config.parentItem(*config.GetFrameItem("X"))), "child");
  EXPECT_EQ(titleOf(config.GetFrameItem("x")), "none");
  EXPECT_EQ(titleOf(config.GetFrameClildItem("A")), "none");
  EXPECT_EQ(titleOf(config.GetTradeItem("Buy")), "none");
  // T and run tag 8 each occur twice. The search by ID comes upon the view first, the search by
  // run tag the tool.
  EXPECT_EQ(titleOf(config.GetUIItem("T")), "view");
  EXPECT_EQ(titleOf(config.GetTradeItemByRunTag("8")), "tool");
  EXPECT_TRUE(config.IsOpenTradeItem("T"));
  EXPECT_FALSE(config.IsOpenTradeItem("Not"));
  EXPECT_EQ(config.fciDict["X"].title, "tab");
  EXPECT_EQ(config.stockTools.size(), 1u);
  // The start skin is kept as a position, not as a name: "b" is the second entry. Of "3x" only the
  // leading number counts.
  EXPECT_EQ(config.ninitskin, 1);
  EXPECT_EQ(config.skinCfgArray[1].vyrCoreScheme, 3);
  // An absent toolbar attribute becomes a list with one empty string, whereas absent zones give an
  // empty list. Code that tests for emptiness has to know which it gets.
  EXPECT_EQ(config.frameItems[0].toolbarUnit, QStringList{""});
  EXPECT_TRUE(config.frameItems[0].zones.isEmpty());
  // A part counts only if it has exactly one colon, so "B:2:3" and the empty part are passed over.
  EXPECT_EQ(FrameConfigInfo::GetRunParamsAllKeys("A:1;B:2:3;;C:4"), (QStringList{"A", "C"}));
}

TEST_F(FrameTest, CompanionFileReplacesOneTab) {
  load(R"(<Nav><Frame><Item ID="A"/><Item ID="HQ"><Item ID="SC"><Item ID="M"/></Item></Item></Frame></Nav>)");
  // The number picks the file, here UIConfigHQ2.xml, and without that file nothing is replaced.
  EXPECT_FALSE(config.ReloadHQConfig(2));
  folders.write("data/updates/syscfg/UIConfigHQ2.xml", R"(<HQ><Item ID="New"/></HQ>)");
  EXPECT_TRUE(config.ReloadHQConfig(2));
  // The new tab takes the position of the old one, so the indexes of the other tabs stay valid.
  EXPECT_EQ(config.frameItems[1].itemID, "New");
  EXPECT_EQ(config.marketArray.at(0).zones, QStringList{""});
}

TEST_F(FrameTest, DamagedFileLeavesEverythingEmpty) {
  folders.write("data/updates/syscfg/UIConfig.xml", "<Root><UI><Nav><Fra");
  config.ReLoad();
  // The file breaks off in the middle of a tag. Nothing read so far is kept, and searches then
  // answer null.
  EXPECT_TRUE(config.frameItems.empty());
  EXPECT_EQ(config.GetFrameItem("GGCOMBO"), nullptr);
}

// A known Type goes before the template, and Custom looks only at the ID, without falling back on
// the Type. Being offered is a separate question from being built: an unknown type is offered
// although no page results, and a Tab holding a NetURL is built but not offered.
TEST_F(FrameTest, FactoryChoosesTheClassByTemplateKeyAndType) {
  const struct {
    const char *item, *className;
    bool isOffered;
  } cases[] = {
      {R"(<Item Template="Custom" ID="HQ_DWKP"/>)", "VyrMGViewController", true},
      {R"(<Item Template="Tab" Type="ZXG"/>)", "VyrZXGViewController", true},
      {R"(<Item Template="VScroll"/>)", "VyrScrollViewController", true},
      {R"(<Item Template="Tab" Type="GGRELATIONBLOCK"/>)", "", true},
      {R"(<Item Template="Custom" ID="Unknown" Type="ZXG"/>)", "", true},
      {R"(<Item Type="zxg"/>)", "", true},
      {R"(<Item Type="NetURL"/>)", "", false},
      {R"(<Item Template="Tab"><Item Type="NetURL"/></Item>)", "VyrTabViewController", false},
  };
  for (const auto& test : cases) {
    const std::unique_ptr<Page> page = CreateViewController(frameItem(test.item));
    EXPECT_EQ(page ? page->className() : "", QLatin1String(test.className)) << test.item;
    EXPECT_EQ(isOffered(frameItem(test.item)), test.isOffered) << test.item;
  }
  // A key that is taken keeps its class.
  EXPECT_FALSE(pages.VyrRegisterViewControllor("ZXG", "Another"));
  const auto byKey = CreateViewController({.templateName = "Custom", .itemID = "ZXG", .title = "key"}, {{"A", 1}});
  const auto byType = CreateViewController({.title = "type", .type = "ZXG"}, {{"A", 1}});
  // Parameters reach a page chosen by its key but not one chosen by its type.
  EXPECT_EQ(made["key"]->param().size(), 1);
  EXPECT_EQ(made["type"]->param().size(), 0);
}

TEST_F(FrameTest, SidePanelGetsItsModeFromTheRunTag) {
  pages.addClass<SidePanel>("VyrGgInfoComboController");
  // The first pair spells out its type because the braces after it take theirs from it. Only the
  // part before the semicolon is read; an empty tag gives 1 and one that is not a number gives 0.
  for (const auto& [runTag, mode] : {std::pair(QString("3;x"), 3), {"", 1}, {"abc", 0}}) {
    const auto page = CreateViewController({.templateName = "Custom", .itemID = "GGINFOCOMBO", .runTag = runTag});
    EXPECT_EQ(dynamic_cast<SidePanel&>(*page).mode, mode);
  }
}

TEST_F(PluginTest, LoadsOnlyWhatTheTrustedSignerSigned) {
  const VyrItemInfo item{.templateName = "Dylib", .itemID = "SAMPLE", .dylibname = "extra"};
  sign(library);
  EXPECT_FALSE(CreateViewController(item)) << "no key is configured";
  trustSigner();
  sign(library + "x");
  EXPECT_FALSE(CreateViewController(item)) << "the signature is another file's";
  sign(library);
  // The signature is valid by now, so it is the path in the name that gets refused.
  EXPECT_FALSE(PluginLoader::sharedInstance().LoadDylib("../dynalib/extra"));
  // The same item was refused twice above, so a refusal must not be remembered.
  const auto page = CreateViewController(item);
  ASSERT_TRUE(page);
  EXPECT_EQ(page->className(), "SamplePage");
}
