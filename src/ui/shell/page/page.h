// The base of all pages: lists, charts, panels, containers. Pages form a tree, which the frame configuration describes.
//
//   class QuotePage : public VyrMacBaseViewController {
//    public:
//     using VyrMacBaseViewController::VyrMacBaseViewController;
//     void InitWithGGInfos(const SecurityInfo& security) override;
//     void changeScheme() override;
//   };
//
// Its view is made on first use, and it hears by itself when that comes on screen and leaves it
// (platform/view_controller.h): no page forwards these calls. Keys that a view ignores reach the application by way of
// the window. Settings, colours and the bridge come from `VyrCore::sharedInstance()`, windows and other pages from
// `appServices()`.
#pragma once

#include <QString>
#include <QVariantMap>

#include "platform/view_controller.h"
#include "ui/shell/frame/frame_item.h"
#include "ui/shell/page/page_message.h"

class VyrMacBaseViewController : public ViewController, public VyrVCProtocol {
 public:
  explicit VyrMacBaseViewController(const VyrItemInfo& item = {}, const QVariantMap& param = {})
      : m_item(item), m_param(param) {}

  const VyrItemInfo& GetItem() const { return m_item; }
  // The name under which the factory made it; empty for a page that was made directly.
  const QString& className() const { return m_className; }

  // --- what every page may be told, also before its view is made ---

  virtual void InitWithGGInfos(const SecurityInfo& /*security*/) {}  // show this one; an empty one: none
  virtual void changeScheme() {}                                     // read the colours again, tell the children
  virtual void changeLanguage() {}
  virtual void flush() {}  // save the state
  virtual void RefreshView() {}
  virtual void RefreshView2() {}
  virtual void UpdateGgTitlex() {}  // tell the application where the title belongs (`setM_fGgtitlex`)

  // --- commands of the main window and of tab pages, for the pages that know them ---

  virtual void OnSwitchGg(const SecurityInfo& /*security*/) {}  // the user has opened this one
  virtual void SWitchGg_F5() {}                                 // between trend and K-lines
  virtual void SWitchGg_Zst() {}                                // to the trend
  virtual void SWitchGg_F9() {}
  virtual void SWitchGg_F10() {}                                                 // to the company's texts
  virtual void SWitchZxg() {}                                                    // to the self-selected list
  virtual bool SwithViewWithZoneID(const QString& /*zoneId*/) { return false; }  // to this list, if it has it
  // A chart whose frame item names its security: without lower panes, and with a title when `titleMode` is above 0.
  virtual void showFixedSecurity(const SecurityInfo& security, int /*titleMode*/) { InitWithGGInfos(security); }
  virtual View* GetQueryView() { return nullptr; }  // the table of a trading query

  // --- its place in the tree ---

  Weak<VyrVCProtocol> vcdelegate;           // gets its messages
  Weak<VyrMacBaseViewController> parentvc;  // the container that holds it

  // --- the security that it shows, for the pages that keep it here ---

  QString curcode, curname;
  int cursetcode = 0;
  SecurityInfo currentSecurity() const { return {.code = curcode, .setcode = cursetcode, .name = curname}; }
  void setCurrentSecurity(const SecurityInfo& security) {
    curcode = security.code;
    cursetcode = security.setcode;
    curname = security.name;
  }

  // --- options; its host sets them before the view is made ---

  bool m_bchangeggflag = false;     // it is shown because the user opens a security
  bool m_bgggnflag = false;         // a part of the stock page
  bool m_bgggnflag_ftmode = false;  // there, below the chart
  bool m_bgginfognflag = false;     // a part of the side panel
  bool m_bzhsortflag = false;       // a part of a ranking window
  bool m_bdwkpflag = false;         // a part of a page with several quote windows
  bool m_bdgtlflag = false;         // one of many small charts
  bool m_bzixunflag = false;        // a part of the news page
  bool m_bpopupflag = false;        // in a floating window
  bool m_bselfzqdmflag = false;     // it keeps a security of its own
  bool m_bzstdbkflag = false;       // a trend chart that is docked to a list
  bool m_bzsflag = false;           // its security is an index
  int m_ntickflag = 1;              // the form of order book and trades
  int m_nselsubindex = 0;           // the chosen entry of its segment's menu

 protected:
  const VyrItemInfo m_item;
  QVariantMap m_param;

 private:
  friend class PageRegistry;
  QString m_className;
};

using Page = VyrMacBaseViewController;
