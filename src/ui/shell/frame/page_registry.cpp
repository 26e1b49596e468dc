#include "ui/shell/frame/page_registry.h"

#include "platform/base/values.h"
#include "ui/shell/containers/scroll_page.h"
#include "ui/shell/containers/split_page.h"
#include "ui/shell/containers/tab_page.h"
#include "ui/shell/core/core_object.h"

int displayModeOf(const VyrItemInfo& item) { return item.runTag.isEmpty() ? 1 : intOf(item.runTagField(0, u';')); }

PageRegistry& PageRegistry::sharedInstance() { return VyrCore::sharedInstance().part<PageRegistry>(); }

std::unique_ptr<Page> PageRegistry::make(const QString& className, const VyrItemInfo& item,
                                         const QVariantMap& param) const {
  std::unique_ptr<Page> page = m_classes.make(className, item, param);
  if (page) page->m_className = className;
  return page;
}

bool PageRegistry::VyrRegisterViewControllor(const QString& key, const QString& className) {
  if (key.isEmpty() || className.isEmpty() || m_keys.contains(key)) return false;
  m_keys.insert(key, className);
  return true;
}

void VyrMacCore_Init(PageRegistry& pages) {
  pages.addClass<VyrTabViewController>("VyrTabViewController");
  pages.addClass<VyrViewLayoutViewController>("VyrViewLayoutViewController");
  pages.addClass<VyrScrollViewController>("VyrScrollViewController");
  static constexpr std::pair<const char*, const char*> keys[] = {
      {"ZXG", "VyrZXGViewController"},
      {"HQ", "VyrMGViewController"},
      {"HQ_DWKP", "VyrMGViewController"},
      {"WEB", "VyrWebViewController"},
      {"JYWEB", "VyrWebViewController"},
      {"TAB", "VyrTabViewController"},
      {"ViewLayout", "VyrViewLayoutViewController"},
      {"VScroll", "VyrScrollViewController"},
      {"ZXGCOMBO", "VyrZxgComboController"},
      {"GGCOMBO", "VyrGgComboController"},
      {"GGCOMBO_DWKP", "VyrGgComboController"},
      {"HQCOMBO", "VyrHqComboController"},
      {"ZXCOMBO", "VyrZxComboController"},
      {"PTJYCOMBO", "VyrJyComboController"},
      {"XYJYCOMBO", "VyrJyComboController"},
      {"GGTJYCOMBO", "VyrJyComboController"},
      {"GGINFOCOMBO", "VyrGgInfoComboController"},
      {"QJKPCOMBO", "VyrQjkpComboController"},
  };
  for (const auto& [key, className] : keys)
    pages.VyrRegisterViewControllor(QLatin1String(key), QLatin1String(className));
}
