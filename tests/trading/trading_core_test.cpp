/*
 * Drives the trading core through a fake bridge, with logins that `FakeLogin` registers and whose
 * centres record requests and act out the broker's side. Requests come from the core's `Create5X…`
 * methods; sending one with `noted` puts its outcome into `results`, and `result()` takes it out
 * again. Other tests write configuration files into the test folders and then load them, or move a
 * simulated clock.
 */
#include "bridge/core_text.h"
#include "ix/tagged_items.h"
#include "platform/base/notifications.h"
#include "settings/user_settings.h"
#include "support/fakes/fake_login.h"
#include "support/screens.h"
#include "support/test_folders.h"
#include "trading/branch_profile.h"
#include "trading/login_notices.h"
#include "trading/own_trades.h"
#include "trading/trade_fields.h"

using std::chrono::seconds;

namespace {

// Members are built in the order of declaration: `core` takes `settings` and the bridge of `fake`,
// so both have to stand before it.
struct TradingCore : testing::Test {
  TestFolders folders;
  vyr::test::FakeBridge fake;
  CustomSetting settings;
  VyrJyCoreV2 core{settings, fake.bridge};
  QObject screen;
  QList<TradeResult> results;
  const TradeReply noted{&screen, [this](const TradeResult& result) { results << result; }};

  // The one result that has come since the last call.
  TradeResult result() {
    settle();
    EXPECT_EQ(results.size(), 1);
    // Emptying the list lets the next call count from zero. If nothing came, `value(0)` gives a
    // default result instead of reading past the end.
    return std::exchange(results, {}).value(0);
  }
};

// Keeps the order of the fields, so a comparison with this text checks their sequence as well as
// their values.
QString textOfFields(const RequestFields& fields) {
  QStringList pairs;
  for (const RequestField& field : fields) pairs << QString("%1=%2").arg(field.fieldId).arg(field.value);
  return pairs.join(u' ');
}

}  // namespace

TEST_F(TradingCore, KnowsMarketsByTheBeginningOfACode) {
  const auto market = [&](const QString& code, int asked) {
    // -9 stands for "no entry found"; it can't be mixed up with the -1 that is passed to leave the
    // market open.
    return core.GetScStructInfo(code, asked).value_or(ScStrucInfo{.setcode = -9}).setcode;
  };
  // With -1 the code alone decides: 163402 gives 0, but 1 when market 1 is asked for. 600000 has
  // no entry in market 0, and an empty code has none at all.
  EXPECT_EQ((QList{market("159915", -1), market("163402", -1), market("163402", 1), market("830001", -1),
                   market("830001", 44), market("600000", 0), market("", -1)}),
            (QList{0, 0, 1, 2, 44, -9, -9}));
  EXPECT_EQ(core.GetScStructInfo("688001", -1)->nsbxx, 200);

  // `NUM` promises 99 rows and four exist. The first has eight values instead of nine, the second
  // an empty second value, the third a letter where the others have a number.
  folders.write("data/updates/jycfg/scinfo2.ini",
                "[SCINFO]\nNUM=99\nSC0001=0,6,0,0,x,2,-1,1\nSC0002=0,,0,0,x,2,-1,1,2\nSC0003=a,6,0,0,x,2,-1,1,2\n"
                "SC0004=1,6,0,0,x,9,-1,1,2\n");
  core.LoadSCinfo();
  EXPECT_EQ(core.GetNowSC("600000", -1), 0);
  EXPECT_EQ(core.GetScStructInfo("600000", -1)->nxsflag, 2);
}

TEST_F(TradingCore, FindsTheCurrentBrokerAndRemembersTwentyAccounts) {
  EXPECT_EQ(core.GetCurrentQSInfo()->clusterFor(HostType::credit), "103");
  folders.write("data/updates/jycfg/eTrade.xml",
                "<ProfileOfSystem><Classification><ITEM QsId='1' Qsjc='A'/><ITEM QsId='2' Qsjc='VYR' JyFlag='3'/>"
                "</Classification></ProfileOfSystem>");
  core.LoadTradeXML();
  EXPECT_EQ(core.GetCurrentQSInfo()->loginmodes.size(), 2);
  settings.m_ncurqsid = 1;
  EXPECT_EQ(core.GetCurrentQSInfo()->loginmodes.first().zhdesc, "资金账号");
  // Neither the number 7 nor this name is in the list just written, so loading has to put the
  // first broker's name into the settings.
  settings.m_ncurqsid = 7;
  settings.m_qsjc = "VUKA";
  core.LoadTradeXML();
  EXPECT_EQ(settings.m_qsjc, "A") << "the broker of before has left the list";

  // Account 2 comes twice but counts once: three accounts here and 18 below make 21, one more than
  // is kept. Account 1, the one longest unused, drops out, and 2 stands before 3 because it was
  // used last.
  for (const int account : {1, 2, 3, 2}) core.AddHistAccount({1, QString::number(account)});
  for (int account = 100; account < 118; ++account) core.AddHistAccount({2, QString::number(account)});
  AccountHistory nextStart;
  nextStart.LoadHistAccountInfo();
  const QList<HistoryAccount> kept = nextStart.GetHistAccounts(1);
  ASSERT_EQ(kept.size(), 2);
  EXPECT_EQ(kept[0].account + kept[1].account, "23");
}

