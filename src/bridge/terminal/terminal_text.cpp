#include "bridge/terminal/terminal_text.h"

#include <QCoreApplication>

#include "bridge/core_text.h"
#include "bridge/servers/host_information.h"
#include "bridge/session_kinds.h"
#include "bridge/session_manager.h"
#include "bridge/stored_values.h"
#include "sessions/session.h"
#include "settings/machine_facts.h"

namespace {

enum TerminalForm { form5 = 0, form7 = 1, engineRecord = 2, engineRecordToo = 3 };

// What doesn't change while the program runs.
struct LastingFacts {
  using Facts = TerminalFacts;
  QString uuid = Facts::GetHardUUid(), boardSerial = Facts::GetHardSerial(), model = Facts::GetMacIMEI2();
  QString addresses = Facts::getip(), hardwareAddresses = Facts::macaddress();
  QString diskSerial = Facts::GetHardDiskSerial2(), fileSystem = Facts::fileSystemName();
  QString diskSize = QString::number(Facts::GetHDDSize(), 'f', 1) + " GB";
  QString memory = QString::number(Facts::GetMemSize()) + " GB";
  QString processor = Facts::processorBrand() + u'*' + QString::number(Facts::processorCount());
  QString processorId = Facts::processorId(), system = Facts::systemText();
};

const LastingFacts& lastingFacts() {
  static const LastingFacts facts;
  return facts;
}

// No value may contain a separator that would add a field to a form or end a text of the item record.
QString terminalField(QString value) {
  value.removeIf([](QChar each) { return each < u' ' || each == u';' || each == u'"' || each == u'\\'; });
  return value;
}

QString withoutPlaceholders(const QString& list, const QStringList& placeholders) {
  QStringList items = list.split(u',', Qt::SkipEmptyParts);
  items.removeIf([&](const QString& item) { return placeholders.contains(item); });
  items.removeDuplicates();
  return items.join(u',');
}

// The values that the engine puts into its record in place of its own, as one line of JSON.
QString itemRecord(const ConnectionRecord& connection) {
  const LastingFacts& facts = lastingFacts();
  const std::pair<QString, QString> items[] = {
      {"OSComputerName", TerminalFacts::computerName()},
      {"OSUserName", TerminalFacts::GetUserName()},
      {"MemInfo", facts.memory},
      {"CpuInfo", facts.processor},
      {"CpuId", facts.processorId},
      {"OSVer", facts.system},
      {"Ip", connection.addresses},
      {"Macs", facts.hardwareAddresses.isEmpty() ? connection.hardwareAddresses : facts.hardwareAddresses},
      {"DiskSns", facts.diskSerial},
      {"Guid", facts.uuid},
      {"FileSystemName", facts.fileSystem},
      {"SystemDriverSize", facts.diskSize},
      {"DevGuid", facts.boardSerial},
      {"AMWTagInfo", QCoreApplication::applicationName()},
      {"SerialNumber", facts.diskSerial}};
  QStringList pairs;
  for (const auto& [key, value] : items)
    if (key != "CpuId" || !value.isEmpty()) pairs << QString("\"%1\":\"%2\"").arg(key, terminalField(value));
  return u'{' + pairs.join(u',') + u'}';
}

QString textForm(bool isForm7, const TerminalCaller& caller, const ConnectionRecord& connection,
                 const QString& internetAddress) {
  const LastingFacts& facts = lastingFacts();
  const QString fields[] = {QString::number(isForm7 ? 7 : 5),
                            connection.localAddress.isEmpty() ? facts.addresses : connection.localAddress,
                            TerminalFacts::computerName(),
                            TerminalFacts::GetUserName(),
                            facts.memory,
                            isForm7 ? caller.phone : facts.processor,
                            isForm7 ? facts.boardSerial : QString(),
                            facts.system,
                            internetAddress,
                            facts.hardwareAddresses,
                            isForm7 ? facts.diskSerial : facts.boardSerial,
                            facts.model,
                            isForm7 ? caller.brokerCode + "_IMAC" : facts.uuid,
                            caller.version,
                            isForm7 ? caller.buildDate : facts.diskSerial,
                            facts.processorId,
                            QCoreApplication::applicationName(),
                            connection.port};
  QString text;
  for (const QString& field : fields) text += terminalField(field) + u';';
  return text;
}

}  // namespace

