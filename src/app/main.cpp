/*
 * Decides first whether another instance is running, then sets up Qt, and only then builds the
 * application's delegate and enters the event loop.
 */
#include <QApplication>
#include <csignal>
#include <cstdio>
#include <string_view>

#include "app/application.h"
#include "app/running_program.h"
#include "platform/alert.h"
#include "platform/double_click.h"
#include "settings/machine_facts.h"
#include "ui/web/web_view.h"
#include "ui/widgets/qt_texts.h"

int main(int argc, char* argv[]) {
  if (argc == 2 && std::string_view(argv[1]) == "--version") return std::puts("vyr " VYR_VERSION), 0;
  std::signal(SIGPIPE, SIG_IGN);  // a write to a closed socket must not kill the process

  RunningProgram program(foundation::appDirectories().config("lock"));
  const RunningProgram::Start start = program.start();
  if (start == RunningProgram::Start::othersShown) return 0;

  VyrWebView::InitWebPages();
  QApplication application(argc, argv);
  QApplication::setQuitOnLastWindowClosed(false);  // closing the main window ends the program
  program.watchSignals();
  DoubleClickFilter doubleClicks;
  application.installEventFilter(&doubleClicks);
  translateQtTexts();
  QApplication::setApplicationName(QStringLiteral("vyr"));
  QApplication::setDesktopFileName(QStringLiteral("vyr"));
  QApplication::setApplicationVersion(QStringLiteral(VYR_VERSION));
  // The alert needs a QApplication, so this case can't return as early as the one above.
  if (start == RunningProgram::Start::othersHidden) return runAlert({.text = "程序已经在运行。"}), 0;

  VyrAppDelegate delegate({QApplication::applicationVersion(), VyrUtil::GetBuildNumber()});
  if (!delegate.applicationDidFinishLaunching()) return 1;
  program.setShowWindow(Callback<>(&delegate, &VyrAppDelegate::raiseMainWindow));
  // A request to end may arrive during the launch, before there is a loop to quit, so it is
  // checked here.
  const int result = program.isAskedToEnd() ? 0 : QApplication::exec();
  // The delegate is destroyed before `program`, which was declared earlier, so the callback into
  // it must go first.
  program.setShowWindow({});
  return result;
}
