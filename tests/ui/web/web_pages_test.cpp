/*
 * Drives the web pages and the notice windows from both ends: links and scripts go in, and what
 * reaches the program is collected in one list, heard. The fixture is itself the delegate of the
 * views, the target of answers and the observer of notices, so that list mixes calls, alerts and
 * posted notices in order of arrival. Small local servers play the remote side. Page work is
 * asynchronous, so tests wait for a condition before they compare, and clear the list between
 * parts.
 */
#include <gtest/gtest.h>

#include <QCheckBox>
#include <QPushButton>
#include <QTcpServer>
#include <QTcpSocket>

#include "bridge/notices/popup_notice.h"
#include "marketdata/order_book.h"
#include "settings/broker_config.h"
#include "settings/home_paths.h"
#include "support/forms.h"
#include "support/screen_fixture.h"
#include "ui/shell/core/web_navigation.h"
#include "ui/web/message_centre.h"
#include "ui/web/notice_form.h"
#include "ui/web/notice_text.h"
#include "ui/web/script_bridge.h"
#include "ui/web/web_page_controller.h"
#include "ui/widgets/windows/window_notices.h"

namespace {

// Runs during static initialisation, hence before main and any application object made there. The
// comma drops the call's result and gives the constant a value.
const bool webPagesAreReady = (VyrWebView::InitWebPages(), true);

// Looks through the children by dynamic_cast and skips hidden ones, so the result tells what the
// user sees at present. It is null when nothing fits; callers that dereference it rely on the
// widget being visible.
template <class Widget>
Widget* shownIn(QWidget& window) {
  for (QWidget* child : window.findChildren<QWidget*>())
    if (auto* found = dynamic_cast<Widget*>(child); found && child->isVisible()) return found;
  return nullptr;
}

// Gives one page for every address, or leads all of them to another one.
struct PageServer : QTcpServer {
  // Without a port, listen takes a free one, which address() then reports. The head holds the
  // status and the headers, so a redirect needs no other class.
  explicit PageServer(const QByteArray& page, const QByteArray& head = "200 OK\r\nContent-Type: text/html") {
    listen(QHostAddress::LocalHost);
    connect(this, &QTcpServer::newConnection, [this, page, head] {
      QTcpSocket* socket = nextPendingConnection();
      connect(socket, &QTcpSocket::readyRead, [this, socket, page, head] {
        // The request line reads like "GET /again HTTP/1.1", so the second word is the path, still
        // percent-encoded.
        paths << socket->readAll().split(' ').value(1);
        // No length is sent. Closing the connection marks the end of the page, as HTTP/1.0
        // permits.
        socket->write("HTTP/1.0 " + head + "\r\n\r\n" + page);
        socket->disconnectFromHost();
      });
    });
  }
  QString address() const { return "http://127.0.0.1:" + QString::number(serverPort()); }
  QByteArrayList paths;
};

struct WebPages : testing::Test, ScreenFixture, QObject, VyrWebViewDelegate {
  bool urlCall(const QString& url) override {
    // The prefix has ten characters; what follows is the message itself.
    if (url.startsWith("vyr-frame:")) heard << decodedField(url.mid(10));
    return true;
  }
  void OnNavFinished(bool loaded) override { isLoaded = loaded; }
  void OnAlert(const QString& text) override { heard << text; }
  // Builds a link as a page would, with 7 as the number of the call and "back" as the function to
  // answer. The argument is percent-encoded so that a ";;" within it can't split the fields. An
  // answer is noted as "back 7 vyrOpenStock 0 ", while a call that is refused leaves no entry.
  void call(const QString& function, const QString& argument, bool isRemote = false) {
    const PageAnswer page(
        this, [this](const QString& name, const QStringList& texts) { heard << name + ' ' + texts.join(' '); });
    const QString link =
        "vyr-frame:WebCall;;7;;" + function + ";;" + QString::fromLatin1(QUrl::toPercentEncoding(argument)) + ";;back";
    EXPECT_FALSE(VyrWebViewHelp::urlCall(link, {isRemote, page}));
  }
  // The 90 seconds are only a ceiling; the wait ends as soon as the condition holds.
  static bool reaches(const std::function<bool()>& condition) { return QTest::qWaitFor(condition, 90'000); }

  void OnSystem(const Notice& notice) { viewed = notice.userInfo.value("ZQCODE").toString(); }

  QStringList heard;
  QString viewed;  // the security that was last reported as opened
  bool isLoaded = false;
};

}  // namespace

TEST_F(WebPages, LinksAskForQuoteScreens) {
  const auto messageOf = [](const QString& command, const QString& json) {
    return shouldStartLoadWithRequest("js-frame:a;;b;;c;;" + command + ";;" + encodedAddress(json));
  };
  // Numbers may come as text: gntype "21" is recognised and param2 "7" arrives as the number 7.
  EXPECT_EQ(messageOf("x", R"([{"gntype":"21","param1":"880001","param2":"7"}])"),
            (PageMessage{{"MSGTYPE", "MULTIHQVIEW"},
                         {"PARAM1", 7},
                         {"PARAM3", 1},
                         {"PARAM4", 14},
                         {"PARAM5", 1},
                         {"PARAM6", 1},
                         {"PARMA7", "880001"}}));
  EXPECT_EQ(messageOf("x", R"([{"gntype":1,"param3":"QQTX"}])"), (PageMessage{{"MSGTYPE", "FGN_QQTX"}}));
  EXPECT_EQ(messageOf("x", R"([{"gntype":5,"param1":"*"}])"), (PageMessage{{"MSGTYPE", "COMBHQVIEW"}}));
  EXPECT_FALSE(messageOf("LoadLocalFile", R"([{"gntype":5}])"));
  // An empty list, an object, an element that is no object, text that isn't JSON and a gntype
  // without its parameters must all give no message.
  for (const QString& json : QStringList{"[]", "{}", "[1]", "noise", R"([{"gntype":2}])"})
    EXPECT_FALSE(messageOf("x", json));
}

TEST_F(WebPages, CommandsAnswerOnceAndOnlyThoseWhoMayAsk) {
  const QString security = R"({"ZQCODE":"600000","ZQSETCODE":"1"})";
  // Three calls that get nothing back, not even an empty answer: one from a remote page and two
  // from a local one.
  call("vyrIsZxg", security, true);
  call("vyrBjzb", "{}");
  call("vyrGetUserInfo", "[]");
  EXPECT_EQ(heard, QStringList());

  call("vyrGetUIConfigInfo", R"({"ID":"none"})", true);
  // Lacks a security, so the answer comes at once and is empty; the page isn't left waiting.
  call("vyrGetHqInfo", "{}");  // can't be sent
  NotificationCenter::shared().observe(this, notice::kOperSystem, &WebPages::OnSystem);
  call("vyrOpenStock", security, true);
  EXPECT_EQ(viewed, "600000");
  EXPECT_EQ(heard, (QStringList{"back 7 vyrGetUIConfigInfo 0 {}", "back 7 vyrGetHqInfo 0 ", "back 7 vyrOpenStock 0 "}));
  EXPECT_EQ(application.opened.value(0).code, "600000");

  heard.clear();
  // Two requests are open at the same time, and each must be answered once, by the book of its own
  // security. The second names no ZQSETCODE and is matched by market 0.
  call("vyrGetHqInfo", security);
  call("vyrGetHqInfo", R"({"ZQCODE":"000001"})");
  answer(marketdata::OrderBookAnswer{.security = {1, "600000"}});
  answer(marketdata::OrderBookAnswer{.security = {0, "000001"}});
  ASSERT_EQ(heard.size(), 2);
  EXPECT_TRUE(heard[0].contains("600000") && heard[1].contains("000001"));

  // The list is split at commas, blanks are trimmed and case is ignored. A host must match as a
  // whole, so neither a subdomain nor a longer name that begins with an entry passes.
  ASSERT_TRUE(VyrQsCfg::sharedInstance().SetValue("Web", "BridgeHosts", "a.example, News.Example"));
  EXPECT_TRUE(isBridgeHost("news.example"));
  for (const QString& host : QStringList{"", "x.news.example", "news.example.org"}) EXPECT_FALSE(isBridgeHost(host));
}

TEST_F(WebPages, TheEditorFindsAFunctionByItsNameFirst) {
  VyrWebView view;
  view.setDelegate(this);
  showAndSettle(view);
  ASSERT_TRUE(view.LoadFile(VyrUtil::GetWebPath() + "/mainhtml/vyrgsedit/gsedit.html"));
  ASSERT_TRUE(reaches([&] { return isLoaded; }));
  // PEAK mentions ZIG only in its description and is listed first, yet ZIG must come out on top
  // because its name matches; MA is hidden. The search text has a leading blank and small letters
  // on purpose. Setting a value from a script fires no event, so oninput is called directly.
  const QString search = R"(
    listFunctions([["PEAK", 3, "波峰", "ZIG的峰"], ["ZIG", 2, "转向", ""], ["MA", 2, "平均", ""]]);
    element("search").value = " zig";
    element("search").oninput();
    [...element("functions").rows].filter((row) => !row.hidden).map((row) => row.cells[0].textContent).join();)";
  QString found;
  view.Evaluate(search, {this, [&](const QVariant& names) { found = names.toString(); }});
  ASSERT_TRUE(reaches([&] { return !found.isEmpty(); }));
  EXPECT_EQ(found, "ZIG,PEAK");
}

TEST_F(WebPages, TheMarketPageRenewsTheNewIssues) {
  VyrWebView view;
  view.setDelegate(this);
  showAndSettle(view);
  ASSERT_TRUE(view.LoadFile(VyrUtil::GetWebPath() + "/market/index.html"));
  ASSERT_TRUE(reaches([&] { return !heard.isEmpty(); }));  // the page asks for the user's settings first
  // Replaces the page's own way of asking with a fixed answer, so later renewals need no reply
  // from the test.
  const QString counts = "callProgram = async () => ({XGSL: %1, SGSL: 0, ZQSL: 0});";
  view.Evaluate(counts.arg(0));  // from here on the page asks nothing else
  // The first question was sent before the replacement and still waits. Its second field is the
  // call number, which the answer must repeat. Taking it out also empties the list for the counts
  // below.
  view.CallPage("onProgramAnswer", {heard.takeFirst().section(";;", 1, 1), {}, {}, {}});
  // The event makes the page renew its figures. The alert is put off by a timer so that the
  // awaited answers are in the text before it is read.
  const QString day = counts + R"(
    document.dispatchEvent(new Event("visibilitychange"));
    setTimeout(() => alert(document.getElementById("issues").textContent));)";
  for (const int issues : {1, 2}) {
    view.Evaluate(day.arg(issues));
    ASSERT_TRUE(reaches([&] { return heard.size() == issues; }));
  }
  // The page shows twice the XGSL of a single answer: 1 becomes 2, and 2 becomes 4. The old figure
  // is replaced, not added to.
  EXPECT_EQ(heard, (QStringList{"新股申购2 只新债申购0 只今日上市0 只", "新股申购4 只新债申购0 只今日上市0 只"}));
}

