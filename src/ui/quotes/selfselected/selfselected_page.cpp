#include "ui/quotes/selfselected/selfselected_page.h"

#include "ui/quotes/selfselected/group_view.h"
#include "ui/theme/colour_set.h"

VyrZXGViewController::VyrZXGViewController(const VyrItemInfo& item, const QVariantMap& param)
    : VyrMacBaseViewController(item, param) {
  NotificationCenter::shared().observe(this, GroupNotice::restored, &VyrZXGViewController::OnRestoreZxg);
}

VyrZXGViewController::~VyrZXGViewController() = default;

VyrZXGGroupView* VyrZXGViewController::groupView() const { return m_groupView.get(); }

void VyrZXGViewController::viewDidLoad() { changeScheme(); }

void VyrZXGViewController::viewDidAppear() {
  if (!m_groupView) {
    m_groupView = new VyrZXGGroupView(vcdelegate, m_bgggnflag, m_bdwkpflag);
    m_groupView->hide();  // so that its table has its real size when it appears
    view()->addSubview(m_groupView.get());
    m_groupView->setPins({.left = 0, .top = 0, .right = 0, .bottom = 0});
  }
  m_groupView->showPresentGroup();
  m_groupView->show();
}

// Else the former table would appear before the page has chosen the present group, and make its own the present one.
void VyrZXGViewController::viewDidDisappear() {
  if (m_groupView) m_groupView->hide();
}

void VyrZXGViewController::OnRestoreZxg() {
  VyrZXGManager::reloadGroups();
  m_groupView.reset();
  if (isViewLoaded() && view()->isOnScreen()) viewDidAppear();
}

void VyrZXGViewController::RefreshView() { NotificationCenter::shared().post(GroupNotice::changed); }

void VyrZXGViewController::changeScheme() {
  if (isViewLoaded()) view()->setBackground(VyrColorSet::sharedInstance().GetColor("ZXGrid", "BackColor"));
  if (m_groupView) m_groupView->changeScheme();
}
