#include "formula/engine/storage/formula_store.h"

#include <gtest/gtest.h>

#include "formula/engine/storage/export_file.h"
#include "formula/engine/storage/gs_blowfish.h"
#include "formula/engine/storage/source_protection.h"
#include "formula/support/calculation.h"
#include "foundation/system/files.h"
#include "foundation/text/gbk.h"
#include "support/test_folders.h"

using namespace formula;
using namespace formula::test;

namespace {

tag_INDEXINFO formulaOf(std::string_view name, std::string_view source) {
  tag_INDEXINFO record;
  record.acCode = clibUtf8ToMultiByte(name);
  record.lpszDefTxt = clibUtf8ToMultiByte(source);
  return record;
}

int add(CMainCalcInterface& engine, std::string_view name, std::string_view source) {
  tag_INDEXINFO record = formulaOf(name, source);
  return engine.AddUserFormula(&record);
}

}  // namespace

TEST(FormulaStore, NumbersStayWhenFormulasGo) {
  CMainCalcInterface engine;
  for (const char* name : {"A1", "B1", "C1"}) ASSERT_EQ(add(engine, name, "X:1;"), 1);
  const tag_INDEXINFO* last = engine.GetFormula(0, 2);
  const int before = engine.GetRevision();
  EXPECT_TRUE(engine.DeleteFormulaByIndex(0, 1));
  EXPECT_FALSE(engine.DeleteFormulaByIndex(0, 1));
  EXPECT_GT(engine.GetRevision(), before);
  EXPECT_EQ(engine.GetFormula(0, 1), nullptr);
  EXPECT_EQ(engine.GetFormula(0, 2), last);
  EXPECT_EQ(engine.GetFormulaCount(0), 3);
  EXPECT_EQ(add(engine, "D1", "X:1;"), 1);
  EXPECT_EQ(engine.FindFormulaByName(0, "D1")->nIndexNo, 3);
  EXPECT_EQ(engine.CountFormulasInGroup(0, 15), 3);
  EXPECT_EQ(engine.GetFormulaInGroup(0, 15, 1), last);
  EXPECT_EQ(engine.GetFormulaInGroup(0, 15, 3), nullptr);
}

TEST(FormulaStore, RefusesWithAReason) {
  CMainCalcInterface engine;
  tag_INDEXINFO record = formulaOf("X", "A:1;");
  record.nDelStatus = 0x20;
  EXPECT_EQ(engine.AddUserFormula(&record), 0);
  EXPECT_EQ(engine.GetCompileError().code, 34);
  record = formulaOf("X", "");
  record.nDelStatus = 0x400;
  EXPECT_EQ(engine.AddUserFormula(&record), 0);
  EXPECT_EQ(engine.GetCompileError().code, 35);
  EXPECT_EQ(add(engine, "", "A:1;"), 0);
  EXPECT_EQ(engine.GetCompileError().code, 31);
  EXPECT_EQ(add(engine, "X", "A:B;"), 0);
  EXPECT_EQ(engine.GetCompileError().code, 12);
  EXPECT_EQ(engine.GetFormulaCount(0), 0);
  for (int i = 0; i < 500; ++i) ASSERT_EQ(add(engine, "X", "A:1;"), 1);
  EXPECT_EQ(engine.GetCompileError().code, 0);
  EXPECT_EQ(add(engine, "X", "A:1;"), 0);
  EXPECT_EQ(engine.GetCompileError().code, 33);

  char refusal[12] = "untouched";
  EXPECT_EQ(engine.CheckNewFormulaName("N1", refusal), 1);
  EXPECT_STREQ(refusal, "untouched");
  for (const char* name : {"", "123", "and", "Week", "x"})
    EXPECT_EQ(engine.CheckNewFormulaName(name, refusal), 0) << name;
  EXPECT_EQ(clibMultiByteToUtf8(refusal), "您新建的公") << "cut between characters";
}

TEST(FormulaStore, ABrokenChangeKeepsTheOldFormula) {
  CMainCalcInterface engine;
  ASSERT_EQ(add(engine, "X", "A:1;"), 1);
  const tag_INDEXINFO* record = engine.FindFormulaByName(0, "X");
  EXPECT_EQ(engine.ChangeUserFormula(formulaOf("X", "A:B;")), 0);
  EXPECT_EQ(record->lpszDefTxt, "A:1;");
  EXPECT_EQ(engine.ChangeUserFormula(formulaOf("X", "A:1;B:2;")), 1);
  EXPECT_EQ(engine.FindFormulaByName(0, "X"), record);
  EXPECT_EQ(record->nLineNum(), 2);
  EXPECT_EQ(engine.ChangeUserFormula(formulaOf("Y", "A:1;")), 0);
}

