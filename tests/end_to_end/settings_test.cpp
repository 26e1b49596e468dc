/*
 * Drives the settings and backup dialogs through their visible captions and checks what reaches
 * the session, the market connection and the disk. A test starts the program, opens a dialog from
 * the menu, changes controls and confirms, then compares the stored server choices or the requests
 * the market has seen. A silent local listener plays the proxy, so a pending connection there
 * proves that it is used. Dialogs close on confirming, so each further change has to open one
 * again.
 */
#include <gtest/gtest.h>

#include <QCheckBox>
#include <QComboBox>
#include <QDirIterator>
#include <QKeyEvent>
#include <QPushButton>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTest>
#include <set>

#include "bridge/session_bridge.h"
#include "support/alerts.h"
#include "support/program_fixture.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/dialogs/backup_window.h"
#include "ui/shell/dialogs/settings_pane.h"
#include "ui/shell/groups/stock_groups.h"

namespace {

struct SettingsDialogs : testing::Test, ProgramFixture {
  // The control with this caption, on any page of the open dialog.
  template <class Control>
  static Control& control(const QString& caption) {
    // Takes the first match: a caption may be just the beginning of an accessible name, but must
    // equal a button's whole text. A dialog has to be open.
    for (Control* each : shown<DialogForm>()->findChildren<Control*>())
      if (each->accessibleName().startsWith(caption) || each->property("text") == caption) return *each;
    // A reference can't be empty, so a caption that isn't found ends the test with its name as the
    // message.
    throw std::runtime_error(caption.toStdString());
  }
};

}  // namespace

TEST_F(SettingsDialogs, MayStoreTheDefaultServersWithoutAsking) {
  ASSERT_TRUE(start());
  const auto choices = [&] { return application->GetSessionMgr()->GetUlmexSetJson(); };
  const auto before = choices();
  EUSysConfig pane({});
  pane.AutoSaveDef();
  // Before showInfo the pane has no servers to store, and saving must not replace the choices with
  // nothing.
  EXPECT_EQ(choices(), before) << "it knows no servers yet";
  pane.showInfo();
  pane.AutoSaveDef();
  EXPECT_NE(choices(), before);
}

TEST_F(SettingsDialogs, TellThatOneClusterHasAFixedServer) {
  QTcpServer proxy;  // silent: a refused connection would let the quotes search for another server again
  ASSERT_TRUE(proxy.listen(QHostAddress::LocalHost));
  ASSERT_TRUE(start());
  SessionMgrBridge& bridge = *application->GetSessionMgr();
  for (const bool isFixed : {false, true}) {
    // One cluster with a fixed server is enough to clear the box for finding the fastest one.
    bridge.SetSessionPolicy("102", !isFixed, "1");  // the servers of ordinary trading
    ASSERT_TRUE(chooseFromMenu({"系统", "系统设置"}));
    EXPECT_EQ(control<QCheckBox>("登录时查找最快主站").isChecked(), !isFixed);
    // Confirming an untouched dialog must not write the cleared box back to all clusters, so the
    // choices are compared before and after.
    const auto choices = bridge.GetUlmexSetJson();
    control<QPushButton>("确 定").click();
    settle();
    EXPECT_EQ(bridge.GetUlmexSetJson(), choices);
  }
  // Confirms the open dialog before it looks, so it needs one and can be used once for each. NO
  // means that cluster 100 keeps its server.
  const auto quotesAreFixed = [&] {
    control<QPushButton>("确 定").click();
    settle();
    return LoadUlMEXXml(bridge.GetUlmexXML(), bridge.GetUlmexSetJson()).value("100").balance == "NO";
  };
  ASSERT_TRUE(chooseFromMenu({"系统", "系统设置"}));
  control<QCheckBox>("使用HTTP代理").click();
  control<QLineEdit>("代理地址").setText("127.0.0.1");
  control<QLineEdit>("端口").setText(QString::number(proxy.serverPort()));
  EXPECT_FALSE(quotesAreFixed()) << "only the proxy was changed";
  ASSERT_TRUE(chooseFromMenu({"系统", "系统设置"}));
  auto& quotes = control<QComboBox>("行情主站");
  // The index stays the same, so setting it would signal nothing. Only activated tells that the
  // user made a choice.
  Q_EMIT quotes.activated(quotes.currentIndex());  // the user chose the server that is shown
  EXPECT_TRUE(quotesAreFixed());

  // Flips the proxy, so the first call turns it off and the second on again.
  const auto switchProxy = [&] {
    ASSERT_TRUE(chooseFromMenu({"系统", "系统设置"}));
    control<QCheckBox>("使用HTTP代理").click();
    control<QPushButton>("确 定").click();
  };
  const auto last = market.seen().back().number;
  switchProxy();
  // A later request shows that the quotes go on directly. Connections left at the proxy are then
  // dropped, so that one found after the second switch is new.
  ASSERT_TRUE(reaches([&] { return market.seen().back().number > last; })) << "without it";
  while (proxy.hasPendingConnections()) delete proxy.nextPendingConnection();
  switchProxy();
  EXPECT_TRUE(reaches([&] { return proxy.hasPendingConnections(); })) << "with it, at the same server";
}

