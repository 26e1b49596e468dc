// The description of the user's machine that logins carry. `MachInfo` of syscfg.json chooses its form: 0 gives form 5,
// 1 form 7, 2 and 3 the engine's own record. A form is its number and 17 more fields, each ended by ";":
//
//         form 5                        form 7, where it differs
//    2    local address
//    3 4  computer name, user name
//    5    memory, "16 GB"
//    6    processor "*" count           the user's phone number
//    7    empty                         the board's serial number
//    8    system and version
//    9    internet address
//   10    hardware addresses
//   11    the board's serial number     the disk's serial number
//   12    model
//   13    the machine's UUID            broker code "_IMAC"
//   14    program version
//   15    the disk's serial number      build date
//   16    processor id
//   17    program name
//   18    local port of the connection
//
// Ask when the session is connected, and again after every reconnection: the text holds the connection's addresses.
#pragma once

#include <QString>

#include "bridge/terminal/machine_facts.h"

class SessionMgr;
class StoredValues;

// What a login says of itself.
struct TerminalCaller {
  QString phone{}, brokerCode{}, version{}, buildDate{};

  // This program with the user's bound phone.
  static TerminalCaller ofProgram(const QString& brokerCode);
};

// What the forms take from the engine's record of a session, whose fields are separated by ";".
struct ConnectionRecord {
  QString localAddress{}, addresses{}, hardwareAddresses{}, port{};

  static ConnectionRecord of(const QString& record);
};

class TerminalText : public TerminalFacts {
 public:
  TerminalText(SessionMgr& sessions, StoredValues& values) : m_sessions(sessions), m_values(values) {}
  TerminalText(const TerminalText&) = delete;
  TerminalText& operator=(const TerminalText&) = delete;

  // Gives the text, and leaves it with the session, whose login request carries it by itself. An unknown form gives
  // "ulmex".
  QString GetMachineInfo(const TerminalCaller& caller, int sessionType);
  QString GetMachineInfo(const TerminalCaller& caller, int sessionType, int flag);
  // Takes the address that the session's server saw as this machine's, and renews the text that the core asks the
  // program for. Gives that address; empty, with nothing changed, when there is none.
  QString adoptInternetAddress(int sessionType, const QString& brokerCode);

  // What the core holds for a session: the engine's record, the text form, and that form as the login sends it.
  QString GetUlmexMacInfo(int sessionType) const { return coreValue("MachineInfo", sessionType); }
  QString GetUlmexMacInfo2(int sessionType) const { return coreValue("MobMachineInfo", sessionType); }
  QString GetUlmexMacInfo3(int sessionType) const { return coreValue("MobileMachineInfoFmt", sessionType); }

  QString GetEthernetIp(int sessionType) const;
  // As the session's server saw us, "address,port"; else what `SetInterNetIp` was given.
  QString GetSessionInternetIp(int sessionType) const;
  QString GetInternetIP(int sessionType) const { return GetSessionInternetIp(sessionType).section(u',', 0, 0); }
  QString GetInterNetIp() const;  // of the quote session

 private:
  QString coreValue(const char* key, int sessionType) const;
  void setCoreValue(const char* key, const QString& text, int sessionType);

  SessionMgr& m_sessions;
  StoredValues& m_values;
};
