// Trading calls between screens and a core whose answers the test plays.
#include <gtest/gtest.h>

#include <QCoreApplication>

#include "bridge/records/ix_common.h"
#include "bridge/trading/trade_table.h"
#include "platform/base/notifications.h"
#include "support/fakes/fake_trading.h"
#include "support/test_folders.h"

using vyr::test::FakeBridge;
using vyr::test::FakeCentre;
using vyr::ulmex::JobKind;

namespace {

// Plays the screen and the broker's side around a fake core. Connection results and answers go
// into the one list events, so tests can compare the order in which they arrive.
struct TradeCallsTest : testing::Test {
  int connect() {
    return bridge.TCJYConnectSession(
        CentreCallback(&screen,
                       [this](const QString& error, int sessionId) { events << QString::number(sessionId) + error; }),
        "102");
  }
  bool call(int functionNo, const RequestFields& fields, int sessionId = 2000) {
    return bridge.TCJYCall5xHJob(functionNo, fields, sessionId, keep());
  }
  SessionCallParam keep() {
    return SessionCallParam(&screen, [this](const Answer& answer) {
      answers << answer;
      events << "answer";
    });
  }
  // Goes round three times, because handling one event may post another.
  static void turn() {
    for (int i = 0; i < 3; ++i) QCoreApplication::processEvents();
  }

  TestFolders folders;
  FakeBridge fake;
  SessionMgrBridge& bridge = fake.bridge;
  QObject screen;
  QStringList events;
  QList<Answer> answers;
};

}  // namespace

TEST_F(TradeCallsTest, NumbersAreGivenOutAgainWithoutTheOldAnswers) {
  FakeCentre first(fake, connect()), second(fake, connect());
  first.connect();
  second.lose("忙");
  turn();
  // Results come back under the number that connect() returned: 2000 for the first session, and
  // 2001 with its error for the second.
  EXPECT_EQ(events, (QStringList{"2000", "2001忙"}));

  ASSERT_TRUE(call(202, {{140, "600000"}}));
  // Quitting ends the pending order with an unknown outcome, as it may have reached the broker.
  bridge.TCJYSessionQuit(2000);
  EXPECT_FALSE(call(202, {{140, "600000"}}));
  EXPECT_EQ(connect(), 2000);
  // This answer belongs to the session that was quit. Number 2000 is in use again, and the new
  // owner must not receive it, so there is still one answer.
  first.answer({146}, {{"1"}});
  turn();
  ASSERT_EQ(answers.size(), 1);
  EXPECT_EQ(tradeOutcomeOf(answers[0]), TradeOutcome::unknown);

  fake.core.makesClients = false;
  EXPECT_EQ(connect(), 0);
  // The failed connection hasn't used up a number: 2000 and 2001 are taken, and 2002 is next.
  EXPECT_EQ(bridge.GetTCMultiSessionType(), 2002);
}

TEST_F(TradeCallsTest, FieldsArriveWholeOrNothingIsSent) {
  FakeCentre centre(fake, connect());
  ASSERT_TRUE(call(202, {{134, "a&F120=1%41"}, {120, "x=y"}, {1227, "東"}, {138, "s", true}}));
  // Field 134 holds characters that part fields in a request. It arrives whole and as field 134
  // alone, marked by the third member, and doesn't smuggle in a second field 120. A lone equals
  // sign needs no mark.
  EXPECT_EQ(centre.last().fields,
            (RequestFields{{134, "a&F120=1%41", true}, {120, "x=y"}, {1227, "東"}, {138, "s", true}}));
  EXPECT_EQ(centre.last().kind, JobKind::tcFunctionCall);
  // The text form is decoded first: %26 becomes &, the F before a number is optional, and the line
  // end isn't part of the last value.
  ASSERT_TRUE(call(106, TradeCalls::fieldsOfText("F1227=a%26b&1207=P\r\n")));
  EXPECT_EQ(centre.last().fields, (RequestFields{{1227, "a&b", true}, {1207, "P"}}));
  EXPECT_EQ(centre.last().kind, JobKind::tcMultiPageCall);

  // No fields, one value without a GBK code, or a field number as high as 70000 stops the whole
  // call, even when the other fields are good.
  for (const RequestFields& bad : {RequestFields{}, RequestFields{{140, "1"}, {149, "😀"}}, RequestFields{{70000, "1"}}})
    EXPECT_FALSE(call(202, bad));
  EXPECT_FALSE(call(202, {{140, "1"}}, 2001));
  EXPECT_EQ(centre.count(), 2u);
}

TEST_F(TradeCallsTest, StagesChooseThePartOfTheLogin) {
  FakeCentre centre(fake, connect());
  // Each stage gives a job kind and a range of login steps. The two halves meet: keysOnly ends at
  // step 2 and afterKeys starts at 3, while an empty range means that none was set.
  const std::tuple<CheckStage, JobKind, vyr::Values> cases[] = {{CheckStage::whole, JobKind::tcLogin, {}},
                                                                {CheckStage::keysOnly, JobKind::tcLogin, {0, 2}},
                                                                {CheckStage::simpleCall, JobKind::tcSimpleCall, {}},
                                                                {CheckStage::afterKeys, JobKind::tcLogin, {3, 0}}};
  for (const auto& [stage, kind, range] : cases) {
    ASSERT_TRUE(bridge.TCJYCall5xHCheck(100, {{120, "1"}}, 2000, keep(), stage));
    EXPECT_EQ(centre.last().kind, kind);
    EXPECT_EQ(fake.session(2000).submitted.back()->Get("TransRang"), range);
  }
  centre.refuse(-1, "密码错误");
  turn();
  EXPECT_EQ(answers.at(0).errInfo, "密码错误");
  EXPECT_FALSE(fake.session(2000).loggedIn);
}

