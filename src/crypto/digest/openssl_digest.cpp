#include "crypto/digest/openssl_digest.h"

#include <openssl/evp.h>

#include <array>
#include <new>

namespace crypto {
namespace {

// Looking an algorithm up costs more than a short digest: each is looked up once.
const EVP_MD* algorithm(DigestKind kind) {
  static const std::array<const EVP_MD*, 7> algorithms = [] {
    std::array<const EVP_MD*, 7> found{};
    const char* const names[] = {"MD5", "SHA1", "SHA224", "SHA256", "SHA384", "SHA512", "SM3"};
    for (std::size_t i = 0; i < found.size(); ++i) found[i] = EVP_MD_fetch(nullptr, names[i], nullptr);
    return found;
  }();
  return algorithms[std::size_t(kind)];
}

}  // namespace

void OpenSslDigest::Free::operator()(evp_md_ctx_st* context) const { EVP_MD_CTX_free(context); }

OpenSslDigest::OpenSslDigest(DigestKind kind) : kind_(kind), context_(EVP_MD_CTX_new()) { restart(); }

void OpenSslDigest::restart() {
  // With the algorithm in the library only memory can fail here.
  if (!context_ || EVP_DigestInit_ex2(context_.get(), algorithm(kind_), nullptr) != 1) throw std::bad_alloc();
}

void OpenSslDigest::update(Bytes data) { EVP_DigestUpdate(context_.get(), data.data(), data.size()); }

void OpenSslDigest::finish(std::uint8_t* digest) {
  EVP_DigestFinal_ex(context_.get(), digest, nullptr);
  restart();
}

std::size_t OpenSslDigest::size() const { return std::size_t(EVP_MD_get_size(algorithm(kind_))); }

}  // namespace crypto
