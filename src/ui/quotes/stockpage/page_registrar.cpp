#include "ui/quotes/stockpage/page_registrar.h"

#include "ui/charts/intraday/trend_page.h"
#include "ui/charts/kline/kline_page.h"
#include "ui/charts/periods/period_page.h"
#include "ui/quotes/companyinfo/company_info_view.h"
#include "ui/quotes/lists/multi_list_page.h"
#include "ui/quotes/multichart/chart_grid_page.h"
#include "ui/quotes/multichart/chart_tiles_page.h"
#include "ui/quotes/pages/list_with_side_panel.h"
#include "ui/quotes/pages/page_grid.h"
#include "ui/quotes/pages/tool_pages.h"
#include "ui/quotes/panels/base_quote_panel.h"
#include "ui/quotes/selfselected/selfselected_page.h"
#include "ui/quotes/stockpage/chart_page.h"
#include "ui/quotes/stockpage/chart_page_pair.h"
#include "ui/quotes/stockpage/side_panel.h"
#include "ui/quotes/stockpage/stock_page.h"
#include "ui/shell/frame/page_registry.h"
#include "ui/shell/speedtest/speed_test_page.h"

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
  pages.addClass<VyrZstViewController>("VyrZstViewController");
  pages.addClass<VyrFxtViewController>("VyrFxtViewController");
  pages.addClass<VyrFxtZhViewController>("VyrFxtZhViewController");
  pages.addClass<VyrGGViewController>("VyrGGViewController");
  pages.addClass<VyrFxZstViewController>("VyrFxZstViewController");
  pages.addClass<VyrDgtlController>("VyrDgtlController");
  pages.addClass<VyrDgtlControllerEx>("VyrDgtlControllerEx");

  // Lists.
  pages.addClass<VyrMGViewController>("VyrMGViewController");
  pages.addClass<VyrObserveViewController>("VyrObserveViewController");

  // Self-selected securities.
  pages.addClass<VyrZXGViewController>("VyrZXGViewController");

  // Panels.
  pages.addClass<VyrBaseInfoViewController>("VyrBaseInfoViewController");
  pages.addClass<VyrMmpViewController>("VyrMmpViewController");
  pages.addClass<VyrTickViewController>("VyrTickViewController");
  pages.addClass<VyrF10ViewController>("VyrF10ViewController");
  pages.addClass<VyrGgInfoComboController>("VyrGgInfoComboController");

  // Tool windows.
  pages.addClass<SpeedTestPage>("SpeedTestPage");
  pages.addClass<PeriodSettingsPage>("PeriodSettingsPage");
  pages.VyrRegisterViewControllor(kSpeedTestPage, "SpeedTestPage");
  pages.VyrRegisterViewControllor(kPeriodSettingsPage, "PeriodSettingsPage");

  // Pages that combine them.
  pages.addClass<VyrGgComboController>("VyrGgComboController");
  pages.addClass<VyrZxgComboController>("VyrZxgComboController");
  pages.addClass<VyrHqComboController>("VyrHqComboController");
  pages.addClass<VyrZxComboController>("VyrZxComboController");
  pages.addClass<VyrQjkpComboController>("VyrQjkpComboController");
}
