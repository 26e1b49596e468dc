// Small operations on the texts of the screens.
#pragma once

#include <QString>
#include <QVariantList>
#include <string>
#include <string_view>

// The text in GBK, up to the first character that GBK lacks. For what the user merely sees: a request is refused
// instead of cut (foundation/text/gbk.h).
std::string Utf8ToGbk(std::string_view utf8);

namespace VyrUtil {

// Views pass their Chinese labels through `F`: it gives traditional characters to users who want them.
QString F(const QString& text);
QString JT2FT(const QString& text);
void SetFTFlag(bool traditional);
bool GetFTFlag();

// Whether there are only digits; so also an empty text.
bool isPhoneNum(const QString& text);

// An account of which the user sees the ends: 12****78 for ("12345678", 2, 4). The broker's edition may say how many
// characters show at the end.
QString FormatAccountTitle(const QString& account, int shown, int stars);

// "2" for key b in "a:1;b:2"; empty when there is no such key.
QString GetRunParamValue(const QString& key, const QString& runParam);

// Movements of sectors with the short keys that pages expect.
QVariantList DPYDTransform(const QVariantList& movements);

// A compressed and base64-coded text; empty when it isn't one.
QString ChangeZipBase64ToStr(const QString& packed);

// Replaces the file by the text and a line break. False for an empty text and when it can't be written.
bool WriteFileAsGBK(const QString& path, const QString& content);

}  // namespace VyrUtil
