// The pages of the main window around a list: the user's own lists and the quotes, each with the side panel, which
// shows the security of the selected row; and the news, without one.
//
// The run tag of the frame item "HQGGMODE" is the mode of the side panels. In that of the stock page only the quotes
// have one, and it also shows what is selected in the user's lists.
#pragma once

#include "ui/quotes/stockpage/composed_page.h"

class VyrGgInfoComboController;
struct Notice;

class ListWithSidePanel : public ComposedPage {
 public:
  using ComposedPage::ComposedPage;

  void OnPushVC(const PageMessage& message) override;
  void UpdateGgTitlex() override;
  void RefreshView() override;

  Page* listPage() const { return m_list; }
  VyrGgInfoComboController* sidePanel() const { return m_gginfovc; }

 protected:
  void addList(std::unique_ptr<Page> list);
  void addSidePanel();
  static int configuredMode();

  void layOut(const QSizeF& size) override;
  void viewWillAppear() override { postPageTitle({}); }
  void viewDidAppear() override;

 private:
  void OnQuoteTitle(const Notice& quote);
  void postTitle();
  QRectF sideFrame(const QSizeF& size) const;

  Page* m_list = nullptr;
  VyrGgInfoComboController* m_gginfovc = nullptr;
};

class VyrZxgComboController : public ListWithSidePanel {
 public:
  using ListWithSidePanel::ListWithSidePanel;
  void OnPushVC(const PageMessage& message) override;

 protected:
  void viewDidLoad() override;
};

class VyrHqComboController : public ListWithSidePanel {
 public:
  using ListWithSidePanel::ListWithSidePanel;
  bool SwithViewWithZoneID(const QString& zoneId) override;

 protected:
  void viewDidLoad() override;

 private:
  void OnZxgPushVc(const Notice& selection);
};

class VyrZxComboController : public ComposedPage {
 public:
  using ComposedPage::ComposedPage;

 protected:
  void layOut(const QSizeF& size) override;
  void viewDidLoad() override;
  void viewDidAppear() override;

 private:
  Page* m_tabvc = nullptr;
};
