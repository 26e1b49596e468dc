// The lookup with servers that the test plays: the order of its questions, their fields, and answers that come late.
#include "marketdata/record.h"
#include "settings/user_settings.h"
#include "support/fakes/fake_login.h"
#include "support/screens.h"
#include "support/test_folders.h"
#include "trading/ordering/lookup/price_fill.h"
#include "trading/ordering/lookup/security_information.h"
#include "trading/ordering/lookup/security_lookup.h"
#include "trading/ordering/order_check.h"

namespace {

using Cells = QMap<int, QString>;

// Here the test is quote server and broker. An answer goes to the oldest open question of its
// server, so the order of answers in a test also states the order in which the lookup asks.
// Answers left open stay in the queue and have to be answered, timed out or skipped before later
// ones can be reached.
struct Lookup : testing::Test, LookupDelegate {
  Lookup() { account.session->hasBranchProfile = true; }

  // Replaces the lookup of an earlier call, so references to that one are no longer valid. Its
  // open questions remain with the fake broker, and a test that opens a second ticket has to drain
  // them first.
  SecurityLookup& open(int type, const QString& broker = {}, TicketGeneration generation = TicketGeneration::newer) {
    TicketKind kind = TicketKind::of(type, type, 0);
    kind.broker = broker;
    kind.generation = generation;
    return ticket.emplace(kind, *this);
  }

  // Answers the oldest question to the quote server.
  void quote(int market, const std::string& code, double offer = 10, int stage = 0) {
    using enum marketdata::QuoteField;
    marketdata::QuoteRow row;
    row.security = {market, code};
    row.name = "行情名";
    // The limits lie 10% from the previous close: 9.90 × 1.1 = 10.89 and 9.90 × 0.9 = 8.91. With
    // the default offer of 10 a purchase is proposed at 10.00, a sale at the bid of 9.99.
    for (const auto& [field, value] : std::initializer_list<std::pair<marketdata::QuoteField, double>>{
             {previousClose, 9.9}, {last, 9.95}, {bid, 9.99}, {upperLimit, 10.89}, {lowerLimit, 8.91}})
      row.set(field, value);
    row.set(ask, offer);
    row.set(phase, stage);
    quotes.answer(*marketdata::write(marketdata::BaseQuoteAnswer{kTicketQuoteFields, {row}}));
    settle();
  }
  void noQuote() {
    // A readable answer without rows, which is not the same as a lost one.
    quotes.answer(*marketdata::write(marketdata::BaseQuoteAnswer{kTicketQuoteFields}));
    settle();
  }
  // Answers the oldest question to the broker, which must have this function number.
  void answer(int function, const QList<Cells>& rows) {
    // With nothing open, the index below would be count() itself, one past the last request.
    ASSERT_GT(centre.unanswered(), 0u) << function;
    // The oldest open request comes right after those already dealt with: with 5 sent and 2 open
    // it has index 3.
    EXPECT_EQ(centre.request(centre.count() - centre.unanswered()).functionNo, function);
    QList<vyr::test::FakeCentre::Column> columns;
    QList<QStringList> texts;
    // The columns are the keys of the first row, and the values of each row follow in the order of
    // their keys. All rows therefore need the same fields, or values would land in the wrong
    // column.
    for (const int field : rows.first().keys()) columns << field;
    for (const Cells& row : rows) texts << row.values();
    centre.answer(columns, texts);
    settle();
  }
  void answerRow(int function, const Cells& row) { answer(function, QList{row}); }
  // To buy 600000 at 10.00, with funds of 5000.00 and a maximum of 500.
  SecurityLookup& openAnswered() {
    SecurityLookup& lookup = open(0);
    lookup.start({.code = "600000"});
    quote(1, "600000");
    answerRow(178, {{100, "1"}});
    // This maximum was asked for before the funds were known. The funds bring a second question
    // for it, answered below with 500.
    answerRow(110, {{201, "0"}});
    answerRow(1124, {{301, "5000.00"}});
    answerRow(110, {{201, "500"}});
    return lookup;
  }
  // Function and fields of the last questions, without the common ones.
  QString asked(std::size_t back = 0) const {
    // 0 is the latest request, 1 the one before it.
    const auto request = centre.request(centre.count() - 1 - back);
    QString text = QString::number(request.functionNo);
    bool isOwn = false;
    for (const RequestField& field : request.fields) {
      if (isOwn) text += QString(" %1=%2").arg(field.fieldId).arg(field.value);
      // Field 361 is the last of the common ones. The flag is set after the text is added, so 361
      // itself stays out.
      isOwn = isOwn || field.fieldId == 361;
    }
    return text;
  }

  // Adds what the user would type to the lookup's draft, for the check before an order.
  OrderDraft draftOf(const QString& typedCode) const {
    OrderDraft draft = ticket->draft();
    draft.typedCode = typedCode;
    draft.price = "10.00";
    draft.quantity = "1000";
    return draft;
  }

  void OnLookupChanged() override {}
  void OnSecurityAnnounced() override { announced << ticket->shownSecurity()["ZQSETCODE"].toInt(); }
  // Questions, tips, risk texts and product checks share one list, so a test can also check their
  // order.
  void OnChoiceNeeded(const TicketQuestion& question) override { told << question.buttons.join(u'|'); }
  void OnWrongBoard(const QString& tip) override { told << tip; }
  void OnRiskAnnounced(const QString& text, int flag, const QString&) override { told << text + QString::number(flag); }
  void OnProductCheckWanted(const QString& remark) override { told << remark; }

  TestFolders folders;
  vyr::test::FakeBridge fake;
  vyr::test::FakeSession& quotes = fake.connect(SessionType::quotes);
  CustomSetting settings;
  VyrJyCoreV2 core{settings, fake.bridge};
  FakeLogin account{fake, core, "10001"};
  vyr::test::FakeCentre& centre = account.centre;
  // Optional because open() decides the kind. Declared after the core, the session and the fake
  // servers, it is destroyed before them.
  std::optional<SecurityLookup> ticket;
  QStringList told;
  QList<int> announced;
};

}  // namespace

