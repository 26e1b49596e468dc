// Going from page to page of the whole program, for the drivers that run without GoogleTest.
#pragma once

#include "support/login_typing.h"
#include "support/program_fixture.h"
#include "trading/trading_core.h"
#include "ui/widgets/segment_bar.h"

struct Tour {
  struct Stop {
    QString tab, segment;
    QString title() const { return tab + '-' + segment; }
  };

  VyrAppDelegate application{{"1.02.3", 10203}};

  QWidget& window() { return *application.GetMainWindow(); }

  // From the login window to the main window.
  [[nodiscard]] bool logIn(const QString& account) {
    LoginTyping{application.tradeLogin()}.logIn(account);
    const auto isIn = [&] {
      return application.GetMainWindow() && VyrJyCoreV2::sharedInstance().GetActiveClientInfo(HostType::ordinary);
    };
    return ProgramFixture::reaches(isIn) && (showAndSettle(window()), true);
  }

  // False when the program doesn't offer it.
  [[nodiscard]] bool open(const Stop& stop) {
    const auto& tabs = application.appMainWindowController()->tabBar().items();
    const auto tab = std::ranges::find(tabs, stop.tab, &VyrMacTabBarItem::itemTitle);
    if (tab == tabs.end()) return false;
    QTest::mouseClick(*tab, Qt::LeftButton);
    settle();
    for (TabrelControl* bar : ProgramFixture::allShown<TabrelControl>())
      if (const qsizetype index = bar->sectionTitles().indexOf(stop.segment); index >= 0) {
        if (bar->selectedIndex() != index) bar->setSelectedIndex(int(index));
        settle();
        return true;
      }
    return false;
  }
};
