// Who a client says that it is.
#pragma once

#include <cstdint>
#include <string>

// A value: clients replace theirs whole, so that whoever holds one reads it without a lock. Texts are GBK, cut to their
// largest length. The password isn't here: the client keeps it masked.
struct CTAIdentity {
  static constexpr std::size_t kShortText = 15, kLongText = 63;

  std::string device, buildName;  // short
  std::uint16_t clientType = 0;
  std::uint32_t clientVer = 0;  // build << 16 | major << 8 | minor
  std::uint16_t entryPointId = 0;
  std::uint8_t persistentFlag = 1;
  std::uint8_t encryptLv = 2;  // 0 plain, 1 the transport key, 2 a session key
  bool weakAlgoRirm = true;    // a random transport key for each connection
  std::uint8_t idealPkiType = 0;
  std::string oemName, loginId, uniqueName;  // long
};
