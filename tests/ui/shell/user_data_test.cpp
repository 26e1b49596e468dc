#include <gtest/gtest.h>

#include <QDir>

#include "bridge/notices/popup_notice.h"
#include "formula/engine/storage/formula_store.h"
#include "formula/engine/storage/gs_blowfish.h"
#include "foundation/archive/zip_writer.h"
#include "foundation/config/keys.h"
#include "platform/base/notifications.h"
#include "platform/base/timers.h"
#include "settings/default_indicators.h"
#include "support/alerts.h"
#include "support/screen_fixture.h"
#include "ui/shell/core/user_formulas.h"
#include "ui/shell/dialogs/user_data_archive.h"

using namespace std::string_literals;

namespace {

using Files = std::map<std::string, std::string>;

struct UserData : testing::Test, ScreenFixture, Receiver {
  UserData() {
    NotificationCenter::shared().observe(this, kPopupInfo,
                                         [this](const Notice& notice) { told << notice.object.toString(); });
  }

  QString pathOf(const std::string& name) const { return QString::fromStdString(folders.root() + "/" + name); }
  QString archiveOf(const Files& files) const {
    foundation::ZipWriter zip(pathOf("made.zip").toStdString());
    for (const auto& [name, content] : files) zip.add(name, content);
    EXPECT_TRUE(zip.finish());
    return pathOf("made.zip");
  }
  static std::string contentOf(const QString& path) {
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll().toStdString() : std::string();
  }
  Files filesIn(const std::string& folder) const {
    Files files;
    for (const QFileInfo& file : QDir(pathOf(folder)).entryInfoList(QDir::AllEntries | QDir::NoDotAndDotDot))
      files[file.fileName().toStdString()] = contentOf(file.filePath());
    return files;
  }

  // An export file of formulas by name, each with a compiled form of one instruction. `change` gets it in the clear.
  QString exportOf(const Files& formulas, const std::function<void(std::string&)>& change = {}) {
    const auto put = [](std::string& bytes, std::size_t at, std::size_t number) {
      std::memcpy(&bytes[at], &number, 4);
    };
    std::string file(48, '\0'), data;
    for (const auto& [name, source] : formulas) {
      std::string record(5232, '\0'), compiled(68, '\0');
      record.replace(3, name.size(), name);
      put(record, 5052, source.size()), put(record, 5060, compiled.size()), put(record, 5064, 4), put(compiled, 0, 1);
      file += record;
      data += source + "help" + compiled;
    }
    put(file, 0, formulas.size()), put(file, 30, file.size());
    file.replace(4, 4, "7.00");
    file += data + std::string(8 - data.size() % 8, '\0');
    if (change) change(file);
    CBlowfish cipher;
    GsBlowfish::Init(cipher, foundation::Keys().find("FormulaExportKey").value());
    GsBlowfish::EncryptBuffer(cipher, file);
    return QString::fromStdString(folders.write("formulas.qv7", file));
  }

  QStringList told;
};

}  // namespace

TEST_F(UserData, ListsComeBackAsTheyWereBackedUp) {
  const Files before{{"zxg.blk", "1600000\r\n"},
                     {"银行.blkdict", "<plist><dict/></plist>"},
                     {"blocknew.cfg", ""},
                     {"x.blk.blk", "other"}};
  for (const auto& [name, content] : before) folders.write("lists/" + name, content);
  folders.write("lists/zxg.blk", "1600000\r\n\1\2\r\n");  // its sound line is backed up
  ASSERT_EQ(listFilesIn(pathOf("lists")).size(), 3);
  ASSERT_EQ(backUpFiles(pathOf("a.zip"), pathOf("lists"), listFilesIn(pathOf("lists"))), BackupResult::done);
  EXPECT_EQ(backUpFiles(pathOf("a.zip"), pathOf("lists"), {"zxg.blk", "gone.blk"}), BackupResult::cannotAdd);
  EXPECT_EQ(backUpFiles(pathOf("none/a.zip"), pathOf("lists"), {"zxg.blk"}), BackupResult::cannotCreate);
  folders.write("lists/zxg.blk", "changed");
  folders.write("lists/later.blk", "later");
  EXPECT_EQ(restoreStockLists(pathOf("a.zip"), pathOf("lists")), RestoreResult::done);
  EXPECT_EQ(filesIn("lists"), before);
}

