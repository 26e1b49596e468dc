/*
 * Writes values as property list XML and reads them back, reads binary lists, and follows what
 * becomes of files that are missing, damaged or cannot be opened. toXml and parse work on bytes in
 * memory; read and write add the file and its state, and write keeps a predecessor that could not
 * be read under the same name with .bad. Failures show as an empty or invalid result, a state or
 * an error text.
 */
#include "platform/base/property_list.h"

#include <gtest/gtest.h>

#include <sys/resource.h>
#include <QDateTime>
#include <QFile>
#include <QTemporaryDir>
#include <limits>

#include "support/paths.h"

static QByteArray contentOf(const QString& path) {
  QFile file(path);
  return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

TEST(PropertyList, KeepsEveryValueAndItsKind) {
  const QVariantMap value{{"text", "测试 <&> \r\n\t end "},
                          {"empty", ""},
                          {"int", qlonglong(-5)},
                          {"big", std::numeric_limits<qulonglong>::max()},
                          {"real", 0.1},
                          {"whole real", 2.0},
                          {"infinite", std::numeric_limits<double>::infinity()},
                          {"flag", true},
                          {"bytes", QByteArray("\0\xff", 2)},
                          {"date", QDateTime(QDate(2024, 2, 29), QTime(9, 30), Qt::UTC)},
                          {"list", QVariantList{qlonglong(1), QVariantMap{{"deep", false}}, QVariantList()}},
                          {"map", QVariantMap()}};
  QString error;
  EXPECT_EQ(PropertyList::parse(PropertyList::toXml(value), &error), QVariant(value)) << error.toStdString();
  // A pointer has no form in a property list, so nothing at all is written and the error is set.
  EXPECT_TRUE(PropertyList::toXml(QVariantMap{{"a", QVariant::fromValue<QObject*>(nullptr)}}, &error).isEmpty());
  EXPECT_FALSE(error.isEmpty());
}

// Written by another program: {"name": "测试股份", "n": -5, "big": 2^63+1, "many": [0...19], ...}
static const QByteArray binaryList = QByteArray::fromBase64(
    "YnBsaXN0MDDaAQIDBAUGBwgJCgsMDRMnKCkqKyxTYmlnVGRhdGFUbGlzdFRtYW55UW5UbmFtZVNvZmZSb25ScGlUd2hlbhQAAAAAAAAAAIAAAAAAAA"
    "AB"
    "QgD/ow4PEFFhUWLRERJUZGVlcBABrxAUFBIVFhcYGRobHB0eHyAhIiMkJSYQABACEAMQBBAFEAYQBxAIEAkQChALEAwQDRAOEA8QEBAREBIQExP///"
    "//"
    "////+2RtS4vVgKFO/"
    "QgJI0AMAAAAAAAAM0HFyEMMAAAACB0hJiswMjc7PkFGV1peYGJlamyDhYeJi42PkZOVl5mbnZ+ho6WnqbK7vL3GAAAAAAAAAQEA"
    "AAAAAAAALQAAAAAAAAAAAAAAAAAAAM8=");

TEST(PropertyList, ReadsBinaryLists) {
  const QVariantMap value = PropertyList::parse(binaryList).toMap();
  EXPECT_EQ(value["name"], "测试股份");
  EXPECT_EQ(value["n"], -5);
  // One above 2^63: too large for a signed number, and a double would lose the last 1.
  EXPECT_EQ(value["big"], (qulonglong(1) << 63) + 1);
  EXPECT_EQ(value["pi"], 3.5);
  EXPECT_EQ(value["on"], true);
  EXPECT_EQ(value["data"], QByteArray("\0\xff", 2));
  EXPECT_EQ(value["list"].toList()[2].toMap()["deep"], 1);
  // Binary lists store counts of 15 and more in a number of their own behind the marker, so 20
  // takes that branch.
  EXPECT_EQ(value["many"].toList().size(), 20);
  EXPECT_EQ(value["when"], QDateTime(QDate(2024, 2, 29), QTime(9, 30), Qt::UTC));
}

TEST(PropertyList, SurvivesDamagedBinaryLists) {
  // Nothing is expected but that parse returns: for each shorter length, and for each byte
  // replaced by five others in turn.
  for (int cut = 0; cut < binaryList.size(); ++cut) PropertyList::parse(binaryList.left(cut));
  for (int at = 0; at < binaryList.size(); ++at)
    for (const char byte : {'\0', '\x7f', '\xff', '\xaf', '\xdf'}) {
      QByteArray damaged = binaryList;
      damaged[at] = byte;
      PropertyList::parse(damaged);
    }
  // A list that holds itself.
  const QByteArray itself = QByteArray("bplist00\xa1\x00\x08", 11) + QByteArray(6, 0) + "\1\1" + QByteArray(7, 0) +
                            "\1" + QByteArray(8, 0) + QByteArray(7, 0) + "\x0a";
  // Following the list into itself would never end; it has to be refused as a whole.
  EXPECT_FALSE(PropertyList::parse(itself).isValid());
}

TEST(PropertyList, KeepsADamagedFileBesideTheNewOne) {
  const QTemporaryDir folder;
  const QString path = folder.filePath("设置.plist");
  EXPECT_EQ(PropertyList::read(path).state, PropertyList::State::missing);
  ASSERT_TRUE(PropertyList::write(path, QVariantMap{{"a", 1}}));
  EXPECT_EQ(PropertyList::read(path).map()["a"], 1);
  // The first 70 bytes are put back by hand, as if writing had broken off.
  const QByteArray half = contentOf(path).left(70);
  ASSERT_TRUE(QFile::remove(path));
  QFile file(path);
  ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write(half) == half.size());
  file.close();
  const auto damaged = PropertyList::read(path);
  EXPECT_EQ(damaged.state, PropertyList::State::damaged);
  EXPECT_TRUE(damaged.error.startsWith(path)) << damaged.error.toStdString();
  ASSERT_TRUE(PropertyList::write(path, QVariantMap()));
  EXPECT_EQ(contentOf(path + ".bad"), half);
  QString error;
  // write makes no missing folders; it fails with an error.
  EXPECT_FALSE(PropertyList::write(folder.filePath("no/folder.plist"), QVariantMap(), &error));
  EXPECT_FALSE(error.isEmpty());
}