TEST_F(WebPages, NoticesAreReadBeforeTheyAreConfirmed) {
  DetailWindows windows(makeDetailPage);
  for (const QLatin1String name : {notice::kExtensionNoticeRead, notice::kExtensionConfirmed})
    NotificationCenter::shared().observe(
        this, name, [this](const Notice& notice) { heard << notice.name + notice.object.toString(); });
  const QVariantMap toRead{{"MODALFLAG", 1}, {"URGENT_ZQXZFLAG", 1}, {"URGENT_ZQXZ_VIEW", "!"}};
  // The file with the text does not exist yet, so the window shows the failure message and the box
  // can't be ticked: nobody may confirm what couldn't be read.
  windows.PopDetailWebView(toRead);
  QWidget& window = *windows.window(DetailWindows::Kind::notices);
  EXPECT_EQ(shownIn<NoticeText>(window)->toPlainText(), "未能取得展期须知内容");
  EXPECT_FALSE(shownIn<QCheckBox>(window)->isEnabled());

  // The file is read anew at the next opening. Its "<" must survive, since this text is shown as
  // plain text and not as markup.
  folders.write("data/updates/syscfg/zqxz.txt", "利率 < 8%\n第二条");
  windows.PopDetailWebView(toRead);
  EXPECT_EQ(shownIn<NoticeText>(window)->toPlainText(), "利率 < 8%\n第二条");
  // Confirming before the box is ticked must leave the window open.
  shownIn<NoticeBar>(window)->OnConfirmInfo();
  EXPECT_TRUE(window.isVisible());
  shownIn<QCheckBox>(window)->click();
  shownIn<QPushButton>(window)->click();
  // This text is taken as markup: the bold tag only formats, and the script goes together with its
  // content.
  windows.PopDetailWebView(
      {{"MODALFLAG", 1}, {"URGENT_ZQQRFLAG", 1}, {"URGENT_ZQQRINFO", "<b>确认</b><script>x</script>"}});
  EXPECT_EQ(shownIn<NoticeText>(window)->toPlainText(), "确认");
  shownIn<QPushButton>(window)->click();
  EXPECT_EQ(heard, (QStringList{"MSG_JY_VOBEXYZQ!", "MSG_JY_VOBEXYZQ_QR"}));
  EXPECT_FALSE(QApplication::activeModalWidget());

  // Pressing the cancel button and closing the window both count as declining. Either way the
  // modality ends and no notice is posted, so the list keeps its two entries.
  for (const bool byButton : {true, false}) {
    windows.PopDetailWebView({{"MODALFLAG", 1}, {"URGENT_ZQQRFLAG", 1}, {"CANCELFLAG", 1}, {"URGENT_ZQQRINFO", "?"}});
    EXPECT_EQ(QApplication::activeModalWidget(), &window);
    byButton ? clickButton(window, "取消") : void(window.close());
    EXPECT_FALSE(QApplication::activeModalWidget());
  }
  EXPECT_EQ(heard.size(), 2) << "a declined notice tells nobody";

  windows.PopDetailWebView({{"OpenUrl", "text"}});
  EXPECT_FALSE(shownIn<NoticeBar>(window));
}

