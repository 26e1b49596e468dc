// Values out of dictionaries, the user's last activity, classes by name.
#include <gtest/gtest.h>

#include <QTest>
#include <QWheelEvent>
#include <QWidget>
#include <functional>
#include <limits>

#include "platform/base/activity.h"
#include "platform/base/values.h"
#include "platform/class_registry.h"

TEST(Values, ComeFromTextsAndNumbersAlike) {
  struct Case {
    QVariant value;
    int whole;
    double real;
    bool flag;
    QString text;
  };
  const Case cases[] = {
      {"12手", 12, 12, true, "12手"},
      {2.7, 2, 2.7, true, "2.7"},
      {-2.7, -2, -2.7, true, "-2.7"},
      {" +3.25 ", 3, 3.25, true, " +3.25 "},
      {"-7", -7, -7, true, "-7"},
      {"abc", 0, 0, false, "abc"},
      {"inf", 0, 0, false, "inf"},
      {"", 0, 0, false, ""},
      {QVariant(), 0, 0, false, ""},
      {true, 1, 1, true, "1"},
      {"YES", 0, 0, true, "YES"},
      {"no", 0, 0, false, "no"},
      {"99999999999", std::numeric_limits<int>::max(), 99999999999.0, true, "99999999999"},
      {1e300, std::numeric_limits<int>::max(), 1e300, true, "1e+300"},
      {std::numeric_limits<double>::quiet_NaN(), 0, 0, true, "nan"},
  };
  for (const Case& c : cases) {
    EXPECT_EQ(intOf(c.value), c.whole) << c.text.toStdString();
    if (c.text != "nan") EXPECT_DOUBLE_EQ(doubleOf(c.value), c.real) << c.text.toStdString();
    EXPECT_EQ(flagOf(c.value), c.flag) << c.text.toStdString();
    EXPECT_EQ(textOf(c.value), c.text) << c.text.toStdString();
  }
  EXPECT_EQ(longOf("99999999999"), 99999999999);
}

TEST(Activity, KeepsTheLastStamp) {
  stampUserActivity(std::chrono::seconds(100));
  EXPECT_EQ(lastUserActivity().count(), 100);
  stampUserActivity();
  EXPECT_GE(activityClock(), lastUserActivity());

  watchUserActivity();
  QWidget page;
  QWheelEvent turn({}, {}, {}, {0, -120}, Qt::NoButton, {}, Qt::NoScrollPhase, false);
  const std::function<void()> uses[] = {[&] { QCoreApplication::sendEvent(&page, &turn); },
                                        [&] { QTest::keyPress(&page, Qt::Key_Shift); },
                                        [&] { QTest::mousePress(&page, Qt::LeftButton); }};
  for (const auto& use : uses) {
    stampUserActivity({});
    use();
    EXPECT_GT(lastUserActivity().count(), 0);
  }
}

TEST(ClassRegistry, MakesWhatWasRegisteredFirst) {
  struct Page {
    virtual ~Page() = default;
    virtual int kind() const = 0;
  };
  struct Quotes : Page {
    explicit Quotes(int mode) : mode(mode) {}
    int kind() const override { return mode; }
    int mode;
  };
  struct Charts : Quotes {
    using Quotes::Quotes;
    int kind() const override { return -mode; }
  };
  ClassRegistry<Page, int> registry;
  EXPECT_TRUE(registry.add<Quotes>("HQ"));
  EXPECT_FALSE(registry.add<Charts>("HQ"));
  EXPECT_FALSE(registry.add<Charts>(""));
  ASSERT_TRUE(registry.make("HQ", 3));
  EXPECT_EQ(registry.make("HQ", 3)->kind(), 3);
  EXPECT_EQ(registry.make("hq", 3), nullptr);
}
