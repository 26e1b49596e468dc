/*
 * Shows the settings on three pages of controls and takes them over when the user confirms.
 * `showInfo` copies the servers, the proxy and the custom settings into the controls, and keeps
 * the servers and the proxy as a baseline in `m_sites` and `m_proxy`. `doneButtonClick` checks the
 * typed proxy, takes the refresh and chart values, and calls `saveRefreshPara`, which saves and
 * gives the sessions what differs from that baseline. `showInfo` therefore has to run before the
 * form is used.
 */
#include "ui/shell/dialogs/settings_pane.h"

#include <QCheckBox>
#include <QGridLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>

#include "bridge/session_bridge.h"
#include "platform/base/notifications.h"
#include "platform/base/values.h"
#include "settings/screen_texts.h"
#include "trading/trading_core.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/shell_notices.h"
#include "ui/widgets/text_fields.h"

namespace {

enum SettingsPage { kConnectionPage, kRefreshPage, kChartPage };

constexpr int kFewestRefreshSeconds = 5, kFewestLockMinutes = 1, kLargestSetting = 99'999, kHighestPort = 65'535;

bool searchesBest(const ServerCluster& cluster) { return cluster.balance.toUpper() == "YES"; }

// An empty field leaves `setting` alone. Otherwise the number is brought into range and written
// back to the field: with `least` 5, "3" becomes 5 and "100000" becomes 99999.
void takeNumber(CustonTextField& field, int least, int& setting) {
  if (field.text().isEmpty()) return;
  setting = std::clamp(intOf(field.text()), least, kLargestSetting);
  field.setText(QString::number(setting));
}

// An empty text means no fault. Ports "0" and "70000" are refused, "1" and "65535" pass; a proxy
// that isn't used may be incomplete.
QString faultOf(const ProxySettings& proxy) {
  if (!proxy.isUsed) return {};
  if (proxy.server.isEmpty() || proxy.port.isEmpty()) return "请输入代理地址和端口!";
  return intOf(proxy.port) < 1 || intOf(proxy.port) > kHighestPort ? "代理端口应在1到65535之间!" : QString();
}

}  // namespace

EUSysConfig::EUSysConfig(Callback<> close)
    : DialogForm({"通讯设置", "刷新设置", "图表设置"}), m_close(std::move(close)) {
  addConnectionPage();
  addRefreshPage();
  m_klineStyle = addComboBox(kChartPage, "K线样式");
  m_klineStyle->addItems({VyrUtil::F("K线"), VyrUtil::F("K线(实心)"), VyrUtil::F("美国线")});
  page(kChartPage).setColumnStretch(1, 1);
  QPushButton* done = addButton("确 定", {this, &EUSysConfig::doneButtonClick}, true);
  addButton("取 消", m_close);
  // Runs after the pages and `done` are there, since it reaches only the fields that exist now;
  // one added later would lack this handling of Return and Escape.
  for (QLineEdit* field : findChildren<QLineEdit*>()) {
    connect(field, &QLineEdit::returnPressed, done, &QPushButton::click);
    field->installEventFilter(this);
  }
}

// The fields would swallow Escape; pass it to the window.
bool EUSysConfig::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() != QEvent::KeyPress || static_cast<QKeyEvent*>(event)->key() != Qt::Key_Escape)
    return DialogForm::eventFilter(watched, event);
  // Returning true keeps the key from the field, and because the event is ignored, Qt offers it to
  // the parent widget next.
  event->ignore();
  return true;
}

// --- the controls ---

void EUSysConfig::addConnectionPage() {
  addSite(m_sites[0], "行情主站");
  addSite(m_sites[1], "普通交易主站");
  addSite(m_sites[2], "信用交易主站");
  m_findsBest = addCheckBox(kConnectionPage, "登录时查找最快主站");
  m_usesProxy = addCheckBox(kConnectionPage, "使用HTTP代理");
  const std::pair<QString, CustonTextField*> fields[] = {{"代理地址", m_server = new CustonTextField},
                                                         {"端口", m_port = new CustonTextField},
                                                         {"用户名", m_user = new CustonTextField},
                                                         {"密码", m_password = new CustomSecureTextField}};
  m_port->setFormatter({.maxLength = 5});
  QGridLayout& grid = page(kConnectionPage);
  // Counts half rows, with two pairs of caption and field to a grid row: when `rowCount()` is 6,
  // cell 12 is row 6, columns 0 and 1, and cell 13 is row 6, columns 2 and 3.
  int cell = grid.rowCount() * 2;
  for (const auto& [caption, field] : fields) {
    field->setAccessibleName(caption);
    grid.addWidget(new QLabel(VyrUtil::F(caption)), cell / 2, cell % 2 * 2);
    grid.addWidget(field, cell / 2, cell % 2 * 2 + 1);
    ++cell;
  }
}

