#include "formula/engine/storage/source_protection.h"

#include "crypto/digest/password_key.h"
#include "crypto/secure_random.h"
#include "formula/engine/storage/gs_blowfish.h"
#include "foundation/text/base64.h"

namespace formula {
namespace {

constexpr char kMark = '\x01';
constexpr std::size_t kSaltSize = 4, kCheckSize = 15;
constexpr int kRounds = 10000;

std::string checkText(std::string_view password, std::string_view salt) {
  const std::string key = clibBase64Encode(crypto::passwordKey(password, salt, kRounds));
  return kMark + std::string(salt) + key.substr(0, kCheckSize);
}

}  // namespace

void protectSource(tag_INDEXINFO& record) {
  if (record.lpszPassword.IsEmpty()) return;
  if (record.lpszPassword[0] != kMark)
    record.lpszPassword = TClibStr(checkText(record.lpszPassword, crypto::secureRandomText(kSaltSize)));
  record.nDelStatus |= tag_INDEXINFO::kProtected;
  EncryptFormulaSource(record);
}

std::string sealSource(std::string_view source, std::string_view checkText) {
  std::string bytes(source);
  bytes.resize((bytes.size() + 7) / 8 * 8);
  CBlowfish cipher;
  GsBlowfish::Init(cipher, checkText);
  GsBlowfish::EncryptBuffer(cipher, bytes);
  return clibBase64Encode(bytes);
}

std::string openSource(std::string_view sealed, std::string_view checkText) {
  std::string bytes = clibBase64Decode(sealed);
  CBlowfish cipher;
  GsBlowfish::Init(cipher, checkText);
  if (!GsBlowfish::DecryptBuffer(cipher, bytes)) return {};
  return bytes.substr(0, bytes.find('\0'));
}

}  // namespace formula

void EncryptFormulaSource(tag_INDEXINFO& record) {
  if (record.lpszPassword.IsEmpty() || record.lpszDefTxt.IsEmpty()) return;
  record.sealedSource = std::exchange(record.lpszDefTxt, {});
}

void DecryptFormulaSource(tag_INDEXINFO& record) {
  if (record.lpszPassword.IsEmpty() || record.sealedSource.IsEmpty()) return;
  record.lpszDefTxt = std::exchange(record.sealedSource, {});
}

bool CheckFormulaPassword(const tag_INDEXINFO& record, std::string_view entered) {
  const std::string_view stored = record.lpszPassword;
  if (stored.size() != 1 + formula::kSaltSize + formula::kCheckSize || stored[0] != formula::kMark) return false;
  return formula::checkText(entered, stored.substr(1, formula::kSaltSize)) == stored;
}
