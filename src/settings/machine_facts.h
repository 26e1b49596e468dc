// What the program tells others about this machine, its user and itself, in the words that they expect. Many of these
// operations are called by plug-ins and editions only.
#pragma once

#include <QString>

namespace VyrUtil {

// 1: the system's name, 2: the kernel's release; empty for other numbers.
QString getSysInfo2(unsigned selector);
QString iphoneType();    // the kind of machine, "x86_64"
QString GetBindPhone();  // the mobile number that the user has bound; empty without one
int GetBuildNumber();    // every release has a higher one

inline QString getWifiName() { return "unknown"; }
inline QString GetUUID() { return "MACUUID"; }
inline double GetMacOSSystemVersion() { return 10; }
inline int GetHQSession2() { return 0; }  // there is no second session for quotes

}  // namespace VyrUtil
