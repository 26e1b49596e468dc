#include "bridge/terminal/machine_facts.h"

#include <pwd.h>
#include <sys/stat.h>
#include <sys/sysmacros.h>
#include <unistd.h>
#if defined(__x86_64__) || defined(__i386__)
#include <cpuid.h>
#endif

#include <QDir>
#include <QFile>
#include <QLocale>
#include <QStorageInfo>
#include <QSysInfo>
#include <QUuid>
#include <QtEndian>

#include "foundation/system/host.h"
#include "settings/machine_facts.h"

namespace {

constexpr qint64 kGibibyte = qint64(1) << 30;

// Null when it can't be read.
QString systemFile(const QString& path) {
  QFile file(path);
  return file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.read(16384)).trimmed() + "" : QString();
}

// What follows `key` on the first line that begins with it; null without one.
QString restOfLine(const QString& lines, const QString& key) {
  for (const QString& line : lines.split(u'\n'))
    if (line.startsWith(key)) return line.mid(key.size()) + "";
  return {};
}

QString hardwareAddressOf(const QString& adapter) {
  const QString digits = systemFile("/sys/class/net/" + adapter + "/address").remove(u':').toUpper();
  return digits.size() == 12 && digits != "000000000000" ? digits : QString();
}

QStringList adapterNames() { return QDir("/sys/class/net").entryList(QDir::Dirs | QDir::NoDotAndDotDot); }

// The disk's folder below /sys, also behind a partition or a mapped volume; empty for a file system without a disk.
QString rootDiskFolder() {
  struct stat device {};
  if (stat(QStorageInfo::root().device().constData(), &device) != 0 || !S_ISBLK(device.st_mode)) {
    if (stat("/", &device) != 0) return {};
    device.st_rdev = device.st_dev;
  }
  const QString numbers = QString("%1:%2").arg(major(device.st_rdev)).arg(minor(device.st_rdev));
  QString folder = QFileInfo("/sys/dev/block/" + numbers).canonicalFilePath();
  for (int depth = 0; depth < 8 && !folder.isEmpty(); ++depth) {
    const QFileInfoList below = QDir(folder + "/slaves").entryInfoList(QDir::Dirs | QDir::NoDotAndDotDot);
    if (below.isEmpty()) break;
    folder = below.first().canonicalFilePath();
  }
  return QFile::exists(folder + "/partition") ? QFileInfo(folder).path() : folder;
}

}  // namespace

QString TerminalFacts::getip() {
  QStringList addresses;
  for (const NetAdapter& adapter : GetNetAdapterList())
    for (const std::string& address : adapter.addresses)
      if (clibIsIPv4Text(address) && address != "127.0.0.1") addresses << QString::fromStdString(address);
  return addresses.join(u',');
}

QString TerminalFacts::macaddress1() {
  QStringList addresses;
  for (const QString& adapter : adapterNames()) {
    const QString folder = "/sys/class/net/" + adapter;
    if (QFile::exists(folder + "/device") && systemFile(folder + "/operstate") == "up")
      addresses << hardwareAddressOf(adapter);
  }
  addresses.removeAll(QString());
  addresses.removeDuplicates();
  return addresses.join(u',');
}

QString TerminalFacts::macaddress() {
  QString addresses = macaddress1();
  for (const QString& adapter : adapterNames())
    if (addresses.isEmpty()) addresses = hardwareAddressOf(adapter);
  return addresses;
}

QString TerminalFacts::GetHardUUid() {
  const QUuid id = QUuid::fromRfc4122(QByteArray::fromHex(systemFile("/etc/machine-id").toLatin1()));
  return (id.isNull() ? systemFile("/sys/class/dmi/id/product_uuid") : id.toString(QUuid::WithoutBraces)).toUpper();
}

QString TerminalFacts::GetHardSerial() { return systemFile("/sys/class/dmi/id/product_serial"); }
QString TerminalFacts::GetMacIMEI2() { return systemFile("/sys/class/dmi/id/product_name").remove(u' '); }

// Rounded up: the kernel reports a little less than is installed.
int TerminalFacts::GetMemSize() {
  const qint64 pages = sysconf(_SC_PHYS_PAGES), pageSize = sysconf(_SC_PAGESIZE);
  return pages > 0 && pageSize > 0 ? int((pages * pageSize + kGibibyte - 1) / kGibibyte) : 0;
}

QString TerminalFacts::processorBrand() {
  return restOfLine(systemFile("/proc/cpuinfo"), "model name").section(u':', 1).trimmed();
}

int TerminalFacts::processorCount() { return int(std::max(0L, sysconf(_SC_NPROCESSORS_ONLN))); }

QString TerminalFacts::processorId() {
#if defined(__x86_64__) || defined(__i386__)
  unsigned eax = 0, ebx = 0, ecx = 0, edx = 0;
  if (__get_cpuid(1, &eax, &ebx, &ecx, &edx) && (eax || edx))
    return QString::asprintf("%08X%08X", qbswap(eax), qbswap(edx));
#endif
  return {};
}

QString TerminalFacts::GetHardDiskSerial() {
  const QString serial = GetHardDiskSerial2();
  return serial.startsWith("HDERR") ? QString() : serial;
}

QString TerminalFacts::GetHardDiskSerial2() {
  const QString disk = rootDiskFolder();
  const QString udev = "/run/udev/data/b" + systemFile(disk + "/dev");
  const std::pair<QString, QString> places[] = {
      {disk + "/device/serial", ""}, {disk + "/serial", ""}, {udev, "E:ID_SERIAL_SHORT="}, {udev, "E:ID_SERIAL="}};
  QString failure = "HDERR";
  for (const auto& [path, key] : places) {
    const QString content = disk.isEmpty() ? QString() : systemFile(path);
    QString serial = content.isNull() ? QString() : restOfLine(content, key);
    failure += QLatin1String(content.isNull() ? "00" : serial.isNull() ? "10" : "12");
    if (!serial.remove(u' ').isEmpty()) return serial;
  }
  return failure + u'0';
}

float TerminalFacts::GetHDDSize() {
  constexpr double sector = 512;
  const QString disk = rootDiskFolder();
  return disk.isEmpty() ? 0 : float(systemFile(disk + "/size").toDouble() * sector / kGibibyte);
}

QString TerminalFacts::fileSystemName() { return QString::fromLatin1(QStorageInfo::root().fileSystemType()); }

QString TerminalFacts::computerName() { return QString::fromStdString(GetComputerName()); }

QString TerminalFacts::GetUserName() {
  passwd entry{}, *found = nullptr;
  char texts[4096];
  getpwuid_r(geteuid(), &entry, texts, sizeof texts, &found);
  const QString full = found && entry.pw_gecos ? QString::fromUtf8(entry.pw_gecos).section(u',', 0, 0) : QString();
  return full.isEmpty() ? QString::fromStdString(::GetUserName()) : full;
}

QString TerminalFacts::systemText() {
  return QSysInfo::productType() + u' ' + VyrUtil::getSysInfo2(1) + u' ' + QSysInfo::productVersion();
}

QString TerminalFacts::GetCompileDate2() {
  return QLocale::c().toDate(QString(__DATE__).simplified(), "MMM d yyyy").toString(Qt::ISODate);
}

QString TerminalFacts::GetCompileTime() { return GetCompileDate2() + " " __TIME__; }
