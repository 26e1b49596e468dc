// "CryptoSvr": keeps trading passwords in memory as enciphered fields of records, and enciphers texts for the screens.
//
//   Set "TradeCrypto"     client id, password; an empty one forgets the client
//   Get "TradeCrypto"     client id, 1 for the plain password or 0 for the enciphered field; nothing for a stranger
//   Get "BlowfishCrypto"  text, 1 for hexadecimal digits or 0 for base64; nothing without the key `ScreenTextKey`
//
// "BlowfishKey" and "OtherCrypto" are accepted and change nothing.
#pragma once

#include <map>

#include "sessions/core.h"

class CCryptoService final : public CDataServiceBase {
 public:
  CCryptoService(const std::shared_ptr<vyr::mobile::IMBClient>& client, vyr::mobile::IAppCore& core)
      : CDataServiceBase(client, core, "CryptoSvr", 0) {}

  std::int32_t Set(std::string_view key, const vyr::Values& arguments = {}) override;
  vyr::Values Get(std::string_view key, const vyr::Values& arguments = {}) override;

 private:
  bool keepPassword(const std::string& clientId, std::string_view password);
  vyr::Values passwordOf(const std::string& clientId, bool plain);

  std::mutex recordsLock_;
  std::map<std::string, std::string> records_;  // by client id
};
