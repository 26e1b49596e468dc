// From the order button to the outcome that the user reads, with a centre that the test plays.
#include "platform/base/notifications.h"
#include "settings/user_settings.h"
#include "support/fakes/fake_login.h"
#include "support/fakes/fake_ticket.h"
#include "support/screens.h"
#include "support/test_folders.h"
#include "trading/login_notices.h"
#include "trading/ordering/suitability.h"

namespace {

// Plays a login, an order ticket and its user against a fake centre, so that a test can press
// order, answer each dialog in turn and decide how each request ends. The usual path is
// ticket->order(draft), read() for the question, one of the centre's endings, then read() or
// report() for the outcome. The order of the members matters: core needs settings and fake,
// account needs fake and core, and centre, user and draft take their values from members above
// them.
struct Ordering : testing::Test {
  Ordering() {
    NotificationCenter::shared().observe(&lists, notice::kOrderSent, [this] { ++refreshes; });
  }

  // Settles first, so that pending work can open its dialog, then presses the button and returns
  // the text. In the confirmation button 0 goes on and button 1 declines; with no dialog open the
  // text is empty.
  QString read(int button = 0) { return settle(), user->answer(button); }
  // A failed ASSERT leaves only this helper, so the calling test runs on after it.
  void confirm() {
    ticket->order(draft);
    ASSERT_TRUE(read().startsWith("请确认"));
  }
  // The entry in m_sdxarr makes a buy start with the suitability check instead of the
  // confirmation. It stays in the session, so later orders of the same test are checked too.
  void beginCheck() {
    account.session->m_sdxarr["Stock.Buy"] = "2";
    ticket->order(draft);
  }
  // Without the line that names the order.
  QString report() { return read().remove(QRegularExpression("买入 \\d{6} .*\n")); }
  // Answers the broker's suitability check with a row for each flag.
  void answerCheck(const QString& text, const QList<int>& flags) {
    // Row n belongs to button n of the notice: flags {2, 13} give rows title0 and title1, and
    // button 1 sends title1 back.
    QList<QStringList> rows;
    for (const int flag : flags)
      rows.append({QString::number(flag), text, "NEXT", QString("title%1").arg(rows.size())});
    centre.answer({1223, 149, 1217, 1284}, rows);
    settle();
  }

  TestFolders folders;
  vyr::test::FakeBridge fake;
  CustomSetting settings;
  VyrJyCoreV2 core{settings, fake.bridge};
  FakeLogin account{fake, core, "10001"};
  vyr::test::FakeCentre& centre = account.centre;
  std::unique_ptr<FakeTicket> ticket = std::make_unique<FakeTicket>();
  // Shared with the ticket, so that an outcome can still be read after ticket.reset().
  const std::shared_ptr<FakeUser> user = ticket->user;
  QObject lists;
  int refreshes = 0;
  OrderDraft draft{.session = account.session,
                   .security = {.code = "600000", .name = "蓝豆电子", .market = 1},
                   .typedCode = "600000",
                   .shareholder = account.session->gdinfo[1],
                   .price = "16.00",
                   .quantity = "1000"};
  // Fields parted by {T}: the fourth is the body, the sixth the button labels, the seventh the
  // title. The breaks in the body are spelled as backslash and letter, and have to be turned into
  // HTML breaks for display. The member does not get in the way of notice::kOrderSent, as lookup
  // before :: passes over variables.
  const QString notice = "a{T}Read{T}page{T}one\\r\\ntwo{T}2{T}同意,不同意{T}揭示书{T}";
};

}  // namespace

