// The indicators that charts begin with are formulas that ship.
#include <gtest/gtest.h>

#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QSet>

#include "platform/base/property_list.h"
#include "settings/home_paths.h"
#include "support/test_folders.h"

TEST(ShippedIndicators, AreBuiltInFormulasOfTheRightPane) {
  const TestFolders folders;
  QFile file(homeFile("syscfg/index.dat"));
  ASSERT_TRUE(file.open(QIODevice::ReadOnly));
  QSet<QString> formulas;
  for (const QJsonValue formula : QJsonDocument::fromJson(file.readAll()).object()["formulas"].toArray())
    formulas.insert(formula.toObject()["acCode"].toString());
  ASSERT_GE(formulas.size(), 30);

  QSet<QString> overBars, below;
  const QVariantMap lists =
      PropertyList::read(homeFile("config/zbtype.dict")).map()["zbtype"].toList().value(0).toMap();
  for (auto list = lists.begin(); list != lists.end(); ++list)
    for (const QString& name : list->toString().split(',')) {
      EXPECT_TRUE(formulas.contains(name)) << list.key().toStdString() << ' ' << name.toStdString();
      const bool isMain =
          list.key().startsWith("ZSTZBZT_") || list.key().startsWith("FXTZB0_") || list.key() == "FXTZTCYZB";
      (isMain ? overBars : below).insert(name);
    }
  EXPECT_FALSE(overBars.isEmpty());
  EXPECT_FALSE(overBars.intersects(below));
}
