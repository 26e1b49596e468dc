// The broker's notices before an order, and the risk assessment of a login, in their windows.
#include <QJsonArray>
#include <QJsonDocument>
#include <QPlainTextEdit>

#include "settings/user_settings.h"
#include "support/live_ticket.h"
#include "ui/trading/suitability/assessment_calls.h"
#include "ui/trading/suitability/risk_panel.h"

namespace {

struct Suitability : testing::Test, ProgramFixture {
  Suitability() { market.run("quiet"); }

  static VyrJyCoreV2& trading() { return VyrJyCoreV2::sharedInstance(); }

  // Places an order, waits for the risk notice and presses this button there; an empty name closes the window.
  void answerNotice(LiveTicket& ticket, const QString& name) {
    ticket.flow.start(ticket.draft("100"));
    ASSERT_TRUE(reaches(shown<ETWltpview>));
    EXPECT_TRUE(shown<QPlainTextEdit>()->toPlainText().contains("本金。\n请确认"));
    press(Qt::Key_Return);
    ASSERT_TRUE(shown<ETWltpview>());
    if (name.isEmpty()) return press(Qt::Key_Escape);
    for (QAbstractButton* button : shown<ETWltpview>()->findChildren<QAbstractButton*>())
      if (button->text() == name) return button->click();
  }

  // Waits until the script gives true in the web page.
  static bool pageReaches(const QString& script) {
    QObject asker;
    bool holds = false;
    const Timer asking = every(0.1, &asker, [&] {
      if (auto* page = shown<VyrWebView>())
        page->Evaluate(script, {&asker, [&](const QVariant& is) { holds |= is.toBool(); }});
    });
    return QTest::qWaitFor([&] { return holds; }, 60'000);
  }
};

}  // namespace

TEST_F(Suitability, OnlyAgreeingToANoticeLeadsOn) {
  ASSERT_TRUE(launch() && logInAtBroker(*this, "10001"));
  LiveTicket ticket(TicketKind{});
  ASSERT_TRUE(ticket.lookUp("300004"));
  for (const QString& name : QStringList{"不同意", ""}) {
    answerNotice(ticket, name);
    ASSERT_TRUE(reaches([&] { return !ticket.flow.isBusy(); }));
  }
  EXPECT_TRUE(market.seen({.function = 202}).empty());

  answerNotice(ticket, "同意");
  EXPECT_TRUE(answerAlert().contains("300004"));
  ASSERT_TRUE(reaches(QApplication::activeModalWidget));
  EXPECT_TRUE(answerAlert().contains("合同号是1"));
}

TEST_F(Suitability, ALoginEndsWithItsAssessmentOrNotAtAll) {
  ASSERT_TRUE(launch());
  trading().settings().JyFxcp_gnflag = 1;
  const LoginTyping user{application->tradeLogin()};
  user.logIn("10001");
  ASSERT_TRUE(reaches(shown<VyrWebView>));
  for (const QString& button : QStringList{"继续评测", "关闭"}) {
    ASSERT_TRUE(shown<VyrWebView>());
    shown<VyrWebView>()->window()->activateWindow();
    settle();
    press(Qt::Key_Escape);
    EXPECT_EQ(answerAlert(button), "提示|是否关闭适当性评测窗口？");
  }
  EXPECT_TRUE(!shown<VyrWebView>() && trading().GetAllClientInfo().isEmpty());

  user.logIn("10001");
  ASSERT_TRUE(pageReaches("document.querySelector('input') !== null"));
  shown<VyrWebView>()->Evaluate("for (const input of form.querySelectorAll('input')) input.click(); submit.click()");
  ASSERT_TRUE(pageReaches("!done.hidden"));
  EXPECT_TRUE(pageReaches("state.textContent.endsWith('C5 激进型,测评结果已提交。')"));
  EXPECT_TRUE(trading().GetAllClientInfo().isEmpty());
  shown<VyrWebView>()->Evaluate("done.click()");
  EXPECT_TRUE(reaches([&] { return trading().GetAllClientInfo().size() == 1; }));
}

TEST_F(Suitability, ThePageGetsEachAnswerAndOnlyItsFiles) {
  ASSERT_TRUE(launch() && logInAtBroker(*this, "10001"));
  AssessmentCalls calls(trading().GetActiveClientInfo(HostType::ordinary), {});
  QMap<QString, QJsonArray> answers;
  const auto call = [&](const QString& head, const QString& argument, const QString& callback) {
    calls.run("vyr-frame:" + head + ";;" + QString::fromLatin1(QUrl::toPercentEncoding(argument)) + ";;" + callback,
              {&calls, [&](const QString& function, const QStringList& texts) {
                 answers[function] = QJsonDocument::fromJson(texts.last().toUtf8()).array();
               }});
  };
  call("CallTQL;;1;;1114", R"({"SessionType": "JYSession", "JYParam": [{"F1207": "P", "120": "40001"}]})", "held");
  call("CallTQL;;2;;202", R"({"SessionType": "JYSession", "JYParam": [{"F130": 0, "F140": "000000"}]})", "refused");
  ASSERT_TRUE(reaches([&] { return answers.size() == 2; }));
  EXPECT_TRUE(answers["held"].size() == 3 + 5 && answers["held"][1].toArray().contains("F140"));
  EXPECT_TRUE(answers["refused"].size() == 1 && answers["refused"][0].toArray()[0] != "0");

  folders.write("data/user/secret", "x");
  for (const QString& name : QStringList{"sdx/a", "../user/secret", "sdx/../dynalib/a.so", "/tmp/a", "syscfg.json"}) {
    call("WebCall;;1;;vyrSaveFile", R"({"Content": "eQ==", "LocalFile": ")" + name + "\"}", "saved");
    EXPECT_EQ(answers["saved"][0].toArray()[0] == 0, name == "sdx/a") << name.toStdString();
  }
  call("WebCall;;1;;vyrGetFile", R"({"LocalFile": "sdx/a"})", "own");
  call("WebCall;;1;;vyrGetFile", R"({"LocalFile": "../user/secret"})", "foreign");
  EXPECT_TRUE(answers["own"][3].toArray()[0] == "eQ==" && answers["foreign"].size() == 1);

  trading().LockTrade();
  call("CallTQL;;3;;202", R"({"SessionType": "JYSession", "JYParam": [{"F130": 0, "F140": "600000"}]})", "locked");
  EXPECT_EQ(answers["locked"][0], (QJsonArray{"-1", kTradingLockedText.toString(), "0", "", ""}));
}
