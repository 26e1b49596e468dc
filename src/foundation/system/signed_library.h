// The only way in which foreign code gets into the program:
//
//   <resources>/dynalib/NAME.so        the library, in the installed program's own folder
//   <resources>/dynalib/NAME.so.sig    its signature: Ed25519, or RSA over SHA-256
//   syscfg/keys.ini                    [Plugins] SignerKeyFile: the signer's public key, a PEM file below <resources>
//
// Without a key nothing is loaded. A library stays until the program ends.
#pragma once

#include <string>

namespace foundation {

struct SignedExport {
  void* address = nullptr;
  const char* refusal = "";  // without an address: why, to follow the library's name in a log
};

// A name has letters, digits, "_" and "-".
SignedExport loadSignedLibrary(const std::string& name, const char* exported);

}  // namespace foundation