// Walks through a whole purchase. The quote brings the questions for the market information and a
// first maximum; the market information brings the one for the funds; the funds bring the second
// maximum.
TEST_F(Lookup, AsksInItsOrderAndFillsTheTicket) {
  SecurityLookup& lookup = open(0);
  // Five digits are no complete code, so nothing is started.
  EXPECT_FALSE(lookup.start({.code = "60000"}));
  lookup.start({.code = "600000"});
  EXPECT_EQ(lookup.account()->gddm, "A10001");  // before any answer
  quote(1, "600000");
  EXPECT_EQ(announced, (QList<int>{securities::kShanghai, securities::kShanghai}));
  EXPECT_EQ(asked(1), "178 140=600000 362=MAC.Stock.Buy 130=0");
  // The price is already the proposed offer, but the funds still go out as 0.000.
  EXPECT_EQ(asked(), "110 130=0 140=600000 949=10.00 301=0.000 166=0 213=G 362=MAC.Stock.Buy");

  answerRow(178, {{100, "1"}, {133, "股"}, {1098, "range=0,ratio=3,range"}, {1217, "SDX.CHECK_RISK_PRODUCTCODE.ZCZ"}});
  EXPECT_EQ(asked(), "1124 140=600000 166=0 113=0 213=G 1299=2 1223=1 1217=SDX.QUERY, 362=MAC.Stock.Buy 130=0");
  // The offer moves to 10.01 after a price has been proposed: the ticket keeps 10.00, while the
  // cage below follows the new quote.
  quote(1, "600000", 10.01);
  answerRow(110, {{201, "0股"}});
  answerRow(1124,
            {{141, "A&B"}, {145, "11.00"}, {149, "风险"}, {250, "买\\r\\n入"}, {301, "20000001.23"}, {1223, "2"}});
  // The funds go out in full with three decimals: 20000001.23 becomes 20000001.230.
  EXPECT_EQ(asked(), "110 130=0 140=600000 949=10.00 301=20000001.230 166=0 213=G 362=MAC.Stock.Buy");
  answerRow(110, {{201, "1200股"}});

  EXPECT_EQ(lookup.price(), "10.00");
  EXPECT_EQ(lookup.maximum(), 1200);
  EXPECT_EQ(lookup.security().tips.buy, "买\n入");
  const QVariantMap limits = orderBookLimits(lookup.security(), lookup.kind());
  // With the broker's ratio of 3%, the bounds are 10.01 × 1.03 = 10.3103 from the offer and 9.99 ×
  // 0.97 = 9.6903 from the bid, shown as 10.31 and 9.69.
  EXPECT_EQ((QStringList{limits["BHXJ"].toString(), limits["BHXJ_NEXT"].toString(), limits["ZTJ"].toString()}),
            (QStringList{"10.31", "9.69", "10.89"}));
  EXPECT_EQ(told, (QStringList{"SDX.CHECK_RISK_PRODUCTCODE.ZCZ", "风险2"}));
  // The maximum for this price and these funds is already there, so leaving the price field asks
  // nothing.
  lookup.finishPrice();
  EXPECT_EQ(centre.unanswered(), 0u);
}

TEST_F(Lookup, LateAnswersLeaveAloneWhatTheUserHasSet) {
  account.session->gdinfo << GDInfo{.gddm = "A2", .zhlb = AccountCategory::shanghaiA};
  SecurityLookup& lookup = open(1);
  lookup.start({.code = "600000"});
  lookup.selectAccount(2);
  // An emptied price counts as the user's choice too, so the quote doesn't fill it again.
  lookup.setPrice("");
  quote(1, "600000");
  EXPECT_EQ(lookup.price(), "");
  lookup.setPrice("9");
  // These shares are in A10001. The user has chosen A2, which the answer must not change, so the
  // maximum ends at 0 and not at 500.
  answerRow(1114, {{123, "A10001"}, {140, "600000"}, {201, "500"}});
  answerRow(178, {{100, "1"}});
  answerRow(1124, {{145, "11.00"}});
  EXPECT_EQ(lookup.price(), "9");
  EXPECT_EQ(lookup.account()->gddm, "A2");
  EXPECT_EQ(lookup.maximum(), 0);
}

TEST_F(Lookup, AfterAnOrderOnlyFundsAndMaximumAreNew) {
  SecurityLookup& lookup = openAnswered();

  lookup.refreshFunds();
  // The price of 11.00 that comes with the funds is ignored, as the ticket already has one.
  answerRow(1124, {{145, "11.00"}, {301, "2000.00"}});
  answerRow(110, {{201, "200"}});
  EXPECT_EQ((QStringList{lookup.price(), lookup.funds()}), (QStringList{"10.00", "2000.00"}));
  EXPECT_EQ(lookup.maximum(), 200);

  // Nothing is missing here, so nothing is asked.
  lookup.askForMissingFunds();
  EXPECT_EQ(centre.unanswered(), 0u);
  lookup.refreshFunds();
  for (const std::size_t asked : {1u, 0u}) {
    // Breaks whatever is open until the queue is empty. The first round leaves the funds missing
    // and askForMissingFunds() asks again; when that fails as well, it leaves it at that.
    for (; centre.unanswered() > 0; settle()) centre.breakLine();
    lookup.askForMissingFunds();
    EXPECT_EQ(centre.unanswered(), asked);
  }
}

TEST_F(Lookup, MissingFundsWaitForTheirOwnAccount) {
  SecurityLookup& lookup = openAnswered();
  lookup.refreshFunds();
  for (; centre.unanswered() > 0; settle()) centre.breakLine();
  for (const bool isBack : {false, true}) {
    // While the session is not connected nothing is asked, and that call doesn't use up the one
    // repetition: the next call, with the session back, still asks.
    account.session->m_bconlogflag = isBack;
    lookup.askForMissingFunds();
    EXPECT_EQ(centre.unanswered(), isBack ? 1u : 0u);
  }
}

// Else a quick quantity would be taken from the maximum at the former price.
TEST_F(Lookup, TheMaximumStaysDueWhileTheFundsAreAskedForAgain) {
  SecurityLookup& lookup = openAnswered();
  EXPECT_FALSE(lookup.isMaximumDue());

  lookup.setPrice("5");
  lookup.finishPrice();
  // Now two questions are open: the maximum at 5 and the new funds. The answer to the first rests
  // on the old funds, so the maximum remains due until the one asked for after the funds has come.
  lookup.followFunds();
  answerRow(110, {{201, "900"}});  // from before the funds changed
  EXPECT_TRUE(lookup.isMaximumDue());
  answerRow(1124, {{301, "6000.00"}});
  EXPECT_TRUE(lookup.isMaximumDue());
  answerRow(110, {{201, "1200"}});
  EXPECT_FALSE(lookup.isMaximumDue());
  EXPECT_EQ(lookup.maximum(), 1200);
}

