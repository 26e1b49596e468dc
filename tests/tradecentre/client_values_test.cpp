// The parameters of a call, and what is told about the terminal.
#include <gtest/gtest.h>

#include "support/test_folders.h"
#include "tradecentre/identifier_files.h"
#include "tradecentre/parameter_set.h"

using namespace tradecentre;

TEST(ParameterSet, IsFullAt4096BytesUntilItIsCleared) {
  CTcParameterSet set;
  ASSERT_TRUE(set.SetDword(1, 7) && set.SetString(2, std::string(4072, 'x')));  // 4095 bytes
  // Setting an identifier again replaces its value: a byte in place of the dword frees 3 bytes, so
  // 4075 characters again make 4095.
  EXPECT_TRUE(set.SetByte(1, 200) && set.SetString(2, std::string(4075, 'y')));
  EXPECT_EQ(set.GetInt(1), 200);
  // One character more would make 4096. From then on even an empty string is refused, and a copy
  // takes the overflow along.
  EXPECT_FALSE(set.SetString(2, std::string(4076, 'z')));
  EXPECT_FALSE(set.SetString(2, ""));
  EXPECT_TRUE(CTcParameterSet(set).IsOverflow());
  set.Clear();
  EXPECT_TRUE(set.SetString(2, "12abc") && set.SetBytes(3, "12", false, true));
  // Text is read up to its first non-digit, so "12abc" gives 12. Bytes give 0, not the default 5,
  // which stands for a missing value.
  EXPECT_EQ(std::tuple(set.GetInt(2), set.GetInt(3, 5), set.GetInt(4, 5)), std::tuple(12, 0, 5));
}

TEST(MachineInfo, HasAll29FieldsWithOrWithoutConnection) {
  const MachineFacts machine{
      .computerName = "pc", .memory = "64M", .ipv4Addresses = "10.0.0.1", .ipv6Addresses = "::1", .program = "vyr"};
  EXPECT_EQ(machineInfoText(machine, {}, {}), ";pc;;64M;;;;10.0.0.1;;;;;;;;;;;;;;;;;;;vyr;;");
  const ConnectionFacts connection{.endpoint = "a,1-b,2",
                                   .localAddress = clibParseIP("fe80::1"),
                                   .internetAddress = "1.2.3.4",
                                   .internetPort = "5",
                                   .proxy = "p"};
  // An IPv6 local address puts the machine's IPv6 address into the eighth field. The JSON text
  // overrides the computer name, and its null leaves a field empty.
  EXPECT_EQ(machineInfoText(machine, connection, R"({"OSComputerName":"mine","Macs":null,"DiskSns":"d"})"),
            "fe80::1;mine;;64M;;;;::1;;d;;;1.2.3.4;;;;;;;;;p;a,1-b,2;;;5;vyr;;");
}

TEST(MachineInfo, FillsAFormWithIdentifiersThatLast) {
  const TestFolders folders;
  MachineFacts first, again{.ipv4Addresses = "10.0.0.1"};
  loadIdentifiers(first);
  loadIdentifiers(again);
  ASSERT_FALSE(first.guid.empty() || first.deviceGuid == first.installationGuid);
  // The expected identifiers are those of the first load, so the second must find the same ones.
  // An unknown placeholder such as [MTYPE] stays as it is.
  EXPECT_EQ(
      filledMachineInfo("[MTYPE];[IP];[IP];[MemInfo];[Guid];[DevGuid];[InstGuid]", again, {}, R"({"MemInfo":8192})"),
      "[MTYPE];10.0.0.1;10.0.0.1;8192;" + first.guid + ';' + first.deviceGuid + ';' + first.installationGuid);
}
