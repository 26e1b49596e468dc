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
};

// Real adapters first, those with an address before the others; bridges, tunnels and loopback last.
std::vector<NetAdapter> GetNetAdapterList();

// The hardware address of the adapter that has this address; else that of the first real one; else a made-up one.
HardwareAddress GetLocalMacForIP(const IPADDR& address);
