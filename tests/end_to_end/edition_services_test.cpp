// What the application offers to editions and plug-ins only.
#include <gtest/gtest.h>

#include <QDesktopServices>
#include <QFileDialog>
#include <QTextBrowser>

#include "settings/broker_config.h"
#include "settings/controller_settings.h"
#include "support/program_fixture.h"
#include "support/qt_printers.h"
#include "ui/shell/core/core_object.h"

namespace {

// Calls the application's entry points directly and looks at what comes out: addresses handed to
// the browser, a stored setting, flags and images. The tests change settings held in shared
// instances, so the order of writing a setting and asking again matters within each test.
struct EditionServices : testing::Test, ProgramFixture {};

// Stands in for the user's browser.
struct RecordingBrowser : QTextBrowser {
  // For https, Qt calls the named slot instead of the system's browser; setSource passes the
  // address to doSetSource, which notes it and loads nothing. The registration must end before
  // this object does.
  RecordingBrowser() { QDesktopServices::setUrlHandler("https", this, "setSource"); }
  ~RecordingBrowser() override { QDesktopServices::unsetUrlHandler("https"); }
  void doSetSource(const QUrl& page, QTextDocument::ResourceType) override { pages << page.toString(); }
  QStringList pages;
};

TEST_F(EditionServices, OpenTheBrokersPagesAndAskForTheLogFolder) {
  ASSERT_TRUE(start());
  RecordingBrowser browser;
  // Called before a host is set, this opens nothing: five calls, but four pages are expected.
  application->OnMzsm();
  VyrQsCfg::sharedInstance().SetValue("Web", "InfoHost", "info.example:8443");
  VyrQsCfg::sharedInstance().SetValue("Web", "AccountHost", "https://account.example/");
  application->OnMzsm();
  application->OnFfFfWz();
  application->OnMmAqts();
  application->OnKestYszc();
  EXPECT_EQ(browser.pages, QStringList({"https://info.example:8443/public/common/html/mzsm.html",
                                        "https://info.example:8443/public/common/html/ffffwz.html",
                                        "https://info.example:8443/public/common/html/mmts.html",
                                        "https://account.example/about.html"}));

  application->OnViewHome();
  auto* dialog = window().findChild<QFileDialog*>();
  ASSERT_TRUE(dialog);
  const QString folder = QString::fromStdString(folders.root());
  dialog->setDirectory(folder);
  // QFileDialog makes accept protected. Through QDialog it can be called, and as it is virtual the
  // file dialog's own version still runs.
  static_cast<QDialog*>(dialog)->accept();
  EXPECT_EQ(VyrCore::sharedInstance().GetCustomSetting().m_sellogpath, folder);
}

TEST_F(EditionServices, AnswerForLevel2MarketsAndImages) {
  ASSERT_TRUE(launch());
  VyrCore::sharedInstance().SetL2Hqflag(true);
  EXPECT_TRUE(application->GetL2Hqflag());
  // The off flag outranks the Level 2 flag set above, which stays set.
  ControllerCustomSetting::sharedInstance().bL2OffFlag = true;
  EXPECT_FALSE(application->GetL2Hqflag());
  EXPECT_TRUE(VyrAppDelegate::IsHsSBSc(44) && !VyrAppDelegate::IsHsSBSc(2));
  // An image is found by its name with the folder in front, not by the bare name.
  EXPECT_FALSE(VyrAppDelegate::GetVyrSkinImg("VyrCore/zbadd").isNull());
  EXPECT_TRUE(VyrAppDelegate::GetVyrSkinImg("zbadd").isNull());
  ControllerCustomSetting::sharedInstance().bindphone = "13800000000";
  EXPECT_EQ(VyrAppDelegate::GetBindPhone(), "13800000000");
  // Compares addresses, so an equal copy would not pass.
  EXPECT_EQ(&application->GetVyrPLOMIRUserInfo(), &application->GetVyrPLOMIRUserInfo()) << "one record for all";
}

}  // namespace
