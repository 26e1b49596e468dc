// The broker is cut off, late, silent or refusing at each step of an order. Its books then hold exactly what the user
// was told, or the user was told that the outcome is unknown; and no order ever goes out twice.
#include "support/live_ticket.h"

namespace {

// The user is told this when the broker took the order but its answer carries no readable number.
// It is a definite outcome, so orderUnder() then expects exactly one booked order.
const QString kAcceptedWithoutNumber = "委托已提交,合同号请在当日委托中查看";

struct LostOutcomes : testing::Test, ProgramFixture {
  static constexpr int kOrder = 202;

  // The shorter timeout keeps the cases in which the broker stays silent from taking 15000 each.
  // The assertion comes first because replace() does nothing when the text isn't found, and the
  // file is written before launch() so that the program starts with it.
  void SetUp() override {
    const QString servers = QString::fromStdString(market.serverList());
    ASSERT_TRUE(servers.contains("JobTimeout=\"15000\""));
    folders.write("config/ulmex.xml",
                  QString(servers).replace("JobTimeout=\"15000\"", "JobTimeout=\"5000\"").toStdString());
    market.run("quiet");
    ASSERT_TRUE(launch() && logInAtBroker(*this, "10001"));
  }

  static VyrJyCoreV2& trading() { return VyrJyCoreV2::sharedInstance(); }
  std::size_t count(int function) { return market.seen({.function = function}).size(); }

  // The numbers of today's orders of this quantity, as soon as the broker can be reached.
  QStringList booked(const QString& quantity) {
    TradeResult list;
    // Asked again until a list arrives, since the fault before may have broken the line. The
    // session is read anew for each attempt, so that a login renewed in the meantime is used.
    const auto isListed = [&] {
      std::optional<TradeResult> answer;
      const int session = trading().GetActiveClientInfo(HostType::ordinary)->sessionid;
      trading()
          .Create5XCommon(session, HostType::ordinary)
          ->set(1207, "P")
          .send(1102, {&window(), [&](const TradeResult& result) { answer = result; }});
      if (reaches([&] { return answer.has_value(); })) list = *answer;
      return list.isDone();
    };
    if (!reaches(isListed)) return {"no list"};
    QStringList numbers;
    for (int row = 0; row < list.table.nrownum(); ++row)
      if (list.table.getFieldData(row, 144) == quantity && list.table.getFieldData(row, 140) == "600000")
        numbers << list.table.getFieldData(row, 146);
    return numbers;
  }

  // Places an order while this function of the broker has a fault, and gives what the user was told.
  QString orderUnder(int function, const std::string& fault) {
    SCOPED_TRACE(std::to_string(function) + " " + fault);
    const std::size_t ordersBefore = count(kOrder), askedBefore = count(function);
    // Each case in a test gets a quantity of its own, 100, 200, 300 and so on, by which booked()
    // tells its order from those of earlier cases.
    const QString quantity = QString::number(100 * ++m_cases);
    // The timeout is a command of its own; the other faults become, for example, "fault
    // function=178 times=1 cut 0".
    market.run(fault == "order-timeout" ? fault : "fault function=" + std::to_string(function) + " times=1 " + fault);

    LiveTicket ticket(TicketKind{});
    // Faults in the order or the suitability check come after the lookup, which therefore has to
    // finish first. For the others the order is placed as soon as the faulty request has reached
    // the market, with the lookup still open.
    if (function == kOrder || function == 198) {
      EXPECT_TRUE(ticket.lookUp("600000"));
    } else {  // the user doesn't wait for what doesn't come
      ticket.lookup.start({.code = "600000", .market = 1, .price = "16.00"});
      EXPECT_TRUE(reaches([&] { return count(function) > askedBefore; }));
    }
    ticket.lookup.setPrice("16.00");
    QString told = ticket.order(ticket.draft(quantity));
    // Drops the line that names the order, so that the callers compare only the outcome.
    if (told.startsWith("买入 600000")) told = told.section('\n', 1);
    EXPECT_FALSE(ticket.flow.isBusy() || told.isEmpty() || told.startsWith("请确认")) << told.toStdString();

    const QStringList numbers = booked(quantity);
    // An unknown outcome allows no booked order or one. A number that was told must be the one in
    // the books, and any other text means that nothing was booked.
    if (told == kOutcomeUnknownText)
      EXPECT_LE(numbers.size(), 1);
    else if (told == kAcceptedWithoutNumber)
      EXPECT_EQ(numbers.size(), 1);
    else
      EXPECT_EQ(numbers, told.contains("合同号是") ? QStringList{told.section("合同号是", 1)} : QStringList())
          << told.toStdString();
    // Checked after booked(), so an order sent again once the line was restored would be counted
    // as well.
    EXPECT_LE(count(kOrder), ordersBefore + 1);
    return told;
  }

 private:
  int m_cases = 0;
};

}  // namespace

