/*
 * Describes the menus as plain data, prunes what can't be used and then builds Qt menus from the
 * rest. initFuncMenu returns the pruned tree, and setMenus hands each top entry to fillMenu, which
 * descends into submenus. Ticks and grey entries aren't fixed at that time: their functions run
 * whenever the menu is about to show.
 */
#include "app/main_menu.h"

#include <QApplication>
#include <QKeyEvent>
#include <QMenu>

#include "settings/screen_texts.h"
#include "ui/theme/colour_set.h"
#include "ui/theme/skin_images.h"

namespace {

using MenuEntries = std::vector<MenuEntry>;

// Drops entries without a command, and the separators that would then separate nothing.
MenuEntries pruned(const MenuEntries& entries) {
  MenuEntries kept;
  for (MenuEntry entry : entries) {
    // Children go first, so that a submenu left with none is dropped as well.
    entry.entries = pruned(entry.entries);
    // A separator stays only after a titled entry, which removes leading and doubled ones; the
    // last step removes a trailing one. A, separator, separator, B, separator becomes A,
    // separator, B.
    const bool parts = entry.title.isEmpty() && !kept.empty() && !kept.back().title.isEmpty();
    if (parts || entry.command || !entry.entries.empty()) kept.push_back(std::move(entry));
  }
  if (!kept.empty() && kept.back().title.isEmpty()) kept.pop_back();
  return kept;
}

// Ordinary accounts first, then credit accounts.
MenuEntries accountEntries(const MenuCommands& commands, const std::vector<MenuAccount>& accounts) {
  MenuEntries entries;
  // With a single account the list stays empty, and pruning then removes its submenu.
  if (accounts.size() < 2 || !commands.quitAccount) return entries;
  for (const bool isCredit : {false, true}) {
    // The session number is copied into the command, which therefore still names the same account
    // after the list has changed.
    for (const MenuAccount& account : accounts)
      if (account.isCredit == isCredit && !account.title.isEmpty())
        entries.push_back({account.title, std::bind_front(commands.quitAccount, account.sessionId)});
    // Added even after an empty group; pruning takes out the surplus.
    entries.emplace_back();
  }
  return entries;
}

MenuEntries dealTradeMenu(const MenuCommands& commands, const std::vector<MenuAccount>& accounts) {
  if (accounts.empty()) return {{"登录账户", commands.logIn}};
  return {{"登录多账户", commands.logIn},
          {"锁定交易", commands.lockTrading},
          {"退出账户", {}, accountEntries(commands, accounts)},
          {"退出交易", commands.quitTrading}};
}

void fillMenu(QMenu& menu, const MenuEntries& entries) {
  for (const MenuEntry& entry : entries) {
    if (entry.title.isEmpty()) {
      menu.addSeparator();
    } else if (!entry.command) {
      // An entry without a command is taken for a submenu, so unpruned entries would show up here
      // as empty ones.
      fillMenu(*menu.addMenu(VyrUtil::F(entry.title)), entry.entries);
    } else {
      // The menu is the context of the command, so the connection ends when the menu is deleted.
      QAction* action = menu.addAction(VyrUtil::F(entry.title), &menu, entry.command);
      if (entry.isAvailable)
        QObject::connect(&menu, &QMenu::aboutToShow, action,
                         [action, isAvailable = entry.isAvailable] { action->setEnabled(isAvailable()); });
      if (!entry.isCurrent) continue;
      QObject::connect(&menu, &QMenu::aboutToShow, action, [action, isCurrent = entry.isCurrent] {
        action->setCheckable(isCurrent());  // without an empty box beside the others
        action->setChecked(isCurrent());
      });
    }
  }
}

// When Esc closes a menu, Qt leaves the focus on the bar, which then swallows Esc and the arrow keys; permanently, if
// no widget had the focus before.
void giveKeysBack(QMenuBar& bar) {
  // When the user moves from one menu to the next, the new popup is already open and the bar must
  // keep the keys.
  if (!bar.hasFocus() || QApplication::activePopupWidget()) return;
  QKeyEvent escape(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier);
  QCoreApplication::sendEvent(&bar, &escape);
  bar.clearFocus();
}

}  // namespace

std::vector<MenuEntry> initFuncMenu(const MenuCommands& commands, const std::vector<MenuAccount>& accounts) {
  const MenuEntries formulas{{"主图公式管理", commands.mainFormulas},
                             {"副图公式管理", commands.lowerFormulas},
                             {"导入PC版QV7公式", commands.importFormulas}};
  // The empty braces skip the submenu and the tick, so that canDraw lands in isAvailable.
  const MenuEntries quotes{{"行情报价", commands.quotes},
                           {"自选股", commands.selfSelected},
                           {"个股分析", commands.stockPage},
                           {"公式管理", {}, formulas},
                           {"画线工具", commands.drawingTools, {}, {}, commands.canDraw}};
  const MenuEntries functions{{"财经资讯", commands.news}, {"消息中心", commands.messageCentre}};
  // Keeps the scheme's number and compares it only when called, so the tick follows a later change
  // of scheme.
  const auto isShown = [](int scheme) { return [scheme] { return VyrUtil::GetSkinScheme() == scheme; }; };
  const MenuEntries schemes{{"经典黑", commands.darkScheme, {}, isShown(0)},
                            {"圣洁白", commands.lightScheme, {}, isShown(1)}};
  const MenuEntries system{
      {"系统设置", commands.settings},  {"周期设置", commands.periods},  {"系统状态", commands.status}, {},
      {"主站测速", commands.speedTest}, {"数据维护", commands.dataTool}, {"界面风格", {}, schemes}};
  return pruned({{"行情", {}, quotes},
                 {"交易", {}, dealTradeMenu(commands, accounts)},
                 {"功能", {}, functions},
                 {"系统", {}, system}});
}

MainMenuBar::MainMenuBar() {
  // Keeps the bar inside the window on platforms that would otherwise move it to a global one.
  setNativeMenuBar(false);
  changeScheme();
}

void MainMenuBar::setMenus(const std::vector<MenuEntry>& menus) {
  // Deleted later, not at once, since the call may come from a command of one of these menus,
  // which is then still running.
  for (QAction* former : actions()) former->menu()->deleteLater();
  clear();
  for (const MenuEntry& entry : menus) {
    // A child of the window, so that the bar's style sheet doesn't reach it.
    auto* menu = new QMenu(VyrUtil::F(entry.title), window());
    fillMenu(*menu, entry.entries);
    addMenu(menu);
    // Queued, so that focus and active popup are looked at after the menu has finished closing.
    connect(
        menu, &QMenu::aboutToHide, this, [this] { giveKeysBack(*this); }, Qt::QueuedConnection);
  }
}

// The colours are written into the style sheet as fixed values, so this must run again after each
// change of scheme.
void MainMenuBar::changeScheme() {
  const auto colour = [](const char* section, const char* name) {
    return VyrColorSet::sharedInstance().GetColor(section, name).name();
  };
  setStyleSheet(QStringLiteral("QMenuBar { background: transparent; color: %1; font-size: 13px; }"
                               "QMenuBar::item { background: transparent; padding: 5px 10px; border-radius: 3px; }"
                               "QMenuBar::item:selected { background: %2; }")
                    .arg(colour("TOPBAR", "TxtColor"), colour("TOPBAR", "SpanColor")));
}
