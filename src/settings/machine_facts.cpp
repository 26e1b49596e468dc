#include "settings/machine_facts.h"

#include <sys/utsname.h>

#include <QCoreApplication>
#include <QVersionNumber>

#include "settings/home_paths.h"
#include "settings/state_file.h"

namespace VyrUtil {

QString getSysInfo2(unsigned selector) {
  utsname system{};
  uname(&system);
  return QString::fromLocal8Bit(selector == 1 ? system.sysname : selector == 2 ? system.release : "");
}

QString iphoneType() {
  utsname system{};
  uname(&system);
  return QString::fromLocal8Bit(system.machine).remove('|').remove(';');
}

QString GetBindPhone() {
  return readStateFile(userFile("controllercustomsetting_userdata.plist")).toMap().value("bindphone").toString();
}

int GetBuildNumber() {
  const QVersionNumber number = QVersionNumber::fromString(QCoreApplication::applicationVersion());
  return number.majorVersion() * 10'000 + number.minorVersion() * 100 + number.microVersion();
}

}  // namespace VyrUtil
