// `VyrZXGGroupView`: the user's groups, of which one shows its table. Above it stands a row of tabs or, in the compact
// form beside the stock page, a label that drops a menu. Groups are made and deleted here; all such views follow.
#pragma once

#include <memory>
#include <vector>

#include "ui/quotes/selfselected/cloud_copy.h"
#include "ui/quotes/selfselected/group_tabs.h"
#include "ui/quotes/selfselected/stock_table.h"

class NSLabelEx;
class AddGroupButton;
class VyrZxgSyncViewController;

namespace notice {
// From a group view to itself: the default group is to go to the broker, or to come from there.
inline constexpr QLatin1String kUploadList("ACTION_ZXG_UPLOAD"), kDownloadList("ACTION_ZXG_DOWNLOAD");
}  // namespace notice

class VyrZXGGroupView : public View, public VyrZXGSegmentCtrDelegate {
 public:
  // `vcdelegate` hears which security the user selects.
  VyrZXGGroupView(Weak<VyrVCProtocol> vcdelegate, bool isCompact, bool isMultiWindow);
  ~VyrZXGGroupView() override;

  // The group that was shown last, here or on another page. Before this there is no table.
  void showPresentGroup();
  VyrZXGTableViewController& currentTable() { return *m_groups[size_t(m_ncurSelIndex)].table; }
  void changeScheme();
  VyrZxgSyncViewController& GenZxgSyncVc();  // made once

  void segmentControlClick(int index) override;
  void segmentControlRightClickIndex(int index) override;
  void NeedUpdateButton() override;

 protected:
  void contextMenuEvent(QContextMenuEvent* event) override;

 private:
  struct GroupPage {
    StockGroup group;
    std::unique_ptr<VyrZXGTableViewController> table{};  // made when it is first shown
  };

  void addTabRow();
  void addCompactRow();
  void showGroup(int index);
  int indexOfGroup(const QString& key) const;  // -1 when there is none
  void loadZXGGroups();
  void followGroups(const Notice& notice);

  void btnAddZXGClick();
  void OnAddGroup(const Notice& notice);
  void OnDelGroup(const Notice& notice);
  void OnZxgGroupClick();

  void placeSyncButton();
  void btnZxgSyncClick();
  void OnSelSyncSubMenu(int index);
  void OnZxgUpLoad(const Notice& notice);
  void OnZxgDownLoad(const Notice& notice);

  const Weak<VyrVCProtocol> m_vcdelegate;
  const bool m_bgggnflag, m_bdwkpflag;
  std::vector<GroupPage> m_groups;  // the default group first
  int m_ncurSelIndex = 0;
  CloudCopy m_cloudCopy;
  std::unique_ptr<VyrZxgSyncViewController> m_zxgsyncvc;

  View* m_topRow = new View;
  View* m_tableArea = new View;
  // With tabs.
  VyrZXGSegmentControl* m_segmentControl = nullptr;
  AddGroupButton* m_buttonAddZXG = nullptr;
  NSLabelEx* m_buttonZxgSync = nullptr;
  // In the compact form.
  NSLabelEx* m_zxgGroupLabel = nullptr;
  NSLabelEx* m_newgtip = nullptr;
};
