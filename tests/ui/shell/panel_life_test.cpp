#include "ui/shell/page/panel_life.h"

#include "marketdata/order_book.h"
#include "platform/base/notifications.h"
#include "support/screen_fixture.h"
#include "ui/shell/shell_notices.h"

namespace {

struct PanelLifeTest : testing::Test, ScreenFixture, Receiver {
  void ask() {
    const marketdata::OrderBookRequest request{
        .security = {life.security().setcode, life.security().code.toStdString()}};
    life.send(request, 0, SessionCallParam(this, [this](const Answer& got) { heard << got.keyData.toString(); }));
  }
  void show(const QString& code) {
    life.take({.code = code, .setcode = 1});
    life.askNow();
  }
  void reply(const std::string& body) {
    quotes.answer(body);
    settle();
  }
  size_t sent() const { return requests<marketdata::OrderBookRequest>().size(); }

  QStringList heard;
  PanelLife life{Callback<>(this, &PanelLifeTest::ask)};
};

}  // namespace

TEST_F(PanelLifeTest, AsksOnlyOnScreenAndWithASecurity) {
  life.setOnScreen(true);
  life.setOnScreen(false);
  show("600000");
  life.OnTime();
  NotificationCenter::shared().post(notice::kQuotesConnected);
  EXPECT_EQ(sent(), 0u);

  life.setOnScreen(true);
  EXPECT_EQ(sent(), 1u);
  reply("first");
  settings.bautoRefHq = false;
  life.OnTime();
  EXPECT_EQ(sent(), 1u);
  NotificationCenter::shared().post(notice::kQuotesConnected);
  EXPECT_EQ(sent(), 2u);
}

TEST_F(PanelLifeTest, RequestsDoNotPileUpAndOldAnswersAreDropped) {
  life.setOnScreen(true);
  show("600000");
  life.OnTime();
  show("600000");
  EXPECT_EQ(sent(), 1u);

  life.OnTime(PanelLife::Clock::now() + PanelLife::kPatience);
  EXPECT_EQ(sent(), 2u);
  show("600001");
  EXPECT_EQ(sent(), 3u);
  for (const char* body : {"given up", "other security", "wanted"}) reply(body);
  EXPECT_EQ(heard, QStringList{"wanted"});
}
