/*
 * Loads a library from the program's resources after checking its signature, and gives the address
 * of one exported symbol. `loadSignedLibrary` reads the file once; the same bytes go through
 * `isSigned` and then into `loadChecked`, so the check holds for what is loaded. Each step that
 * fails ends the work with a null address and a reason.
 */
#include "foundation/system/signed_library.h"

#include <dlfcn.h>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <sys/mman.h>
#include <unistd.h>

#include <memory>

#include "crypto/secure_random.h"
#include "foundation/config/keys.h"
#include "foundation/system/directories.h"
#include "foundation/system/files.h"

namespace foundation {
namespace {

std::string installedFile(const std::string& path) {
  return readFile(appDirectories().resources() + "/" + path).value_or("");
}

// The setting is a path below the resources; one with ".." in it is refused, since it could lead
// out of them.
std::string signerKey() {
  const auto file = Keys().find("Plugins", "SignerKeyFile");
  return file && file->find("..") == std::string::npos ? installedFile(*file) : "";
}

// Text that holds no readable public key leaves `key` null, and the answer is false.
bool isSigned(const std::string& content, const std::string& signature, const std::string& pem) {
  const auto bytes = [](const std::string& text) { return reinterpret_cast<const unsigned char*>(text.data()); };
  const std::unique_ptr<BIO, decltype(&BIO_free)> source(BIO_new_mem_buf(pem.data(), int(pem.size())), BIO_free);
  const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(
      PEM_read_bio_PUBKEY(source.get(), nullptr, nullptr, nullptr), EVP_PKEY_free);
  const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> check(EVP_MD_CTX_new(), EVP_MD_CTX_free);
  // No digest is named: Ed25519 allows none, and for RSA the library takes its default. Ed25519
  // also needs the whole content in one call. Errors may be negative, so only 1 counts as a match.
  return key && check && EVP_DigestVerifyInit(check.get(), nullptr, nullptr, nullptr, key.get()) == 1 &&
         EVP_DigestVerify(check.get(), bytes(signature), signature.size(), bytes(content), content.size()) == 1;
}

// Loads the very bytes that were checked, not the file, which could have changed since. The descriptor stays open:
// the system knows a library by its path.
void* loadChecked(const std::string& library, const char* exported) {
  const int copy = memfd_create("plug-in", MFD_CLOEXEC);
  if (copy < 0) return nullptr;
  // A short write counts as a failure, so that no cut library is loaded.
  const bool isWritten = write(copy, library.data(), library.size()) == ssize_t(library.size());
  void* handle =
      isWritten ? dlopen(("/proc/self/fd/" + std::to_string(copy)).c_str(), RTLD_NOW | RTLD_GLOBAL) : nullptr;
  // Here nothing was loaded, so the descriptor can go. After a success its number mustn't be used
  // again: another library at the same /proc/self/fd path could be taken for this one.
  if (!handle) {
    close(copy);
    return nullptr;
  }
  // The handle isn't closed, so the address stays valid. It is null when the library lacks the
  // symbol.
  return dlsym(handle, exported);
}

}  // namespace

SignedExport loadSignedLibrary(const std::string& name, const char* exported) {
  // Without dots and slashes the name can't lead out of "dynalib".
  if (name.empty() || name.find_first_not_of(std::string(crypto::kLettersAndDigits) + "_-") != name.npos)
    return {nullptr, "has no valid name"};
  const std::string path = "dynalib/" + name + ".so", library = installedFile(path);
  if (library.empty()) return {nullptr, "is not installed"};
  if (!isSigned(library, installedFile(path + ".sig"), signerKey())) return {nullptr, "has no valid signature"};
  // The text is set after a success as well; only a null address gives it a meaning.
  return {loadChecked(library, exported), "can't be loaded"};
}

}  // namespace foundation
