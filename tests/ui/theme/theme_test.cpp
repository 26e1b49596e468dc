#include <gtest/gtest.h>

#include <QImage>

#include "support/test_folders.h"
#include "ui/theme/chart_colours.h"
#include "ui/theme/colour_set.h"
#include "ui/theme/layout_metrics.h"
#include "ui/theme/size_set.h"
#include "ui/theme/skin_file.h"
#include "ui/theme/skin_images.h"
#include "ui/theme/ui_colours.h"

namespace {

const QColor kRed(255, 0, 0), kGreen(0, 128, 0), kBlue(0, 0, 255);

// A tree with files of the test's own in place of the shipped ones, and one scheme in the folder "own".
class Theme : public testing::Test {
 protected:
  Theme() {
    std::filesystem::remove_all(folders.root() + "/data/home");
    VyrUtil::SetSkinCfg({{"own", "Own", "black", 0}, {"other", "Other", "white", 1}});
    VyrUtil::SetSkinScheme(0);
  }
  ~Theme() override { VyrUtil::SetSkinCfg({}); }

  void writeSkin(const std::string& sections, const std::string& folder = "own") {
    folders.write("data/home/skin/" + folder + "/color_set.xml", "<Nodes>" + sections + "</Nodes>");
  }
  void writeSizes(const std::string& sections, const std::string& rates = "") {
    folders.write("data/home/syscfg/size_set.xml",
                  "<Root><Rate><IOS>" + rates + "</IOS></Rate><Nodes>" + sections + "</Nodes></Root>");
  }

  TestFolders folders;
};

}  // namespace

TEST_F(Theme, ColourReadersAgree) {
  writeSkin(R"(<GGK><Node name="Up"/><Node name="PriceColor"/><Node name="BackColor" R="-1" G="0" B="0"/>
                    <Node name="TimeColor" R="0" G="0" B="0" Opacity="0"/><Node name="AxisColor"/></GGK>
               <SCGrid/>
               <Default><Node name="Up" R="255" G="0" B="0"/><Node name="Down" R="0" G="128" B="0"/>
                    <Node name="PriceColor" R="0" G="0" B="255"/><Node name="AxisColor" R="0" G="0" B="255" Opacity="0.34"/></Default>)");
  const VyrColorSet set;
  const ColourInfo colours("own");
  const EVyrGetData charts("own");
  EXPECT_EQ(set.GetColor("GGK", "Up"), kRed);
  EXPECT_EQ(colours.GGK_Up, kRed);
  EXPECT_EQ(charts.colorcfg().HQ_KPCOLOR, kRed);
  EXPECT_EQ(colours.GGK_BackColor, Qt::transparent);
  EXPECT_EQ(charts.colorcfg().HQ_BACKCOLOR, Qt::transparent);
  EXPECT_EQ(charts.colorcfg().HQ_AXISCOLOR, set.GetColor("GGK", "AxisColor"));
  EXPECT_NEAR(charts.colorcfg().HQ_AXISCOLOR.alphaF(), 0.34, 0.001);

  EXPECT_EQ(set.GetColor("GGK", "Down"), kGreen) << "of Default";
  EXPECT_EQ(set.GetColor("None", "Down"), kMissingColour) << "not for a section that isn't there";
  EXPECT_EQ(set.GetColor(QString("SCGrid"), QString("Down")), kMissingColour);
  EXPECT_FALSE(set.GetColor2("None", "Down").isValid());
  EXPECT_TRUE(set.ColorExist("GGK", "Up"));
  EXPECT_FALSE(set.ColorExist("GGK", "Down"));
  EXPECT_TRUE(set.getColorJsonString().contains(R"("Down":{"B":"0","G":"128","Opacity":"1","R":"0"})"));
  EXPECT_EQ(set.GetColor("GGK", "Up", 1), kMissingColour) << "the other scheme has no file";
  EXPECT_EQ(colours.TOPBAR_BackColor, kMissingColour);
  EXPECT_EQ(colours.GGK_TimeColor, kMissingColour);
  EXPECT_EQ(charts.GetUpDownColor("GGK_PriceColor", Direction::rise), kRed) << "a price never inherits";
}