TEST_F(TradingCore, EachSideHasTheSessionThatWasChosenForIt) {
  const FakeLogin third(fake, core, "3"), credit(fake, core, "2", HostType::credit), first(fake, core, "1");
  EXPECT_EQ(core.GetActiveClientInfo(HostType::credit), credit.session);
  core.AddClientInfo(credit.session, HostType::credit);
  // Adding a session that is already known moves it to the front without a second entry. The
  // others stay newest first.
  EXPECT_EQ(core.GetAllClientInfo(), (QList{credit.session, first.session, third.session}));
  EXPECT_EQ(core.GetActiveClientInfo(HostType::ordinary), first.session);

  first.session->subzjzh << credit.session->mainzjzh;  // a customer with accounts of both sides
  // Choosing this session for the ordinary side must not take over the credit side, though it now
  // has an account there.
  core.AddClientInfo(first.session, HostType::ordinary);
  EXPECT_EQ(core.GetActiveClientInfo(HostType::credit), credit.session);
  core.AddClientInfo(first.session, HostType::credit);
  core.AddClientInfo(third.session, HostType::ordinary);
  EXPECT_EQ(core.GetActiveClientInfo(HostType::credit), first.session);
  // Without its credit account the chosen session no longer fits, so the side falls back to the
  // one that does.
  first.session->subzjzh.clear();
  EXPECT_EQ(core.GetActiveClientInfo(HostType::credit), credit.session);

  core.QuitClient(credit.session);
  EXPECT_EQ(core.GetActiveClientInfo(HostType::credit), nullptr);
  core.LockTrade();
  core.QuitAllClient();
  EXPECT_TRUE(first.centre.isQuit() && first.session->inputsave.password.isEmpty() && !core.isLocked());
}

TEST_F(TradingCore, ChartsShowTheAccountThatWasChosenLast) {
  const FakeLogin customer(fake, core, "1");
  customer.session->subzjzh << ZHInfo{.account = "8", .xyjyflag = true};
  customer.session->curxyzjzh = "8";
  core.AddClientInfo(customer.session, HostType::credit);
  OwnTrades trades;
  trades.holdingOf(1, "600000");
  EXPECT_EQ(customer.centre.request(0).value(TradeField::fundsAccount), "8");
}

TEST_F(TradingCore, LocksAfterIdleTimeAndAfterSleep) {
  // Simulated time: `idle` calls `OnTimer` once for each second, so the test doesn't wait. It
  // starts at the activity clock because the stamps are compared with it.
  seconds now = activityClock();
  const auto idle = [&](int time) {
    for (const seconds end = now + seconds(time); now < end;) core.OnTimer(++now);
    return core.isLocked();
  };
  stampUserActivity(now);
  // Nobody is logged in yet, so even 400 seconds lock nothing.
  EXPECT_FALSE(idle(400));
  const FakeLogin account(fake, core, "1");
  stampUserActivity(now);
  EXPECT_FALSE(idle(299));
  stampUserActivity(now);
  EXPECT_FALSE(idle(299));
  EXPECT_TRUE(idle(1));

  NotificationCenter::shared().post(notice::kTradeUnlocked);
  EXPECT_FALSE(core.isLocked());
  // The clock jumps 300 seconds without a tick. The stamp is only a second old at the next tick,
  // so the lock has to come from the gap between ticks.
  stampUserActivity(now += seconds(300));  // the key that wakes the machine
  EXPECT_TRUE(idle(1));
  stampUserActivity();
}

TEST_F(TradingCore, RequestsNameTheFittingShareholder) {
  const FakeLogin account(fake, core, "1");
  account.session->gdinfo << GDInfo{.gddm = "N", .zhlb = 12} << GDInfo{.gddm = "J", .zjzh = "7", .zhlb = 60};
  // Cuts off the first two fields and the last three: of eight fields the three about the
  // shareholder remain, of five none.
  const auto accounts = [](const std::optional<TradeRequest>& request) {
    return textOfFields(request->fields().mid(2).mid(0, request->fields().size() - 5));
  };
  const HostType side = HostType::ordinary;
  EXPECT_EQ(accounts(core.Create5XCommon(account.id, side)), "123=01 125=0 121=1");
  EXPECT_EQ(accounts(core.Create5XCommon(account.id, HostType::credit)), "");
  EXPECT_EQ(accounts(core.Create5XCommon2(account.id, side)), "");
  EXPECT_EQ(accounts(core.Create5XCommon5(account.id, side, "J", 60)), "123=J 125=60 121=7");
  // No shareholder is of kind 40: the code stays empty, but the kind and the customer's own funds
  // account are still sent. J above has a funds account of its own, 7, which goes before the
  // customer's.
  EXPECT_EQ(accounts(core.Create5XCommon6(account.id, side, 40)), "123= 125=40 121=1");
  EXPECT_EQ(accounts(core.Create5XCommon7(account.id, side, 12, true)), "123=J 125=60 121=7");
  EXPECT_EQ(accounts(core.Create5XCommon7(account.id, side, 12, false)), "123=N 125=12 121=1");
  EXPECT_FALSE(core.Create5XCommon(account.id + 1, side));

  account.session->inputsave.password = Password("a&b=c%d");
  // 110 is set after 149 but goes out before it: a field that is already there is replaced in its
  // place, a new one is appended. The separators in password and value have to arrive unchanged.
  core.Create5XCommon2(account.id, side)->set(149, "x=y").set(110, "E").send(202, noted);
  EXPECT_EQ(textOfFields(account.centre.last().fields),
            "120=1 134=a&b=c%d 1292=ulmex 110=E 361=1,KCB,GZ,CYBXG,BJS,#0300000100#, 149=x=y");
}

