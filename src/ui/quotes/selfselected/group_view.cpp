#include "ui/quotes/selfselected/group_view.h"

#include <QContextMenuEvent>
#include <algorithm>

#include "platform/alert.h"
#include "trading/login_notices.h"
#include "ui/quotes/selfselected/sync_dialog.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/groups/new_group_dialog.h"
#include "ui/theme/colour_set.h"
#include "ui/theme/skin_images.h"
#include "ui/widgets/choice_menu.h"
#include "ui/widgets/label.h"

// The "+" behind the tabs.
class AddGroupButton : public VyrNSImageView {
 public:
  void showImage(bool isPressed) {
    setImage(VyrUtil::GetVyrSkinImg2("VyrController_Resource", isPressed ? "zxgadd_p" : "zxgadd"));
  }

 protected:
  void mousePressEvent(QMouseEvent* event) override { showImage(event->button() == Qt::LeftButton); }
  void mouseReleaseEvent(QMouseEvent* event) override {
    showImage(false);
    VyrNSImageView::mouseReleaseEvent(event);
  }
};

namespace {

constexpr double kTabRowHeight = 25, kCompactRowHeight = 30, kGroupLabelHeight = 21;
constexpr double kSyncButtonWidth = 60, kSyncButtonMargin = 5;

QColor groupViewColour(QAnyStringView section, QAnyStringView name) {
  return VyrColorSet::sharedInstance().GetColor(section, name);
}

NSLabelEx* newClickableLabel(const QString& text, const QFont& font, Action action) {
  auto* label = new NSLabelEx;
  label->setTfont(font);
  label->setText(text);
  label->setUserInteractionEnabled(true);
  label->setAction(std::move(action));
  return label;
}

QFont gridFont() {
  const PositionInfo& sizes = VyrCore::sharedInstance().GetPosInfo();
  return systemFont(sizes.ZXGrid_Font, sizes.ZXGrid_FontBold != 0);
}

}  // namespace

VyrZXGGroupView::VyrZXGGroupView(Weak<VyrVCProtocol> vcdelegate, bool isCompact, bool isMultiWindow)
    : m_vcdelegate(std::move(vcdelegate)), m_bgggnflag(isCompact), m_bdwkpflag(isMultiWindow) {
  addSubview(m_topRow);
  addSubview(m_tableArea);
  m_topRow->setPins({.left = 0, .top = 0, .right = 0, .height = isCompact ? kCompactRowHeight : kTabRowHeight});
  m_tableArea->setPins({.left = 0, .top = bottomOf(m_topRow, isCompact ? 0 : 1), .right = 0, .bottom = 0});
  if (isCompact)
    addCompactRow();
  else
    addTabRow();
  loadZXGGroups();
  changeScheme();

  NotificationCenter& notices = NotificationCenter::shared();
  notices.observe(this, GroupNotice::added, &VyrZXGGroupView::OnAddGroup);
  notices.observe(this, GroupNotice::addedQuietly, &VyrZXGGroupView::loadZXGGroups);
  notices.observe(this, GroupNotice::deleted, &VyrZXGGroupView::OnDelGroup);
  notices.observe(this, GroupNotice::changed, &VyrZXGGroupView::followGroups);
  notices.observe(this, notice::kUploadList, &VyrZXGGroupView::OnZxgUpLoad);
  notices.observe(this, notice::kDownloadList, &VyrZXGGroupView::OnZxgDownLoad);
}

VyrZXGGroupView::~VyrZXGGroupView() = default;

// --- the row above the table ---

void VyrZXGGroupView::addTabRow() {
  m_segmentControl = new VyrZXGSegmentControl({});
  m_segmentControl->delegate = this;
  m_buttonAddZXG = new AddGroupButton;
  m_buttonAddZXG->setUserInteractionEnabled(true);
  m_buttonAddZXG->setAction(this, &VyrZXGGroupView::btnAddZXGClick);
  m_buttonZxgSync = newClickableLabel("同步", gridFont(), {this, &VyrZXGGroupView::btnZxgSyncClick});
  m_buttonZxgSync->setTalignment(LabelAlign::center);
  m_buttonZxgSync->SetRoundInfo(4, true);
  for (View* view : std::initializer_list<View*>{m_segmentControl, m_buttonAddZXG, m_buttonZxgSync})
    m_topRow->addSubview(view);
  m_buttonZxgSync->setPins(
      {.top = 2, .right = -kSyncButtonMargin, .width = kSyncButtonWidth, .height = kGroupLabelHeight});
  placeSyncButton();
  for (const QLatin1String name : {notice::kTradeLoggedIn, notice::kTradeLoggedOut})
    NotificationCenter::shared().observe(this, name, &VyrZXGGroupView::placeSyncButton);
}