TEST_F(Theme, PricesTakeTheirDirectionUnlessTheSkinSaysOtherwise) {
  writeSkin(R"(<Default><Node name="Up" R="255" G="0" B="0"/><Node name="Down" R="0" G="128" B="0"/>
                 <Node name="Level" R="1" G="1" B="1"/><Node name="Levelback" R="2" G="2" B="2"/></Default>
               <ZXGrid><Node name="UpDownColor"/></ZXGrid>
               <SCGrid><Node name="UpDownColor" R="0" G="0" B="255"/></SCGrid>
               <GGHQ1><Node name="Down" R="3" G="3" B="3"/><Node name="Level" R="4" G="4" B="4"/></GGHQ1>)");
  ColourInfo colours("own");
  const struct {
    const char* key;
    Direction flag;
    QColor usual, swapped;
  } cases[] = {{"ZXGrid_UpDownColor", Direction::rise, kRed, kGreen},
               {"ZXGrid_UpDownColor", Direction::fall, kGreen, kRed},
               {"ZXGrid_UpDownColor", Direction::level, {2, 2, 2}, {2, 2, 2}},
               {"SCGrid_PriceColor", Direction::level, {1, 1, 1}, {1, 1, 1}},
               {"SCGrid_UpDownColor", Direction::fall, kBlue, kBlue},
               {"", Direction::panelFall, {3, 3, 3}, kRed},
               {"GGHQ1_PriceColor", Direction::level, {4, 4, 4}, {4, 4, 4}},
               {"", Direction::landscapeRise, {1, 1, 1}, {1, 1, 1}}};
  for (const auto& one : cases) {
    colours.breverse_redgreen = 0;
    EXPECT_EQ(colours.GetUpDownColor(one.key, one.flag), one.usual) << one.key << int(one.flag);
    colours.breverse_redgreen = 1;
    EXPECT_EQ(colours.GetUpDownColor(one.key, one.flag), one.swapped) << one.key << int(one.flag);
  }
  EXPECT_FALSE(colours.IsConfigColor("ZXGrid_UpDownColor"));
  EXPECT_TRUE(colours.IsConfigColor("SCGrid_UpDownColor"));
}

TEST_F(Theme, DictionariesHoldColoursAsDigits) {
  ColourInfo colours("own");
  colours.fillColorInfo({{"hq_up", "255000000"},
                         {"hq_down", "000128000"},
                         {"zb1", "000000255050"},
                         {"zb2", ""},
                         {"zb3", "12345"},
                         {"hq_up_Color", "000000255"}});
  EXPECT_EQ(colours.hq_up_Color, kRed);
  EXPECT_NEAR(colours.hq_zb1_LineColor.alphaF(), 0.5, 0.01);
  EXPECT_EQ(colours.hq_zb2_LineColor, Qt::transparent);
  EXPECT_EQ(colours.hq_zb3_LineColor, Qt::black);
  colours.fillColorInfo({{"hq_up", "255000000"}, {"hq_down", "000128000"}, {"breverse_redgreen", 1}});
  EXPECT_EQ(colours.hq_up_Color, kGreen);
  EXPECT_EQ(colours.SC_BklzgZfColor, kGreen);
  EXPECT_EQ(colours.hq_down_Color2, kRed);
}

TEST_F(Theme, ChartColoursComeFromTheirOwnFileFirst) {
  folders.write("data/home/config/colorset.xml", R"(<colors><Nodes style="own">
      <Node name="HQ_FXTZQSEG_BACKCOLOR_SEL2" R="10" G="20" B="30"/><Node name="HQ_ZBCOLOR2" R="10" G="20" B="30"/>
      <Node name="HQ_KPCOLOR" R="1" G="1" B="1"/><Node name="HQ_FXTHERIALPHA" value="0.5"/><Node name="nhqsegstyle" value="3"/>
      </Nodes></colors>)");
  writeSkin(R"(<GGK><Node name="Up" R="255" G="0" B="0"/><Node name="Down" R="0" G="128" B="0"/></GGK>)");
  EVyrGetData charts("own");
  const ChartColours& colours = charts.colorcfg();
  EXPECT_EQ(colours.HQ_FXTZQSEG_BACKCOLOR_SEL3, QColor(10, 20, 30)) << "one key fills two colours";
  EXPECT_EQ(colours.HQ_ZBCOLOR[1], QColor(10, 20, 30));
  EXPECT_EQ(colours.HQ_KPCOLOR, kRed);
  EXPECT_EQ(colours.HQ_FXTHERIALPHA, 0.5);
  EXPECT_EQ(colours.nstyle, 3);
  charts.reverse_RedGreen();
  EXPECT_EQ(colours.HQ_KPCOLOR, kGreen);
  EXPECT_EQ(colours.HQ_KNCOLOR3, kRed);
  EXPECT_EQ(EVyrGetData(255, 0, 0).m_nstyle, 2);
  EXPECT_EQ(EVyrGetData(0, 0, 99).m_nstyle, 1);
  EXPECT_EQ(EVyrGetData(0, 100, 0).m_nstyle, 0);
  EXPECT_EQ(EVyrGetData::GetNSColor2(0x0000FF), kRed);
  EXPECT_FALSE(EVyrGetData::IsRgbColor(0x1000000));
}

