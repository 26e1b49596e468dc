#include "ui/shell/frame/plugin_loader.h"

#include <dlfcn.h>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <sys/mman.h>
#include <unistd.h>

#include <QRegularExpression>

#include "foundation/config/keys.h"
#include "foundation/diagnostics/log_file.h"
#include "foundation/system/directories.h"
#include "foundation/system/files.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/frame/page_registry.h"

namespace {

std::string installedFile(const std::string& path) {
  return foundation::readFile(foundation::appDirectories().resources() + "/" + path).value_or("");
}

std::string signerKey() {
  const auto file = foundation::Keys().find("Plugins", "SignerKeyFile");
  return file && file->find("..") == std::string::npos ? installedFile(*file) : "";
}

bool isSigned(const std::string& content, const std::string& signature, const std::string& pem) {
  const auto bytes = [](const std::string& text) { return reinterpret_cast<const unsigned char*>(text.data()); };
  const std::unique_ptr<BIO, decltype(&BIO_free)> source(BIO_new_mem_buf(pem.data(), int(pem.size())), BIO_free);
  const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(
      PEM_read_bio_PUBKEY(source.get(), nullptr, nullptr, nullptr), EVP_PKEY_free);
  const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> check(EVP_MD_CTX_new(), EVP_MD_CTX_free);
  return key && check && EVP_DigestVerifyInit(check.get(), nullptr, nullptr, nullptr, key.get()) == 1 &&
         EVP_DigestVerify(check.get(), bytes(signature), signature.size(), bytes(content), content.size()) == 1;
}

// Loads the very bytes that were checked, not the file, which could have changed since. The descriptor stays open:
// the system knows a library by its path.
VyrPlugin* loadChecked(const std::string& library) {
  const int copy = memfd_create("plug-in", MFD_CLOEXEC);
  if (copy < 0) return nullptr;
  const bool isWritten = write(copy, library.data(), library.size()) == ssize_t(library.size());
  void* handle =
      isWritten ? dlopen(("/proc/self/fd/" + std::to_string(copy)).c_str(), RTLD_NOW | RTLD_GLOBAL) : nullptr;
  if (!handle) {
    close(copy);
    return nullptr;
  }
  const auto entry = reinterpret_cast<VyrPlugin* (*)()>(dlsym(handle, "testdyna"));
  return entry ? entry() : nullptr;
}

bool refusePlugin(const QString& name, const char* reason) {
  XLog::shared().write(1, "the plug-in " + name.toStdString() + " " + reason);
  return false;
}

}  // namespace

PluginLoader& PluginLoader::sharedInstance() { return VyrCore::sharedInstance().part<PluginLoader>(); }

bool PluginLoader::LoadDylib(const QString& name) {
  if (std::ranges::any_of(m_plugins, [&](const auto& loaded) { return loaded.first == name; })) return true;
  if (!name.contains(QRegularExpression(R"(\A[A-Za-z0-9_-]+\z)"))) return refusePlugin(name, "has no valid name");
  const std::string path = "dynalib/" + name.toStdString() + ".so", library = installedFile(path);
  if (library.empty()) return refusePlugin(name, "is not installed");
  if (!isSigned(library, installedFile(path + ".sig"), signerKey()))
    return refusePlugin(name, "has no valid signature");
  VyrPlugin* plugin = loadChecked(library);
  if (!plugin) return refusePlugin(name, "can't be loaded");
  plugin->addClasses(PageRegistry::sharedInstance());
  m_plugins.emplace_back(name, plugin);
  return true;
}

QString PluginLoader::GetDylib_ClassName(const QString& itemId) const {
  for (const auto& [name, plugin] : m_plugins)
    if (QString className = plugin->GetClassNameFromID(itemId); !className.isEmpty()) return className;
  return {};
}
