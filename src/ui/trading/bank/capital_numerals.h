// An amount in the capital numerals of financial documents, by which the user sees a digit too many.
#pragma once

#include <QString>

// "(壹佰元零伍分)" for "100.05". Works on the typed digits, with up to three decimals. Empty for zero, for what is no
// amount, and for more than 16 digits before the point.
QString GetHanMoney(QStringView amount, int currency);
// Of the currencies 0, 1 and 2: the whole unit ("元"), and its tenth, hundredth and thousandth. Else empty.
QString GetBzMs(int currency, int place);