// The flow works on the draft as it was at the first press. Neither the change to 2000 nor the two
// later presses have an effect while it is busy, so a single order for 1000 leaves.
TEST_F(Ordering, WhatWasConfirmedGoesOutOnce) {
  ticket->order(draft);
  draft.quantity = "2000";
  ticket->order(draft);
  EXPECT_TRUE(read().contains("1000 股"));
  ticket->order(draft);
  ASSERT_EQ(centre.count(), 1u);
  EXPECT_EQ(centre.last().value(144) + " " + centre.last().value(123), "1000 A10001");

  centre.answer({146, 149}, {{"888", "(null)"}});
  EXPECT_EQ(report(), "委托已提交,合同号是888");
  EXPECT_EQ(user->watched, QStringList{"600000"});
  EXPECT_TRUE(ticket->code.isEmpty() && refreshes == 1 && !ticket->flow.isBusy() && user->open.empty());
}

TEST_F(Ordering, ItsQuestionKnowsAMaximumThatCameAfterThePress) {
  ticket->most = 62400;
  // An unknown maximum, or one of 900 against the 1000 ordered, would add the warning if the
  // question used the value from the press. It has to take ticket->most once the check is over.
  for (const std::optional<qint64> former : {std::optional<qint64>(), std::optional<qint64>(900)}) {
    draft.maximum = former;
    beginCheck();
    // A reply without rows counts as a passed check.
    centre.answer({1223}, {});
    const QString question = read(1);
    EXPECT_TRUE(question.startsWith("请确认") && !question.contains("可能不会成功")) << question.toStdString();
  }
}

TEST_F(Ordering, EveryOtherEndIsToldAndOnlyWhatWasNotBookedStays) {
  const std::pair<std::function<void()>, QString> ends[] = {
      {[&] { centre.refuse(-201, "可用资金不足"); }, "委托失败,证券系统返回的原因:\n可用资金不足"},
      {[&] { centre.leaveUnsent(); }, "委托未发送:\n系统重连中,请稍后!"},
      {[&] { centre.timeOut(); }, kOutcomeUnknownText.toString()},
      {[&] { centre.breakLine(); }, kOutcomeUnknownText.toString()}};
  // A refused or unsent order leaves the code in the ticket for another try. An unknown outcome
  // empties it, since the order may be booked, so the code is set anew on each turn.
  for (const auto& [end, text] : ends) {
    ticket->code = "600000";
    confirm();
    end();
    EXPECT_EQ(report(), text);
    EXPECT_EQ(ticket->code.isEmpty(), text == kOutcomeUnknownText);
    EXPECT_FALSE(ticket->flow.isBusy());
  }
  EXPECT_EQ(centre.count(), 4u);
  EXPECT_EQ(refreshes, 2);  // the lists are asked again, as they may show the order
  EXPECT_TRUE(user->watched.isEmpty());
}

TEST_F(Ordering, WhoRepeatsAnOrderOfUnknownOutcomeIsTold) {
  // The comparison leaves out the price but not the quantity: after 1000 at 16.00 timed out, 1000
  // at 16.01 is warned of and 100 is not. Once the repeat has been booked, the warning is gone.
  const auto isWarnedOf = [&](const QString& quantity, int button) {
    draft.quantity = quantity;
    ticket->order(draft);
    return read(button).contains("上一笔相同委托结果未知");
  };
  EXPECT_FALSE(isWarnedOf("1000", 0));
  centre.timeOut();
  read();
  draft.price = "16.01";
  EXPECT_FALSE(isWarnedOf("100", 1));
  EXPECT_TRUE(isWarnedOf("1000", 0));
  centre.answer({146}, {{"1"}});
  read();
  EXPECT_FALSE(isWarnedOf("1000", 1));
}