TEST(PropertyList, ReadsShippedListsWithAndWithoutDocumentType) {
  const QByteArray shipped =
      contentOf(QString::fromStdString(sourceFolder()) + "/resources/home/user/customsetting.plist");
  EXPECT_EQ(PropertyList::parse(shipped).toMap()["MainQSID"], 999);
  QByteArray typed = shipped;
  // The document type goes before the root element, where XML wants it.
  typed.replace("<plist",
                "<!DOCTYPE plist PUBLIC \"-//Example//DTD PLIST 1.0//EN\" \"http://example.com/list.dtd\">\n<plist");
  EXPECT_EQ(PropertyList::parse(typed).toMap()["QSJC"], "VYR");
}

TEST(PropertyList, WritesNoDateThatItCannotRead) {
  // An unset date is left out and the rest stays, while the date below, in a year of five digits,
  // stops the whole list.
  EXPECT_EQ(PropertyList::parse(PropertyList::toXml(QVariantMap{{"unset", QDateTime()}, {"a", true}})),
            (QVariantMap{{"a", true}}));
  EXPECT_TRUE(PropertyList::toXml(QVariantMap{{"far", QDateTime::fromSecsSinceEpoch(1'772'416'800'000)}}).isEmpty());
}

TEST(PropertyList, AFileThatCannotBeOpenedStaysUntilItIsReplaced) {
  const QTemporaryDir folder;
  const QString path = folder.filePath("state.plist");
  ASSERT_TRUE(PropertyList::write(path, QVariantMap{{"a", true}}));
  // With a limit of 0 no further file can be opened, though the file itself is whole. The hard
  // limit stays as it was, since an ordinary process could not raise it again.
  const auto readWithoutDescriptors = [&] {
    rlimit usual{};
    getrlimit(RLIMIT_NOFILE, &usual);
    const rlimit none{0, usual.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
    const PropertyList::State state = PropertyList::read(path).state;
    setrlimit(RLIMIT_NOFILE, &usual);
    return state;
  };
  EXPECT_EQ(PropertyList::read(path).state, PropertyList::State::read);
  // Not `missing`, as the file is there.
  EXPECT_EQ(readWithoutDescriptors(), PropertyList::State::damaged);
  EXPECT_EQ(PropertyList::read(path).state, PropertyList::State::read);

  readWithoutDescriptors();
  // By now the file could be opened again, but the read before had failed, so write puts the old
  // list aside instead of losing it.
  ASSERT_TRUE(PropertyList::write(path, QVariantMap{{"b", true}}));
  EXPECT_TRUE(PropertyList::read(path + ".bad").map().contains("a"));
}