TEST_F(UserData, ABadArchiveChangesNothing) {
  const Files before{{"PriGS.dat", "formulas"}, {"zxg.blk", "1600000\r\n"}};
  for (const auto& [name, content] : before) folders.write("lists/" + name, content);
  const QString lists = pathOf("lists");
  EXPECT_EQ(restoreStockLists(archiveOf({{"a.blk", ""}, {"../b.blk", ""}}), lists), RestoreResult::damaged);
  EXPECT_EQ(restoreStockLists(archiveOf({{"a.blk", ""}, {pathOf("b.blk").toStdString(), ""}}), lists),
            RestoreResult::damaged);
  EXPECT_EQ(restoreStockLists(archiveOf({{"PriGS.dat", "x"}, {"a/b.blk", ""}}), lists), RestoreResult::nothingInIt);
  EXPECT_EQ(restoreStockLists(archiveOf({{"a.blk", std::string(2 << 20, '\n')}}), lists), RestoreResult::damaged);
  std::string tooMany = R"({"version":1,"formulas":[{"acCode":"F"})";
  for (int i = 0; i < CMainCalcInterface::kMostUserFormulas; ++i) tooMany += R"(,{"acCode":"F"})";
  for (const std::string& formulas : {"noise"s, tooMany + "]}"})
    EXPECT_EQ(restoreFormulas(archiveOf({{"PriGS.dat", formulas}}), lists), RestoreResult::damaged);
  for (const char* name : {"zxg.blk", "zxg.blkdict", "blocknew.cfg"})
    EXPECT_EQ(restoreStockLists(archiveOf({{"a.blk", ""}, {name, "\1noise"}}), lists), RestoreResult::damaged) << name;
  EXPECT_EQ(restoreStockLists(archiveOf({{"a.blkdict", "<plist><dict/></plist>"}}), lists), RestoreResult::nothingInIt);
  const Files unwritable{{"a.blk", ""}, {std::string(300, 'b') + ".blk", ""}};
  EXPECT_EQ(restoreStockLists(archiveOf(unwritable), lists), RestoreResult::cannotWrite);
  std::string bytes = contentOf(archiveOf({{"a.blk", ""}, {"zxg.blk", "0000001\r\n"}}));
  bytes[bytes.find("zxg.blk") + 9] ^= 0x10;
  folders.write("made.zip", bytes);
  EXPECT_EQ(restoreStockLists(pathOf("made.zip"), lists), RestoreResult::damaged);
  EXPECT_EQ(filesIn("lists"), before);
}

TEST_F(UserData, AnImportLosesOnlyRefusedFormulas) {
  const QString path =
      exportOf({{"AA", "n:=2;X:C/n;"}, {"BB", "X:MA(C,;"}, {"CC", "X:DD.Y;"}, {"DD", "Y:O;"}, {"EE", "X:FF.Y;"}});
  EXPECT_TRUE(UserFormulas::ImportGsByQV7File(path));
  ASSERT_EQ(told.size(), 2);
  EXPECT_TRUE(told[0].startsWith("当前公式 : BB") && told[0].contains("\n\n当前公式 : EE"));
  EXPECT_EQ(told[1], "导入PC版QV7公式 " + path + "部分成功,总共5个公式,导入了3个公式");
  EXPECT_TRUE(UserFormulas::ReloadGs());
  EXPECT_EQ(UserFormulas::GetUserGsArr().size(), 3);
  EXPECT_EQ(UserFormulas::GetUserGsInfo2("AA").value()["lpszDefTxt"], "n:=2;X:C/n;");
  EXPECT_EQ(UserFormulas::GetUserGsInfo2("AA").value()["lpszHelp"], "help");
}

