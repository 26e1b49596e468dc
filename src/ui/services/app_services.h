// What any screen may ask of the application: to show another page, to open a window, to take a key.
//
//   appServices().SWitchGg("600000", 1, "测试股份");
//
// The application implements it; without one, and for what a test leaves out, every operation does nothing.
#pragma once

#include <QRectF>
#include <QString>
#include <QVariantList>
#include <QVariantMap>

#include "platform/weak.h"
#include "settings/configuration_records.h"
#include "ui/services/chart_keys.h"
#include "ui/services/object_centre.h"

class ColourInfo;
class QKeyEvent;
class QWidget;
class SessionMgrBridge;

class VYRCoreSDKDelegate : public ObjectCentre, public Receiver {
 public:
  virtual ~VYRCoreSDKDelegate() = default;

  virtual SessionMgrBridge* GetSessionMgr() { return nullptr; }
  virtual const ColourInfo* GetColorInfo() { return nullptr; }  // with rise and fall as the user wants them

  // --- pages of the main window ---
  // The page of a single security; `setcode` is its market.
  virtual void SWitchGg(const QString& /*code*/, int /*setcode*/, const QString& /*name*/) {}
  // With the list that it came from, so that the page can go through it.
  virtual void SWitchGg2(const QString& /*code*/, int /*setcode*/, const QString& /*name*/,
                         const QVariantList& /*relations*/) {}
  virtual void SWitchGgToZst(const QString& /*code*/, int /*setcode*/, const QString& /*name*/) {}  // its trend chart
  virtual void SwitchHq() {}                                                                        // quotes
  virtual void SwitchHq_Zfb(const QString& /*zoneId*/) {}  // quotes, at a ranking
  virtual void SWitchZxg() {}                              // self-selected securities
  virtual void SwitchInfo() {}                             // news
  virtual void SwitchJy() {}                               // ordinary trading
  virtual void SwitchXyJy() {}                             // credit trading
  virtual void SwitchToLastTabBar() {}                     // see the main window
  virtual bool IsJyGnTab() const { return false; }         // whether a trading or news page is shown
  virtual bool IsGgGnTab() const { return false; }         // whether the page of a single security is shown

  // --- windows ---
  virtual void PopDetailWebView(const QVariantMap& /*request*/) {}  // a web page: "OpenUrl", "OpenName", "OpenWidth" …
  virtual void ResetModalflag() {}                                  // that window is no longer modal
  virtual bool PopTradeLoginWindow() { return false; }              // unless an account is logged in
  // In any case; `side` is what the login is wanted for.
  virtual bool PopTradeLoginWindow2(HostType /*side*/ = HostType::both) { return false; }
  virtual void PopSfHqLoginWindow() {}
  virtual void popAlertInfo(const QString& /*text*/) {}
  virtual void PopKeyGuy(bool /*adds*/, const QString& /*group*/, const QString& /*characters*/) {}  // the quick search
  virtual void SetKeyGuyGroup(const QString& /*group*/) {}
  virtual void CloseKeyGuy() {}
  virtual void CloseOtherWindow() {}  // all floating ones

  // --- places ---
  // Where the title of the shown page belongs in the title bar; the page says it when it is asked `UpdateGgTitlex`.
  virtual double GetGgTitlex() { return 0; }
  virtual void setM_fGgtitlex(double /*x*/) {}
  // Between the main window's two bars, in the coordinates of the screen; empty without that window.
  virtual QRectF GetMainViewFrame() const { return {}; }
  double GetMainViewHeight() const { return GetMainViewFrame().height(); }
  double GetBottomBarTop() const { return GetMainViewFrame().bottom(); }  // floating windows stand on it

  // --- state ---
  virtual int drawingTool() const { return 0; }                // taken from the palette, 1 to 14; 0: none
  virtual void setM_strcloudTp(const QString& /*address*/) {}  // "address:port" of the cloud server
  virtual bool isEnding() const { return false; }              // the program is closing its windows
  // Whether the main window may close now. If not, the user is being asked, and it closes when he agrees.
  virtual bool mayEnd() { return true; }

  // --- keys ---
  // Every key that a window, page or table doesn't use itself. `flag` is 1 for trade tables, 2 for quote lists, else 0.
  virtual void ProcesskeyDown(QKeyEvent* /*event*/, int /*flag*/, QWidget* /*view*/) {}
  // The charts of the single-security page, which get arrow keys and Return.
  virtual void setM_ggfxtDelegate(Weak<GgFxtDelegate> /*kline*/) {}
  virtual void setM_ggzstDelegate(Weak<GgZstDelegate> /*trend*/) {}
};

// The running application, or one that does nothing.
VYRCoreSDKDelegate& appServices();
// For the application, and for tests; held weakly.
void setAppServices(VYRCoreSDKDelegate* services);