TEST_F(Lookup, NothingOfAnEarlierCodeOrLoginReachesTheNext) {
  SecurityLookup& lookup = open(0);
  lookup.start({.code = "113001", .price = "101.5"});
  quote(1, "113001");
  // A price that came with the start is not replaced by the offer of 10.
  EXPECT_EQ(lookup.price(), "101.5");
  EXPECT_EQ(lookup.security().unit, QuantityUnit::sheets);  // until the broker says 手

  lookup.start({.code = "600000"});
  // Both answers belong to 113001, whose questions were still open when 600000 was started.
  // Neither the unit 手 nor the 90 may get into the new ticket.
  answerRow(178, {{100, "1"}, {133, "手"}});
  answerRow(110, {{201, "90手"}});
  EXPECT_EQ(lookup.security().unit, QuantityUnit::shares);
  EXPECT_EQ(lookup.maximum(), std::nullopt);
  EXPECT_EQ(lookup.price(), "");

  quote(1, "600000");
  // With the same login the ticket is kept. With another one rebind() returns false and empties
  // it, and the account shown is one of the new login.
  EXPECT_TRUE(lookup.rebind(HostType::ordinary));
  const FakeLogin other(fake, core, "40001");
  EXPECT_FALSE(lookup.rebind(HostType::ordinary));
  // Belongs to 600000 under the former login and comes after the change; the code stays empty.
  answerRow(178, {{100, "1"}});
  EXPECT_EQ(lookup.account()->gddm, "040001");
  EXPECT_EQ(lookup.security().code, "");
  // Changing the login asks the new broker nothing; that waits for the next code.
  EXPECT_EQ(other.centre.count(), 0u);
}

TEST_F(Lookup, OnlyTheLastMaximumCountsAndAFailedOneIsAskedAgain) {
  SecurityLookup& lookup = open(0);
  lookup.start({.code = "600000"});
  quote(1, "600000");
  // Takes the oldest question out of the way, so that the answers below reach the two for the
  // maximum.
  centre.leaveUnsent();  // the market information
  lookup.ChangeWtPrice("9.9049");
  // The answer to the first price, which has been replaced by now. It is dropped, and the maximum
  // is unknown rather than 100.
  answerRow(110, {{201, "100"}});
  EXPECT_EQ(lookup.maximum(), std::nullopt);
  answerRow(110, {{201, "200"}});
  EXPECT_EQ(lookup.maximum(), 200);

  lookup.setPrice("5");
  lookup.finishPrice();
  centre.timeOut();
  settle();
  EXPECT_EQ(lookup.maximum(), std::nullopt);
  // The same price is finished once more. As its maximum failed, it is asked for again, whereas a
  // known one would not be.
  lookup.finishPrice();
  EXPECT_EQ(centre.last().value(949), "5");
  EXPECT_EQ(centre.unanswered(), 1u);
}

// Without a quote the lookup first asks the broker with function 102, then for the market
// information and the funds, and with 102 once more for the prices.
TEST_F(Lookup, GoesOnWithTheBrokerAloneWhenThereIsNoQuote) {
  SecurityLookup& lookup = open(60);
  lookup.start({.code = "101901"});
  noQuote();
  EXPECT_EQ(asked(), "102 140=101901 100=0 362=PC.Stock.ppcjmr_sz");
  answerRow(102, {{100, "0"}, {226, ""}, {227, "0.0001"}});
  // A refused market information doesn't stop the lookup: decimals, unit and least quantity still
  // come out right.
  centre.refuse(-1, "不支持");  // the market structure decides
  settle();
  answerRow(1124, {{141, "国债"}, {301, ""}});
  // Of the three prices that of field 930 is proposed, written with three decimals: 100.2 becomes
  // 100.200.
  answerRow(102, {{910, "100.1"}, {930, "100.2"}, {946, "100"}});
  EXPECT_EQ(lookup.price(), "100.200");
  // Empty funds in an answer are shown as 0.00, so that they differ from funds that haven't come
  // yet.
  EXPECT_EQ(lookup.security().name + lookup.funds(), "国债0.00");
  EXPECT_EQ(lookup.security().unit, QuantityUnit::sheets);
  EXPECT_EQ(lookup.security().leastQuantity, 10);
  EXPECT_EQ(centre.last().functionNo, 110);  // what can be bought isn't what is held
}

TEST_F(Lookup, GoesOnAfterAnUnreadableAnswer) {
  SecurityLookup& lookup = open(0);
  lookup.start({.code = "600000"});
  quote(1, "600000");
  // The unreadable answer still lets the question for the funds follow, or the answer below would
  // find another function.
  centre.breakLine();  // the market information
  centre.timeOut();    // the maximum
  settle();
  answerRow(1124, {{301, "5"}});
  EXPECT_EQ(lookup.funds(), "5");
}

TEST_F(Lookup, AsksOnceMoreWhenAnAnswerGetsLost) {
  SecurityLookup& lookup = open(0);
  lookup.start({.code = "600000"});
  quote(1, "600000");
  // The lost market information is asked for again, behind the maximum that is already open; hence
  // the order of the next two answers.
  centre.timeOut();
  settle();
  answerRow(110, {{201, "0"}});
  answerRow(178, {{100, "1"}});
  centre.timeOut();
  settle();
  answerRow(1124, {{301, "5"}});
  EXPECT_EQ(lookup.funds(), "5");
  answerRow(110, {{201, "0"}});

  // A question is repeated once: the first timeout leaves one open, the second none.
  lookup.followFunds();
  for (const std::size_t asked : {1u, 0u}) {
    centre.timeOut();
    settle();
    EXPECT_EQ(centre.unanswered(), asked);
  }
}

