/*
 * Builds the menus from sets of commands and accounts and compares them as one line of text, with
 * submenus in brackets.
 */
#include "app/main_menu.h"

// Calls itself for an entry that has children but no command; an entry without a title is written
// as "-".
static QString outlineOf(const std::vector<MenuEntry>& entries) {
  QStringList titles;
  for (const MenuEntry& entry : entries)
    titles << (entry.title.isEmpty() ? "-" : entry.title) +
                  (entry.command || entry.entries.empty() ? "" : "(" + outlineOf(entry.entries) + ")");
  return titles.join(' ');
}

TEST(MainMenu, HoldsOnlyWhatLeadsSomewhere) {
  const auto some = [] {};
  EXPECT_EQ(outlineOf(initFuncMenu({}, {})), "");
  EXPECT_EQ(outlineOf(initFuncMenu({.quotes = some, .status = some}, {})), "行情(行情报价) 系统(系统状态)");
  // quitTrading is given but not listed, because no account is logged in.
  EXPECT_EQ(outlineOf(initFuncMenu({.logIn = some, .quitTrading = some, .status = some, .lightScheme = some}, {})),
            "交易(登录账户) 系统(系统状态 - 界面风格(圣洁白))");
}

TEST(MainMenu, AccountsAreNamedByTheirSessions) {
  int quit = 0;
  const MenuCommands commands{.quitTrading = [] {}, .quitAccount = [&](int session) { quit = session; }};
  EXPECT_EQ(outlineOf(initFuncMenu(commands, {{2000, "A"}})), "交易(退出交易)");
  const auto menus = initFuncMenu(commands, {{2000, "credit", true}, {2001, "cash"}});
  EXPECT_EQ(outlineOf(menus), "交易(退出账户(cash - credit) 退出交易)");
  // Entry 0 is cash, 1 the separator and 2 credit, whose session is 2000.
  menus.at(0).entries.at(0).entries.at(2).command();
  EXPECT_EQ(quit, 2000);
}
