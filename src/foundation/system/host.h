// What the program tells servers about this machine.
#pragma once

#include <string>
#include <vector>

#include "foundation/address/hardware_address.h"
#include "foundation/address/ip_address.h"

std::string GetComputerName();
// The login name of the user that the program runs for.
std::string GetUserName();
std::string GetOSName();

struct NetAdapter {
  enum Type { ethernet = 6, loopback = 24 };
  Type type = ethernet;
  int index = 0;  // position in which the system names it
  std::string name;
  HardwareAddress hardwareAddress;
  std::vector<std::string> addresses;  // at most five, each once
  bool isDevice = false;               // hardware, unlike bridges, tunnels and loopback
};

// The adapters that have an address: devices first, then bridges and tunnels, loopback last.
std::vector<NetAdapter> GetNetAdapterList();

// The hardware address of the adapter that has this address; else that of the first real one; else a made-up one.
HardwareAddress GetLocalMacForIP(const IPADDR& address);