TEST_F(TradingCore, ARequestEndsInOneOfFourWays) {
  FakeLogin account(fake, core, "1");
  const TradeRequest order = *core.Create5XCommon(account.id, HostType::ordinary);
  const auto ended = [&](auto end) {
    order.send(202, noted);
    end();
    return result();
  };
  EXPECT_EQ(ended([&] { account.centre.answer({146}, {{"17"}}); }).field(146), "17");
  const TradeResult refused = ended([&] { account.centre.refuse(-206, "资金不足"); });
  EXPECT_TRUE(refused.outcome == TradeOutcome::refused && refused.reason == "资金不足");
  // Once a request may have reached the broker, silence doesn't tell whether the order was booked,
  // so the outcome is unknown. Only a request that surely never left may be called not sent.
  EXPECT_EQ(ended([&] { account.centre.timeOut(); }).outcome, TradeOutcome::unknown);
  EXPECT_EQ(ended([&] { account.centre.breakLine(); }).outcome, TradeOutcome::unknown);
  EXPECT_EQ(ended([&] { account.centre.leaveUnsent(); }).outcome, TradeOutcome::notSent);
  // Has to be the last way, since it ends the login that the others need.
  EXPECT_EQ(ended([&] { core.QuitClient(account.session); }).outcome, TradeOutcome::unknown);
  // One for each `send`: an order without an answer must not be repeated by itself, or it could be
  // booked twice.
  EXPECT_EQ(account.centre.count(), 6u);
}

TEST_F(TradingCore, NothingGoesOutWhileLockedOrToAnotherAccount) {
  const FakeLogin account(fake, core, "1");
  const TradeRequest order = *core.Create5XCommon(account.id, HostType::ordinary);
  const auto whyNot = [&](const TradeRequest& request) {
    request.send(202, noted);
    const TradeResult ended = result();
    return ended.outcome == TradeOutcome::notSent ? ended.reason : QString();
  };
  // Set on a copy, so that `order` itself stays sendable for the checks below.
  EXPECT_EQ(whyNot(TradeRequest(order).set(149, "😀")), "输入的内容含有不支持的字符!");
  core.LockTrade();
  EXPECT_EQ(whyNot(order), "交易已锁定，请先解锁交易!");
  core.QuitAllClient();
  const FakeLogin next(fake, core, "2");
  // The new login has the same id as the old one, so an id alone can't show that the order belongs
  // to a session that has ended.
  ASSERT_EQ(next.id, account.id);
  EXPECT_EQ(whyNot(order), "请登录交易系统!");
  EXPECT_EQ(account.centre.count() + next.centre.count(), 0u);
}

TEST_F(TradingCore, ReadsTheBranchFileOnceItIsThere) {
  const FakeLogin account(fake, core, "1");
  VyrTC50ClientInfo& session = *account.session;
  const std::string path = "cache/PeLno_Cache/999-BRANCH-00000001-2.TCS";
  // A file that can't be read must not count as read, or the good one written later would be
  // ignored.
  folders.write(path, "noise");
  GetServerTradeCCf(session);

  CPolymer items;
  items.SetString(
      5, coreText("[TOTAL]\r\n[GZ]\r\nSZGZDW= 1\r\n[WTCONTROL]\r\nZGHSTIP=提示=1\r\n[TOTAL_SDX]\r\nSDX_GN=3\r\n"
                  "SDX_FID_01=Buy;2\r\nSDX_FID_02=Sell;11\r\nSDX_FID_03=;1\r\nSDX_FID_04=Late;1\r\n"
                  "[XYHYZQ]\r\nPOLICY_NUM=3\r\nPolicy2=a@@b@c\r\nGTZZC=1\r\nZJCXCZBZ=1"));
  folders.write(path, items.GetBlock());
  GetServerTradeCCf(session);
  EXPECT_TRUE(session.nszgzdw == 1 && session.nshgzdw == 1 && session.gtzzc && !session.zjcxczbz);
  // The tip is split at its first equals sign only, and the empty part between the two @ gives no
  // line of its own.
  EXPECT_EQ(session.m_strzghstip + session.m_strxyhyzqinfo2, "提示=1a\nb\nc");
  // `SDX_GN=3` ends the reading before the fourth entry, and the third has no name. The second,
  // with 11, isn't kept either.
  EXPECT_EQ(session.m_sdxarr, (QHash<QString, QString>{{"Buy", "2"}}));
}
