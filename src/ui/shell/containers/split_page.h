// Two pages with a divider that the user may drag. Run parameters:
//
//   of the container   Vertical                     1: side by side; else one above the other
//   of each child      ViewMinScale, ViewMaxScale   its least and its greatest share, 0 to 1
//
// With more or fewer than two child items it shows a page that says so.
#pragma once

#include "ui/shell/containers/container_page.h"
#include "ui/widgets/clickable.h"

class VyrViewLayoutViewController : public ContainerPage, public VyrNSViewDelegate {
 public:
  using ContainerPage::ContainerPage;

 protected:
  std::unique_ptr<View> loadView() override;
  void viewDidLoad() override;
  void ResetFrame2(const QRectF& frame) override;
};
