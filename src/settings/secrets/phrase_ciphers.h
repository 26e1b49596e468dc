// Texts under a pass phrase or a short key, and the lenient text forms of bytes that go with them. These are forms that
// peers and older files have; new secrets belong in secret_store.h. Any thread may call.
#pragma once

#include <QByteArray>
#include <QString>

namespace Quillet {

// AES-256 in CBC mode under the SHA-256 digest of the phrase, as base64.
QString encrypt(const QString& text, const QString& password);
// Null when that gives no UTF-8 text.
QString decrypt(const QString& base64, const QString& password);

// AES-128 in ECB mode, as upper-case hexadecimal. A shorter key is filled up with zeros; one of more than 16 bytes
// gives a null text, as does what can't be deciphered.
QString AES128Encrypt(const QString& text, const QString& key);
QString AES128Decrypt(const QString& hex, const QString& key);

}  // namespace Quillet

inline QString base64StringFromData(const QByteArray& data) { return QString::fromLatin1(data.toBase64()); }
inline QString hexStringFromData(const QByteArray& data) { return QString::fromLatin1(data.toHex().toUpper()); }

// Foreign characters are passed over, "=" ends the text, and without it an incomplete last group is dropped.
QByteArray base64DataFromString(const QString& text);
// Blanks between bytes are passed over; a foreign or missing digit counts as 0.
QByteArray dataForHexString(const QString& text);
