// `VyrZXGSegmentControl`: a row of flat tabs, one for each group, titled with its name and its count of securities.
// Where the row is too short for all, the longest titles are cut.
#pragma once

#include <QList>
#include <vector>

#include "platform/view.h"
#include "ui/shell/groups/stock_groups.h"

class GroupTabButton;

struct VyrZXGSegmentCtrDelegate {
  virtual void segmentControlClick(int /*index*/) {}
  virtual void segmentControlRightClickIndex(int /*index*/) {}  // the user wants this group deleted
  virtual void NeedUpdateButton() {}                            // `GetTotalWidth` has changed

 protected:
  ~VyrZXGSegmentCtrDelegate() = default;
};

class VyrZXGSegmentControl : public View {
 public:
  explicit VyrZXGSegmentControl(const QList<StockGroup>& groups);

  void addItem(const StockGroup& group);
  void removeItemAtIndex(int index);
  int selectedIndex() const { return m_selectedIndex; }
  void setSelectedIndex(int index);

  double GetStartX(int index) const;
  double GetTotalWidth() const { return GetStartX(int(m_widths.size())); }

  void setFrame(const QRectF& frame) override;
  void changeScheme();

  Weak<VyrZXGSegmentCtrDelegate> delegate;

 private:
  struct Tab {
    StockGroup group;
    GroupTabButton* button;  // its tag is its index
  };

  void showCount(const Tab& tab, int count);
  void placeTabs();
  void btnClick(Element* button);
  void btnRightClick(Element* button, const QPoint& globalPlace);
  void deleteClick(const QString& key);
  void OnZxgNumChange(const Notice& notice);
  void OnZxgNumChange2(const Notice& notice);

  std::vector<Tab> m_tabs;
  std::vector<int> m_widths;
  int m_selectedIndex = 0;
};
