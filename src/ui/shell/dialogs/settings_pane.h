// The pages of "系统设置": the servers and the proxy, refreshing and locking, the look of K-lines.
//
// Nothing changes before "确 定", which also writes the files.
#pragma once

#include <array>

#include "bridge/servers/server_clusters.h"
#include "ui/shell/dialogs/dialog_form.h"
#include "ui/shell/dialogs/proxy_settings.h"

class CustonTextField;
class QCheckBox;
class QComboBox;

class EUSysConfig : public DialogForm {
 public:
  explicit EUSysConfig(Callback<> close);

  void showInfo();  // fills every control anew
  void doneButtonClick();
  // Gives the sessions the servers that `showInfo` found, without asking the user. Does nothing before `showInfo`.
  void AutoSaveDef();

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  struct Site {
    QComboBox* box = nullptr;
    ServerCluster cluster{};
    bool isChosen = false;  // the user picked a server, perhaps the one that was shown
  };

  void addConnectionPage();
  void addRefreshPage();
  QCheckBox* addCheckBox(int pageIndex, const QString& title);
  QComboBox* addComboBox(int pageIndex, const QString& caption);
  void addSite(Site& site, const QString& caption);
  CustonTextField* addNumberField(const QString& caption, const QString& unit);
  void enableControls();
  bool findsBestEverywhere() const;  // as it was shown
  void correctNumbers();
  void takeRefresh();
  void takeKlineStyle();
  ProxySettings typedProxy() const;
  bool saveRefreshPara();

  const Callback<> m_close;
  ProxySettings m_proxy;  // as it was shown

  std::array<Site, 3> m_sites;  // quotes, ordinary trading, credit trading
  QCheckBox *m_findsBest = nullptr, *m_usesProxy = nullptr, *m_refreshes = nullptr;
  CustonTextField *m_server = nullptr, *m_port = nullptr, *m_user = nullptr, *m_password = nullptr;
  CustonTextField *m_refreshSeconds = nullptr, *m_lockMinutes = nullptr;
  QComboBox* m_klineStyle = nullptr;
};
