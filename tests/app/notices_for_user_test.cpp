/*
 * Writes an urgent notice to a file and checks which address, if any, is offered on a given day.
 */
#include "app/notices_for_user.h"

#include "settings/user_settings.h"
#include "support/test_folders.h"

TEST(UrgentNotice, OpensAWebAddressUnlessTheUserDeclinedToday) {
  const TestFolders folders;
  CustomSetting settings;
  settings.m_nurltype_urgent = 2;
  settings.m_nurgent_tipdate = 2024'02'29;
  const auto addressOf = [&](const std::string& file, const QDate& today) {
    folders.write("data/updates/syscfg/urgent.txt", file);
    return urgentNotice(settings, today).value_or(QVariantMap()).value("OpenUrl").toString();
  };
  // The type 2 replaces the placeholder, the blank and the line end vanish, "%" becomes "%25" and
  // 甲 its UTF-8 bytes.
  EXPECT_EQ(addressOf("http://host/a%20b ?t={_whichurltype_}&n=甲\r\n", {2024, 3, 1}),
            "http://host/a%2520b?t=2&n=%E7%94%B2");
  EXPECT_EQ(addressOf("http://host/", {2024, 2, 29}), "");
  EXPECT_EQ(addressOf("file:///etc/passwd", {2024, 3, 1}), "");
}
