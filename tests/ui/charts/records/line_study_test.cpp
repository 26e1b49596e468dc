/*
 * Checks the files that keep line studies, one for each security: how they are named, what
 * survives writing and reading, and how a damaged file differs from an absent one. The temporary
 * folders must exist before a path is asked for.
 */
#include "ui/charts/records/line_study.h"

#include <gtest/gtest.h>

#include <QFileInfo>

#include "support/qt_printers.h"
#include "support/test_folders.h"

TEST(LineStudy, FileNamesStayInTheirFolder) {
  const TestFolders folders;
  const QString folder = QFileInfo(studyFile(1, "600000")).path();
  // Market 1 stands before the code without a "#", and 71 is written as 31. Slashes are encoded,
  // so a code can't lead out of the folder.
  const std::tuple<int, QString, QString> cases[] = {{1, "600000", "1600000_dt.dict"},
                                                     {2, "830799", "2#830799_dt.dict"},
                                                     {71, "00005", "31#00005_dt.dict"},
                                                     {74, "BRK.B", "74#BRK.B_dt.dict"},
                                                     {0, "/../x", "0%2F..%2Fx_dt.dict"}};
  for (const auto& [market, code, name] : cases) EXPECT_EQ(studyFile(market, code), folder + "/" + name);
  EXPECT_FALSE(saveStudies(0, "", {}));
}

TEST(LineStudy, ComesBackButForItsColour) {
  const TestFolders folders;
  EXPECT_TRUE(loadStudies(1, "600000").value().empty());
  const VyrDrawTool_Data study{.blockflag = true,
                               .ndrawtype = 11,
                               .nsetcode = 1,
                               .linewidth = 1.5f,
                               .nperiodIndex = 9,
                               .nmulnum = 3,
                               .strzqdm = "600000",
                               .pointsarr = {{10.21f, 20240229, 0, 0}, {11.7f, 20240301, 54000, 3}},
                               .strtext = "压力"};
  VyrDrawTool_Data red = study;
  red.linecolor = Qt::red;
  // The empty study is dropped on the way, and the red one returns with the default colour, hence
  // equal to study.
  ASSERT_TRUE(saveStudies(1, "600000", {red, VyrDrawTool_Data()}));
  EXPECT_EQ(loadStudies(1, "600000"), std::vector{study});

  std::ofstream(studyFile(1, "600000").toStdString()) << "<plist><array><di";
  // A file cut short gives no value, whereas a missing one gives an empty list.
  EXPECT_FALSE(loadStudies(1, "600000"));
}
