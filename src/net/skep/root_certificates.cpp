/*
 * Keeps a list of named root keys and checks signatures with them. Keys come singly, from a file
 * or from a folder of pfx files, and pass the same checks in AppendRootCert before they are
 * stored. A file from a folder that fails still leaves an entry with its name, which changes how
 * VerifyWithRootCert treats that name. One lock guards the list; lookups return copies, so
 * signatures are checked without holding it.
 */
#include "net/skep/root_certificates.h"

#include <algorithm>
#include <utility>

#include "crypto/digest/digest_by_id.h"
#include "crypto/publickey/public_key.h"
#include "foundation/diagnostics/log_file.h"
#include "foundation/system/files.h"
#include "foundation/system/path_texts.h"
#include "foundation/text/fields.h"

namespace net {
namespace {

// The longest key that is taken, and the length to which each stored key is filled up.
constexpr size_t kKeyBlock = 1024;

// Keys of type 0 have their public exponent after the modulus, with zero bytes in front. With the exponent 3 anybody
// can make a block that deciphers to the text of a digest of up to 20 bytes and something after it, which isn't read.
bool canBeForged(uint32_t publicKeyType, uint32_t hashType, std::string_view key) {
  constexpr size_t kExponent = 132, kExponentSize = 128, kShortDigest = 20;
  // The exponent takes bytes 132 to 259, so a key under 260 bytes has no complete one and isn't
  // judged here.
  if (publicKeyType != 0 || key.size() < kExponent + kExponentSize) return false;
  const std::string_view exponent = key.substr(kExponent, kExponentSize);
  // True only for the exponent 3: the last byte is 3 and the 127 before it are zero.
  if (exponent.back() != 3 || exponent.find_first_not_of('\0') != kExponentSize - 1) return false;
  THashRender digest;
  // An unknown digest counts as a short one. A digest of 20 bytes is refused, one of 32 passes.
  return !digest.SetAlgorithm(hashType) || digest.DigestSize() <= kShortDigest;
}

// Cuts at the first dot, not the last: "root.v2.pfx" gives "root". A name that starts with a dot
// gives an empty text, which both callers reject.
std::string nameOfFile(const std::string& path) {
  const std::string name = clibGetFileName(path);
  return name.substr(0, name.find('.'));
}

}  // namespace

bool RootCertificates::AppendRootCert(std::string_view name, uint32_t publicKeyType, uint32_t hashType,
                                      std::string_view key) {
  if (key.empty() || key.size() > kKeyBlock || canBeForged(publicKeyType, hashType, key)) return false;
  RootCertificate certificate{std::string(name), publicKeyType, hashType, std::string(key)};
  // Fills up with zero bytes, after the checks above have seen the key's real length.
  certificate.key.resize(kKeyBlock);
  const std::lock_guard guard(lock_);
  certificates_.push_back(std::move(certificate));
  return true;
}

bool RootCertificates::AppendRootCertFromFile(const std::string& path) {
  const std::string name = nameOfFile(path);
  const std::optional<std::string> key = foundation::readFile(path, kKeyBlock);
  return !name.empty() && key && AppendRootCert(name, 0, RootCertificate{}.hashType, *key);
}

void RootCertificates::AppendRootCertsFromDir(const std::string& folder) {
  const std::string start = folder.ends_with('/') ? folder : folder + "/";
  // Added after the loop, so they stand behind the usable keys of this folder; FindRootCert takes
  // the first match and prefers a usable key of the same name.
  std::vector<RootCertificate> unusable;
  for (const foundation::FoundFile& file : foundation::findFiles(start + "*")) {
    const std::string name = nameOfFile(file.name);
    if (name.empty() || !equalsIgnoringCase(clibGetFileExt(file.name), "pfx")) continue;
    if (AppendRootCertFromFile(start + file.name)) continue;
    XLog::shared().write(1, "A root certificate can't be used, and its servers may be refused: " + start + file.name);
    unusable.push_back({.name = name});
  }
  const std::lock_guard guard(lock_);
  certificates_.insert(certificates_.end(), unusable.begin(), unusable.end());
}

std::optional<RootCertificate> RootCertificates::FindRootCert(std::string_view name) const {
  const std::lock_guard guard(lock_);
  const auto found = std::ranges::find_if(
      certificates_, [name](const RootCertificate& certificate) { return equalsIgnoringCase(certificate.name, name); });
  return found == certificates_.end() ? std::nullopt : std::optional(*found);
}

bool RootCertificates::VerifyWithRootCert(std::string_view name, std::string_view data,
                                          std::string_view signature) const {
  const std::optional<RootCertificate> root = FindRootCert(name);
  // Without an entry for the name, only an empty signature passes. An entry left by an unusable
  // file counts as found, so its name goes on to pkVerifyDigest instead.
  if (!root) return signature.empty();
  return pkVerifyDigest(data, signature, root->publicKeyType, root->key, int(root->hashType));
}

}  // namespace net