TEST_F(Lookup, AChoiceIsFoundAgainByMarketAndName) {
  SecurityLookup& lookup = open(1);
  // Three securities share the code. The buttons show the Shenzhen and Shanghai ones and leave out
  // that of market 44.
  const Cells neeq{{100, "44"}, {133, "股"}, {141, "三板"}}, fund{{100, "0"}, {133, "份"}, {141, "基金"}},
      bond{{100, "1"}, {133, "手"}, {141, "债&券"}};
  const Cells heldFund{{123, "010001"}, {140, "163901"}, {201, "700"}};
  lookup.start({.code = "163901"});
  quote(0, "163901");
  answer(178, {neeq, fund, bond});
  answerRow(1114, heldFund);
  EXPECT_EQ(told, QStringList{"深市  基金|沪市  债&券|取消"});
  // While the choice is open the draft names no security, so no order can go to the wrong one.
  EXPECT_EQ(lookup.draft().security.code, "");

  lookup.choose(1);
  EXPECT_EQ(lookup.price(), "");
  quote(1, "163901");
  // The rows come in another order than before. By position, 1 would now be the fund; market and
  // name still find the bond.
  answer(178, {bond, fund});
  answerRow(1114, heldFund);  // those are shares of the other security
  answerRow(1124, {{141, "债&券"}, {301, "5"}});
  EXPECT_EQ(lookup.security().unit, QuantityUnit::hands);
  EXPECT_EQ(lookup.account()->gddm, "A10001");
  // The 700 are units of the fund in the Shenzhen account, so nothing of the bond can be sold.
  EXPECT_EQ(lookup.maximum(), 0);
  EXPECT_EQ(lookup.funds(), "5");
}

TEST_F(Lookup, TheBrokersMarketGoesBeforeThatOfTheQuote) {
  SecurityLookup& lookup = open(0);
  // Market 1 and the price belong to the index of the same code. When the broker names market 0,
  // the price goes and a new quote is asked for there.
  lookup.start({.code = "000001", .market = 1, .price = "3000.00"});
  quote(1, "000001", 3000);  // an index
  answerRow(178, {{100, "0"}, {141, "银行"}});
  EXPECT_EQ(lookup.price(), "");
  quote(0, "000001");
  EXPECT_EQ(lookup.price() + lookup.security().name + lookup.account()->gddm, "10.00银行010001");
  centre.timeOut();  // the index's maximum
  // After the change of market the market information is asked for a second time.
  answerRow(178, {{100, "0"}, {141, "银行"}});
  answerRow(110, {{201, "1"}});
  // The name differs from that of the market information. It would matter after a choice by name;
  // here the funds are taken all the same.
  answerRow(1124, {{141, "XD银行"}, {301, "5"}});
  EXPECT_EQ(lookup.funds(), "5") << "nobody has chosen by name";
}

TEST_F(Lookup, ATypedPriceStaysWhenTheBrokerNamesAnotherMarket) {
  SecurityLookup& lookup = open(0);
  lookup.start({.code = "000001", .market = 1, .price = "3000.00"});
  quote(1, "000001", 3000);
  // Unlike the price of the start, a typed one survives the change of market.
  lookup.setPrice("9.5");
  answerRow(178, {{100, "0"}, {141, "银行"}});
  centre.timeOut();          // the index's maximum
  // The second quote is again that of market 1, so it is not used and the lookup goes on with
  // function 102 as if there were none.
  quote(1, "000001", 3000);  // this server knows only the index
  answerRow(102, {{100, "0"}});
  answerRow(178, {{100, "0"}, {141, "银行"}});
  EXPECT_EQ(centre.last().functionNo, 1124);
  EXPECT_EQ(lookup.price() + lookup.account()->gddm, "9.5010001");
  // 0 shows that the limits of the index were not taken over either.
  EXPECT_EQ(lookup.security().upperLimit, 0);
}

TEST_F(Lookup, ASaleThatHadNoPriceGetsItsMaximumWithTheFirst) {
  SecurityLookup& lookup = open(46);
  lookup.start({.code = "920001"});
  lookup.setPrice("");
  quote(2, "920001");
  centre.leaveUnsent();
  // Without a price no maximum has been asked for. The first price asks for it; the second,
  // finished while that question is open, adds none, so one answer is enough.
  for (const char* price : {"9", "9.1"}) {
    lookup.setPrice(QString::fromLatin1(price));
    lookup.finishPrice();
  }
  answerRow(110, {{201, "300"}});
  EXPECT_EQ(lookup.maximum(), 300);
  EXPECT_EQ(centre.unanswered(), 0u);
}

TEST_F(Lookup, EachBrokerFillsItsOwnNotes) {
  // Answers every open question with the same row, then joins the first line of the limits, the
  // trade kinds, the two notes and the maximum. -1 would stand for no maximum.
  const auto notesOf = [&](int type, const QString& code, int market, const QString& broker) {
    SecurityLookup& lookup = open(type, broker);
    lookup.start({.code = code});
    quote(market, code.toStdString());
    while (centre.unanswered() > 0) {  // the limits of a block trade tell the function that they came with
      const int function = centre.request(centre.count() - centre.unanswered()).functionNo;
      // Field 788 carries the function number, so the price in the text tells which answer the
      // broker's limits were read from: 1124.00 means function 1124.
      answerRow(function,
                {{201, "250"}, {250, "甲,乙,"}, {788, QString::number(function)}, {789, "1"}, {1166, "休市"}});
    }
    quote(market, code.toStdString());
    const KnownSecurity& security = lookup.security();
    return security.limitsTip.section(u'\n', 0, 0) + security.tradeKinds.join(u'|') + security.daysOfUseTip +
           security.tradingDays + u' ' + QString::number(lookup.maximum().value_or(-1));
  };
  // The maximum of 250 becomes 200 on this ticket, whole hundreds only; the sales below keep 250.
  EXPECT_EQ(notesOf(47, "920001", 2, "VYR"), "大宗参考价格上限:1124.00 200");
  EXPECT_EQ(notesOf(47, "920001", 2, "VETU"), "大宗参考价格上限:178.00 200");
  // The trailing comma of the list makes no empty third kind.
  EXPECT_EQ(notesOf(47, "920001", 2, "VUMO"), "大宗参考价格上限:110.00甲|乙 200");
  EXPECT_EQ(notesOf(1, "204001", 1, "VYR"), " 250");
  EXPECT_EQ(notesOf(1, "204001", 1, "VOGI"), "实际占款天数： 250");
  EXPECT_EQ(notesOf(31, "00001", 71, "VYR"), " 250");
  EXPECT_EQ(notesOf(31, "00001", 71, "VETU"), "休市 250");
}

