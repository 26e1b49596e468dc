#include <gtest/gtest.h>
#include <netinet/in.h>

#include "foundation/address/hardware_address.h"
#include "foundation/address/ip_address.h"
#include "foundation/system/host.h"

TEST(IpAddress, ReadsAndPrintsBothKinds) {
  const struct {
    const char* text;
    const char* printed;
  } cases[] = {{"1.2.3.4", "1.2.3.4"},
               {" 1.2.3.4:443", "1.2.3.4"},
               {"10.0.0.256", "10.0.0.0"},
               {"1.2.3", "0.0.0.0"},
               {"1.2.3.4.5", "0.0.0.0"},
               {"1.2.3.x", "0.0.0.0"},
               {"", "0.0.0.0"},
               {"name", "0.0.0.0"},
               {"::1", "127.0.0.1"},
               {"FE80::0001%eth0", "fe80::1"},
               {"1::", "1::"},
               {"1:0:2:3:4:5:6:7", "1::2:3:4:5:6:7"},
               {"1:0:0:2:0:0:0:3", "1:0:0:2::3"},
               {"::ffff:1.2.3.4", "::ffff:102:304"},
               {"1:2:3:4:5:6:7:8:9", "0.0.0.0"}};
  for (const auto& [text, printed] : cases) EXPECT_EQ(clibIPToText(clibParseIP(text)), printed) << text;
}

TEST(IpAddress, KnowsWhatCanBeReachedFromEverywhere) {
  for (const char* text : {"8.8.8.8", "8.8.8.255", "172.32.0.1", "192.169.0.1", "2001:db8::1"})
    EXPECT_TRUE(clibIsPublicIP(clibParseIP(text))) << text;
  for (const char* text : {"0.1.2.3", "10.1.1.1", "127.0.0.1", "::1", "169.1.2.3", "172.16.0.1", "172.31.255.255",
                           "192.168.1.1", "255.255.255.255", "fe80::1", "fec0::1", "fd00::1"})
    EXPECT_FALSE(clibIsPublicIP(clibParseIP(text))) << text;
}

TEST(IpAddress, PassesThroughTheSystemsForm) {
  for (const char* text : {"1.2.3.4", "fe80::1"}) {
    sockaddr_storage system{};
    const socklen_t length = clibIPToSockAddr(clibParseIP(text), 443, AF_UNSPEC, system);
    EXPECT_EQ(length, system.ss_family == AF_INET ? sizeof(sockaddr_in) : sizeof(sockaddr_in6));
    const auto* address = reinterpret_cast<const sockaddr*>(&system);
    EXPECT_EQ(clibIPToText(clibSockAddrToIP(address)), text);
    EXPECT_EQ(clibGetSockAddrPort(address), 443);
  }
}

TEST(HardwareAddress, ReadsBothForms) {
  const HardwareAddress address = clibMacFromIPv4({10, 0, 0, 1});
  EXPECT_EQ(clibMacToText(address), "FFF00A000001");
  EXPECT_EQ(clibParseMac("fff00a000001"), address);
  EXPECT_EQ(clibParseMac("FF:F0:0A:00:00:01"), address);
  for (const char* text : {"", "FF:F0", "GGF00A000001"}) EXPECT_TRUE(clibParseMac(text).isNone()) << text;
  EXPECT_EQ(clibMacToText(clibRandomMac()).substr(0, 4), "FFE0");
}

TEST(Host, AlwaysHasAnAddressToShow) {
  EXPECT_FALSE(GetUserName().empty());
  EXPECT_EQ(GetOSName(), "Linux");
  EXPECT_FALSE(GetLocalMacForIP(clibParseIP("127.0.0.1")).isNone());
  bool behindLoopback = false;
  for (const NetAdapter& adapter : GetNetAdapterList()) {
    EXPECT_FALSE(adapter.addresses.empty()) << adapter.name;
    EXPECT_FALSE(behindLoopback) << adapter.name;
    behindLoopback = adapter.type == NetAdapter::loopback;
  }
}
