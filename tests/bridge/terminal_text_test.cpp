/*
 * Checks how connection records from the engine are cleaned into addresses and a port, and how the
 * terminal forms are filled from them and from the machine's own facts. A form is a text of fields
 * parted by semicolons, so the tests watch that no value shifts its neighbours. What the caller
 * gets back is also compared with what the bridge stores in the core.
 */
#include <QDate>
#include <QJsonDocument>
#include <QJsonObject>

#include "bridge/core_text.h"
#include "support/fakes/fake_core.h"
#include "support/test_folders.h"

// Field numbers start at 1, so field n goes to index n - 1, and the highest number sets the
// length. The map must not be empty, since lastKey() needs an entry.
static QString recordWith(const QMap<int, QString>& fields) {
  QStringList all(fields.lastKey());
  for (const int number : fields.keys()) all[number - 1] = fields[number];
  return all.join(u';');
}

TEST(TerminalText, TakesAddressesAndPortFromTheEngine) {
  const ConnectionRecord record =
      ConnectionRecord::of(recordWith({{8, "10.0.0.5,127.0.0.1,0.0.0.0,10.0.0.5,,192.168.1.9"},
                                       {9, "000000000000,AB,AB"},
                                       {23, "192.168.1.9,555-10.1.1.1,777"},
                                       {26, "9"}}));
  EXPECT_EQ(record.addresses, "10.0.0.5,192.168.1.9");
  EXPECT_EQ(record.hardwareAddresses, "AB");
  // The port is the one after the first address of field 23. Field 26 is used when that address
  // has none, as in the next case, where 555 belongs to the second part.
  EXPECT_EQ(record.port, "555");
  EXPECT_EQ(ConnectionRecord::of(recordWith({{23, "a-b,555"}, {26, "9"}})).port, "9");
  EXPECT_EQ(ConnectionRecord::of(recordWith({{22, "x"}})).port, "");
}

TEST(TerminalText, FormsKeepTheirFieldsAndReachTheSession) {
  const TestFolders folders;
  vyr::test::FakeBridge fake;
  fake.bridge.SetInterNetIp("203.0.113.7,80");
  // The port after the comma is cut off.
  EXPECT_EQ(fake.bridge.GetInternetIP(SessionType::quotes), "203.0.113.7");
  fake.connect(SessionType::quotes);
  const auto given = [&](const char* key) { return screenText(vyr::textAt(fake.core.values[key], 0)); };
  const TerminalCaller caller{"139;1", "VYR", "1.2", TerminalFacts::GetCompileDate2()};

  EXPECT_EQ(fake.bridge.GetMachineInfo(caller, SessionType::quotes, 4), "ulmex");
  EXPECT_EQ(given("MobMachineInfo"), "");
  const QJsonObject items = QJsonDocument::fromJson(given("MachineInfoItem").toUtf8()).object();
  // The last three characters are taken off to leave a plain number.
  EXPECT_GT(items["MemInfo"].toString().chopped(3).toInt(), 0);
  EXPECT_NE(items["DiskSns"].toString(), "");

  const QStringList five = fake.bridge.GetMachineInfo(caller, SessionType::quotes).split(u';');
  ASSERT_EQ(five.size(), 19);
  EXPECT_EQ((QStringList{five[0], five[8], five[13], five[14]}),
            (QStringList{"5", "127.0.0.1,0", "1.2", items["DiskSns"].toString()}));
  const QStringList seven = fake.bridge.GetMachineInfo(caller, SessionType::quotes, 1).split(u';');
  ASSERT_EQ(seven.size(), 19);
  // The semicolon in "139;1" is removed, giving 1391. Left in, it would make 20 fields and move
  // all that follow.
  EXPECT_EQ((QStringList{seven[0], seven[5], seven[12]}), (QStringList{"7", "1391", "VYR_IMAC"}));
  EXPECT_TRUE(QDate::fromString(seven[14], Qt::ISODate).isValid());
  EXPECT_EQ(given("MobMachineInfo"), seven.join(u';'));
}
