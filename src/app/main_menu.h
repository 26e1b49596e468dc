// The menus in the main window's title bar. An entry stands there only when the application has given its command, and
// a menu only when it has an entry.
#pragma once

#include <QMenuBar>
#include <functional>
#include <vector>

#include "platform/element.h"

struct MenuCommands {
  using Command = std::function<void()>;

  // 行情
  Command quotes{}, selfSelected{}, stockPage{}, mainFormulas{}, lowerFormulas{}, importFormulas{}, drawingTools{};
  std::function<bool()> canDraw{};  // a chart that takes line studies is on screen
  // 交易
  Command logIn{}, lockTrading{}, quitTrading{};
  std::function<void(int sessionId)> quitAccount{};
  // 功能
  Command news{}, messageCentre{};
  // 系统
  Command settings{}, periods{}, status{}, speedTest{}, dataTool{}, darkScheme{}, lightScheme{};
};

// An account that is logged in. It is identified by its session, since its place in the list may change while a
// question is open.
struct MenuAccount {
  int sessionId = 0;
  QString title{};
  bool isCredit = false;
};

// With a command or with entries; without a title it is a separator.
struct MenuEntry {
  QString title{};
  MenuCommands::Command command{};
  std::vector<MenuEntry> entries{};
  std::function<bool()> isCurrent{};    // asked whenever the menu opens, for a tick
  std::function<bool()> isAvailable{};  // asked likewise; otherwise the entry is grey
};

std::vector<MenuEntry> initFuncMenu(const MenuCommands& commands, const std::vector<MenuAccount>& accounts);

class MainMenuBar : public Placed<QMenuBar> {
 public:
  MainMenuBar();
  // In place of those before, also from within one of their commands.
  void setMenus(const std::vector<MenuEntry>& menus);
  void changeScheme();
};
