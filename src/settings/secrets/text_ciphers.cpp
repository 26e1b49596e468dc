#include "settings/secrets/text_ciphers.h"

#include "crypto/cipher/blowfish.h"
#include "crypto/cipher/des.h"
#include "crypto/cipher/text_keyed_des.h"
#include "crypto/hex.h"
#include "foundation/config/keys.h"
#include "foundation/text/base64.h"

static QString untilZero(const std::string& bytes) { return QString::fromUtf8(bytes.c_str()); }

QString VyrUtil::BlowfishCrypto(const QString& text) {
  const foundation::Keys keys;
  const auto key = keys.find("ScreenTextKey"), marker = keys.find("TokenMarker");
  std::string data = text.toStdString();
  if (data.empty() || data.size() > 1011 || !key || !marker) return {};
  data += *marker;
  data.resize(data.size() / 8 * 8 + 8);  // at least one zero byte at the end
  return CBlowfish(*key).Encrypt(data) ? QString::fromStdString(crypto::upperHex(data)) : QString();
}

QString VyrUtil::DesEncrypt(const QString& text, const QString& key) {
  const auto data = DESEncryptECB(key.toStdString(), text.toStdString());
  return data ? QString::fromStdString(crypto::lowerHex(*data)) : QString("");
}

QString VyrUtil::DesDecrypt(const QString& hex, const QString& key) {
  const auto data = crypto::bytesFromHex(hex.toStdString());
  const auto text = data ? DESDecryptECB(key.toStdString(), *data) : std::nullopt;
  return text ? untilZero(*text) : QString("");
}

QString MNTradePasswordCrypt(const QString& password) {
  const auto key = foundation::Keys().find("TradePasswordKey");
  if (!key) return {};
  std::string data = password.toStdString();
  data.resize((data.size() + 23) / 24 * 24);
  return CDes3(*key).Encrypt(data) ? QString::fromStdString(clibBase64Encode(data)) : QString();
}

QString MNTradePasswordDecrypt(const QString& stored) {
  const auto key = foundation::Keys().find("TradePasswordKey");
  std::string data = clibBase64Decode(stored.toStdString());
  return key && CDes3(*key).Decrypt(data) ? untilZero(data) : QString();
}
