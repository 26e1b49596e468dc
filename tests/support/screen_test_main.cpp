// Runs tests of screens without a display: the platform plug-in draws into memory.
#include <gtest/gtest.h>
#include <unistd.h>

#include <QApplication>
#include <cstdlib>

#include "support/paths.h"

// Qt's web engine frees with another size than it allocated, and keeps some memory until the end.
extern "C" const char* __asan_default_options() { return "new_delete_type_mismatch=0"; }
extern "C" const char* __lsan_default_suppressions() { return "leak:libQt6WebEngineCore\nleak:libfontconfig\n"; }

int main(int argc, char** argv) {
  setenv("VYR_ROOT", (buildFolder() + "/test_state").c_str(), 0);  // never the developer's own files
  if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
  if (geteuid() == 0 && !qEnvironmentVariableIsSet("QTWEBENGINE_DISABLE_SANDBOX"))
    qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");
  testing::InitGoogleTest(&argc, argv);
  QApplication application(argc, argv);
  return RUN_ALL_TESTS();
}