TEST_F(WebPages, MessagesWaitForTheMainWindow) {
  MessageCenter centre(MessageCenter::Kind::shared);
  QWidget& window = VyrWindowController3::sharedInstance().myWindow();
  // Posted before the main window is ready, so they are kept and the window stays hidden until the
  // flag is set.
  for (const QString& text : QStringList{"公式 A<B 错误!", "", "甲&nbsp;乙<br>丙"})
    NotificationCenter::shared().post(kPopupInfo, text);
  EXPECT_FALSE(window.isVisible());
  centre.setM_bmainframeflag(true);
  const QStringList lines = shownIn<NoticeText>(window)->toPlainText().split(u'\n');
  EXPECT_EQ(lines.mid(1, 2) + lines.mid(4), (QStringList{"甲 乙", "丙", "公式 A<B 错误!"}));

  const PageServer server("<p>新版本</p>");
  // Here the object is an address, and the text of the page found there becomes the message, again
  // at the top.
  NotificationCenter::shared().post(kPopupInfo, server.address(), {{"MSGTYPE", kFetchedMessage}});
  EXPECT_TRUE(reaches([&] { return shownIn<NoticeText>(window)->toPlainText().section(u'\n', 1, 1) == "新版本"; }));
  window.close();
}

TEST_F(WebPages, LoadAndCallOnlyWhatTheirOriginAllows) {
  // Tries to call the program itself, then wakes the local page that frames it.
  PageServer remote("<script>location = 'vyr-frame:remote'; parent.postMessage('', '*')</script>");
  std::filesystem::remove_all(folders.root() + "/data/home");
  const QString web = VyrUtil::GetWebPath();
  std::filesystem::create_directories(web.toStdString());
  // Lies outside the web folder and would announce itself if it ran. It is tried through a link
  // inside the folder, through a file address and by LoadFile.
  const QString secret = QString::fromStdString(folders.write("secret.js", "location = 'vyr-frame:secret'"));
  ASSERT_TRUE(QFile::link(secret, web + "/link.js"));
  folders.write(web.toStdString() + "/own.js",
                "function echo(text) { location = 'vyr-frame:' + encodeURIComponent(text) }");
  // The half second gives a forbidden call time to arrive ahead of "one". The two echoes follow
  // each other in one turn, so the second must not displace the first.
  const QString page =
      "<script src='own.js'></script><script src='link.js'></script><script src='file://" + secret +
      "'></script><script>onmessage = () => setTimeout(() => { echo('one'); echo('two') }, 500)</script>"
      "<iframe src='" +
      remote.address() + "'></iframe>";
  folders.write(web.toStdString() + "/trial.html", page.toStdString());

  VyrWebView view;
  view.setDelegate(this);
  view.m_bremoteflag = true;
  showAndSettle(view);
  EXPECT_FALSE(view.LoadFile(secret));
  ASSERT_TRUE(view.LoadFile(web + "/trial.html"));
  ASSERT_TRUE(reaches([&] { return heard.contains("two"); }));
  // The quote, backslash, line break and closing tag would each break a script that was pasted
  // together; the argument must come back unchanged.
  view.CallPage("echo", {"'\\\n</script>"});
  ASSERT_TRUE(reaches([&] { return heard.size() > 2; }));
  EXPECT_EQ(heard, (QStringList{"one", "two", "'\\\n</script>"}));

  // A server that a local page asks may redirect to a call.
  heard.clear();
  // The request itself is ordinary, but its answer leads to a call. The alert after 1.5 seconds
  // leaves time for that call to show up.
  const PageServer redirecting({}, "302 Found\r\nLocation: vyr-frame:trade");
  folders.write(web.toStdString() + "/asking.html", ("<iframe src='" + redirecting.address() +
                                                     "'></iframe><script>setTimeout(() => alert('end'), 1500)</script>")
                                                        .toStdString());
  {
    // Lives only in this block, so its page can't add to the list once the block ends.
    VyrWebView trading;
    trading.setDelegate(this);
    showAndSettle(trading);
    ASSERT_TRUE(trading.LoadFile(web + "/asking.html"));
    ASSERT_TRUE(reaches([&] { return heard.contains("end"); }));
  }
  EXPECT_EQ(heard, QStringList{"end"});

  // A remote page can't block the program with questions, nor ask for a text, and each message names it.
  heard.clear();
  const PageServer asking(
      "<script>prompt('password'); for (let i = 0; i < 9; ++i) alert(i); location = '/again'</script>");
  ASSERT_TRUE(view.LoadUrl(asking.address()));
  // The page loads itself again after its questions, so a third request proves that neither the
  // prompt nor the alerts held it up.
  ASSERT_TRUE(reaches([&] { return asking.paths.size() > 2; }));
  // Only five messages get through, the alerts 0 to 4. The prompt is not among them, and loading
  // again does not renew the allowance.
  EXPECT_EQ(heard.join(u' ').count("127.0.0.1"), 5);
  EXPECT_TRUE(heard.last().endsWith("\n4"));
  // The page would go on loading itself for ever, so it is stopped before the view is used again.
  view.Clear();

  // Nor can a remote frame of a local page.
  heard.clear();
  const PageServer nagging("<script>for (let i = 0; i < 9; ++i) alert(i); location = '/again'</script>");
  folders.write(web.toStdString() + "/framing.html",
                ("<iframe src='" + nagging.address() + "'></iframe>").toStdString());
  {
    VyrWebView framing;
    framing.setDelegate(this);
    showAndSettle(framing);
    ASSERT_TRUE(framing.LoadFile(web + "/framing.html"));
    ASSERT_TRUE(reaches([&] { return nagging.paths.size() > 2; }));
  }
  EXPECT_EQ(heard.size(), 5);

  // No page can open the choice of a file.
  heard.clear();
  const PageServer choosing("<script>onclick = () => showOpenFilePicker().catch(() => alert('refused'))</script>");
  {
    VyrWebView picking;
    picking.setDelegate(this);
    showAndSettle(picking);
    ASSERT_TRUE(picking.LoadUrl(choosing.address()));
    // The picker needs a click by the user, and the page may not be ready for the first one, so
    // clicks repeat. If a dialog did open, its title would be noted and the dialog closed, and the
    // check below would fail instead of hanging.
    const Timer clicks = every(0.5, this, [&] {
      QWidget* choice = QApplication::activeModalWidget();
      if (!choice) return QTest::mouseClick(picking.focusProxy()->focusProxy(), Qt::LeftButton);
      heard << choice->windowTitle();
      choice->close();
    });
    ASSERT_TRUE(reaches([&] { return !heard.isEmpty(); }));
  }
  EXPECT_TRUE(heard[0].endsWith("refused")) << heard[0].toStdString();

  // The shipped pages call without a navigation, which would cost them the focus.
  heard.clear();
  // A navigation would run onbeforeunload and set window.left. The third call reports "stayed"
  // only if the first two left the page alone.
  folders.write(web.toStdString() + "/shipped.html",
                "<script src='page.js'></script><script>onbeforeunload = () => { window.left = 'left' };"
                "callProgram('a'); callProgram('b')</script>");
  // Takes the script from the source tree, so the shipped one is tested and not a copy.
  folders.write(web.toStdString() + "/page.js",
                TestFolders::read(sourceFolder() + "/resources/home/webApp/webs/js/page.js"));
  ASSERT_TRUE(view.LoadFile(web + "/shipped.html"));
  ASSERT_TRUE(reaches([&] { return heard.size() == 2; }));
  view.Evaluate("callProgram(window.left || 'stayed')");
  ASSERT_TRUE(reaches([&] { return heard.size() == 3; }));
  // The first number isn't fixed, so it is read from the first call; the next two must follow it
  // one by one.
  const qint64 first = heard[0].section(";;", 1, 1).toLongLong();
  const QString call = "WebCall;;%1;;%2;;{};;onProgramAnswer";
  EXPECT_EQ(heard,
            (QStringList{call.arg(first).arg("a"), call.arg(first + 1).arg("b"), call.arg(first + 2).arg("stayed")}));

  DetailWindows windows(makeDetailPage);
  // No server of this test listens there, so loading fails and the window must offer a button to
  // try again.
  windows.PopDetailWebView({{"OpenUrl", "http://127.0.0.1:2/"}});
  QWidget& window = *windows.window(DetailWindows::Kind::notices);
  ASSERT_TRUE(reaches([&] { return shownIn<QPushButton>(window) != nullptr; }));
  EXPECT_EQ(shownIn<QPushButton>(window)->text(), "重新加载");
  windows.PopDetailWebView({{"OpenUrl", encodedAddress(remote.address() + "/a b?n=甲%26")}});
  ASSERT_TRUE(reaches([&] { return shownIn<VyrWebView>(window) != nullptr; }));
  // The address is decoded exactly once: the blank and the character are encoded again for the
  // request, while %26 stays as it is and doesn't turn into a separator.
  EXPECT_TRUE(remote.paths.contains("/a%20b?n=%E7%94%B2%26"));
}