TerminalCaller TerminalCaller::ofProgram(const QString& brokerCode) {
  return {VyrUtil::GetBindPhone(), brokerCode, QCoreApplication::applicationVersion(),
          TerminalFacts::GetCompileDate2()};
}

ConnectionRecord ConnectionRecord::of(const QString& record) {
  constexpr int localAddress = 0, addresses = 7, hardwareAddresses = 8, endpoints = 22, internetPort = 25;
  const QStringList fields = record.split(u';');
  const QString afterLocalAddress = fields.value(endpoints).section(u',', 1);  // of "address,port-address,port"
  return {fields.value(localAddress), withoutPlaceholders(fields.value(addresses), {"127.0.0.1", "0.0.0.0"}),
          withoutPlaceholders(fields.value(hardwareAddresses), {"000000000000"}),
          afterLocalAddress.contains(u'-') ? afterLocalAddress.section(u'-', 0, 0) : fields.value(internetPort)};
}

QString TerminalText::GetMachineInfo(const TerminalCaller& caller, int sessionType) {
  return GetMachineInfo(caller, sessionType, int(m_sessions.core().GetMachFlag()));
}

QString TerminalText::GetMachineInfo(const TerminalCaller& caller, int sessionType, int flag) {
  setCoreValue("MachineInfoItem", "{}", sessionType);  // else the record repeats the addresses of the last connection
  setCoreValue("MachineInfoItem", itemRecord(ConnectionRecord::of(GetUlmexMacInfo(sessionType))), sessionType);
  const QString record = GetUlmexMacInfo(sessionType);
  if (flag == engineRecord || flag == engineRecordToo) return record;
  if (flag != form5 && flag != form7) return "ulmex";
  const QString text = textForm(flag == form7, caller, ConnectionRecord::of(record), GetInterNetIp());
  setCoreValue("MobMachineInfo", text, sessionType);
  return text;
}

QString TerminalText::adoptInternetAddress(int sessionType, const QString& brokerCode) {
  const QString address = GetInternetIP(sessionType);
  if (address.isEmpty()) return {};
  m_values.SetInterNetIp(address);
  QString text = GetMachineInfo(TerminalCaller::ofProgram(brokerCode), SessionType::quotes);
  m_sessions.appInfo().setMachineInfo(coreText(text.replace("***wwipreplaceflag****", GetInterNetIp())));
  return address;
}

QString TerminalText::GetEthernetIp(int sessionType) const {
  const auto session = m_sessions.session(sessionType);
  return session ? screenText(session->GetEthernetIp()) : QString();
}

QString TerminalText::GetSessionInternetIp(int sessionType) const {
  const auto session = m_sessions.session(sessionType);
  const QString seen = session ? screenText(session->GetInternetIp()) : QString();
  return seen.isEmpty() ? m_values.InterNetIp() : seen;
}

QString TerminalText::GetInterNetIp() const { return GetSessionInternetIp(SessionType::quotes); }

// For a session that isn't open, the core would return another session's value.
QString TerminalText::coreValue(const char* key, int sessionType) const {
  if (!m_sessions.session(sessionType)) return {};
  return screenText(vyr::textAt(m_sessions.core().GetV(key, {sessionName(sessionType)}), 0));
}

void TerminalText::setCoreValue(const char* key, const QString& text, int sessionType) {
  if (m_sessions.session(sessionType)) m_sessions.core().SetV(key, {coreText(text), sessionName(sessionType)});
}