TEST_F(Lookup, OneBrokerBeginsEachSecurityWithTheLimitOrder) {
  SecurityLookup& lookup = open(0, "VIBU");
  lookup.start({.code = "000002"});
  // For this broker the chosen type is dropped with the next code. By default it is kept if it
  // fits, as the next test shows.
  lookup.selectPriceType(4);
  lookup.start({.code = "000003"});
  EXPECT_EQ(lookup.priceType().code, PriceType::kLimit);
}

TEST_F(Lookup, KeepsPriceAndPriceTypeFitForEachOther) {
  SecurityLookup& lookup = open(0);
  lookup.start({.code = "000002"});
  quote(0, "000002");
  lookup.selectPriceType(4);
  // A market order has no price of its own, so choosing type 4 empties the field and a price
  // clicked elsewhere is refused.
  EXPECT_EQ(lookup.price(), "");
  EXPECT_FALSE(lookup.ChangeWtPrice("10"));
  // The question for the maximum still needs a price, and 1.000 goes out in its place.
  EXPECT_EQ(asked(), "110 130=67 140=000002 949=1.000 301=0.000 166=4 213=G 362=MAC.Stock.Buy");

  lookup.start({.code = "000003"});
  // Both codes are of the same market, so the type is kept.
  EXPECT_EQ(lookup.priceType().code, 4);
  // A price that comes with the start calls for a limit order, whatever type was chosen before.
  lookup.start({.code = "000004", .price = "8.00"});
  EXPECT_EQ(lookup.priceType().name + lookup.price(), "限价委托8.00");
  lookup.selectPriceType(4);
  // The chosen type 4 is not carried over to a Shanghai code.
  lookup.start({.code = "600000"});
  EXPECT_EQ(lookup.priceType().code, PriceType::kLimit);
}

TEST_F(Lookup, ProposesNoPriceForAMarketOrderThatTheBrokerDoesNotOffer) {
  SecurityLookup& lookup = open(0);
  lookup.start({.code = "830799"});
  lookup.selectPriceType(1);
  quote(44, "830799");
  // The broker's list has type 0 alone, so the ticket falls back to it from the chosen type 1. The
  // price stays empty, even with further quotes; the next start proposes one again.
  answerRow(178, {{100, "44"}, {599, "北交所"}, {166, "0,"}, {194, "限价,"}});
  for (int refreshed = 0; refreshed < 2; ++refreshed) quote(44, "830799");
  EXPECT_EQ(lookup.priceType().name + lookup.price(), "限价");
  lookup.start({.code = "830799"});
  quote(44, "830799");
  EXPECT_EQ(lookup.priceType().name + lookup.price(), "限价委托10.00");
}

TEST_F(Lookup, AfterTheCloseOnlyATypedPriceDiffersFromIt) {
  SecurityLookup& lookup = open(0);
  // Answers the open question with a quote of this phase, then has the next one asked for, so that
  // the following call again finds something to answer.
  const auto at = [&](int phase) {
    quote(1, "688001", 10, phase);
    lookup.refreshHqData();
    return lookup.priceType().name + lookup.price();
  };
  lookup.start({.code = "688002"});
  lookup.selectPriceType(0);
  lookup.start({.code = "688001", .price = "9.90", .isPicked = true});
  quote(1, "688002");
  quote(1, "688002");
  EXPECT_EQ(at(4), "限价委托9.90");
  // In phase 6 the ticket turns to the after-hours type at the last price of 9.95. The 9.90 came
  // from the start and was not typed, so it gives way.
  EXPECT_EQ(at(6), "盘后定价委托9.95");
  // Reported as accepted, but the price stays at 9.95 in this phase.
  EXPECT_TRUE(lookup.ChangeWtPrice("9.90"));
  EXPECT_EQ(lookup.price(), "9.95");
  // A typed price is kept through phase 7 and also when phase 1 brings back the limit order.
  lookup.setPrice("9.97");
  EXPECT_EQ(at(7), "盘后定价委托9.97");
  EXPECT_EQ(at(1), "限价委托9.97");
}

TEST_F(Lookup, AfterALostQuoteThePriceIsStillToBeProposed) {
  SecurityLookup& lookup = open(0);
  lookup.start({.code = "688001", .price = "9.90", .isPicked = true});
  // An empty reply, not a quote answer without rows; the lookup goes on with the broker.
  quotes.answer({});
  settle();
  answerRow(102, {{100, "1"}});
  answerRow(178, {{100, "1"}});
  quote(1, "688001", 10, 7);
  EXPECT_EQ(lookup.security().quote.phase, 0);  // so the next quote on screen tells of another one
  // The quote of this refresh is the one that turns the ticket to the after-hours type and
  // replaces the 9.90 by the last price.
  lookup.refreshHqData();
  quote(1, "688001", 10, 7);
  EXPECT_EQ(lookup.priceType().name + lookup.price(), "盘后定价委托9.95");
}

TEST_F(Lookup, TakesTheBrokersPriceTypesOnlyAsPairs) {
  SecurityLookup& lookup = open(0);
  lookup.start({.code = "688001"});
  quote(1, "688001", 10, 11);
  EXPECT_EQ(lookup.priceType().name + lookup.price(), "盘后定价委托9.95");
  // Codes and names belong together by position: 4 is 市价, 0 is 限价. The trailing commas add no
  // pair.
  answerRow(178, {{100, "1"}, {166, "4,0,"}, {194, "市价,限价,"}});
  EXPECT_EQ(lookup.priceType(), (PriceType{0, "限价"}));

  lookup.start({.code = "688002"});
  quote(1, "688001");
  quote(1, "688002");
  while (centre.unanswered() > 2) centre.timeOut();
  // Two codes but one name can't be paired, so the whole list is dropped and the six usual types
  // stay.
  answerRow(178, {{100, "1"}, {166, "4,0,"}, {194, "限价,"}});
  EXPECT_EQ(lookup.priceTypes().size(), 6);
}

TEST_F(Lookup, TellsOfASecurityOfTheOtherBoard) {
  SecurityLookup& lookup = open(37);
  lookup.start({.code = "830001"});
  quote(44, "830001");
  // The broker's own board text, not the digits of the code, brings the tip.
  answerRow(178, {{100, "44"}, {101, "京A"}});
  EXPECT_TRUE(told.value(0).startsWith("本菜单不支持北交所代码委托"));

  SecurityLookup& plain = open(0);
  while (centre.unanswered() > 0) centre.timeOut();
  plain.start({.code = "830001"});
  quote(44, "830001");
  answerRow(178, {{100, "44"}, {599, "北交所"}});
  // Quote and broker both say market 44, but field 599 names the Beijing exchange, and that
  // decides.
  EXPECT_EQ(plain.security().market, securities::kBeijing);
  EXPECT_EQ(asked(), "1124 140=830001 397=6 1227=-1 166=0 362=MAC.Stock.Buy 130=0");
}