void EUSysConfig::addRefreshPage() {
  m_refreshes = addCheckBox(kRefreshPage, "自动刷新行情");
  m_refreshSeconds = addNumberField("行情刷新间隔", "秒（最少5秒）");
  m_lockMinutes = addNumberField("交易闲置", "分钟后锁定（最少1分钟）");
  page(kRefreshPage).setColumnStretch(2, 1);
  page(kRefreshPage).setVerticalSpacing(12);
}

QCheckBox* EUSysConfig::addCheckBox(int pageIndex, const QString& title) {
  auto* box = new QCheckBox(VyrUtil::F(title));
  page(pageIndex).addWidget(box, page(pageIndex).rowCount(), 0, 1, -1, Qt::AlignLeft);
  connect(box, &QCheckBox::toggled, this, &EUSysConfig::enableControls);
  return box;
}

QComboBox* EUSysConfig::addComboBox(int pageIndex, const QString& caption) {
  auto* box = new QComboBox;
  box->setAccessibleName(caption);
  const int row = page(pageIndex).rowCount();
  page(pageIndex).addWidget(new QLabel(VyrUtil::F(caption)), row, 0);
  page(pageIndex).addWidget(box, row, 1, 1, -1);
  return box;
}

void EUSysConfig::addSite(Site& site, const QString& caption) {
  site.box = addComboBox(kConnectionPage, caption);
  // `activated` comes only from the user, not from `setCurrentIndex`, so filling the box doesn't
  // count as a choice. The captured reference stays valid because the sites are elements of a
  // member array.
  connect(site.box, &QComboBox::activated, this, [&site] { site.isChosen = true; });
}

CustonTextField* EUSysConfig::addNumberField(const QString& caption, const QString& unit) {
  auto* field = new CustonTextField;
  field->setAccessibleName(caption);
  field->setFormatter({});
  field->setFixedWidth(72);
  connect(field, &QLineEdit::editingFinished, this, &EUSysConfig::correctNumbers);
  QGridLayout& grid = page(kRefreshPage);
  const int row = grid.rowCount();
  grid.addWidget(new QLabel(VyrUtil::F(caption)), row, 0);
  grid.addWidget(field, row, 1);
  grid.addWidget(new QLabel(VyrUtil::F(unit)), row, 2);
  return field;
}

// Touches controls of two pages, so no check box may be toggled before the constructor has built
// them both.
void EUSysConfig::enableControls() {
  for (const Site& site : m_sites) site.box->setEnabled(!m_findsBest->isChecked());
  for (QWidget* field : {m_server, m_port, m_user, m_password}) field->setEnabled(m_usesProxy->isChecked());
  m_refreshSeconds->setEnabled(m_refreshes->isChecked());
}

// --- showing ---

// The speed test gives one cluster a fixed host and leaves the others as they are.
bool EUSysConfig::findsBestEverywhere() const {
  // A site without an id has no say; when no site has one, the result is true.
  return std::ranges::all_of(m_sites,
                             [](const Site& site) { return site.cluster.id.isEmpty() || searchesBest(site.cluster); });
}

void EUSysConfig::showInfo() {
  changeScheme();
  VyrCore& core = VyrCore::sharedInstance();
  const SessionMgrBridge& bridge = *core.GetSessionMgr();
  const auto clusters = LoadUlMEXXml(bridge.GetUlmexXML(), bridge.GetUlmexSetJson());
  const JYQSInfo* broker = VyrJyCoreV2::sharedInstance().GetCurrentQSInfo();
  const QString ids[] = {"100", broker ? broker->ptjysite : QString(), broker ? broker->xyjysite : QString()};
  for (std::size_t i = 0; i < m_sites.size(); ++i) {
    auto& [box, cluster, isChosen] = m_sites[i];
    isChosen = false;
    cluster = clusters.value(ids[i]);
    box->clear();
    for (const ServerHost& host : std::as_const(cluster.hosts)) box->addItem(host.name, host.id);
    // For a default host that isn't listed `findData` gives -1, and the first entry is shown
    // instead. An empty box keeps the index -1, which `saveRefreshPara` tests for.
    box->setCurrentIndex(std::max(box->findData(cluster.defaultHost), 0));
  }
  m_findsBest->setChecked(findsBestEverywhere());

  m_proxy = proxyInUse(bridge);
  m_usesProxy->setChecked(m_proxy.isUsed);
  m_server->setText(m_proxy.server);
  m_port->setText(m_proxy.port);
  m_user->setText(m_proxy.user);
  m_password->setText(m_proxy.password);

  const CustomSetting& settings = core.GetCustomSetting();
  m_refreshes->setChecked(settings.bautoRefHq);
  m_refreshSeconds->setText(QString::number(settings.nHQReflushTime));
  m_lockMinutes->setText(QString::number(settings.nJYLockTime));
  // An index outside the list, such as 3 with the three styles, is shown as the first style.
  const bool isStyle = settings.nklinetype >= 0 && settings.nklinetype < m_klineStyle->count();
  m_klineStyle->setCurrentIndex(isStyle ? settings.nklinetype : 0);
  // `toggled` isn't emitted when a box already had its value, so the enabled states are set here
  // in any case.
  enableControls();
}

