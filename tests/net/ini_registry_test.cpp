#include <gtest/gtest.h>

#include "net/ini_registry.h"
#include "support/test_folders.h"

TEST(IniRegistry, KeepsValuesByKeyAndScope) {
  const TestFolders folders;
  CRegistry user(CRegistry::Scope::user), machine(CRegistry::Scope::machine);
  struct Case {
    const char *key, *file;
  };
  for (const auto& [key, file] : {Case{"Company\\Product/2\\x", "Company-Product-2-x.cu.ini"},
                                  {"alone", "alone-Unknown Product.cu.ini"},
                                  {"/p", "Unknown Company-p.cu.ini"}}) {
    user.SetAppKey(key);
    EXPECT_EQ(user.fileName(), file);
  }
  const std::string bytes("\x00\xFF=;\r\n", 6);
  EXPECT_TRUE(user.WriteBinary("PKI", "SKEY-1-2", std::as_bytes(std::span(bytes))));
  EXPECT_EQ(user.ReadBinary("PKI", "SKEY-1-2"), bytes);
  EXPECT_EQ(user.ReadBinaryFixed("PKI", "SKEY-1-2", 6), bytes);
  EXPECT_FALSE(user.ReadBinaryFixed("PKI", "SKEY-1-2", 5));
  EXPECT_FALSE(machine.ReadBinary("PKI", "SKEY-1-2"));
  EXPECT_TRUE(user.WriteString("PKI", "odd", "ABC"));
  EXPECT_FALSE(user.ReadBinary("PKI", "odd"));
}