TEST(FormulaStore, FormulasUseEachOthersLines) {
  CMainCalcInterface engine;
  ASSERT_EQ(add(engine, "BOLL-2", "MID:3;UPPER:MID+2;"), 1);
  ASSERT_EQ(add(engine, "X", "A:\"BOLL-2.upper#WEEK\"-\"boll-2.MID\";"), 1);
  tag_INDEXINFO record = formulaOf("Y", "B:X.A*10;");
  const auto lines = runFormula(engine, record, dailyBars({1, 2}));
  ASSERT_EQ(lines.size(), 1u);
  EXPECT_EQ(lines[0], Values({20, 20}));
  tag_INDEXINFO missing = formulaOf("Z", "B:X.B;");
  EXPECT_EQ(engine.CompileFormula(missing), 0);
  EXPECT_EQ(engine.GetCompileError().code, 18);
}

TEST(FormulaStore, FormulasThatReadEachOtherAreRefused) {
  CMainCalcInterface engine;
  ASSERT_EQ(add(engine, "X", "A:1;"), 1);
  ASSERT_EQ(add(engine, "Y", "A:X.A+1;"), 1);
  ASSERT_EQ(add(engine, "Z", "A:Y.A+1;"), 1);
  for (const char* name : {"X", "NEW"})
    for (const char* source : {"A:X.A;", "A:Y.A;", "A:Z.A;"}) {
      EXPECT_EQ(engine.ChangeUserFormula(0, formulaOf(name, source)), 0) << name << source;
      EXPECT_EQ(engine.GetCompileError().code, 19) << name << source;
    }

  // A run ends in any case: CALCSTOCKINDEX finds its formula only then.
  tag_INDEXINFO& x = *engine.GetFormula(0, 0);
  tag_INDEXINFO other = formulaOf("OTHER", "A:Y.A+1;B:5;");
  ASSERT_EQ(engine.CompileFormula(other), 1);
  x.program = other.program, x.aLine = other.aLine;
  const auto bars = dailyBars({1, 2});
  CCalcContext context(engine);
  context.PrepareStock("600000", 1, period::day, bars, 0);
  std::vector<BlockPointer> lines(CCalcContext::kMostLines);
  ASSERT_EQ(context.CalcFormula(0, 0, lines), 2);
  EXPECT_EQ(lines[0]->line()[1], kInvalid);
  EXPECT_EQ(lines[1]->line()[1], 5);
}

TEST(FormulaStore, AReaderLivesAgainWithTheFormulaThatItReads) {
  const TestFolders folders;
  {
    CMainCalcInterface engine;
    engine.Init(folders.root(), folders.root());
    ASSERT_EQ(add(engine, "X", "A:1;B:2;"), 1);
    ASSERT_EQ(add(engine, "Y", "A:X.A+1;"), 1);
    ASSERT_EQ(add(engine, "Z", "A:Y.A+1;"), 1);
    const tag_INDEXINFO& x = *engine.GetFormula(0, 0);
    tag_INDEXINFO successor = formulaOf("X", "A:1;");
    ASSERT_EQ(engine.CompileFormula(successor), 1);
    EXPECT_EQ(engine.readersOf(x).size(), 2u);
    EXPECT_EQ(engine.readersOf(x, &successor).size(), 0u);
    successor.aLine.front().acLineName = "B";
    EXPECT_EQ(engine.readersOf(x, &successor).size(), 2u);
    EXPECT_TRUE(engine.DeleteFormulaByIndex(0, 0));
  }
  CMainCalcInterface engine;
  engine.Init(folders.root(), folders.root());
  EXPECT_EQ(engine.GetFormula(0, 1)->nLineNum(), 0);
  ASSERT_EQ(add(engine, "X", "A:5;"), 1);
  EXPECT_EQ(engine.GetFormula(0, 1)->nLineNum(), 1);
}

