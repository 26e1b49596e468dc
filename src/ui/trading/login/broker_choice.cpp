#include "ui/trading/login/broker_choice.h"

#include <QListWidget>

#include "settings/user_settings.h"
#include "ui/trading/login/login_alert.h"
#include "ui/trading/trade_alerts.h"

BrokerChoice::BrokerChoice(VyrJyCoreV2& core, Outcomes outcomes) : m_core(core), m_outcomes(std::move(outcomes)) {}

BrokerChoice::~BrokerChoice() { delete m_list; }

void BrokerChoice::open(QWidget* window, bool screensExist) {
  delete m_list;
  m_list = new QListWidget;
  m_list->setStyleSheet(
      "QListView { outline: none; } QListView::item { height: 26px; }"
      "QListView::item:selected { background: palette(highlight); color: palette(highlighted-text); }");
  m_list->setMinimumSize(260, 160);
  for (const JYQSInfo& broker : m_core.GetAllQSInfo()) {
    m_list->addItem(VyrUtil::F(broker.qsname));
    if (&broker == m_core.GetCurrentQSInfo()) m_list->setCurrentRow(m_list->count() - 1);
  }
  Alert choice = loginQuestion({}, window);
  choice.text = VyrUtil::F("请选择券商");
  choice.field = m_list.data();
  showAlert(choice, this, &BrokerChoice::OnChosen, window, screensExist);
}

void BrokerChoice::OnChosen(int button, QWidget* window, bool screensExist) {
  if (button != 0 || !m_list || m_list->currentRow() < 0) return;
  const JYQSInfo broker = m_core.GetAllQSInfo().value(m_list->currentRow());
  if (broker.qsid == m_core.GetCurrentQSInfo()->qsid) {
    if (!screensExist) store(broker, window);  // so that the next start doesn't ask again
  } else if (!screensExist) {
    store(broker, window);
    m_outcomes.changed();
  } else {
    showAlert(loginQuestion("更换券商需要退出交易并重新启动程序,是否继续?", window), this, [=, this](int answer) {
      if (answer != 0 || !store(broker, window)) return;
      m_core.QuitAllClient();
      m_outcomes.restart();
    });
  }
}

// A choice that can't be saved is undone, since a restart would lose it.
bool BrokerChoice::store(const JYQSInfo& broker, QWidget* window) {
  CustomSetting& settings = m_core.settings();
  const int formerId = std::exchange(settings.m_ncurqsid, int(broker.qsid));
  const QString formerCode = std::exchange(settings.m_qsjc, broker.qsjc);
  if (settings.flush()) return true;
  settings.m_ncurqsid = formerId;
  settings.m_qsjc = formerCode;
  showAlert(tradeFault("券商设置未能保存!", window));
  return false;
}
