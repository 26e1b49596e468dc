// Pages below each other in a column that scrolls. Each is as high as its run parameter "Height" says, else 500.
#pragma once

#include "ui/shell/containers/container_page.h"
#include "ui/widgets/clickable.h"

class SorvelScrollView;

class VyrScrollViewController : public ContainerPage, public VyrNSViewDelegate {
 public:
  using ContainerPage::ContainerPage;

  View* documentView() const { return m_documentView; }
  void changeScheme() override;

 protected:
  std::unique_ptr<View> loadView() override;
  void viewDidLoad() override;
  void ResetFrame2(const QRectF& frame) override;

 private:
  SorvelScrollView* m_scrollView = nullptr;
  View* m_documentView = nullptr;
};
