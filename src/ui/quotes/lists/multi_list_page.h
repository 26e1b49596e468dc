// The pages of the frame items "HQMG" and "Observe". They make their parts when they first appear, with the flags that
// they have then. Messages from their lists go up to `vcdelegate`; messages from above aren't passed on.
#pragma once

#include "ui/quotes/lists/list_page.h"
#include "ui/widgets/clickable.h"

class NSLabelEx;

// Where so many lists stand: one fills the page, up to four have two columns, more have three. 1 point parts them.
std::vector<QRectF> listFrames(int count, const QSizeF& page);

// One list for each zone of its item, nine at most. A single zone of sectors has the members of the chosen one beside
// it.
class VyrMGViewController : public Page, public VyrNSViewDelegate {
 public:
  using Page::Page;

  const std::vector<std::unique_ptr<VyrMultiStockViewController>>& lists() const { return m_lists; }

  void InitWithGGInfos(const SecurityInfo& security) override;  // marks it, and reports nothing
  bool SwithViewWithZoneID(const QString& zoneId) override;     // from the top, in the zone's order
  void OnPushVC(const PageMessage& message) override;
  void RefreshView() override;
  void changeScheme() override;

 protected:
  virtual void build();
  virtual void layOut(const QSizeF& size);
  VyrMultiStockViewController& addList(const QString& zoneId);

  std::unique_ptr<View> loadView() override;
  void viewDidAppear() override;
  void ResetFrame2(const QRectF& frame) override { layOut(frame.size()); }

 private:
  void showMembers();

  std::vector<std::unique_ptr<VyrMultiStockViewController>> m_lists;
  std::vector<NSLabelEx*> m_titles;
  bool m_hasMembers = false;
  std::optional<StockKey> m_sector;  // whose members are shown
  std::optional<SecurityInfo> m_toSelect;
};

// The list of its item's first zone, and beside it the charts of the chosen security.
class VyrObserveViewController : public VyrMGViewController {
 public:
  using VyrMGViewController::VyrMGViewController;

  Page* chart() const { return m_chart.get(); }  // null while there is none
  void OnPushVC(const PageMessage& message) override;
  void changeScheme() override;

 protected:
  void build() override;
  void layOut(const QSizeF& size) override;

 private:
  std::unique_ptr<Page> m_chart;
};
