// The trend chart as a page of its own, with its two day tabs: the frame item "ZST".
#pragma once

#include "ui/charts/intraday/trend_host.h"
#include "ui/shell/page/page.h"

class VyrZstViewController : public VyrMacBaseViewController {
 public:
  using VyrMacBaseViewController::VyrMacBaseViewController;

  void InitWithGGInfos(const SecurityInfo& security) override;
  void changeScheme() override;

  void SetZstMode(TrendForm form) { host().SetZstMode(form); }
  void showhidezst(bool shown, bool fiveDays);
  void cleanscreen() { InitWithGGInfos({}); }

  VyrZstView& host() { return static_cast<VyrZstView&>(*view()); }

 protected:
  std::unique_ptr<View> loadView() override;
};
