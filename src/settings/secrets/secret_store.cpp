#include "settings/secrets/secret_store.h"

#include "crypto/cipher/aes_gcm.h"
#include "crypto/secure_random.h"
#include "foundation/config/ini/ini_cache.h"
#include "foundation/system/directories.h"
#include "foundation/system/files.h"
#include "foundation/system/replace_file.h"
#include "foundation/text/base64.h"

static const std::string kFile = "secrets.ini", kSection = "Secrets";

// Empty when it can't be read or, with `makes`, be made.
static std::string installationKey(bool makes) {
  const std::string path = foundation::appDirectories().config("install.key");
  const auto known = foundation::readFile(path, crypto::kAesKeySize);
  if (known && known->size() == crypto::kAesKeySize) return *known;
  if (!makes || (clibFileExists(path) && !foundation::setDamagedFileAside(path))) return {};
  std::string key(crypto::kAesKeySize, '\0');
  crypto::secureRandomBytes(key);
  return foundation::replaceFile(path, key) == foundation::ReplaceResult::done ? key : std::string();
}

std::optional<QByteArray> storedSecret(const QString& name) {
  const auto sealed = foundation::readIni(kFile)->rawValue(kSection, name.toStdString());
  if (!sealed) return std::nullopt;
  const auto value = crypto::openWithAes(clibBase64Decode(*sealed), installationKey(false), name.toStdString());
  return value ? std::optional(QByteArray::fromStdString(*value)) : std::nullopt;
}

bool storeSecret(const QString& name, const QByteArray& value) {
  const std::string sealed = crypto::sealWithAes(value.toStdString(), installationKey(true), name.toStdString());
  return !sealed.empty() && CProfileAccess::shared().change(kFile, [&](foundation::IniFile& file) {
    return file.set(kSection, name.toStdString(), clibBase64Encode(sealed));
  });
}

bool forgetSecret(const QString& name) {
  return CProfileAccess::shared().change(
      kFile, [&](foundation::IniFile& file) { return file.removeKey(kSection, name.toStdString()); });
}
