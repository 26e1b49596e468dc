#include "ui/quotes/stockpage/page_registrar.h"

#include "ui/quotes/lists/multi_list_page.h"
#include "ui/quotes/selfselected/selfselected_page.h"
#include "ui/shell/frame/page_registry.h"

void VyrMacGG_Init(PageRegistry& pages) {
  static constexpr std::pair<const char*, const char*> keys[] = {
      {"HQGG", "VyrGGViewController"},       {"ZST", "VyrZstViewController"},    {"FXTHERI", "VyrFxtViewController"},
      {"FXTZH", "VyrFxtZhViewController"},   {"MMP", "VyrMmpViewController"},    {"TICK", "VyrTickViewController"},
      {"SSXS", "VyrBaseInfoViewController"}, {"FSFX", "VyrFxZstViewController"}, {"FSFX2", "VyrFxZstViewController"},
      {"F10", "VyrF10ViewController"},       {"DGTLCOMBO", "VyrDgtlController"}, {"DGTLCOMBOEX", "VyrDgtlControllerEx"},
  };
  for (const auto& [key, className] : keys)
    pages.VyrRegisterViewControllor(QLatin1String(key), QLatin1String(className));

  // Charts.

  // Lists.
  pages.addClass<VyrMGViewController>("VyrMGViewController");
  pages.addClass<VyrObserveViewController>("VyrObserveViewController");

  // Self-selected securities.
  pages.addClass<VyrZXGViewController>("VyrZXGViewController");

  // Panels.

  // Pages that combine them.
}
