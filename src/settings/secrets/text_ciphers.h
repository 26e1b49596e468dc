// Texts enciphered for servers and pages that share a key with this program (syscfg/keys.ini). A missing key gives a
// null text. Any thread may call.
#pragma once

#include <QString>

namespace VyrUtil {

// A token: the text and the marker under Blowfish, in upper-case hexadecimal. Null for an empty text or one of more
// than 1011 bytes.
QString BlowfishCrypto(const QString& text);

// Single DES under the first 8 bytes of a key, in lower-case hexadecimal. What can't be deciphered gives an empty text.
QString DesEncrypt(const QString& text, const QString& key);
QString DesDecrypt(const QString& hex, const QString& key);

}  // namespace VyrUtil

// A trading password in the older stored form: DES in blocks of 24 bytes, as base64.
QString MNTradePasswordCrypt(const QString& password);
// Null for a text that isn't in this form.
QString MNTradePasswordDecrypt(const QString& stored);