TEST_F(Lookup, ReadsTheMarketInformationInEachBrokersWay) {
  account.session->zczbjfsfromtc = true;
  const auto readBy = [&](const QString& broker) {
    while (centre.unanswered() > 0) centre.timeOut();
    SecurityLookup& lookup = open(0, broker);
    lookup.start({.code = "600000"});
    quote(1, "600000");
    answerRow(178, {{125, "1"}, {250, "a"}, {251, "b{T}c"}, {252, "d"}, {1036, "1"}, {1099, "0"}, {1228, "3"}});
    quote(1, "600000");
    const KnownSecurity& security = lookup.security();
    return QStringList{QString::number(security.decimals), QString::number(security.isRegistered), security.tips.buy,
                       security.tips.sell, security.tips.marketBuy}
        .join(u'|');
  };
  // Here field 251 holds both tips, parted by {T}, and 252 the one for market orders.
  EXPECT_EQ(readBy("VYR"), "2|0|b|c|d");
  // 3 decimals, a figure that only field 1228 of the answer has.
  EXPECT_EQ(readBy("VUNE"), "3|0|b|c|d");
  // This broker has the buy tip in 250 and the sell tip in 251, so {T} is left as it is.
  EXPECT_EQ(readBy("VOBE"), "2|1|a|b{T}c|");
}

TEST_F(Lookup, TakesTheBooksCageForItsOwnSecurityOnly) {
  SecurityLookup& lookup = open(1, "VOLK");
  lookup.start({.code = "688001"});
  quote(1, "688001");
  lookup.UpdateBhxj({{"ZQCODE", "688001"}, {"ZQSETCODE", "0"}, {"WTJG", "9.5"}, {"WTJG_NEXT", "10.5"}});
  // The first book has the right code but market 0, so the lookup's own bound stays: 2% below the
  // bid, 9.99 × 0.98 = 9.7902, at two decimals 9.79.
  EXPECT_DOUBLE_EQ(lookup.security().cageBound, 9.79);
  lookup.UpdateBhxj({{"ZQCODE", "688001"}, {"ZQSETCODE", "1"}, {"WTJG", "9.5"}, {"WTJG_NEXT", "10.5"}});
  EXPECT_EQ(lookup.security().cageBound, 9.5);
  lookup.selectPriceType(1);  // this broker protects a market order with the day's limit
  EXPECT_EQ(lookup.price(), "8.91");
}

TEST_F(Lookup, APledgeCodeHasTheNominalPrice) {
  SecurityLookup& lookup = open(1);
  lookup.start({.code = "090001", .market = 1});
  noQuote();
  // Here the market information follows the missing quote directly, without function 102 before
  // it.
  answerRow(178, {{100, "1"}, {133, "1"}});
  answerRow(1124, {{145, "99"}});
  // The 99 that comes with the funds is not taken; the price of a pledge code stays at its nominal
  // value.
  EXPECT_EQ(lookup.price(), "1.000");
  EXPECT_EQ(lookup.security().unit, QuantityUnit::hands);
  EXPECT_TRUE(lookup.security().isRepurchase);
}

TEST_F(Lookup, ChoosesTheQuestionForTheMaximum) {
  // `asked` is the function number with the fields in their order, leaving out 140 and 362. Empty
  // means that this kind asks nothing for its maximum.
  struct Case {
    int type, host;
    QString code, broker, asked;
    bool isOlder = false;
    int priceType = 0;
  };
  const Case cases[] = {
      {1, 0, "600000", "", "1114 1207=P"},
      {1, 1, "600000", "", "110 130=1 949=5 301=7.000 166=0 213=G"},
      {0, 1, "600000", "", "110 130=0 949=5 301=7.000 166=0 213=G 110=6"},
      {3, 1, "600000", "", "110 130=70 949=5 301=7.000 166=0 213=G 110=N"},
      {61, 1, "101901", "", "110 130=1 949=5 301=7.000 166=0 213=G"},
      {1, 0, "688001", "VUJI", "1386 130=1 949=5 301=7.000 166=0 213=G 1217=,ZDKM,"},
      {20, 1, "688001", "VUJI", "110 130=76 949=5 301=7.000 166=0 213=G"},
      {1, 0, "204001", "", "110 130=0 949=5 301=7.000 166=0 213=G"},
      {1, 0, "204001", "VUGE", "110 130=1 949=5 301=7.000 166=0 213=G"},
      {27, 0, "600000", "", "110 130=102 949=5 301=7.000 166=10 213=G", false, 10},
      {27, 0, "688001", "", "110 130=102 949=5 301=7.000 166=10 213=G", false, 10},
      {27, 0, "688001", "VETU", "110 130=0 949=5 301=7.000 166=10 213=G", false, 10},
      {46, 0, "920001", "", "110 130=68 949=5 301=7.000 166=0 213=G 1217=,ZDKM, 397=6"},
      {46, 0, "920001", "VUKA", "110 130=1 949=5 301=7.000 166=0 213=G 1217=,ZDKM, 397=6"},
      {1, 0, "920001", "", "1114 1207=P 130=1 397=6 166=-1"},
      {32, 0, "00001", "", "1452 1217=13 113=1 166=3 234=0 145=5 397=8 130=1", false, 3},
      {23, 1, "600000", "VETU", ""},
      {24, 0, "732216", "", ""},
      {24, 0, "732216", "VUKA", "", true},
      {8, 1, "600000", "", "110 130=74 166=0 514=-1 242=S 244=H 298=F 158=P 123=H 125=1 121=F"},
      {8, 1, "600000", "VUKA", "110 130=74 166=0 514=-1 242=S 244=H 298=F 158=P"},
      {8, 1, "600000", "VUKA", "110 130=74 166=0 514=-1 242=S 244=H 298=F 158=P 123=H 125=1 121=F", true},
  };
  const Tradeccf codeLists;
  const std::optional<GDInfo> holder = GDInfo();
  for (const Case& each : cases) {
    TicketKind kind = TicketKind::of(each.type, each.type, each.host);
    kind.broker = each.broker;
    kind.generation = each.isOlder ? TicketGeneration::older : TicketGeneration::newer;
    const BoardRules rules{kind, core, *account.session, codeLists};
    KnownSecurity security = rules.blank(each.code);
    // A connect kind gets market 71 outright, since its codes are not told apart by digits here.
    rules.takeMarket(security, kind.isConnect() ? 71 : GetDomainFromCode(core, each.code, -1));

    // The price 5 and the funds 7 are easy to find in the expected texts: 949=5 and 301=7.000, or
    // 145=5 for type 32.
    const MaximumWish wish{kind, security, holder, each.priceType, "5", "7"};
    const MaximumQuery query = wish.query();
    QString text = QString::number(query.function());
    // The fixed values stand for the other side of a transfer and show up in the rows of type 8,
    // such as 244=H and 242=S.
    for (const RequestField& field : wish.fields(query, {false, "H", "S", "1", "F", Password("P")}, {}))
      if (field.fieldId != 140 && field.fieldId != 362) text += QString(" %1=%2").arg(field.fieldId).arg(field.value);
    EXPECT_EQ(query.form == MaximumQuery::none ? QString("") : text, each.asked) << each.type << qPrintable(each.code);
  }
}