TEST(ProtectedFormulas, RunWithoutTheirPasswordAndOpenWithIt) {
  const TestFolders folders;
  {
    CMainCalcInterface engine;
    engine.Init(folders.root(), folders.root());
    tag_INDEXINFO record = formulaOf("密", "A:{secret}1;");
    record.lpszPassword = "open sesame";
    ASSERT_EQ(engine.AddUserFormula(&record), 1);
    EXPECT_EQ(record.lpszPassword, "open sesame") << "the caller keeps his record";
  }
  const std::string file = TestFolders::read(folders.root() + "/PriGS.dat");
  EXPECT_EQ(file.find("secret"), std::string::npos);
  EXPECT_EQ(file.find("sesame"), std::string::npos);

  CMainCalcInterface engine;
  engine.Init(folders.root(), folders.root());
  tag_INDEXINFO* record = engine.GetFormula(0, 0);
  ASSERT_TRUE(record);
  EXPECT_EQ(record->nLineNum(), 1);
  EXPECT_TRUE(record->lpszDefTxt.IsEmpty());
  EXPECT_FALSE(CheckFormulaPassword(*record, "open"));
  EXPECT_TRUE(CheckFormulaPassword(*record, "open sesame"));
  DecryptFormulaSource(*record);
  EXPECT_EQ(record->lpszDefTxt, "A:{secret}1;");
  EncryptFormulaSource(*record);
  EXPECT_TRUE(record->lpszDefTxt.IsEmpty());
}

TEST(FormulaFiles, KeepWhatTheUserMade) {
  const TestFolders folders;
  tag_INDEXINFO record = formulaOf("均线七个字也行", "");
  record.lpszDefTxt = clibUtf8ToMultiByte("A:N{\\\"聖\"}*2;\r\nB:-1.5;");
  record.aPara = {{.acParaName = "N", .nMin = 0.02f, .nMax = 1e6f, .nStep = 1, .nDefault = 0.1f}};
  record.nDrawMode = 512;
  record.afAddXAxis = {0, 0.1f, 0, -3};
  record.lpszHelp = "\xB0!";  // half a character
  {
    CMainCalcInterface engine;
    EXPECT_FALSE(engine.Init(folders.root(), folders.root()));
    EXPECT_TRUE(engine.SaveUserFormulas());
    EXPECT_FALSE(clibFileExists(folders.root() + "/PriGS.dat")) << "nothing to keep";
    ASSERT_EQ(engine.AddUserFormula(&record), 1);
    engine.GetFormula(0, 0)->aPara[0].afValue[period::week] = 7.5f;
  }
  CMainCalcInterface engine;
  EXPECT_TRUE(engine.Init(folders.root(), folders.root()));
  const tag_INDEXINFO* read = engine.FindFormulaByName(0, record.acCode);
  ASSERT_TRUE(read);
  EXPECT_EQ(read->lpszDefTxt, record.lpszDefTxt);
  EXPECT_EQ(read->nDrawMode, 512);
  EXPECT_EQ(read->afAddXAxis, record.afAddXAxis);
  EXPECT_EQ(read->lpszHelp, "?!");
  EXPECT_EQ(read->aPara[0].nMin, 0.02f);
  EXPECT_EQ(read->aPara[0].afValue[period::day], 0.1f);
  EXPECT_EQ(read->aPara[0].afValue[period::week], 7.5f);
}

TEST(FormulaFiles, DamagedOnesAreKept) {
  const TestFolders folders;
  const std::string path = folders.write("PriGS.dat", "{\"version\": 1, \"formulas\": [{\"acCode\"");
  {
    CMainCalcInterface engine;
    EXPECT_FALSE(engine.Init(folders.root(), folders.root()));
    EXPECT_FALSE(engine.ReloadUserFormulas());
    ASSERT_EQ(add(engine, "X", "A:1;"), 1);
  }
  EXPECT_NE(TestFolders::read(path).find("\"X\""), std::string::npos);
  EXPECT_TRUE(TestFolders::read(path + ".bad").ends_with("{\"acCode\""));
}

TEST(FormulaFiles, TheVersionBeforeTakesThePlaceOfADamagedOne) {
  const TestFolders folders;
  for (const char* name : {"X", "Y"}) {
    CMainCalcInterface engine;
    engine.Init(folders.root(), folders.root());
    ASSERT_EQ(add(engine, name, "A:1;"), 1);
  }
  const std::string formulas = folders.write("PriGS.dat", "noise"), values = folders.write("PriCS.dat", "{");
  for (const bool isFirstStart : {true, false}) {
    CMainCalcInterface engine;
    engine.Init(folders.root(), folders.root());
    EXPECT_EQ(engine.hasFoundDamagedFile(), isFirstStart);
    EXPECT_TRUE(engine.FindFormulaByName(0, "X"));
    ASSERT_EQ(add(engine, "Z", "A:1;"), 1);
  }
  EXPECT_EQ(TestFolders::read(formulas + ".bad"), "noise");
  EXPECT_EQ(TestFolders::read(values + ".bad"), "{");
}

