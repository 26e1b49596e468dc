// The page classes of this program by name, and the keys by which frame items ask for them. Each room fills it at the
// start; the first registration of a name or a key wins.
//
//   pages.addClass<VyrMGViewController>("VyrMGViewController");
//   pages.VyrRegisterViewControllor("HQ", "VyrMGViewController");
#pragma once

#include "platform/class_registry.h"
#include "ui/shell/page/page.h"

// The form of a side panel: the first field of its item's run tag, 1 without one.
int displayModeOf(const VyrItemInfo& item);

class PageRegistry {
 public:
  using Classes = ClassRegistry<Page, const VyrItemInfo&, const QVariantMap&>;

  static PageRegistry& sharedInstance();  // owned by the core object

  // `Class` is made from (item, param), or from (item, param, display mode) when it takes one.
  template <class Class>
  bool addClass(const QString& name) {
    return addClass(name, [](const VyrItemInfo& item, const QVariantMap& param) -> std::unique_ptr<Page> {
      if constexpr (std::is_constructible_v<Class, const VyrItemInfo&, const QVariantMap&, int>)
        return std::make_unique<Class>(item, param, displayModeOf(item));
      else
        return std::make_unique<Class>(item, param);
    });
  }
  bool addClass(const QString& name, Classes::Maker maker) { return m_classes.add(name, std::move(maker)); }
  bool hasClass(const QString& name) const { return m_classes.contains(name); }
  // Null for a name without a class.
  std::unique_ptr<Page> make(const QString& className, const VyrItemInfo& item, const QVariantMap& param = {}) const;

  // False when the key is taken, or when one of the two is empty.
  bool VyrRegisterViewControllor(const QString& key, const QString& className);
  QString GetVyrRegisterViewControllorClassName(const QString& key) const { return m_keys.value(key); }

 private:
  Classes m_classes;
  QHash<QString, QString> m_keys;
};

// The containers, and the keys of the function tabs.
void VyrMacCore_Init(PageRegistry& pages);
