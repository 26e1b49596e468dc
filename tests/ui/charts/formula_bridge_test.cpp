/*
 * Plays the web page that edits user formulas and checks what the bridge answers, stores and
 * refuses. Requests travel as encoded JSON in a command string through ask(), which also keeps the
 * outcome's next step and message for the test to read. An editor holds its formula between
 * requests, so a later one may send just the fields that change. Results are read back through
 * UserFormulas and the formula engine, which the editors of a test share.
 */
#include "ui/charts/formulas/formula_bridge.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QJsonDocument>
#include <QJsonObject>
#include <QUrl>

#include "formula/engine/storage/formula_store.h"
#include "settings/default_indicators.h"
#include "settings/home_paths.h"
#include "support/screen_fixture.h"
#include "ui/shell/core/user_formulas.h"

namespace {

struct FormulaEditing : testing::Test, ScreenFixture {
  // The answer; `next` tells what the editor is to do.
  QVariantMap ask(FormulaBridge& editor, const QString& command, const QVariantMap& formula = {}) {
    // Fields that aren't given stay out of zbInfo, and the bridge then keeps the editor's own.
    const QVariantMap request{{"zbFunc", command}, {"result", 1}, {"zbInfo", formula}, {"acCode", formula["acCode"]}};
    // The command is split at semicolons, and formula sources are full of them. Percent encoding
    // turns each into %3B, so that "X:C;" can't end the argument early.
    const QByteArray json = QUrl::toPercentEncoding(QString::fromUtf8(QJsonDocument::fromVariant(request).toJson()));
    const EditorOutcome outcome =
        editor.urlCall("vyr-frame:WebCall;;;;vyrBjzb;;" + QString::fromLatin1(json) + ";;back");
    next = outcome.next;
    told = outcome.told;
    // An empty answer parses to an empty map, so comparing with QVariantMap() checks that nothing
    // was reported.
    return QJsonDocument::fromJson(outcome.answer.toUtf8()).object().toVariantMap();
  }
  // Saves a formula through an editor of its own, where -1 stands for one that has no number yet,
  // and returns the number it was given. It uses EXPECT because ASSERT needs a function without a
  // result.
  int add(const QString& name, const QString& source) {
    FormulaBridge editor(-1, false);
    EXPECT_EQ(ask(editor, "saveZb", {{"acCode", name}, {"lpszDefTxt", source}}), QVariantMap());
    return UserFormulas::GetUserGsInfo2(name).value()["nIndexNo"].toInt();
  }
  static QString sourceOf(int number) { return UserFormulas::GetUserGsInfo(number).value()["lpszDefTxt"].toString(); }

  EditorOutcome::Next next{};
  QString told;
};

}  // namespace

// The source holds what could get lost on the way: Chinese text, both kinds of quotes, a
// backslash, a tab and line ends. The page may send numbers as text, such as "100", and a default
// of 2.7 comes back as the whole number 2.
TEST_F(FormulaEditing, KeepsEveryCharacter) {
  const QVariantMap parameter{{"acParaName", "n"}, {"nMin", 1}, {"nMax", "100"}, {"nStep", 1}, {"nDefault", 2.7}};
  const QString source = "{均线 'a' \\}\n\tX:SUM(C,n)/n;\nY:\"KDJ.K\";";
  FormulaBridge editor(-1, true);
  ask(editor, "setParam",
      {{"acCode", "TEST"}, {"acName", "a\"b"}, {"nParaNum", 1}, {"aPara", QVariantList{parameter}}});
  EXPECT_EQ(next, EditorOutcome::Next::editSource);
  EXPECT_EQ(ask(editor, "compileZb", {{"lpszDefTxt", source}})["msg"], "编译成功");
  // No fields are sent, so this saves what setParam and compileZb left in the editor.
  ask(editor, "saveZb");
  EXPECT_EQ(next, EditorOutcome::Next::close);

  // Reloading makes the checks read the stored formula and not the one in memory.
  ASSERT_TRUE(UserFormulas::ReloadGs());
  FormulaBridge again(UserFormulas::GetUserGsInfo2("TEST").value()["nIndexNo"].toInt(), false);
  const QVariantMap shown = ask(again, "getZbInfo");
  EXPECT_EQ(shown["lpszDefTxt"], source);
  EXPECT_EQ(shown["acName"], "a\"b");
  EXPECT_EQ(shown["nDrawMode"], 1);
  EXPECT_EQ(shown["aPara"].toList().value(0).toMap()["nDefault"], 2);
}