TEST_F(Ordering, ALateOutcomeNamesItsOrderAndLeavesTheTicketAlone) {
  confirm();
  ticket->code = "000001";
  FakeTicket other;
  other.order(draft);
  other.user->answer();
  // This answers the older of the two open requests, that of ticket, so other stays busy until the
  // time-out below.
  centre.answer({146}, {{"1"}});
  EXPECT_EQ(read(), "买入 600000 蓝豆电子 1000股 价格16.00\n委托已提交,合同号是1");
  EXPECT_TRUE(ticket->code == "000001" && other.flow.isBusy());
  centre.timeOut();

  draft.kind.tradeType = TradeType::conversion;
  confirm();
  ticket->code = "000001";
  centre.answer({146}, {{"1"}});
  EXPECT_EQ(read(), "可转债转股 600000 蓝豆电子 1000股\n委托已提交,合同号是1") << "without a price";
  draft.kind.tradeType = TradeType::buy;

  confirm();
  EXPECT_TRUE(other.user->answer().endsWith(kOutcomeUnknownText));
  // The outcome has to reach the user even when the ticket is destroyed while its order is out.
  ticket.reset();
  centre.answer({146}, {{"3"}});
  EXPECT_TRUE(read().endsWith("合同号是3"));
}

TEST_F(Ordering, AnOutcomeNamesItsAccountAfterASwitch) {
  confirm();
  const FakeLogin other(fake, core, "40001");
  centre.timeOut();
  EXPECT_EQ(report(), "资金账号10001:\n" + kOutcomeUnknownText.toString());
}

// Five ways to stop before sending: a missing price, a declined confirmation, a declined risk
// question, the lock and a switch of account. The last two happen while the confirmation is open,
// so lock and account must be looked at again after the consent. The final count adds both
// centres, as an order could also leave through the new account.
TEST_F(Ordering, NothingLeavesWithoutConsentOrForALockedOrOtherAccount) {
  draft.price.clear();
  ticket->order(draft);
  EXPECT_EQ(read(), "请输入委托价格!");
  EXPECT_EQ(ticket->focus, TicketField::price);
  draft.price = "16.00";
  ticket->order(draft);
  read(1);

  draft.kind.broker = "VUJI";
  account.session->m_straxinfo = "1#600000@600000@风险警示@@1";
  confirm();
  EXPECT_EQ(read(1), "风险警示");
  draft.kind.broker.clear();

  ticket->order(draft);
  core.LockTrade();
  read();
  EXPECT_TRUE(read().contains("交易已锁定"));
  NotificationCenter::shared().post(notice::kTradeUnlocked);

  ticket->order(draft);
  FakeLogin other(fake, core, "40001");
  read();
  EXPECT_TRUE(report().contains("委托未发送"));
  EXPECT_EQ(centre.count() + other.centre.count(), 0u);
  EXPECT_FALSE(ticket->flow.isBusy());
}

TEST_F(Ordering, ABatchCountsItsParts) {
  draft.kind = {.tag = TradeType::batchBuy, .tradeType = TradeType::batchBuy, .generation = TicketGeneration::older};
  draft.partQuantity = "300";
  confirm();
  // A new code typed after the consent must not redirect the parts still to come, which is why
  // each is checked for 600000.
  ticket->code = draft.security.code = draft.typedCode = "000001";
  QStringList parts;
  for (int part = 0; part < 4; ++part) {
    parts << centre.last().value(144);
    EXPECT_EQ(centre.last().value(140), "600000");
    // Parts 0 and 3 are booked, part 1 has an unknown outcome and part 2 is refused. Neither of
    // these two stops the batch.
    part == 1 ? centre.timeOut() : part == 2 ? centre.refuse(-1, "资金不足") : centre.answer({146}, {{"1"}});
    settle();
  }
  EXPECT_EQ(parts, (QStringList{"300", "300", "300", "100"}));
  EXPECT_EQ(
      read().section('\n', 1),
      "自动分仓买入交易已提交,提交4次,成功2次,失败1次,结果未知1次。证券系统返回的原因是: 资金不足\n结果未知的1次:" +
          kOutcomeUnknownText.toString());

  confirm();
  // No settle() stands between the refusal and the lock, so the lock holds before the second part
  // can leave. Three of the four parts stay unsent, and the requests add up to 4 + 1 = 5.
  centre.refuse(-1, "资金不足");
  core.LockTrade();
  EXPECT_EQ(report(),
            "自动分仓买入交易失败,提交1次,成功0次,失败1次。证券系统返回的原因是: 资金不足\n"
            "其余3次未发送:交易已锁定，请先解锁交易!");
  EXPECT_EQ(centre.count(), 5u);
}

