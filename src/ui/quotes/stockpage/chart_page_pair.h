// Pages that show their charts without a period bar: the K-lines over the trend, and the K-lines alone.
#pragma once

#include "ui/quotes/stockpage/composed_page.h"

class VyrFxtView;
class VyrZstView;

class VyrFxtZhViewController : public ComposedPage {
 public:
  using ComposedPage::ComposedPage;

  void InitWithGGInfos(const SecurityInfo& security) override;
  void changeScheme() override;

 protected:
  QColor background() const override;
  void layOut(const QSizeF& size) override;
  void viewDidLoad() override;

  bool isOnStockPage() const { return m_bgggnflag && !m_bdwkpflag && !m_bdgtlflag; }

  VyrFxtView* m_efxt = nullptr;
};

class VyrGGViewController : public VyrFxtZhViewController {
 public:
  using VyrFxtZhViewController::VyrFxtZhViewController;

  void InitWithGGInfos(const SecurityInfo& security) override;
  void changeScheme() override;

 protected:
  void layOut(const QSizeF& size) override;
  void viewDidLoad() override;

 private:
  VyrZstView* m_ezst = nullptr;
};
