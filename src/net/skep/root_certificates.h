// The public keys that servers' keys are signed with, by name. A certificate file is the bare key.
#pragma once

#include <cstdint>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace net {

struct RootCertificate {
  std::string name;
  uint32_t publicKeyType = 0;
  uint32_t hashType = 7;  // SHA-512
  std::string key{};      // 1024 bytes, filled up with zero bytes; none for a file that can't be used
};

// Any thread may call.
class RootCertificates {
 public:
  // False without a key, for one of more than 1024 bytes, and for one whose signatures of such short digests can be
  // forged.
  bool AppendRootCert(std::string_view name, uint32_t publicKeyType, uint32_t hashType, std::string_view key);
  // Named after the file, up to its first dot.
  bool AppendRootCertFromFile(const std::string& path);
  // Every *.pfx of a folder, in any letter case. One that can't be used is kept without a key, behind the good ones,
  // and no signature passes it: whoever installed it wants its servers checked.
  void AppendRootCertsFromDir(const std::string& folder);

  // The first one of the name, in any letter case.
  std::optional<RootCertificate> FindRootCert(std::string_view name) const;
  // Whether the certificate's owner signed the data. When there is no such certificate, only data without a signature
  // passes: a caller that insists on one looks for it first.
  bool VerifyWithRootCert(std::string_view name, std::string_view data, std::string_view signature) const;

 private:
  mutable std::mutex lock_;  // guards what follows
  std::vector<RootCertificate> certificates_;
};

}  // namespace net