TEST_F(Ordering, TheServerLeadsTheSuitabilityTalk) {
  beginCheck();
  EXPECT_EQ(centre.last().value(1217) + centre.last().value(391), "SDX.CHECK_RISK_PRODUCTCODE,600000");
  // A press during the check adds no request: the four counted below are three of the check and
  // the order itself.
  ticket->order(draft);
  // Flag 7 without a text makes the flow go on by itself, sending the 1217 and 1284 of the row
  // back to the server.
  answerCheck("", {7});
  EXPECT_EQ(centre.last().value(1217) + centre.last().value(1284), "NEXTtitle0");
  answerCheck(notice, {2, 13});
  EXPECT_EQ(read(1), "揭示书[同意|不同意]one<br>two");
  EXPECT_EQ(centre.last().value(1284), "title1");
  answerCheck("", {0});
  EXPECT_TRUE(read().startsWith("请确认"));
  EXPECT_EQ(centre.count(), 4u);
  EXPECT_EQ(centre.last().functionNo, 202);
  centre.answer({146}, {{"5"}});
  EXPECT_TRUE(read().endsWith("合同号是5"));
}

TEST_F(Ordering, ACheckThatIsNotPassedNeverOrders) {
  // An empty text stands for an end without any dialog. After the choice with flag 2 even a server
  // answer of 0 brings up no confirmation, unlike after flag 13 in the test above.
  const std::pair<std::function<void()>, QString> ways[] = {
      {[&] {
         answerCheck(notice, {0, 2}), read(1), centre.refuse(-1, "x");
       },
       "委托未发送:\nx"},
      {[&] {
         answerCheck(notice, {0, 2}), read(1), answerCheck("", {0});
       },
       {}},
      {[&] { answerCheck(notice, {0}), read(1); }, {}},
      {[&] { answerCheck("", {4}); }, "委托未发送:\n适当性检查未通过!"},
      {[&] {
         answerCheck(notice, {0, 14}), read(1), answerCheck("", {14});
       },
       {}},
      {[&] { centre.timeOut(); }, "委托未发送:\n接收适当性应答超时"},
      {[&] { ticket->flow.insist(), ticket->code = "000001", centre.timeOut(); }, "委托未发送:\n接收适当性应答超时"},
      {[&] { ticket->code = "000001", answerCheck("", {0}); }, {}},
      {[&] {
         answerCheck(notice, {0, 2}), read(RiskNotice::kClosed);
       },
       {}}};
  for (const auto& way : ways) {
    beginCheck();
    way.first();
    EXPECT_EQ(report(), way.second) << "way " << &way - ways;
    // An order would be function 202, so 198 as the last request shows that only the check was
    // sent.
    EXPECT_TRUE(centre.last().functionNo == 198 && !ticket->flow.isBusy()) << "way " << &way - ways;
  }
  EXPECT_TRUE(ticket->code.isEmpty());
}

TEST_F(Ordering, WhatWasConfirmedEarlyIsNotForgottenAfterASwitch) {
  beginCheck();
  // The user insists before the check is done, so the order may not end in silence when the
  // account changes; both halves expect a message that names account 10001.
  ticket->flow.insist();
  const FakeLogin other(fake, core, "40001");
  answerCheck("", {0});
  EXPECT_TRUE(read().startsWith("请确认"));
  EXPECT_EQ(report(), "资金账号10001:\n委托未发送:\n当前交易账户已切换,请重新委托!");

  // Makes 10001 the current account again for the second half, where the switch comes while the
  // check still needs another request.
  core.AddClientInfo(account.session, HostType::ordinary);
  beginCheck();
  ticket->flow.insist();
  core.AddClientInfo(other.session, HostType::ordinary);
  answerCheck("", {7});  // the check would go on
  EXPECT_EQ(report(), "资金账号10001:\n委托未发送:\n适当性检查未能完成,请稍后再试!");
}

