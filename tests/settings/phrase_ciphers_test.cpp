#include "settings/secrets/phrase_ciphers.h"

#include "settings/device_identity.h"
#include "support/test_folders.h"

// The enciphered forms are those of the openssl command.
TEST(PhraseCiphers, AgreeWithOtherPrograms) {
  const QString underPhrase = "0WnN4aReXdFXPFoNw0mW9g==";
  EXPECT_EQ(Quillet::encrypt("交易 123", "phrase"), underPhrase);
  EXPECT_EQ(Quillet::decrypt(underPhrase, "phrase"), "交易 123");
  EXPECT_TRUE(Quillet::decrypt(underPhrase, "other").isNull());

  const QString underKey = "408C56DCC43A8EC2EE11B36B2A6DA83EC717530F41F320757B4AA1BFAF11C42E";
  EXPECT_EQ(Quillet::AES128Encrypt("0123456789abcdef", "key"), underKey);
  EXPECT_EQ(Quillet::AES128Decrypt(underKey, "key"), "0123456789abcdef");
  EXPECT_TRUE(Quillet::AES128Decrypt(underKey.chopped(2), "key").isNull());
  EXPECT_TRUE(Quillet::AES128Encrypt("text", "a key of 17 bytes").isNull());
}

TEST(PhraseCiphers, TextFormsBearForeignCharacters) {
  for (const auto& [text, bytes] : {std::pair{"YW I=", "ab"}, {"YWJ", ""}, {"YWJjYQ", "abc"}, {"YQ==YWJj", "a"}})
    EXPECT_EQ(base64DataFromString(QString::fromLatin1(text)), QByteArray(bytes)) << text;
  for (const auto& [text, hex] : {std::pair{"0a ff", "0AFF"}, {"abc", "ABC0"}, {"x1 2y", "0120"}})
    EXPECT_EQ(hexStringFromData(dataForHexString(QString::fromLatin1(text))), QString::fromLatin1(hex));
}

TEST(DeviceIdentity, StaysWithAnInstallation) {
  const TestFolders first;
  const QString identifier = VyrKeychain::getVyrIDFV();
  EXPECT_TRUE(identifier.startsWith("VyrMac_") && identifier.size() == 43);
  EXPECT_EQ(VyrKeychain::getVyrIDFV(), identifier);
  const TestFolders second;
  EXPECT_NE(VyrKeychain::getVyrIDFV(), identifier);
}
