// The windows "主站测速" and "周期设置". Each shows the page that is registered under its ID, in the shared window and
// as wide as that page's view wants to be (`sizeHint`). The page is made for the first time, and kept.
#pragma once

#include <memory>

#include "ui/shell/page/page.h"
#include "ui/widgets/windows/window_host.h"

inline constexpr QLatin1String kSpeedTestPage("XTCSCOMBO"), kPeriodSettingsPage("HQZQCOMBO");

class ToolPages final : public Receiver, public VyrWndDelegate {
 public:
  // False when the program has no such page.
  bool ShowTestView() { return show(m_xtcsvc, kSpeedTestPage, "主站测速"); }
  bool ShowHqZqSetView() { return show(m_hqzqvc, kPeriodSettingsPage, "周期设置"); }
  void changeScheme();

 private:
  bool show(std::unique_ptr<Page>& page, const QString& id, const QString& title);

  std::unique_ptr<Page> m_xtcsvc, m_hqzqvc;
};