TEST_F(UserData, ADamagedExportFileAddsNothing) {
  constexpr int second = 48 + 5232;
  // The count, the version, the offset of the data; of the second formula its parameters and two lengths.
  for (const auto& [at, byte] :
       {std::pair(3, 0x7f), {4, '4'}, {33, 0x7f}, {second + 72, 17}, {second + 5055, 1}, {second + 5060, 40}}) {
    const auto damage = [at = at, byte = byte](std::string& file) { file[std::size_t(at)] = char(byte); };
    EXPECT_FALSE(UserFormulas::ImportGsByQV7File(exportOf({{"AA", "X:C;"}, {"BB", "X:O;"}}, damage))) << at;
    EXPECT_EQ(std::exchange(told, {}), QStringList{"导入指标失败:文件无法读取\nformulas.qv7"});
  }
  // A negative length only says that its text is missing.
  const std::pair<int, int> numbers[] = {{0, INT_MAX},
                                         {0, -1},
                                         {0, 3},
                                         {30, INT_MAX},
                                         {30, -1},
                                         {30, 20'000},
                                         {second + 5052, INT_MAX},
                                         {second + 5056, 500},
                                         {second + 5064, INT_MAX}};
  for (const auto& number : numbers) {
    const auto damage = [&](std::string& file) { std::memcpy(&file[std::size_t(number.first)], &number.second, 4); };
    EXPECT_FALSE(UserFormulas::ImportGsByQV7File(exportOf({{"AA", "X:C;"}, {"BB", "X:O;"}}, damage))) << number.first;
  }
  EXPECT_TRUE(UserFormulas::GetUserGsArr().isEmpty());
}

TEST_F(UserData, AProtectedExportFileNeedsItsPassword) {
  const QString path = exportOf({{"AA", "X:C;"}}, [](std::string& file) {
    file.replace(34, 7,
                 "\1"
                 "202CB9");
  });
  for (const QString& typed : QStringList{"124", "123"}) {
    after(0, this, [typed] { answerAlert("确定", typed); });
    EXPECT_EQ(UserFormulas::ImportGsByQV7File(path), typed == "123");
  }
  EXPECT_EQ(told.value(0), "导入指标失败:文件已加密，不能导入");
}

TEST_F(UserData, AFormulaOfAPageIsAddedAndDeleted) {
  QVariantMap formula{{"acCode", "AA"},
                      {"lpszDefTxt", "X:C*N;<br>Y:O;/nZ:L;"},
                      {"nParaNum", 17},
                      {"aPara", QVariantList{QVariantList{"N", 1, 9, 1, 5}}}};
  EXPECT_FALSE(UserFormulas::ImportGs(formula));
  formula["nParaNum"] = 1;
  ASSERT_TRUE(UserFormulas::ImportGs(formula));
  EXPECT_EQ(UserFormulas::GetUserGsInfo2("AA").value()["lpszDefTxt"], "X:C*N;\nY:O;\nZ:L;");
  ZbxxInfo& choices = VyrCore::sharedInstance().GetZbxxInfo();
  choices.SetFxtFt5Zb_Def("AA", "BREED_HK");
  choices.SetZstZtZb_Def("AA", "BREED_ZS");
  choices.SetZstFtCyZb("VOL,AA,KDJ");
  EXPECT_TRUE(UserFormulas::DeleteGs("AA"));
  EXPECT_FALSE(UserFormulas::IsUserGsExist("AA") || UserFormulas::DeleteGs("MACD"));
  EXPECT_EQ(choices.GetFxtFt5Zb_Def("BREED_HK") + choices.GetZstZtZb_Def("BREED_ZS"), "MACDMACD");
  EXPECT_EQ(choices.GetZstFtCyZb(), "VOL,KDJ");
}
