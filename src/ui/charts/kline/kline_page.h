// The K-line chart of one security as a page of its own ("FXTHERI").
#pragma once

#include "ui/shell/page/page.h"

class VyrFxtView;

class VyrFxtViewController : public VyrMacBaseViewController {
 public:
  using VyrMacBaseViewController::VyrMacBaseViewController;

  VyrFxtView& host();

  void InitWithGGInfos(const SecurityInfo& security) override;
  void changeScheme() override;

 protected:
  std::unique_ptr<View> loadView() override;
};
