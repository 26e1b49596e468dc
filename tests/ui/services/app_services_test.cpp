/*
 * Checks that services and objects can be looked up after their owner has destroyed them: calls
 * then do nothing, and lookups give null.
 */
#include "ui/services/app_services.h"

#include <gtest/gtest.h>

#include "platform/view.h"

TEST(AppServices, DoNothingOnceTheApplicationIsGone) {
  struct Application : VYRCoreSDKDelegate {
    void SWitchGg(const QString& code, int setcode, const QString&) override {
      shown = code + QString::number(setcode);
    }
    QString shown;
  };
  auto application = std::make_unique<Application>();
  setAppServices(application.get());
  appServices().SWitchGg("600000", 1, "");
  EXPECT_EQ(application->shown, "6000001");
  // The pointer given to setAppServices is now stale. Calls must still be harmless and report
  // false.
  application.reset();
  appServices().SWitchGg("600000", 1, "");
  EXPECT_FALSE(appServices().PopTradeLoginWindow());
}

TEST(ObjectCentre, FindsLivingObjectsByWhatTheyCanDo) {
  struct Chart {
    virtual ~Chart() = default;
  };
  struct ChartView : View, Chart {};
  ObjectCentre centre;
  auto view = std::make_unique<ChartView>();
  centre.CenterSetObject(view.get(), "chart");
  // A null object must not displace the one already stored.
  centre.CenterSetObject(static_cast<QObject*>(nullptr), "chart");
  // Chart is a second base beside View, so the lookup has to cast across the object. A type that
  // the object does not have gives null.
  EXPECT_EQ(centre.CenterobjectForKey<Chart>("chart"), view.get());
  EXPECT_EQ(centre.CenterobjectForKey<ObjectCentre>("chart"), nullptr);
  view.reset();
  EXPECT_EQ(centre.CenterobjectForKey("chart"), nullptr);
  // The same key may hold a plain value in place of an object.
  centre.CenterSetObject("text", "chart");
  EXPECT_EQ(centre.CentervalueForKey("chart"), "text");
  centre.CenterRemoveObjectForKey("chart");
  EXPECT_FALSE(centre.CentervalueForKey("chart").isValid());
}