void VyrZXGGroupView::addCompactRow() {
  const PositionInfo& sizes = VyrCore::sharedInstance().GetPosInfo();
  const Action openMenu(this, &VyrZXGGroupView::OnZxgGroupClick), addGroup(this, &VyrZXGGroupView::btnAddZXGClick);
  m_zxgGroupLabel = newClickableLabel({}, gridFont(), openMenu);
  m_zxgGroupLabel->SetRoundInfo(4, true);
  m_zxgGroupLabel->SetLeftSpan(7);
  m_zxgGroupLabel->SetRightImage("tripdown");
  m_newgtip = newClickableLabel("分组", systemFont(sizes.ZXGrid_FontGroup, sizes.ZXGrid_FontGroupBold != 0), addGroup);
  m_newgtip->SetLeftImage2("zxgadd", 2);
  m_topRow->addSubview(m_zxgGroupLabel);
  m_topRow->addSubview(m_newgtip);
  m_zxgGroupLabel->setPins({.left = 10, .top = 5, .width = 130, .height = kGroupLabelHeight});
  m_newgtip->setPins({.left = rightOf(m_zxgGroupLabel, 7), .top = 5, .width = 100, .height = kGroupLabelHeight});
}

// The tabs leave room for the buttons.
void VyrZXGGroupView::placeSyncButton() {
  const bool isShown = CloudCopy::isAvailable();
  m_buttonZxgSync->setVisible(isShown);
  const double room = kTabRowHeight + (isShown ? kSyncButtonWidth + kSyncButtonMargin : 0);
  m_segmentControl->setPins({.left = 0, .top = 0, .right = -room, .bottom = 0});
}

void VyrZXGGroupView::NeedUpdateButton() {
  m_buttonAddZXG->setFrame({m_segmentControl->GetTotalWidth(), 0, kTabRowHeight, kTabRowHeight});
}

void VyrZXGGroupView::changeScheme() {
  const QColor back = groupViewColour("ZXGrid", "BackColor");
  setBackground(groupViewColour("TOPBAR", "SpanColor"));
  m_topRow->setBackground(back);
  m_tableArea->setBackground(back);
  if (m_bgggnflag) {
    m_zxgGroupLabel->setBackgroundColor(groupViewColour("GGBAR", "BtnbackColor4"));
    m_zxgGroupLabel->setTextColor(groupViewColour("GGBAR", "BtnTxtColor2"));
    m_newgtip->setTextColor(groupViewColour("GGBAR", "BtnTxtColor3"));
  } else {
    m_segmentControl->changeScheme();
    m_buttonAddZXG->showImage(false);
    m_buttonZxgSync->setBackgroundColor(back);
    m_buttonZxgSync->SetBorderColor1(groupViewColour("ZXGrid", "DivideColor"), 1);
    m_buttonZxgSync->setTextColor(groupViewColour("ZXGrid", "GroupNameColor"));
  }
  for (const GroupPage& page : m_groups)
    if (page.table) page.table->changeScheme();
  if (m_zxgsyncvc) m_zxgsyncvc->changeScheme();
}

// --- choosing a group ---

int VyrZXGGroupView::indexOfGroup(const QString& key) const {
  const auto page = std::ranges::find(m_groups, key, [](const GroupPage& each) { return each.group.key; });
  return page == m_groups.end() ? -1 : int(page - m_groups.begin());
}

void VyrZXGGroupView::showPresentGroup() {
  showGroup(std::max(0, indexOfGroup(VyrCore::sharedInstance().GetCustomSetting().m_zxgGroupName)));
}

void VyrZXGGroupView::showGroup(int index) {
  m_ncurSelIndex = index;
  GroupPage& chosen = m_groups[size_t(index)];
  if (m_bgggnflag)
    m_zxgGroupLabel->setText(chosen.group.name);
  else
    m_segmentControl->setSelectedIndex(index);

  for (const GroupPage& page : m_groups)
    if (page.table && &page != &chosen) page.table->view()->hide();
  if (!chosen.table) {
    chosen.table = std::make_unique<VyrZXGTableViewController>(chosen.group, m_bgggnflag, m_bdwkpflag);
    chosen.table->vcdelegate = m_vcdelegate;
    chosen.table->view()->hide();
    m_tableArea->addSubview(chosen.table->view());
    chosen.table->view()->setPins({.left = 0, .top = 0, .right = 0, .bottom = 0});
  }
  chosen.table->view()->show();
}

void VyrZXGGroupView::segmentControlClick(int index) {
  if (index >= 0 && index < std::ssize(m_groups)) showGroup(index);
}