TEST_F(TradeCallsTest, EveryEndHasItsOutcomeAndOnlyAKickItsNotice) {
  FakeCentre centre(fake, connect());
  NotificationCenter::shared().observe(&screen, notice::kTradeKickedOut, [this](const Notice& kick) {
    events << kick.userInfo[notice::kKickedOutSessionKey].toString() + kick.userInfo["ERR_INFO"].toString();
  });
  // One call for each of the seven ends below, which are played in the order of the calls.
  for (int i = 0; i < 7; ++i) call(202, {{140, "600000"}});
  // The check isn't switched on yet, so this kick is an ordinary refusal without a notice.
  centre.kickOut("不报");
  turn();
  bridge.TCJYSetCheckAnsIXErrorType(true);
  centre.answer({146}, {{"17"}});
  centre.refuse(-5, "资金不足");
  centre.timeOut();
  centre.breakLine();
  centre.leaveUnsent();
  centre.kickOut("别处登录");
  turn();

  using enum TradeOutcome;
  QList<TradeOutcome> outcomes;
  for (const Answer& answer : answers) outcomes << tradeOutcomeOf(answer);
  // A timeout or a broken line leaves the order unknown, since it may have been carried out. Only
  // a request that never left counts as not sent.
  EXPECT_EQ(outcomes, (QList{refused, done, refused, unknown, unknown, notSent, refused}));
  // The table has a line with the code and number of rows, then the columns, then the rows. A
  // refusal has the first line alone, with the error text.
  EXPECT_EQ(answers[1].keyData.toString(), "0|1|\r\nF146|146|1|\r\n17|\r\n");
  EXPECT_EQ(answers[2].keyData.toString(), "-5|0|资金不足\r\n");
  // After seven answers there is one notice. It follows the answer of its own kick, and the first
  // kick has added none.
  EXPECT_EQ(events.mid(6), (QStringList{"answer", "2000别处登录"}));
}

TEST(TradeTable, NoValueBreaksOutOfItsCell) {
  const CIXCommon record =
      FakeCentre::record(0, "a\r\n|b", {{141, "名|称"}, 149}, {{"雨東誠", "a|b\nc"}, {"", "d:\\s\\x"}});
  const QString table = GetIXString(&record);
  // Bars are removed because they part the cells. Line breaks become markers, \r and \n each their
  // own, and backslashes are doubled.
  EXPECT_EQ(table, "0|2|a<v8q&br1><v8q%br2>b\r\nF141|名称|1|F149|149|1|\r\n雨東誠|ab<v8q%br2>c|\r\n|d:\\\\s\\\\x|\r\n");
  IXCommon read;
  ASSERT_TRUE(read.ReadInitHttp5XStr("0", table) && read.MoveNext());
  // Reading the table undoes the doubling, so the value is the same as before.
  EXPECT_EQ(read.GetItemValue2(149), "d:\\s\\x");
}

TEST(TradeTable, HalfACharacterAtTheEndIsLeftOut) {
  CIXCommon record;
  record.CreateStructToHostWrite("0", ix::kMaxGrowingText, ix::option::version2 | ix::option::freeFields);
  // The text is 不足 in GBK followed by D7, the first byte of a character whose second is missing.
  // Converting it would give a junk character.
  record.SetReturn(-1, "\xB2\xBB\xD7\xE3\xD7", 0);
  // The record was opened for writing and is switched to reading before it is turned into text.
  record.ModifyAccessOpt(ix::access::read, ix::access::write);
  EXPECT_TRUE(GetIXString(&record).contains("|不足\r\n")) << GetIXString(&record).toStdString();
}

TEST_F(TradeCallsTest, ComputesDigestsBranchesAndLimits) {
  folders.write("data/updates/jycfg/eTrade.xml", R"(<ProfileOfSystem><Classification><ITEM QsId="7">
      <BranchMap HEADLEN="2"><yybs><ITEM ID="3" Prefix="10-19 ; 40 - 41"/><ITEM ID="4" Prefix="15-30"/></yybs>
      </BranchMap></ITEM></Classification></ProfileOfSystem>)");
  // HEADLEN 2 compares the first two digits. 15999 gives 15, which lies in 10-19 and in 15-30, and
  // the earlier entry wins. 41000 gives 41 and shows that blanks in a range don't matter. 35 and
  // an empty account match nothing.
  for (const auto& [account, branch] : {std::pair{"15999", 3}, {"41000", 3}, {"20", 4}, {"35", -1}, {"", -1}})
    EXPECT_EQ(bridge.UseMapFindYYBID(7, QString::fromLatin1(account)), branch) << account;
  EXPECT_EQ(bridge.UseMapFindYYBID(8, "15"), -1);

  folders.write("abc", "abc");
  EXPECT_EQ(bridge.GetMd5Str(QString::fromStdString(folders.root() + "/abc")), "900150983cd24fb0d6963f7d28e17f72");
  EXPECT_EQ(bridge.GetMd5Value("abc"), "900150983cd24fb0d6963f7d28e17f72");
  EXPECT_EQ(bridge.GetMd5Str("/no/such/file"), "");
  // Ten percent either way of 15.55 is 17.105 and 13.995, rounded to 17.11 and 14.00.
  EXPECT_EQ(bridge.GetSecuZDT("600000", "蓝豆电子", 1, 15.55), (QStringList{"17.11", "14.00"}));
  EXPECT_EQ(bridge.GetSecuZDT("600000", "", 1, 15.55, 3), (QStringList{"0.000", "0.000"}));
}
