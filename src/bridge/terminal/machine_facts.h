// What describes this machine to brokers, who must record where an order comes from. Everything is read from the
// system's files and calls, without special rights; what can't be read is empty or 0.
#pragma once

#include <QString>

class TerminalFacts {
 public:
  // --- network: lists are joined with "," ---
  static QString getip();        // IPv4 addresses, without 127.0.0.1
  static QString macaddress1();  // of the network cards that are up, such as "0A1B2C3D4E5F"
  static QString macaddress();   // the same; without such a card, that of the first adapter of any kind

  // --- hardware ---
  static QString GetHardUUid();
  static QString GetHardSerial();  // the board's; most systems show it to the super-user only
  static QString GetMacIMEI2();    // the model, without blanks
  static int GetMemSize();         // GiB
  static QString processorBrand();
  static int processorCount();
  static QString processorId();  // 16 hexadecimal digits on x86

  // --- the disk of the root file system ---
  static QString GetHardDiskSerial();
  // Without a serial number: "HDERR", two digits for each of four places (could be read; 0 no entry, 2 empty), "0".
  static QString GetHardDiskSerial2();
  static float GetHDDSize();  // GiB
  static QString fileSystemName();

  // --- system and program ---
  static QString computerName();
  static QString GetUserName();      // the full name, else the login name
  static QString systemText();       // "debian Linux 12"
  static QString GetCompileDate2();  // "2024-01-03"
  static QString GetCompileTime();   // "2024-01-03 14:42:32"
};
