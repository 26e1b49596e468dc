#include "settings/default_indicators.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QFileInfo>

#include "formula/engine/storage/formula_store.h"
#include "settings/home_paths.h"
#include "settings/state_file.h"
#include "support/qt_printers.h"
#include "support/test_folders.h"

namespace {

struct DefaultIndicators : testing::Test {
  DefaultIndicators() {
    engine.Init(QFileInfo(homeFile("syscfg/index.dat")).path().toStdString(), userFile({}).toStdString());
  }
  ZbxxInfo started() {
    ZbxxInfo choices;
    EXPECT_TRUE(choices.loadZbxxFromFile(&engine));
    return choices;
  }
  const tag_INDEXINFO& macd() { return *engine.FindFormulaByName(0, "MACD"); }

  TestFolders folders;
  CMainCalcInterface engine;
};

TEST_F(DefaultIndicators, BeginAsShippedAndOutliveTheProgram) {
  ZbxxInfo choices = started();
  EXPECT_EQ(choices.GetFxtFt2Zb_Def("BREED_HK"), "MACD");
  EXPECT_FALSE(QFile::exists(userFile("zbtype.dict")));  // a first start doesn't wait for the disk
  Zbxxmx changed = choices.getZbmxfromZbType(macd().nIndexNo)->deepcopy();
  EXPECT_EQ(std::tuple(changed.GetMin(0), changed.GetParam(0), changed.GetMax(0), changed.GetParam(3)),
            std::tuple(2, 12, 200, 0));
  changed.nParamarr = {6.7f, 13, 5};
  EXPECT_TRUE(choices.SetZbmx(changed));
  EXPECT_TRUE(choices.SetFxtFt2Zb_Def("KDJ", "BREED_HK"));

  const ZbxxInfo later = started();
  EXPECT_EQ(later.getZbmxfromZbType(macd().nIndexNo)->nParamarr, (std::vector<float>{6, 13, 5}));
  EXPECT_EQ(later.GetFxtFt2Zb_Def("BREED_HK"), "KDJ");
  EXPECT_EQ(later.GetFxtFt2Zb_Def("BREED_SZSH"), "MACD");
}

TEST_F(DefaultIndicators, WhatIsMissingOrDamagedTakesItsDefault) {
  const QVariantMap saved{
      {"MACD_PARAM1", "7"}, {"KDJ_PARAM1", "-5"}, {"KDJ_PARAM2", "2000000000"}, {"KDJ_PARAM3", "abc"}};
  writeStateFile(userFile("zbparam.dict"), QVariantMap{{"zbinfo", QVariantList{saved}}});
  QFile damaged(userFile("zbtype.dict"));
  ASSERT_TRUE(damaged.open(QIODevice::WriteOnly) && damaged.write("<plist") > 0 && damaged.flush());
  const ZbxxInfo choices = started();
  EXPECT_EQ(choices.parametersOf(macd()), (std::vector<float>{7, 26, 9}));
  EXPECT_EQ(choices.parametersOf(*engine.FindFormulaByName(0, "KDJ")), (std::vector<float>{9, 3, 3}));
  EXPECT_EQ(choices.GetZstFt1Zb_Def("BREED_ZS"), "VOL");
  EXPECT_TRUE(QFile::exists(userFile("zbtype.dict.bad")));
  EXPECT_FALSE(ZbxxInfo().loadZbxxFromFile(nullptr));
}

}  // namespace