// --- taking ---

// The fields show what would be taken.
void EUSysConfig::correctNumbers() {
  const CustomSetting& settings = VyrCore::sharedInstance().GetCustomSetting();
  // Copies, so that leaving a field corrects its text but changes no setting before the user
  // confirms.
  int seconds = settings.nHQReflushTime, minutes = settings.nJYLockTime;
  takeNumber(*m_refreshSeconds, kFewestRefreshSeconds, seconds);
  takeNumber(*m_lockMinutes, kFewestLockMinutes, minutes);
}

void EUSysConfig::takeRefresh() {
  CustomSetting& settings = VyrCore::sharedInstance().GetCustomSetting();
  if (const bool refreshes = m_refreshes->isChecked(); std::exchange(settings.bautoRefHq, refreshes) != refreshes)
    NotificationCenter::shared().post(notice::kRefreshingSwitched);
  takeNumber(*m_refreshSeconds, kFewestRefreshSeconds, settings.nHQReflushTime);
  takeNumber(*m_lockMinutes, kFewestLockMinutes, settings.nJYLockTime);
}

void EUSysConfig::takeKlineStyle() {
  const int style = m_klineStyle->currentIndex();
  if (std::exchange(VyrCore::sharedInstance().GetCustomSetting().nklinetype, style) != style)
    NotificationCenter::shared().post(notice::kRedrawKline, this, {{"PARA", "KLINETYPE"}});
}

ProxySettings EUSysConfig::typedProxy() const {
  return {m_usesProxy->isChecked(), m_server->text().trimmed(), m_port->text(), m_user->text(), m_password->text()};
}

void EUSysConfig::doneButtonClick() {
  // Checked before anything is taken, so a faulty proxy leaves the settings as they were. The page
  // is switched because the button can be pressed while another one is showing.
  if (const QString fault = faultOf(typedProxy()); !fault.isEmpty()) {
    showPage(kConnectionPage);
    return AlertInfo(fault);
  }
  takeRefresh();
  takeKlineStyle();
  if (!saveRefreshPara()) return AlertInfo("设置未能保存，请检查磁盘空间和权限。");
  m_close();
}

void EUSysConfig::AutoSaveDef() {
  if (m_sites[0].cluster.id.isEmpty()) return;
  SessionMgrBridge& bridge = *VyrCore::sharedInstance().GetSessionMgr();
  const bool findsBest = findsBestEverywhere();
  for (const Site& site : m_sites) bridge.SetSessionPolicy(site.cluster.id, findsBest, site.cluster.defaultHost);
  // This cluster has no box in the form, so it is looked up here, and it is set to find its best
  // host whatever the others do.
  const ServerCluster secondQuotes = LoadUlMEXXml(bridge.GetUlmexXML(), bridge.GetUlmexSetJson()).value("300");
  bridge.SetSessionPolicy(secondQuotes.id, true, secondQuotes.defaultHost);
}

// Sessions connect anew when they are given a server, so only a change may reach them, and the proxy has to be there.
bool EUSysConfig::saveRefreshPara() {
  VyrCore& core = VyrCore::sharedInstance();
  SessionMgrBridge& bridge = *core.GetSessionMgr();
  const bool isFlushed = core.GetCustomSetting().flush();
  const ProxySettings proxy = typedProxy();
  const bool changesProxy = proxy != m_proxy;
  const bool isProxySaved = !changesProxy || changeProxy(bridge, proxy);
  const bool findsBest = m_findsBest->isChecked(), changesWay = findsBest != findsBestEverywhere();
  for (const auto& [box, cluster, isChosen] : m_sites) {
    const bool keepsHost = findsBest || box->currentIndex() < 0;
    const QString host = keepsHost ? cluster.defaultHost : box->currentData().toString();
    // A policy is sent for three reasons: the user picked an entry, the way of searching changed,
    // or the host differs. With the default host A shown, picking A again connects anew, while
    // leaving the box alone sends nothing.
    if (isChosen || changesWay || host != cluster.defaultHost) bridge.SetSessionPolicy(cluster.id, findsBest, host);
  }
  // A change to a proxy that is off before and after is saved but cuts no connection. `m_proxy`
  // keeps the old values, so confirming again after a failed save tries to save the proxy once
  // more.
  if (changesProxy && (proxy.isUsed || m_proxy.isUsed)) {
    bridge.ReConnectSession(SessionType::quotes);
    for (const ClientInfoPtr& account : VyrJyCoreV2::sharedInstance().GetAllClientInfo())
      bridge.ReConnectSession(account->sessionid);
  }
  return isProxySaved && isFlushed;
}