TEST(FormulaFiles, ReloadingKeepsNumbersOfWhatIsStillThere) {
  const TestFolders folders;
  folders.write("index.dat",
                R"({"version":1,"formulas":[{"acCode":"MA","nType":5,"lpszDefTxt":["A:1;","B:2;"]},{"acCode":7}]})");
  CMainCalcInterface engine;
  ASSERT_TRUE(engine.Init(folders.root(), folders.root()));
  EXPECT_EQ(engine.GetFormula(0, 0)->nLineNum(), 2);
  for (const char* name : {"X", "Y"}) ASSERT_EQ(add(engine, name, "A:1;"), 1);
  EXPECT_EQ(engine.DeleteFormulaByName(0, "MA"), 0) << "built in";
  const tag_INDEXINFO* y = engine.FindFormulaByName(0, "Y");
  folders.write(
      "PriGS.dat",
      R"({"version":1,"formulas":[{"acCode":"Z","lpszDefTxt":"A:1"},{"acCode":"Y","lpszDefTxt":"A:1;B:2"}]})");
  EXPECT_TRUE(engine.ReloadUserFormulas());
  EXPECT_EQ(engine.FindFormulaByName(0, "X"), nullptr);
  EXPECT_EQ(engine.FindFormulaByName(0, "Y"), y);
  EXPECT_EQ(y->nLineNum(), 2);
  EXPECT_EQ(y->nIndexNo, 2);
  EXPECT_EQ(engine.FindFormulaByName(0, "Z")->nIndexNo, 3);
}

TEST(FormulaFiles, MayHoldMoreFormulasThanAnyoneWrites) {
  constexpr int count = 33'000;
  std::string formulas;
  for (int i = 0; i < count; ++i) formulas += R"({"acCode":"F)" + std::to_string(i) + R"(","lpszDefTxt":"A:1"},)";
  formulas.pop_back();
  const TestFolders folders;
  folders.write("PriGS.dat", R"({"version":1,"formulas":[)" + formulas + "]}");
  CMainCalcInterface engine;
  engine.Init(folders.root(), folders.root());
  ASSERT_EQ(engine.GetFormulaCount(0), count);
  EXPECT_EQ(engine.GetFormula(0, count - 1)->nIndexNo, count - 1);
}

TEST(ExportedFormulas, AreReadFromTheirImage) {
  std::string image(kRecordImageSize, '\0');
  const auto put = [&](std::size_t offset, std::string_view bytes) { image.replace(offset, bytes.size(), bytes); };
  put(3,
      "\xBE\xF9\xCF\xDF"
      "5"
      "123456789\xBE");  // fills its field, and ends inside a character
  put(67, "\x02");
  put(72, "\xFF");
  put(73, "N");
  put(73 + 16 + 12, std::string_view("\0\0\x80\x3F", 4));
  put(5032, "12345678901234567890");
  const auto record = ReadRecordImage(image);
  ASSERT_TRUE(record);
  EXPECT_EQ(record->acCode,
            "\xBE\xF9\xCF\xDF"
            "5"
            "123456789");
  EXPECT_EQ(record->nType, 2);
  EXPECT_EQ(record->nParaNum(), 16);
  EXPECT_EQ(record->aPara[0].acParaName, "N");
  EXPECT_EQ(record->aPara[0].nDefault, 1);
  EXPECT_EQ(record->lpszPassword.GetLength(), 20);
  EXPECT_FALSE(ReadRecordImage(std::string_view(image).substr(1)));
}

TEST(ExportedFormulas, AreMeasuredWhereTheyAreOpen) {
  const TestFolders folders;
  std::FILE* file = std::fopen(folders.write("x", "12345").c_str(), "rb");
  std::fgetc(file);
  EXPECT_EQ(GetOpenFileLength(file), 5);
  EXPECT_EQ(std::fgetc(file), '2');
  std::fclose(file);
}

TEST(FormulaCipher, IsBlowfish) {
  CBlowfish cipher;
  GsBlowfish::Init(cipher, std::string(8, '\0'));
  std::string block(8, '\0');
  EXPECT_EQ(GsBlowfish::EncryptBuffer(cipher, block), 1);
  EXPECT_EQ(block, "\x45\x97\xF9\x4E\x78\xDD\x98\x61");
  EXPECT_EQ(GsBlowfish::DecryptBuffer(cipher, block), 1);
  EXPECT_EQ(block, std::string(8, '\0'));
}