// Merely passing through the page alters an imported formula: line ends become plain, and the
// default of 2.5 goes out and comes back as the page shows it. None of this may count as an edit,
// or closing would ask to save.
TEST_F(FormulaEditing, OpeningAnImportedFormulaChangesNothing) {
  tag_INDEXINFO imported;
  imported.acCode = "TEST";
  imported.lpszDefTxt = "X:C;\r\nY:O;";
  imported.lpszHelp = "a\r\nb";
  imported.aPara = {{.acParaName = "N", .nMin = 1, .nMax = 9, .nStep = 1, .nDefault = 2.5f}};
  ASSERT_TRUE(core.GetKRumb().AddUserFormula(&imported));
  FormulaBridge editor(UserFormulas::GetUserGsInfo2("TEST").value()["nIndexNo"].toInt(), false);
  // Text fields of a page have plain line ends, and its list of places two entries.
  ask(editor, "setParam",
      {{"lpszDefTxt", "X:C;\nY:O;"},
       {"lpszHelp", "a\nb"},
       {"nDrawMode", "2"},
       {"nParaNum", 1},
       {"aPara", ask(editor, "getZbInfo")["aPara"]}});
  EXPECT_FALSE(editor.isUnsaved());
}

TEST_F(FormulaEditing, CopyingAndPastingAreLeftToThePage) {
  FormulaBridge editor(add("KEPT", "X:C;"), false);
  for (const QString& command : {QString("stickupZb"), QString("copyZb")})
    EXPECT_EQ(ask(editor, command, {{"lpszDefTxt", "X:O;"}}), QVariantMap());
  EXPECT_EQ(ask(editor, "getZbInfo")["lpszDefTxt"], QString("X:C;"));
}

// Each refusal starts from a fresh editor, so an earlier bad change can't be the cause of a later
// one. "other" clashes with OTHER because case doesn't count, and MACD is taken by a built-in
// formula.
TEST_F(FormulaEditing, ARefusedSaveSaysWhyAndKeepsTheGoodFormula) {
  const int number = add("TEST", "X:C;");
  add("OTHER", "X:O;");
  const std::pair<QVariantMap, QString> refusals[] = {{{{"lpszDefTxt", "X:MA(C,;"}}, "错误起始位置"},
                                                      {{{"lpszDefTxt", "X:C;{😀}"}}, "不支持的字符"},
                                                      {{{"acCode", "other"}}, "重名"},
                                                      {{{"acCode", "MACD"}}, "重名"},
                                                      {{{"acCode", "A,B"}}, "逗号"},
                                                      {{{"acCode", "一二三四五六七八"}}, "过长"},
                                                      {{{"nParaNum", 17}}, "最多16个"}};
  for (const auto& [change, reason] : refusals) {
    FormulaBridge editor(number, false);
    EXPECT_TRUE(ask(editor, "changeZb", change)["msg"].toString().contains(reason)) << reason.toStdString();
    EXPECT_EQ(next, EditorOutcome::Next::stay);
    EXPECT_EQ(sourceOf(number), "X:C;");
  }
}

// Setting the name to BB without saving leaves no trace. The save as CC keeps the number although
// the page sends 0, and the pane choice stored for BREED_HK follows from AA to CC.
TEST_F(FormulaEditing, ARenamedFormulaKeepsItsNumberAndItsPanes) {
  const int number = add("AA", "X:C;");
  core.GetZbxxInfo().SetFxtFt4Zb_Def("AA", "BREED_HK");
  FormulaBridge editor(number, false);
  ask(editor, "setParam", {{"acCode", "BB"}});
  ask(editor, "changeZb", {{"acCode", "CC"}, {"nIndexNo", 0}});
  EXPECT_EQ(UserFormulas::GetUserGsArr(),
            (QVariantList{QVariantMap{{"acCode", "CC"}, {"acName", ""}, {"nIndexNo", number}}}));
  EXPECT_EQ(core.GetZbxxInfo().GetFxtFt4Zb_Def("BREED_HK"), "CC");
}

