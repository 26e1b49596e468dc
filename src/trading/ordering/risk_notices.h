// Warnings by code and name, which one broker sends with the login (`VyrTC50ClientInfo::m_straxinfo`):
//
//   head#first code@last code@text@unused@1 = active@name endings@name beginnings#…
//
// The lists of names are separated by commas. An empty head switches all off, an empty rule ends the list.
#pragma once

#include <QString>

// The text to show before this security is bought; empty when there is none. A rule for the very code goes before all
// ranges, even when it is switched off.
QString riskWarningFor(const QString& rules, const QString& code, const QString& name);
