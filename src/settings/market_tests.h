// What screens ask of a security by its code and market number. The rules lie in `securities/`. Many of these
// operations are called by plug-ins and editions only.
#pragma once

#include <QString>

#include "securities/security_kinds.h"

// The broker's switch that `securities::kindOf` needs, from its file.
bool hasThirdBoardIndexes();
// `securities::kindOf` with that switch. Whoever may include this header asks here, or `VyrCore::kindOf`.
securities::Kind kindOfSecurity(int setcode, const QString& code);

namespace VyrUtil {

QString GetMarketDes(const QString& code, int setcode);  // "上海A股"
bool IsZs(const QString& code, int setcode);             // an index
bool IsABzs(const QString& code, int setcode);           // of Shenzhen or Shanghai
bool IsGzZs(const QString& code, int setcode);           // of the equities exchange
bool IsSHZSAg(const QString& code, int setcode);         // an A share there, ChiNext too
bool IsSHZSBg(const QString& code, int setcode);         // a B share there
bool IsABGG(const QString& code, int setcode);           // what an ordinary account trades there as a share
bool IsABGG2(const QString& breedType);                  // the same by the word of its kind
bool IsGgSetCode(int setcode);                           // a market of Hong Kong

// The market of a code whose own is only guessed: 71 for "00700".
int GetSetcode(const QString& code, int setcode);

}  // namespace VyrUtil
