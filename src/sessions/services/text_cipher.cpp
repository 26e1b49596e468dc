#include "sessions/services/text_cipher.h"

#include "crypto/cipher/blowfish.h"
#include "crypto/hex.h"
#include "foundation/config/keys.h"
#include "foundation/diagnostics/log_file.h"
#include "foundation/text/base64.h"
#include "ix/record.h"

using vyr::numberAt;
using vyr::textAt;

namespace {

constexpr std::string_view kPasswordRecord = "TradeCrypto";

vyr::Values encipheredText(const std::string& text, bool asHex) {
  constexpr std::size_t kLongest = 1023, kBlock = 8;
  const auto key = foundation::Keys().find("ScreenTextKey");
  std::string data = (text + "_end").substr(0, kLongest);
  data.resize(data.size() / kBlock * kBlock + kBlock);
  if (!key || !CBlowfish(*key).Encrypt(data)) return {};
  return {asHex ? crypto::upperHex(data) : clibBase64Encode(data)};
}

}  // namespace

std::int32_t CCryptoService::Set(std::string_view key, const vyr::Values& arguments) {
  if (key == "TradeCrypto") return keepPassword(textAt(arguments, 0), textAt(arguments, 1)) ? 0 : 1;
  return key == "BlowfishKey" || key == "OtherCrypto" ? 0 : CDataServiceBase::Set(key, arguments);
}

vyr::Values CCryptoService::Get(std::string_view key, const vyr::Values& arguments) {
  if (key == "TradeCrypto") return passwordOf(textAt(arguments, 0), numberAt(arguments, 1) == 1);
  if (key == "BlowfishCrypto") return encipheredText(textAt(arguments, 0), numberAt(arguments, 1) != 0);
  return {};
}

// The former password is always removed: it must not be mistaken for a new one that couldn't be stored.
bool CCryptoService::keepPassword(const std::string& clientId, std::string_view password) {
  const std::lock_guard held(recordsLock_);
  records_.erase(clientId);
  if (password.empty()) return true;
  CIXCommon record;
  record.CreateStructToNodeWrite(kPasswordRecord, 512);
  record.ModifyPkgOpt(ix::option::keys, 0);
  if (!record.SetItemValue("ClientID", clientId) || !record.SetItemValue("PWD", password, true) || !record.AddEOL() ||
      !record.SetEOR()) {
    XLog::shared().write(1, "A password can't be enciphered");
    return false;
  }
  records_[clientId] = record.GetBuffer();
  return true;
}

vyr::Values CCryptoService::passwordOf(const std::string& clientId, bool plain) {
  const std::lock_guard held(recordsLock_);
  const auto kept = records_.find(clientId);
  CIXCommon record;
  if (kept == records_.end() || !record.CreateStructToHostRead(kPasswordRecord, kept->second) || !record.MoveToLine(1))
    return {};
  const auto password = record.GetItemValueByKey("PWD", plain);
  return password ? vyr::Values{std::string(password->view())} : vyr::Values{};
}
