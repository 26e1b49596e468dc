// What the user hears when a file of the program is damaged or can't be written.
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <csignal>

#include "formula/engine/storage/formula_store.h"
#include "settings/default_indicators.h"
#include "settings/user_settings.h"
#include "support/program_fixture.h"
#include "support/qt_printers.h"
#include "ui/charts/kline/studies/drawing_store.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/core/user_formulas.h"

namespace {

struct StateFiles : testing::Test, ProgramFixture {
  template <class Save>
  static void withoutRoom(Save save) {
    rlimit usual{};
    getrlimit(RLIMIT_FSIZE, &usual);
    const rlimit none{0, usual.rlim_max};
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &none);
    save();
    setrlimit(RLIMIT_FSIZE, &usual);
  }
};

TEST_F(StateFiles, SettingsThatAreSavedInPassingTellOnceOfAFullDisk) {
  ASSERT_TRUE(start());
  CustomSetting& settings = VyrCore::sharedInstance().GetCustomSetting();
  const auto save = [&] { ++settings.m_nklinenum, settings.flush(); };
  withoutRoom(save), withoutRoom(save);
  EXPECT_EQ(readMessages().count("未能保存"), 1);
  save(), withoutRoom(save);
  EXPECT_EQ(readMessages().count("未能保存"), 2);
}

TEST_F(StateFiles, StudiesAndFormulasAreNotLostInSilence) {
  folders.write("data/user/PriGS.dat", "noise");
  folders.write("data/user/drawtool/1600000_dt.dict", "noise");
  ASSERT_TRUE(start());
  VyrCore::sharedInstance().GetKRumb();
  DrawingStore studies;
  studies.LoadDrawToolData(1, "600000");
  withoutRoom([&] { studies.add({.pointsarr = {{15, 2026'01'20}, {16, 2026'02'20}}}); });
  const QString told = readMessages();
  for (const QString& text : QStringList{"PriGS.dat.bad", "1600000_dt.dict.bad", "画线未能保存"})
    EXPECT_TRUE(told.contains(text)) << text.toStdString();
}

TEST_F(StateFiles, FormulasThatASynchronisationBringsKeepTheChosenParameters) {
  ASSERT_TRUE(start());
  const QVariantList parameter{"N", 1, 200, 1, 5};
  ASSERT_TRUE(UserFormulas::ImportGs({{"acCode", "MINE"},
                                      {"lpszDefTxt", "X:MA(C,N);"},
                                      {"nParaNum", 1},
                                      {"aPara", QVariantList{QVariant(parameter)}}}));
  VyrCore& core = VyrCore::sharedInstance();
  const auto inUse = [&] { return core.GetKRumb().FindFormulaByName(0, "MINE")->aPara.at(0).afValue[0]; };
  Zbxxmx changed = core.GetZbxxInfo().describe(*core.GetKRumb().FindFormulaByName(0, "MINE"));
  changed.nParamarr = {30};
  ASSERT_TRUE(core.GetZbxxInfo().SetZbmx(changed));
  ASSERT_EQ(inUse(), 30);
  static_cast<IOCtrlNotifyProtocol&>(*application).OnIOCtrlNotify(100, R"({"FileName": "PriGS.dat"})");
  EXPECT_EQ(inUse(), 30);
}

}  // namespace
