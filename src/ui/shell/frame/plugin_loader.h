// Plug-ins: libraries with pages of their own, which frame items name with Template="Dylib" Dylib="NAME".
//
// Only signed ones are loaded (foundation/system/signed_library.h). A library exports `extern "C" VyrPlugin*
// testdyna()`.
#pragma once

#include <QString>
#include <utility>
#include <vector>

class PageRegistry;

class VyrPlugin {
 public:
  virtual void addClasses(PageRegistry& pages) = 0;
  virtual QString GetClassNameFromID(const QString& itemId) const = 0;  // empty for an ID that isn't its own

 protected:
  ~VyrPlugin() = default;
};

class PluginLoader {
 public:
  static PluginLoader& sharedInstance();  // owned by the core object

  // True when it is loaded, also from before. A failure is logged, and the next call tries again.
  bool LoadDylib(const QString& name);
  // The answer of the first plug-in that knows the ID.
  QString GetDylib_ClassName(const QString& itemId) const;
  // Forgets them. The libraries stay mapped: pages made of their classes may still live.
  void ExitDylib() { m_plugins.clear(); }

 private:
  std::vector<std::pair<QString, VyrPlugin*>> m_plugins;
};
