// Twelve charts edge to edge, six in a low window, with the first of the user's securities. A tile into which the user
// has put another security keeps that.
#pragma once

#include "ui/quotes/stockpage/composed_page.h"

class VyrFxZstViewController;

class VyrDgtlController : public ComposedPage {
 public:
  using ComposedPage::ComposedPage;

  void UpdateGgTitlex() override;
  void loadZXGGroups();

  const std::vector<VyrFxZstViewController*>& tiles() const { return m_zsfxtarr; }

 protected:
  QColor background() const override;
  void layOut(const QSizeF& size) override;
  void viewDidLoad() override;
  void viewDidAppear() override;

 private:
  std::vector<VyrFxZstViewController*> m_zsfxtarr;
  int m_nheightdiv = 3, m_nwidthdiv = 4;  // rows and columns
};
