#include "settings/archived_records.h"

#include <gtest/gtest.h>

#include "settings/secrets/secret_store.h"
#include "settings/user_settings.h"
#include "settings/value_store.h"
#include "support/test_folders.h"

TEST(ArchivedRecords, KeepTheirCodedFieldsUnderTheirKeys) {
  const auto site = initWithCoder<TradeSite>(
      encodeWithCoder(TradeSite{.nport = 7709, .hosttype = HostType::credit, .ntime = 2, .sname = "上海"}));
  EXPECT_TRUE(site.nport == 7709 && site.hosttype == HostType::credit && site.sname == "上海" && site.ip.isNull());
  EXPECT_EQ(site.ntime, 0);

  EXPECT_EQ(encodeWithCoder(JyParamInfo()), (QVariantMap{{"JyParamInfonhqrefreshspan", 30}}));
  const auto quotes = initWithCoder<HqParamInfo>({{"HqParamInfonjylockspan", -5}});
  EXPECT_TRUE(quotes.njylockspan == 1 && quotes.nfontsize == 0 && !quotes.bautorefreshhq);

  const auto links = initWithCoder<ZxLinkInfo>(encodeWithCoder(ZxLinkInfo{ZxLinks{"A", "B"}, {{"C", "D"}}}));
  EXPECT_TRUE(links.mainlink->zxname == "A" && links.linkItems.at(0).url == "D");
}

TEST(ValueStore, KeepsAnyValueByKeyAndGroupApartFromTheProgramsSecrets) {
  using namespace VyrKeychain;
  const TestFolders folders;
  ASSERT_TRUE(storeSecret("ProxyPassword", "secret"));
  EXPECT_FALSE(valueForKey("ProxyPassword").isValid());
  EXPECT_FALSE(deleteValueForKey("ProxyPassword"));

  const QVariantMap value{{"名", 1.5}};
  ASSERT_TRUE(setValue(1, "a=\n") && setValue(value, "a=\n") && setValue(2, "A=\n") && setValue(3, "a=\n", "shared"));
  EXPECT_EQ(valueForKey("a=\n"), value);
  EXPECT_EQ(valueForKey("a=\n", getBundleSeedIdentifier() + ".shared"), 3);
  EXPECT_TRUE(deleteValueForKey("a=\n"));
  EXPECT_FALSE(valueForKey("a=\n").isValid());
  EXPECT_EQ(valueForKey("A=\n"), 2);
}

TEST(DeviceNames, AreKnownByTheirHardwareIdentifiers) {
  EXPECT_EQ(CustomSetting::GetPhoneInfo("iPad2,6"), "iPad Mini 1G");
  EXPECT_EQ(CustomSetting::GetPhoneInfo("iPad2,8"), "iPad2,8");
}
