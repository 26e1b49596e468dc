// The shipped schemes are complete and readable.
#include <gtest/gtest.h>

#include <QHash>
#include <QRegularExpression>
#include <QSet>
#include <cmath>

#include "support/painted_images.h"
#include "support/test_folders.h"
#include "ui/theme/chart_colours.h"
#include "ui/theme/layout_metrics.h"
#include "ui/theme/skin_file.h"
#include "ui/theme/skin_images.h"
#include "ui/theme/ui_colours.h"

namespace {

const QStringList kSkins{"black", "white"};

QHash<QString, QColor> coloursOf(const QString& skin) {
  QHash<QString, QColor> colours;
  for (const SkinFile::Entry& entry : SkinFile::read(skin)->entries)
    colours[entry.section + '_' + entry.name] = entry.colour;
  return colours;
}

double lightness(const QColor& colour) {
  const auto part = [](double value) {
    return value <= 0.03928 ? value / 12.92 : std::pow((value + 0.055) / 1.055, 2.4);
  };
  return 0.2126 * part(colour.redF()) + 0.7152 * part(colour.greenF()) + 0.0722 * part(colour.blueF());
}

double contrast(const QColor& a, const QColor& b) {
  const double light = std::max(lightness(a), lightness(b)), dark = std::min(lightness(a), lightness(b));
  return (light + 0.05) / (dark + 0.05);
}

// What a text stands on, by the names of both: "TitleTxtColor" on "TitleBackColor", "TxtColor3" on "BackColor3".
QColor groundOf(const SkinFile::Entry& text, const QHash<QString, QColor>& colours) {
  if (text.section == "CMFB" && text.name == "TxtColor2") return colours.value("CMFB_ZBColor2");       // the profit bar
  if (text.section == "HQDPYDJL" && text.name == "CtrlTxtColor") return colours.value("HQDPYDJL_Up");  // a move's box
  QStringList grounds;
  for (const char* part : {"Title", "Menu", "Tip", "Pop", "Lab", "Selected"})
    if (text.name.startsWith(QLatin1String(part))) grounds.append(QLatin1String(part) + "BackColor");
  if (text.name.back().isDigit()) grounds.append("BackColor" + text.name.back());
  grounds.append("BackColor");
  for (const QString& ground : grounds)
    if (const QColor own = colours.value(text.section + '_' + ground); own.isValid() && own.alpha() == 255) return own;
  return colours.value("Default_BackColor");
}

struct ShippedColours : testing::Test {
  const TestFolders folders;
};

}  // namespace

TEST_F(ShippedColours, AreTheSameInBothSchemes) {
  EXPECT_GT(coloursOf("black").size(), 400);
  const auto names = [](const QString& skin) {
    QStringList names;
    for (const SkinFile::Entry& entry : SkinFile::read(skin)->entries)
      names.append(entry.section + '_' + entry.name + (entry.colour.isValid() ? '+' : '-'));
    return names;
  };
  EXPECT_EQ(names("black"), names("white"));
}

TEST_F(ShippedColours, FillEveryMember) {
  for (const QString& skin : kSkins) {
    const ColourInfo colours(skin);
    for (const auto& keys : {dictionaryColours(), colourFileColours()})
      for (const UiColourKey& key : keys)
        if (!QRegularExpression("Price|UpDown|VolumeRatio").match(QLatin1String(key.key)).hasMatch())
          EXPECT_NE(colours.*key.colour, kMissingColour) << skin.toStdString() << ' ' << key.key;
    const EVyrGetData charts(skin);
    for (const auto& keys : {chartFileColours(), skinChartColours()})
      for (const ChartColourKey& key : keys)
        if (!QRegularExpression("(?i)Price|UpDown|HqText").match(QLatin1String(key.key)).hasMatch())
          EXPECT_NE(charts.colorcfg().*key.colour, kMissingColour) << skin.toStdString() << ' ' << key.key;
    EXPECT_GT(colours.Default_Up.red(), colours.Default_Up.green()) << "rises are red";
    EXPECT_GT(colours.Default_Down.green(), colours.Default_Down.red());
    EXPECT_EQ(charts.colorcfg().HQ_KPCOLOR, colours.GGK_Up);
    EXPECT_GT(charts.colorcfg().HQ_FXTHERIALPHA, 0) << "or the grid can't be seen";
  }
}

TEST_F(ShippedColours, LetTextsBeRead) {
  const QRegularExpression text("(Txt|Text|Name|Code|Num|Other|Volume|Price)Color\\d?$|^(Up|Down|Level)$");
  const QRegularExpression hint("Note|Time|Type|Added|Hst|TxtColor3");
  for (const QString& skin : kSkins) {
    const auto colours = coloursOf(skin);
    for (const SkinFile::Entry& entry : SkinFile::read(skin)->entries) {
      if (!entry.colour.isValid() || !text.match(entry.name).hasMatch() || entry.name.contains("Btn")) continue;
      const std::string which = (skin + ' ' + entry.section + ' ' + entry.name).toStdString();
      const bool isHint = hint.match(entry.name).hasMatch();
      EXPECT_GE(contrast(entry.colour, groundOf(entry, colours)), isHint ? 3 : 4.5) << which;
      if (const QColor selected = colours.value(entry.section + "_BackColor_Sel"); selected.isValid() && !isHint)
        EXPECT_GE(contrast(entry.colour, selected), 3) << which << " on a selected row";
    }
  }
}

TEST_F(ShippedColours, ComeWithTheSizesThatScreensRead) {
  const QSet<QString> groups{"ZXGridHead", "ZXGrid", "SCLABEL",   "SCGridHead", "SCGrid",  "GGHQ1",  "GGHQ2",
                             "GGHQ22",     "GGHQ3",  "GGBAR",     "GGK",        "TOPBAR",  "GGKTab", "Pop_News",
                             "GGKPanKou",  "HP",     "GGUnitFXT", "HQDPZSTSZ",  "TradeBar"};
  const PositionInfo metrics;
  for (const MetricKey& key : sizeSetMetrics()) {
    const QString name = QLatin1String(key.key);
    if (groups.contains(name.left(name.lastIndexOf('_'))) && !name.contains("Icon"))
      EXPECT_GT(metrics.*key.metric, 0) << key.key;
  }
}

TEST_F(ShippedColours, ComeWithImagesForBothSchemes) {
  usePaintedImages(folders);
  VyrUtil::SetSkinCfg({{"black", "", "", 0}, {"white", "", "", 1}});
  QColor before;
  for (const int scheme : {0, 1}) {
    VyrUtil::SetSkinScheme(scheme);
    const QPixmap image = VyrUtil::GetVyrSkinImg2("VyrController_Resource", "sclose");
    EXPECT_EQ(image.deviceIndependentSize(), QSizeF(16, 16));
    EXPECT_FALSE(VyrUtil::GetVyrSkinImg2("ZbIcons", "zb_icon_46").isNull());
    const QColor middle = image.toImage().pixelColor(image.rect().center());
    EXPECT_NE(middle, before) << "dark lines on light, light ones on dark";
    before = middle;
  }
  VyrUtil::SetSkinCfg({});
}