TEST_F(SettingsDialogs, HoldAfterARestartAndKeepThePasswordSecret) {
  QTcpServer proxy;
  ASSERT_TRUE(proxy.listen(QHostAddress::LocalHost));
  ASSERT_TRUE(start());
  ASSERT_TRUE(chooseFromMenu({"系统", "系统设置"}));
  const QString site = control<QComboBox>("行情主站").currentText();
  EXPECT_FALSE(site.isEmpty() || control<QLineEdit>("密码").isEnabled());
  control<QCheckBox>("自动刷新行情").click();
  control<QLineEdit>("交易闲置").setText("7");
  // Setting the text doesn't emit this signal, so the end of the typing is signalled by hand.
  control<QLineEdit>("交易闲置").editingFinished();
  control<QPushButton>("取 消").click();
  settle();
  const CustomSetting& running = VyrCore::sharedInstance().GetCustomSetting();
  EXPECT_EQ(std::tuple(running.bautoRefHq, running.nJYLockTime), std::tuple(true, 5)) << "cancelled";

  ASSERT_TRUE(chooseFromMenu({"系统", "系统设置"}));
  control<QComboBox>("K线样式").setCurrentIndex(1);
  // The requests after saving have to come over this same connection, since a new chart style is
  // no reason to connect again.
  const market::Seen before = market.seen().back();
  control<QPushButton>("确 定").click();
  ASSERT_TRUE(reaches([&] { return market.seen().back().number > before.number + 5; }));
  EXPECT_EQ(market.seen().back().connection, before.connection) << "the servers are the same";

  ASSERT_TRUE(chooseFromMenu({"系统", "系统设置"}));
  control<QCheckBox>("自动刷新行情").click();
  control<QPushButton>("确 定").click();
  settle();
  EXPECT_EQ(window().mainTitleBar().notice(), "自动刷新行情已关闭");

  ASSERT_TRUE(chooseFromMenu({"系统", "系统设置"}));
  control<QCheckBox>("自动刷新行情").click();
  control<QCheckBox>("使用HTTP代理").click();
  // Leaves the proxy's page, so that the complaint has to bring it back for its field to be
  // visible.
  shown<DialogForm>()->OnSegmentChange(1);
  control<QPushButton>("确 定").click();
  EXPECT_EQ(answerAlert(), "请输入代理地址和端口!");
  EXPECT_TRUE(control<QLineEdit>("代理地址").isVisible());
  control<QLineEdit>("代理地址").setText("127.0.0.1");
  control<QLineEdit>("端口").setText(QString::number(proxy.serverPort()));
  control<QLineEdit>("用户名").setText("me");
  // These characters have a meaning in XML and must survive being stored and read.
  control<QLineEdit>("密码").setText("<s3cret&\">");
  control<QLineEdit>("行情刷新间隔").setText("3");
  // Out of range on purpose, like the 3 above: after the restart they have become 99999 and 5.
  control<QLineEdit>("交易闲置").setText("99999999999999");
  control<QComboBox>("K线样式").setCurrentIndex(2);
  QTest::keyClick(&control<QLineEdit>("交易闲置"), Qt::Key_Return);
  settle();
  EXPECT_FALSE(shown<DialogForm>());

  // Starting again stands for the restart, so the values below come from what was saved.
  ASSERT_TRUE(start());
  const CustomSetting& settings = VyrCore::sharedInstance().GetCustomSetting();
  EXPECT_EQ(std::tuple(settings.nHQReflushTime, settings.nJYLockTime, settings.nklinetype), std::tuple(5, 99'999, 2));
  ASSERT_TRUE(reaches([&] { return proxy.hasPendingConnections(); }));
  QTcpSocket* tunnel = proxy.nextPendingConnection();
  // Peeking leaves the bytes in place until the header is complete, so the reading below gets all
  // of it.
  ASSERT_TRUE(reaches([&] { return tunnel->peek(4096).contains("\r\n\r\n"); }));
  // Basic authentication sends name and password joined by a colon, in Base64.
  EXPECT_TRUE(tunnel->readAll().contains(QByteArray("me:<s3cret&\">").toBase64()));
  ASSERT_TRUE(chooseFromMenu({"系统", "系统设置"}));
  EXPECT_EQ(control<QComboBox>("行情主站").currentText(), site);
  EXPECT_EQ(control<QLineEdit>("密码").echoMode(), QLineEdit::Password);
  QKeyEvent escape(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier);
  QCoreApplication::sendEvent(&control<QLineEdit>("密码"), &escape);
  EXPECT_FALSE(shown<DialogForm>());

  // Ends the program first, so that what it writes on leaving is searched too.
  application.reset();
  for (QDirIterator files(QString::fromStdString(folders.root()), QDir::Files, QDirIterator::Subdirectories);
       files.hasNext();) {
    QFile file(files.next());
    EXPECT_FALSE(file.open(QIODevice::ReadOnly) && file.readAll().contains("s3cret")) << file.fileName().toStdString();
  }
}

TEST_F(SettingsDialogs, LeaveALongServerListAsLongAsItWas) {
  QString hosts;
  for (int id = 1; id <= 300; ++id) hosts += QString(R"(<Host ID="%1" Name="%1" Addr="127.0.0.1" Port="1"/>)").arg(id);
  QByteArray list = QByteArray::fromStdString(market.serverList());
  list.replace("</ClusterGroup>", R"(<Cluster ID="777">)" + hosts.toLatin1() + "</Cluster></ClusterGroup>");
  folders.write("config/ulmex.xml", list.toStdString());
  ASSERT_TRUE(start());
  SessionMgrBridge& bridge = *application->GetSessionMgr();
  std::set<qsizetype> sizes;
  for (int save = 0; save < 200; ++save) {
    // Ports 1000 to 1199 all have four digits, so a correct save never changes the length. Any
    // growth would show as a second size.
    ASSERT_TRUE(changeProxy(bridge, {false, "proxy", QString::number(1000 + save), "", ""}));
    sizes.insert(bridge.GetUlmexXML().size());
  }
  EXPECT_EQ(sizes.size(), 1u);
  EXPECT_EQ(LoadUlMEXXml(bridge.GetUlmexXML(), {}).value("777").hosts.size(), 300);
}

TEST_F(SettingsDialogs, BringADeletedGroupBackAtOnce) {
  ASSERT_TRUE(start());
  const StockGroup group = VyrZXGManager::createGroup("银行").value();
  ASSERT_TRUE(VyrZXGManager::AddZXG("000001", 0, "", group.key));
  const QString folder = QString::fromStdString(folders.root());
  ASSERT_TRUE(chooseFromMenu({"系统", "数据维护"}));
  auto& path = control<QLineEdit>("自选股备份路径");
  const auto backUp = [&](const QString& target) {
    path.setText(target);
    shown<CDataToolViewController>()->OnZxgBackUp();
  };
  backUp(folder);
  // The first line is the message, the rest the path of the archive, needed for restoring.
  const QString report = answerAlert(), archive = report.section(u'\n', 1);
  EXPECT_TRUE(report.startsWith("自选股备份成功!\n" + folder + "/vyrzxg_"));
  const std::string letter = folders.write("letter.zip", "dear");
  // Given without the ending, yet the question names letter.zip. Declining must leave its four
  // bytes as they were.
  backUp(folder + "/letter");
  EXPECT_EQ(answerAlert("取消"), "文件已存在，要替换它吗？|" + QString::fromStdString(letter));
  EXPECT_EQ(answerAlert(), "");
  EXPECT_EQ(std::filesystem::file_size(letter), 4u);

  ASSERT_TRUE(VyrZXGManager::deleteGroup(group));
  control<QLineEdit>("自选股备份文件").setText(archive);
  shown<CDataToolViewController>()->OnZxgRestore();
  EXPECT_EQ(answerAlert(), "自选股恢复成功!\n" + archive);
  // The group has to come back with its old key, or the stock in it would not be found.
  EXPECT_EQ(VyrZXGManager::customGroups(), QList{group});
  EXPECT_TRUE(VyrZXGManager::isInZXG("000001", 0, group.key));
}