// The same closed notice empties the ticket when the user closes it, but here the lock is the
// cause and the input has to survive.
TEST_F(Ordering, ANoticeThatTheLockClosesEmptiesNoTicket) {
  beginCheck();
  answerCheck(notice, {0, 2});
  core.LockTrade();
  read(RiskNotice::kClosed);
  EXPECT_EQ(ticket->code, "600000");
  EXPECT_FALSE(ticket->flow.isBusy());
}

TEST_F(Ordering, TheRiskMessageOfACodeAsksOrHasAnAgreementSigned) {
  SecurityRiskTalk talk(user, ticket.get());
  ticket->code = "600000";
  draft.kind.broker = "VOBE";
  ASSERT_TRUE(talk.OnWtSdx(draft, notice, 2, "协议"));
  read();
  EXPECT_EQ(centre.last().value(113) + centre.last().value(1284), "8协议");
  centre.answer({149}, {{""}});
  settle();
  EXPECT_EQ(ticket->agreements, 1);

  draft.kind.broker.clear();
  // Text without {T} fields is put as a plain question, with its spelled breaks turned into real
  // ones. Declining it empties the code.
  ASSERT_TRUE(talk.OnWtSdx(draft, "退市风险\\r\\n是否继续?", 0, {}));
  EXPECT_EQ(read(1), "退市风险\n是否继续?");
  EXPECT_TRUE(ticket->code.isEmpty());
}

TEST_F(Ordering, TheChecksWithASingleRemark) {
  const auto sent = [&] {
    QStringList fields{QString::number(centre.last().functionNo)};
    for (const int id : {130, 1223, 1217, 391}) fields << centre.last().value(id);
    return fields.join(' ');
  };
  SecurityRiskTalk talk(user, ticket.get());
  ticket->code = "600000";
  talk.checkProduct(draft, "ZCZ");
  EXPECT_EQ(sent(), "198 0 -1 ZCZ 600000");
  answerCheck("注册制风险", {1});
  EXPECT_EQ(read(), "注册制风险");

  draft.kind = {.tag = TradeType::collateralTransfer, .tradeType = TradeType::collateralTransfer, .broker = "VUGE"};
  for (const int button : {1, 0}) {
    ticket->order(draft);
    EXPECT_EQ(sent(), "198 74 -1 SDX.CHECK_RISK_PRODUCTCODE, 600000");
    answerCheck("划转风险", {1});
    EXPECT_EQ(read(button), "划转风险");
    // After a declined remark no dialog is open, so read(1) returns an empty text. After consent
    // it finds the confirmation and declines it, which frees the ticket for the next turn.
    EXPECT_EQ(read(1).startsWith("请确认"), button == 0);
  }
}

// Button 1 and kClosed are also what a declining user gives, and then the code is emptied. Only
// the lock makes the difference here, and it still holds in the second half, as nothing lifts it.
TEST_F(Ordering, TheLockKeepsATicketWhoseCodeIsAskedAbout) {
  SecurityRiskTalk talk(user, ticket.get());
  ticket->code = "600000";
  ASSERT_TRUE(talk.OnWtSdx(draft, "退市风险\\r\\n是否继续?", 0, {}));
  core.LockTrade();
  read(1);  // the last button, as TicketPrompts answers when the lock closes a question
  EXPECT_EQ(ticket->code, "600000") << "question";

  ticket->code = "600000";
  draft.kind.broker = "VOBE";
  ASSERT_TRUE(talk.OnWtSdx(draft, notice, 2, "协议"));
  read(RiskNotice::kClosed);
  EXPECT_EQ(ticket->code, "600000") << "notice";
}