TEST_F(LostOutcomes, WhileTheCodeIsLookedUp) {
  for (const int function : {178, 1124, 110})
    for (const char* fault : {"cut 0", "delay 400", "silence", "code -1 x"}) orderUnder(function, fault);
}

TEST_F(LostOutcomes, ABondOrderedBeforeItsUnitIsKnownIsNotTenfold) {
  market.run("fault function=178 silence");
  LiveTicket ticket(TicketKind{});
  // The answer that gives the unit doesn't come, and the order is placed regardless. The 10 typed
  // must reach the broker as 10, not as 100.
  ticket.lookup.start({.code = "113001", .market = 1, .price = "145.000"});
  ticket.order(ticket.draft("10"));
  EXPECT_EQ(market.waitFor({.function = kOrder}).fields.at(144), "10");
}

TEST_F(LostOutcomes, AtTheSuitabilityCheck) {
  for (const char* fault : {"cut 0", "silence", "shorten record 9"})
    EXPECT_EQ(orderUnder(198, fault), "委托未发送:\n接收适当性应答超时");
  EXPECT_EQ(orderUnder(198, "code -1 no"), "委托未发送:\nno");
  // Four failed checks and not one order request. Only the delayed check, which does get its
  // answer, lets the order through.
  EXPECT_EQ(count(kOrder), 0u);
  EXPECT_TRUE(orderUnder(198, "delay 400").contains("合同号"));
}

TEST_F(LostOutcomes, AtTheOrderItself) {
  for (const char* fault : {"cut 0", "cut 20", "reset 0", "garbage", "silence", "order-timeout"})
    EXPECT_EQ(orderUnder(kOrder, fault), kOutcomeUnknownText.toString()) << fault;
  for (const char* fault : {"delay 400", "twice"}) EXPECT_TRUE(orderUnder(kOrder, fault).contains("合同号")) << fault;
  EXPECT_EQ(orderUnder(kOrder, "shorten record 9"), kAcceptedWithoutNumber);
  // An answer that refuses is a definite failure with a reason, unlike a broken line or silence,
  // after which the order may still have been booked.
  EXPECT_EQ(orderUnder(kOrder, "code -1 no"), "委托失败,证券系统返回的原因:\nno");
}

TEST_F(LostOutcomes, AnOrderUnderWayAtTheLogoutIsUnknown) {
  LiveTicket ticket(TicketKind{});
  ASSERT_TRUE(ticket.lookUp("600000"));
  market.run("order-timeout");
  const Timer logout = every(0.01, &ticket, [&] {
    if (count(kOrder) > 0) trading().QuitAllClient();
  });
  // Called directly and not through orderUnder(), so the text still has the heading with the
  // account and the order.
  const QString told = ticket.order(ticket.draft("100"));
  EXPECT_TRUE(told.startsWith("资金账号10001:\n买入 600000") && told.endsWith(kOutcomeUnknownText))
      << told.toStdString();
}

TEST_F(LostOutcomes, TheWindowAsksBeforeItClosesOnAnUnansweredOrder) {
  showAndSettle(window());
  LiveTicket ticket(TicketKind{});
  ASSERT_TRUE(ticket.lookUp("600000"));
  market.run("order-timeout");
  ticket.flow.start(ticket.draft("100"));
  // Answers the confirmation, without which no order is sent. The close is tried only once the
  // order is at the market and unanswered.
  ASSERT_TRUE(reaches(QApplication::activeModalWidget) && !answerAlert().isEmpty());
  ASSERT_TRUE(reaches([&] { return count(kOrder) > 0; }));
  // close() refuses at once and the question is answered afterwards. Cancelling keeps the window,
  // so the report of the unknown outcome can still appear. With that report read, nothing holds
  // the program back.
  EXPECT_FALSE(window().close());
  EXPECT_TRUE(answerAlert("取消").contains("尚未收到回复"));
  EXPECT_TRUE(window().isVisible());
  ASSERT_TRUE(reaches(QApplication::activeModalWidget));
  EXPECT_TRUE(answerAlert().contains(kOutcomeUnknownText));
  EXPECT_TRUE(application->mayEnd());
}

TEST_F(LostOutcomes, TheLockClosesAConfirmationButNoReport) {
  LiveTicket ticket(TicketKind{});
  ASSERT_TRUE(ticket.lookUp("600000"));
  ticket.flow.start(ticket.draft("100"));
  ASSERT_TRUE(reaches(QApplication::activeModalWidget));
  // Locks while the confirmation is open: it closes unanswered and the flow is free for the next
  // order.
  trading().LockTrade();
  EXPECT_TRUE(reaches([&] { return !ticket.flow.isBusy(); }));

  ticket.flow.start(ticket.draft("100"));
  // Locks right after the start, with no wait between. The message that trading is locked must
  // stay until the user has read it.
  trading().LockTrade();
  EXPECT_TRUE(nextAlert().contains("交易已锁定"));
  EXPECT_EQ(count(kOrder), 0u);
}