TEST_F(Theme, SizesComeByNameAndAsMetrics) {
  writeSizes(R"(<SCGrid><Node name="Height"/><Node name="FontHead" Ivalue="13.7" Bold="1"/></SCGrid>
                <ZXGrid><Node name="Height" Ivalue="20" Ivalue3="30" IFem="1"/></ZXGrid>
                <GGUnitFXT><Node name="IconX" Ivalue="4" IFem="1"/></GGUnitFXT>
                <TOPBAR><Node name="IconX" Ivalue="4" IFem="1"/></TOPBAR>
                <GGK><Node name="Height" Ivalue="5"/></GGK>
                <Default><Node name="Height" Ivalue="24.126"/></Default>)",
             R"(<Font em0="3" em3="1"/><Size em3="1.5"/><ImgSize em3="3"/>)");
  PositionInfo metrics;
  EXPECT_EQ(metrics.SCGrid_Height, 24.13);
  EXPECT_EQ(metrics.SCGrid_FontHead * 10 + metrics.SCGrid_FontHeadBold, 138);
  EXPECT_EQ(metrics.ZXGrid_Height, 30) << "the value of the level isn't scaled";
  EXPECT_EQ(metrics.GGUnitFXT_IconX, 6);
  EXPECT_EQ(metrics.TOPBAR_IconX, 12);
  EXPECT_EQ(metrics.GGK_fst_xjx, 1.5) << "no node";
  EXPECT_EQ(metrics.SP_Width2, 0.33);
  metrics.FillPosInfo({{"LISTH_H", "12.5px"}, {"ZX_H", "3"}});
  EXPECT_EQ(metrics.LISTH_H * 10 + metrics.ZX_H, 125) << "ZX_H isn't of that scheme";

  const VyrSizeSet sizes;
  EXPECT_EQ(sizes.GetSize("ZXGrid", "Height"), 45);
  EXPECT_EQ(sizes.GetSize("TOPBAR", "Height"), 24) << "of Default, as a whole number";
  EXPECT_EQ(sizes.GetSize("None", "Height"), 0);
  EXPECT_EQ(sizes.GetFont("SCGrid", "FontHead"), 13);
  EXPECT_EQ(sizes.GetFontScale(), 3);
  EXPECT_TRUE(sizes.GetFont2("SCGrid", "FontHead").bold());
  EXPECT_FALSE(sizes.isFontBold("SCGrid", "Height"));
  EXPECT_TRUE(sizes.getSizeJsonString().contains(R"("FontHead":{"Bold":"1","Ivalue":"13.7"})"));
}

TEST_F(Theme, ImagesFollowTheSchemeInTheirLogicalSize) {
  const auto draw = [&](const std::string& path, int size, Qt::GlobalColor colour) {
    QImage image(size, size, QImage::Format_ARGB32);
    image.fill(colour);
    folders.write("data/home/skin/" + path, "");
    ASSERT_TRUE(image.save(QString::fromStdString(folders.root() + "/data/home/skin/" + path)));
  };
  draw("own/VyrCore/mark@2x.png", 32, Qt::red);
  draw("other/VyrCore/mark.png", 16, Qt::blue);
  const QPixmap mark = VyrUtil::GetVyrSkinImg2("VyrCore", "mark");
  EXPECT_EQ(mark.deviceIndependentSize(), QSizeF(16, 16));
  EXPECT_EQ(mark.toImage().pixelColor(3, 3), Qt::red);
  EXPECT_EQ(VyrUtil::GetVyrSkinImg2(QString("VyrCore"), QString("mark")).cacheKey(), mark.cacheKey()) << "read once";
  EXPECT_TRUE(VyrUtil::GetVyrSkinImg2("VyrCore", "none").isNull());
  VyrUtil::SetSkinScheme(1);
  EXPECT_EQ(VyrUtil::GetVyrSkinImg2("VyrCore", "mark").toImage().pixelColor(3, 3), Qt::blue);
  VyrUtil::SetSkinScheme(2);
  EXPECT_TRUE(VyrUtil::GetVyrSkinImg2("VyrCore", "mark").isNull());
}