TEST_F(FormulaEditing, ParametersKeepTheirValuesByName) {
  ZbxxInfo& choices = core.GetZbxxInfo();
  CMainCalcInterface& engine = core.GetKRumb();
  const auto parameters = [](const QStringList& names) {
    QVariantList all;
    for (const QString& name : names)
      all << QVariantMap{{"acParaName", name}, {"nMin", 1}, {"nMax", 99}, {"nStep", 1}, {"nDefault", 5}};
    return QVariantMap{{"nParaNum", all.size()}, {"aPara", all}};
  };
  const int number = add("AA", "X:C;");
  FormulaBridge editor(number, false);
  ask(editor, "changeZb", parameters({"H"}));
  // H is accepted since the saved formula already has it, while l is new and is refused.
  EXPECT_EQ(ask(editor, "setParam", parameters({"H", "l"}))["msg"], "参数名 l 和系统关键字重名");
  ask(editor, "setParam", parameters({"M", "H"}));
  EXPECT_EQ(next, EditorOutcome::Next::editSource) << "a saved one stays";
  ask(editor, "changeZb", parameters({"M", "N"}));
  Zbxxmx chosen = choices.describe(*engine.GetFormula(0, number));
  // The values belong to M and N in that order, so N has 30.
  chosen.nParamarr = {20, 30};
  choices.SetZbmx(chosen);

  QVariantMap change = parameters({"N", "P"});
  change["acCode"] = "BB";
  ask(editor, "changeZb", change);
  // N has moved from second to first place and keeps its 30; P is new and starts at its default of
  // 5.
  EXPECT_EQ(choices.parametersOf(*engine.GetFormula(0, number)), (std::vector<float>{30, 5}));
  EXPECT_EQ(engine.GetFormula(0, number)->aPara[0].afValue[formula::period::week], 30);
  EXPECT_TRUE(UserFormulas::DeleteGs("BB"));
  // Neither the name given up by the renaming nor the deleted one may hand its old values on to a
  // new formula.
  for (const char* name : {"AA", "BB"}) {
    FormulaBridge fresh(-1, false);
    QVariantMap formula = parameters({"N"});
    formula["acCode"] = name, formula["lpszDefTxt"] = "X:C;";
    ask(fresh, "saveZb", formula);
    EXPECT_EQ(choices.parametersOf(*engine.FindFormulaByName(0, name)), std::vector<float>{5}) << name;
  }
}

TEST_F(FormulaEditing, ANewNameOrAMissingLineIsAskedAboutWhereOthersReadTheFormula) {
  const int number = add("AA", "X:C;");
  add("READER", "Y:AA.X;");
  FormulaBridge editor(number, false);
  // READER uses the line X of AA, and this source no longer has one.
  ask(editor, "changeZb", {{"lpszDefTxt", "Z:C;"}});
  EXPECT_EQ(next, EditorOutcome::Next::askBeforeSaving);
  // Puts the line X back, so that the new name alone is what calls for the question.
  const QVariantMap renamed{{"acCode", "BB"}, {"lpszDefTxt", "X:C;"}};
  ask(editor, "changeZb", renamed);
  EXPECT_EQ(next, EditorOutcome::Next::askBeforeSaving);
  EXPECT_TRUE(told.contains("READER"));
  EXPECT_TRUE(UserFormulas::IsUserGsExist("AA"));
  // Consent is given on the editor; the same request must then be sent again to save.
  editor.acceptCost();
  ask(editor, "changeZb", renamed);
  EXPECT_EQ(next, EditorOutcome::Next::close);
  EXPECT_TRUE(UserFormulas::IsUserGsExist("BB"));

  FormulaBridge overPrices(-1, false);
  ask(overPrices, "saveZb", {{"acCode", "OVER"}, {"lpszDefTxt", "X:C;"}, {"nDrawMode", 1}});
  EXPECT_EQ(told, "已保存到主图指标");
}

TEST_F(FormulaEditing, AFailedWriteCanBeTriedAgain) {
  // Starts the engine while the path is still free, so that the directory gets in the way of the
  // save and not of loading.
  core.GetKRumb();
  // A directory in the place of the file makes writing fail. It is empty, so rmdir() can clear it
  // later.
  ASSERT_TRUE(QDir().mkpath(userFile("PriGS.dat")));
  FormulaBridge editor(-1, false);
  EXPECT_EQ(ask(editor, "saveZb", {{"acCode", "AA"}, {"lpszDefTxt", "X:C;"}})["result"], 0);
  EXPECT_EQ(next, EditorOutcome::Next::stay);
  ASSERT_TRUE(QDir().rmdir(userFile("PriGS.dat")));
  // The formula isn't sent again: the editor has kept it through the failed save. The list must
  // then hold it once.
  ask(editor, "saveZb");
  EXPECT_EQ(next, EditorOutcome::Next::close);
  EXPECT_EQ(UserFormulas::GetUserGsArr().size(), 1);
}
