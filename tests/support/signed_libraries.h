// An installation with a library of the tests as dynalib/extra.so, and a signer whose key the program may trust.
#pragma once

#include <openssl/evp.h>
#include <openssl/pem.h>

#include <memory>

#include "support/test_folders.h"

// The folders must outlive this object, which keeps a reference to them and writes through it.
struct SignedInstallation {
  SignedInstallation(TestFolders& folders, const std::string& target)
      : library(TestFolders::read(buildFolder() + "/tests/lib" + target + ".so")), folders_(folders) {
    // TestFolders passed the build folder as second argument; a folder below the temporary root
    // takes its place before the library and the key are written there.
    foundation::setAppDirectories(foundation::AppDirectories::below(folders.root(), folders.root() + "/share"));
    folders.write("share/dynalib/extra.so", library);
    // Writing an empty file first creates the folder, which fopen wouldn't do.
    FILE* file = std::fopen(folders.write("share/signer.pem", "").c_str(), "w");
    PEM_write_PUBKEY(file, key_.get());
    std::fclose(file);
  }

  void trustSigner() { folders_.write("data/home/syscfg/keys.ini", "[Plugins]\nSignerKeyFile=signer.pem\n"); }
  // Signs whatever content it is given, so a signature that doesn't fit `library` can be put
  // beside it.
  void sign(const std::string& content) {
    const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> signer(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    unsigned char signature[64];
    size_t length = sizeof signature;
    // Ed25519 takes no separate digest, hence the null; its signature has 64 bytes.
    EVP_DigestSignInit(signer.get(), nullptr, nullptr, nullptr, key_.get());
    EVP_DigestSign(signer.get(), signature, &length, reinterpret_cast<const unsigned char*>(content.data()),
                   content.size());
    folders_.write("share/dynalib/extra.so.sig", std::string(signature, signature + length));
  }

  const std::string library;

 private:
  TestFolders& folders_;
  const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key_{EVP_PKEY_Q_keygen(nullptr, nullptr, "ED25519"),
                                                                 EVP_PKEY_free};
};