void VyrZXGGroupView::OnZxgGroupClick() {
  QStringList names;
  for (const GroupPage& page : m_groups) names.append(page.group.name);
  ChoiceMenu::open(this, m_zxgGroupLabel->frame().bottomLeft(), names, m_ncurSelIndex,
                   Callback<int>(this, &VyrZXGGroupView::segmentControlClick), {}, m_zxgGroupLabel->width() - 2);
}

// --- making and deleting groups ---

void VyrZXGGroupView::loadZXGGroups() {
  for (const StockGroup& group : VyrZXGManager::allGroups()) {
    if (group.key.isEmpty() || indexOfGroup(group.key) >= 0) continue;
    m_groups.push_back({group});
    if (m_segmentControl) m_segmentControl->addItem(group);
  }
}

// Other devices may have made, renamed or deleted groups. The tables that stay keep their selection.
void VyrZXGGroupView::followGroups(const Notice& notice) {
  const QList<StockGroup> groups = VyrZXGManager::allGroups();
  if (!groupOfNotice(notice).isEmpty() || std::ranges::equal(groups, m_groups, {}, {}, &GroupPage::group)) return;
  const int place = m_ncurSelIndex;
  std::vector<GroupPage> former = std::exchange(m_groups, {});
  const QString shown = former[size_t(place)].group.key;
  int renamed = -1;  // a renamed group stands in the place of the old one
  for (const StockGroup& group : groups) {
    const auto page = std::ranges::find(former, group.key, [](const GroupPage& each) { return each.group.key; });
    if (page == former.end() && std::ssize(m_groups) == place) renamed = place;
    m_groups.push_back({group, page == former.end() ? nullptr : std::move(page->table)});
  }
  if (m_segmentControl) {
    for (int index = int(former.size()) - 1; index >= 0; --index) m_segmentControl->removeItemAtIndex(index);
    for (const StockGroup& group : groups) m_segmentControl->addItem(group);
  }
  const int index = indexOfGroup(shown);
  showGroup(std::max(0, index >= 0 ? index : renamed));
}

void VyrZXGGroupView::btnAddZXGClick() { AddNewZxgGroup(NewGroup::shown); }

void VyrZXGGroupView::OnAddGroup(const Notice& notice) {
  loadZXGGroups();
  if (const int index = indexOfGroup(groupOfNotice(notice)); index >= 0) showGroup(index);
}

void VyrZXGGroupView::contextMenuEvent(QContextMenuEvent* event) {
  if (!m_bgggnflag || m_ncurSelIndex == 0 || !m_zxgGroupLabel->frame().contains(event->pos())) return event->ignore();
  ChoiceMenu::open(this, event->pos(), {"删除分组"}, -1,
                   Callback<int>(this, [this] { segmentControlRightClickIndex(m_ncurSelIndex); }));
}

void VyrZXGGroupView::segmentControlRightClickIndex(int index) {
  if (index < 1 || index >= std::ssize(m_groups)) return;
  const StockGroup group = m_groups[size_t(index)].group;
  showAlert({.text = "你确定要删除分组 " + group.name + " 吗?", .buttons = {"确定", "取消"}}, this,
            [group](int button) {
              if (button == 0) VyrZXGManager::deleteGroup(group);
            });
}

void VyrZXGGroupView::OnDelGroup(const Notice& notice) {
  const int index = indexOfGroup(groupOfNotice(notice));
  if (index < 1) return;
  m_groups.erase(m_groups.begin() + index);
  if (m_segmentControl) m_segmentControl->removeItemAtIndex(index);
  showGroup(0);
}

// --- the broker's copy ---

void VyrZXGGroupView::btnZxgSyncClick() {
  if (!CloudCopy::isAvailable()) return showAlert({.text = "交易未登录,请先登录交易,再进行相关操作!"});
  ChoiceMenu::open(this, m_buttonZxgSync->frame().bottomLeft(), {"上传自选股", "下载自选股"}, -1,
                   Callback<int>(this, &VyrZXGGroupView::OnSelSyncSubMenu));
}

void VyrZXGGroupView::OnSelSyncSubMenu(int index) {
  NotificationCenter::shared().post(index == 0 ? notice::kUploadList : notice::kDownloadList, this);
}

void VyrZXGGroupView::OnZxgUpLoad(const Notice& notice) {
  if (notice.isFrom(this)) m_cloudCopy.OnZxgUpLoad();
}

void VyrZXGGroupView::OnZxgDownLoad(const Notice& notice) {
  if (notice.isFrom(this)) m_cloudCopy.OnZxgDownLoad();
}

VyrZxgSyncViewController& VyrZXGGroupView::GenZxgSyncVc() {
  if (!m_zxgsyncvc) m_zxgsyncvc = std::make_unique<VyrZxgSyncViewController>();
  return *m_zxgsyncvc;
}
