/*
 * Loads signed plug-in libraries on request and keeps the object that each one returns. A plug-in
 * registers its pages with the shared page registry before it enters the list, and the list is
 * later asked, in the order of loading, for class names.
 */
#include "ui/shell/frame/plugin_loader.h"

#include "foundation/diagnostics/log_file.h"
#include "foundation/system/signed_library.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/frame/page_registry.h"

namespace {

bool refusePlugin(const QString& name, const char* reason) {
  XLog::shared().write(1, "the plug-in " + name.toStdString() + " " + reason);
  return false;
}

}  // namespace

PluginLoader& PluginLoader::sharedInstance() { return VyrCore::sharedInstance().part<PluginLoader>(); }

bool PluginLoader::LoadDylib(const QString& name) {
  // A name in the list returns before the library is touched, so `addClasses` runs once for each
  // name until `ExitDylib` empties the list.
  if (std::ranges::any_of(m_plugins, [&](const auto& loaded) { return loaded.first == name; })) return true;
  const foundation::SignedExport entry = foundation::loadSignedLibrary(name.toStdString(), "testdyna");
  VyrPlugin* plugin = entry.address ? reinterpret_cast<VyrPlugin* (*)()>(entry.address)() : nullptr;
  if (!plugin) return refusePlugin(name, entry.refusal);
  plugin->addClasses(PageRegistry::sharedInstance());
  m_plugins.emplace_back(name, plugin);
  return true;
}

QString PluginLoader::GetDylib_ClassName(const QString& itemId) const {
  for (const auto& [name, plugin] : m_plugins)
    if (QString className = plugin->GetClassNameFromID(itemId); !className.isEmpty()) return className;
  return {};
}
