// The application: it owns what lives as long as the program, and answers what the screens ask of it.
//
//   VyrAppDelegate application({"1.02.3", 10203});
//   if (application.applicationDidFinishLaunching()) QApplication::exec();
//
// A start that fails has told the user why. The end comes with the object, or before: nothing runs afterwards.
#pragma once

#include <QStringList>
#include <memory>

#include "app/home_tree.h"
#include "app/start_steps.h"
#include "ui/services/app_services.h"

class Calmoth;
class CustomSetting;
class SessionMgr;

class VyrAppDelegate final : public VYRCoreSDKDelegate {
 public:
  explicit VyrAppDelegate(const ProgramVersion& version);
  ~VyrAppDelegate() override;

  bool applicationDidFinishLaunching() { return m_steps.begin(); }
  void applicationWillTerminate() { m_steps.end(); }
  const StartSteps& steps() const { return m_steps; }

  // Null before the start has come to it, and after the end.
  Calmoth* GetMainWindow() const { return m_pMainWindow.get(); }
  // Before all others, also when it was minimised.
  void showMainWindow();

  // --- what screens ask ---
  SessionMgrBridge* GetSessionMgr() override { return m_sessionmgrPro.get(); }
  const ColourInfo* GetColorInfo() override { return m_colors.get(); }

 private:
  bool unpackHomeTree();
  bool startCore();
  void stopCore();
  bool connectQuotes();
  bool loadColors();
  bool openMainWindow();

  // What became of the quote connection: null when it stands.
  void OnConnectedHQTP(const QString& result);

  const ProgramVersion m_version;
  QStringList m_notices;       // what the start has to tell the user, once there is a window
  QString m_connectionNotice;  // empty while quotes come
  std::unique_ptr<CustomSetting> m_custom;
  std::unique_ptr<SessionMgr> m_sessions;
  std::unique_ptr<SessionMgrBridge> m_sessionmgrPro;
  std::unique_ptr<ColourInfo> m_colors;
  std::unique_ptr<Calmoth> m_pMainWindow;
  StartSteps m_steps;  // ends first
};
