#include "settings/secrets/phrase_ciphers.h"

#include <QCryptographicHash>

#include "crypto/cipher/aes_padded.h"
#include "foundation/text/gbk.h"

namespace {

using crypto::AesForm;

std::string keyOfPhrase(const QString& phrase) {
  return QCryptographicHash::hash(phrase.toUtf8(), QCryptographicHash::Sha256).toStdString();
}

std::string filledShortKey(const QString& key) { return key.toUtf8().leftJustified(16, '\0').toStdString(); }

QString decipheredText(AesForm form, const std::string& key, const QByteArray& bytes) {
  const auto text = crypto::decryptWithAes(form, key, bytes.toStdString());
  return text && foundation::isUtf8(*text) ? QString::fromStdString(*text) : QString();
}

}  // namespace

QString Quillet::encrypt(const QString& text, const QString& password) {
  const auto bytes = crypto::encryptWithAes(AesForm::cbc256, keyOfPhrase(password), text.toStdString());
  return base64StringFromData(QByteArray::fromStdString(bytes.value_or("")));
}

QString Quillet::decrypt(const QString& base64, const QString& password) {
  return decipheredText(AesForm::cbc256, keyOfPhrase(password), base64DataFromString(base64));
}

QString Quillet::AES128Encrypt(const QString& text, const QString& key) {
  const auto bytes = crypto::encryptWithAes(AesForm::ecb128, filledShortKey(key), text.toStdString());
  return bytes ? hexStringFromData(QByteArray::fromStdString(*bytes)) : QString();
}

QString Quillet::AES128Decrypt(const QString& hex, const QString& key) {
  return decipheredText(AesForm::ecb128, filledShortKey(key), dataForHexString(hex));
}

QByteArray base64DataFromString(const QString& text) {
  QByteArray data = QByteArray::fromBase64(text.section(u'=', 0, 0).toUtf8());
  if (!text.contains(u'=')) data.truncate(data.size() / 3 * 3);
  return data;
}

QByteArray dataForHexString(const QString& text) {
  const QByteArray digits = text.toUtf8().toLower();
  const auto digitAt = [&](qsizetype at) {
    const std::size_t value = at < digits.size() ? std::string_view("0123456789abcdef").find(digits[at]) : 0;
    return value < 16 ? value : 0;
  };
  QByteArray data;
  for (qsizetype at = 0; at < digits.size(); ++at) {
    if (digits[at] == ' ') continue;
    data += char(digitAt(at) * 16 + digitAt(at + 1));
    ++at;
  }
  return data;
}