TEST_F(Lookup, ASaleGoesThroughTheAccountThatHoldsTheShares) {
  account.session->gdinfo << GDInfo{.gddm = "A2", .xwdm = "77", .zhlb = AccountCategory::shanghaiA};
  SecurityLookup& lookup = open(1);
  lookup.start({.code = "600000"});
  quote(1, "600000");
  answerRow(178, {{100, "1"}});
  // "-" is no number and counts as nothing. A2 has two rows, of which the larger counts alone: the
  // maximum is 300, not 400.
  answer(1114, {{{123, "A10001"}, {140, "600000"}, {173, ""}, {201, "-"}},
                {{123, "A2"}, {140, "600000"}, {173, "88"}, {201, "100股"}},
                {{123, "A2"}, {140, "600000"}, {173, "－"}, {201, "300股"}}});
  answerRow(1124, {{301, "1"}});
  // The shares are in A2, so that account is chosen. Its row has no seat of its own, and the 77 of
  // the account is used.
  EXPECT_EQ(lookup.draft().shareholderText + lookup.draft().seat, "沪A A277");
  EXPECT_EQ(lookup.maximum(), 300);
  // The holdings already give the maximum of this sale, so no separate question follows.
  EXPECT_EQ(centre.unanswered(), 0u);
}

// "－" stands for no seat.
TEST_F(Lookup, ARowsSeatGoesWithItsHolding) {
  account.session->gdinfo << GDInfo{.gddm = "A2", .xwdm = "77", .zhlb = AccountCategory::shanghaiA};
  const auto seatOf = [&](int type, const QString& listed, const QString& holder) {
    SecurityLookup& lookup = open(type);
    lookup.start({.code = "600000", .market = 1, .shareholder = holder, .category = 1, .seat = listed});
    return lookup.draft().seat;
  };
  EXPECT_EQ(seatOf(1, "88", "A2"), "88");
  // A row that says it has no seat leaves the seat empty; the account's own 77 is not put in its
  // place.
  EXPECT_EQ(seatOf(1, "－", "A2"), "");
  // A9 is not among the accounts of this login, so the seat listed with it is dropped too.
  EXPECT_EQ(seatOf(1, "88", "A9"), "");
  EXPECT_EQ(seatOf(8, "88", ""), "88") << "the rows of a collateral transfer name no shareholder of this account";
}

TEST_F(Lookup, TheBoardsCategoryIsThatOfTheChosenAccount) {
  account.session->gdinfo << GDInfo{.gddm = "B1", .zhlb = AccountCategory::beijing}
                          << GDInfo{.gddm = "N1", .zhlb = AccountCategory::neeqA};
  SecurityLookup& lookup = open(45);
  lookup.start({.code = "920001", .market = 2, .price = "10.00"});
  noQuote();
  EXPECT_EQ(lookup.draft().security.boardCategory, std::nullopt);
  lookup.OnQueryZqxx();
  // The question for the first account is still open when the second is chosen, so its answer
  // comes late.
  lookup.selectAccount(1);
  while (centre.unanswered() > 0 && lookup.draft().security.boardCategory != 38) {
    // Each question gets the category of the account it names. The 60 of B1 must not show up,
    // whichever answer comes first.
    const bool isForFirstAccount = centre.request(centre.count() - centre.unanswered()).value(123) == "B1";
    centre.answer({125}, {{isForFirstAccount ? "60" : "38"}});
    settle();
    EXPECT_NE(lookup.draft().security.boardCategory, 60);
  }
  EXPECT_EQ(lookup.draft().security.boardCategory, 38);
}

TEST_F(Lookup, ATransferNamesTheCounterpartOfTheCreditAccount) {
  account.session->mainzjzh.dffzcode = "F7";
  account.session->curxyzjzh = account.session->mainzjzh.account;
  open(8, "VUMO").start({.code = "600000"});
  quote(1, "600000");
  // The space after F7 makes sure that the value ends there.
  EXPECT_TRUE(asked().startsWith("110 ") && asked().contains(" 299=F7 ")) << qPrintable(asked());
}

TEST_F(Lookup, APageBeginsWithTheUsualPriceType) {
  SecurityLookup& lookup = open(0);
  lookup.start({.code = "688001"});
  lookup.selectPriceType(int(lookup.priceTypes().size()) - 1);
  lookup.clear();
  // clear() empties the ticket but keeps the chosen type, here the last in the list; restart()
  // goes back to the limit order.
  EXPECT_EQ(lookup.priceType().code, PriceType::kAfterHours);
  lookup.restart();
  EXPECT_EQ(lookup.priceType().code, PriceType::kLimit);
}

TEST_F(Lookup, RefusedPositionsAreNoMaximumOfZero) {
  SecurityLookup& lookup = open(1);
  lookup.start({.code = "600000"});
  quote(1, "600000");
  answerRow(178, {{100, "1"}});
  centre.refuse(-1, "系统忙");
  settle();
  // An account without the shares gives 0; after a refusal nobody knows, and the maximum has to
  // stay empty.
  EXPECT_EQ(lookup.maximum(), std::nullopt);
}

