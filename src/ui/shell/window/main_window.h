// The main window: the function tabs at the left, and beside them the page of the chosen one. A page is made when its
// tab is first chosen, and kept. Commands find their tab by the ID of its frame item, and do nothing without one.
#pragma once

#include <memory>

#include "platform/base/delayed_task.h"
#include "ui/shell/page/page_slots.h"
#include "ui/shell/window/function_tab_bar.h"
#include "ui/shell/window/window_place.h"
#include "ui/widgets/windows/title_bar_window.h"

class VyrAppMainWindowController : public Receiver, public VyrMacTabBarDelegate, public WindowDelegate {
 public:
  // The window isn't shown yet. `closed` comes when the user closes it.
  explicit VyrAppMainWindowController(TradingOffer offer, Callback<> closed = {});
  virtual ~VyrAppMainWindowController();

  Calmoth& myWindow() { return m_window; }
  VyrMacTabBar& tabBar() const { return *m_tabbar; }
  Page* currentPage() const { return m_slots.shown(); }
  bool hasTab(const QString& id) const { return indexOfTab(id) >= 0; }
  bool hasSelfSelectedTab() const;

  QRectF GetMainViewFrame() const;  // between its bars, in the coordinates of the screen
  double GetBottomBarHeight() const { return m_window.bottomBarHeight(); }
  void UpdateGgTitlex();
  void OnChangeScheme();    // the window and all pages made so far
  void CloseOtherWindow();  // the three shared ones

  // --- switching (page_switching.cpp) ---

  void SwitchHq() { selectTab(indexOfTab("HQCOMBO")); }
  void SwitchHq_Zfb(const QString& zoneId);
  void SWitchZxg();
  void SwitchInfo() { selectTab(indexOfTab("ZXCOMBO")); }
  void SwitchJy() { selectTab(indexOfTab("PTJYCOMBO")); }
  void SwitchXyJy() { selectTab(indexOfTab("XYJYCOMBO")); }
  // The one that the user clicked last, or that the stock page was opened from; unless that is the stock page.
  void SwitchToLastTabBar();

  // The stock page as it was left; it begins with the Shanghai index.
  void SWitchGg2() { selectTab(indexOfTab("GGCOMBO")); }
  // The page gets the security once, when it is on screen and before the user's next press.
  void SWitchGg(const QString& code, int setcode, const QString& name);
  void SWitchGg3(const QString& code, int setcode, const QString& name, const QVariantList& relations);
  void SWitchGg_F5() { tellStockPage(&Page::SWitchGg_F5); }
  void SWitchGg_F9() { tellStockPage(&Page::SWitchGg_F9); }
  void SWitchGg_F10() { tellStockPage(&Page::SWitchGg_F10); }
  void SWitchGg_Zst();  // only while the stock page is shown

  bool IsJyGnTab() const;  // trading or news
  bool IsGgGnTab() const;
  bool IsZiXuanGnTab() const;

 private:
  std::unique_ptr<Page> CreateMasterVC(int index);
  void buildContent(TradingOffer offer);
  void colourContent();
  void OnSysMsg(const Notice& notice);

  void OnTabClicked(int index) override { m_nlasttabindex = index; }
  void OnTabChanged(int index) override;
  bool shouldClose(Window*) override;
  void willClose(Window*) override;

  const VyrItemInfo& selectedItem() const;
  int indexOfTab(const QString& id) const;
  bool selectTab(int index);
  void tellStockPage(void (Page::*command)());
  void deliverSecurity();

  const Callback<> m_closed;
  Calmoth m_window;
  WindowPlace m_place{m_window, QStringLiteral("MainWindow")};
  View* m_content = new View;
  View* m_pageArea = new View;
  VyrMacTabBar* m_tabbar = nullptr;
  PageSlots m_slots;

  DelayedTask m_saveHistory;
  int m_nlasttabindex = 0;          // where Escape leads
  SecurityInfo m_security;          // opened last
  bool m_btabchangeggflag = false;  // the tab is changing because a security is opened
};
