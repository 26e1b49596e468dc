// The window "主站测速": a tab for each kind of server, with its hosts and their delays. A tab that comes into sight is
// measured; while that lasts, the commands are grey.
#pragma once

#include "ui/shell/page/page.h"
#include "ui/shell/speedtest/server_speed_test.h"

class GridTable;
class QStandardItemModel;
class QPushButton;
class SorvelScrollView;
class TabbedForm;

class SpeedTestPage : public Page {
 public:
  using Page::Page;

  // Of the tab that is shown.
  const ServerSpeedTest& test() const { return *currentTab().test; }
  GridTable& table() const { return *currentTab().table; }

  void changeScheme() override;

 protected:
  std::unique_ptr<View> loadView() override;
  void viewDidAppear() override { OnKscs(); }

 private:
  struct Tab {
    std::unique_ptr<ServerSpeedTest> test;
    QStandardItemModel* model;
    GridTable* table;
    SorvelScrollView* scroll;
  };

  void addTab(ServerKind kind);
  const Tab& currentTab() const;
  void showTests();
  void OnKscs();
  void OnUseSelZz();

  TabbedForm* m_form = nullptr;
  std::vector<Tab> m_tabs;
  QPushButton *m_start = nullptr, *m_use = nullptr;
};