TEST_F(Lookup, TheMaximumGoesWithItsAccount) {
  SecurityLookup& lookup = open(0);
  lookup.start({.code = "600000", .price = "10.00"});
  noQuote();
  answerRow(102, {{100, "1"}});
  answerRow(178, {{100, "0"}});
  // Asked for while market 1 was assumed, hence for the Shanghai account. The market information
  // has since moved the ticket to Shenzhen, so the 500 doesn't count.
  answerRow(110, {{201, "500"}});
  EXPECT_EQ(lookup.account()->gddm, "010001");
  EXPECT_EQ(lookup.maximum(), std::nullopt);
}

TEST_F(Lookup, OffersAndChoosesAccountsByBoard) {
  VyrTC50ClientInfo& session = *account.session;
  for (const int category : {3, 12, 60, 41}) session.gdinfo << GDInfo{.gddm = "X", .zhlb = category};
  // Lists the categories on offer and, behind the arrow, the one that is chosen; nothing follows
  // it if no account fits.
  const auto accountsOf = [&](int type, const QString& code, int market, const QString& broker = {}) {
    SecurityLookup& lookup = open(type, broker);
    lookup.start({.code = code, .market = market});
    QString text;
    for (const GDInfo& each : lookup.accounts()) text += QString::number(each.zhlb) + u' ';
    return text + "-> " + (lookup.account() ? QString::number(lookup.account()->zhlb) : QString());
  };
  EXPECT_EQ(accountsOf(0, "900901", -1), "0 1 3 12 60 -> 3");
  EXPECT_EQ(accountsOf(0, "920001", 2), "12 60 -> 60");
  EXPECT_EQ(accountsOf(37, "830001", -1), "12 -> 12");
  EXPECT_EQ(accountsOf(60, "101901", 0), "0 -> 0");
  EXPECT_EQ(accountsOf(34, "00001", -1), "41 -> 41");
  EXPECT_EQ(accountsOf(31, "00001", -1), "-> ");
  // Without a category 60 account a Beijing code falls back to category 12 on type 45. Type 49 has
  // no account left once that one is gone too.
  session.gdinfo.removeIf([](const GDInfo& each) { return each.zhlb == 60; });
  EXPECT_EQ(accountsOf(45, "920001", 2), "12 -> 12");
  session.gdinfo.removeIf([](const GDInfo& each) { return each.zhlb == 12; });
  EXPECT_EQ(accountsOf(37, "400001", 44), "-> ");
  EXPECT_EQ(accountsOf(49, "920001", 2), "-> ");
  // Checks the ticket of the line before, which has no account for its board.
  EXPECT_EQ(PredoBuySell(draftOf("920001"))->message, "该资金账号没有北交所的股东代码,请先开通!");

  // The main account of the market belongs to another funds account.
  session.gdinfo.prepend({.gddm = "A9", .zjzh = "9", .zhlb = AccountCategory::shanghaiA, .yxgflag = 1});
  // Called for the ticket it leaves behind; A9 comes first in the list but must not be chosen.
  accountsOf(0, "600000", 1);
  EXPECT_EQ(ticket->account()->gddm, "A10001");
}

TEST(LookupRules, TellMarketAndCategoryFromTheDigitsAlone) {
  struct Case {
    QString code;
    int hint, market, category;
  };
  const MarketStructures none;
  // The hint can change the outcome for one and the same code: 830001 gives market 2 and no
  // category with hint 2, but market 1 and category 12 with hint 0. A category of -1 means that
  // none was found.
  for (const Case& each : std::initializer_list<Case>{{"000696", 0, 1, 1},
                                                      {"000001", 1, 0, 0},
                                                      {"150001", -1, 2, -1},
                                                      {"830001", 2, 2, -1},
                                                      {"830001", 0, 1, 12},
                                                      {"430001", 0, 0, 12},
                                                      {"420001", -1, 0, 13},
                                                      {"410001", -1, 0, 14},
                                                      {"120001", 0, 0, 0},
                                                      {"200002", -1, 0, 2},
                                                      {"920001", -1, 2, -1},
                                                      {"900901", -1, 1, 3}}) {
    EXPECT_EQ(GetDomainFromCode(none, each.code, each.hint), each.market) << qPrintable(each.code);
    EXPECT_EQ(GetScNoZS_FromCode(none, {}, each.code, each.hint), each.category) << qPrintable(each.code);
  }
}

TEST(LookupRules, ProposeAPriceBySide) {
  KnownSecurity security;
  const auto proposed = [&](int type, QuoteOrigin origin, const TicketQuote& quote) {
    security.quote = quote;
    return proposedPrice(security, TicketKind::of(type, type, 0), PriceType::kLimit, origin);
  };
  using enum QuoteOrigin;
  const TicketQuote noAsk{.bid = 3, .last = 2, .previousClose = 1};
  // With no offer, a purchase takes the last price (2) from the quote server but the bid (3) from
  // the broker, and a sale the bid. Type 40 takes the previous close, type 41 a fixed 100, and
  // type 24 nothing. If bid and offer are missing too, a sale gets the previous close.
  EXPECT_EQ((QList{proposed(0, quoteServer, noAsk), proposed(0, broker, noAsk), proposed(1, quoteServer, noAsk),
                   proposed(40, quoteServer, noAsk), proposed(41, quoteServer, noAsk), proposed(24, broker, noAsk),
                   proposed(45, broker, {.bid = 3, .ask = 4}), proposed(1, broker, {.previousClose = 1}),
                   proposed(3, broker, {.bid = 3, .last = 4})}),
            (QList<double>{2, 3, 3, 1, 100, 0, 4, 1, 4}));
}

TEST(LookupRules, ReadOnlyWholePriceTiers) {
  // Just two of the six pieces between the @ signs become tiers. The second comes from the piece
  // with four values, whose extra 9 is ignored.
  const QList<PriceTier> tiers = parsePriceTiers("0.01,0.25,0.001@x@1,2@1,2,@0.25,0.5,0.005,9@0.5,10,0.01");
  ASSERT_EQ(tiers.size(), 2);
  EXPECT_EQ((QList{tiers[1].lower, tiers[1].upper, tiers[1].step}), (QList{0.25, 0.5, 0.005}));
}
