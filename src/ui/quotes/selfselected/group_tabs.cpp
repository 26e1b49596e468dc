#include "ui/quotes/selfselected/group_tabs.h"

#include <QContextMenuEvent>
#include <algorithm>
#include <numeric>

#include "platform/base/values.h"
#include "ui/theme/colour_set.h"
#include "ui/theme/size_set.h"
#include "ui/widgets/choice_menu.h"
#include "ui/widgets/flat_button.h"

// A selected tab stays selected when it is pressed again.
class GroupTabButton : public MirfelButton {
 public:
  Callback<Element*, const QPoint&> m_rightClicked;

 protected:
  void mousePressEvent(QMouseEvent* event) override {
    if (!state()) MirfelButton::mousePressEvent(event);
  }
  void contextMenuEvent(QContextMenuEvent* event) override { m_rightClicked(this, event->globalPos()); }
};

namespace {

constexpr int kFirstTabX = 13, kTabGap = 10, kTabPadding = 31, kNarrowestTab = 40;
constexpr double kHighestTab = 20;

// Cuts the widest until all fit into `room`.
std::vector<int> fittedTabWidths(std::vector<int> widths, double room) {
  const auto total = [&] {
    return std::accumulate(widths.begin(), widths.end(), kFirstTabX + kTabGap * std::ssize(widths));
  };
  for (int widest = widths.empty() ? 0 : std::ranges::max(widths); widest > kNarrowestTab && double(total()) > room;
       --widest)
    std::ranges::replace(widths, widest, widest - 1);
  return widths;
}

}  // namespace

VyrZXGSegmentControl::VyrZXGSegmentControl(const QList<StockGroup>& groups) {
  for (const StockGroup& group : groups) addItem(group);
  NotificationCenter::shared().observe(this, GroupNotice::counted, &VyrZXGSegmentControl::OnZxgNumChange);
  NotificationCenter::shared().observe(this, GroupNotice::changed, &VyrZXGSegmentControl::OnZxgNumChange2);
}

void VyrZXGSegmentControl::addItem(const StockGroup& group) {
  if (group.key.isEmpty() || group.name.isEmpty()) return;
  auto* button = new GroupTabButton;
  button->setFont(VyrSizeSet::sharedInstance().GetBoldFont("ZXGrid", "FontGroup"));
  button->setCornerRadius(4);
  button->setAction(this, &VyrZXGSegmentControl::btnClick);
  button->m_rightClicked = {this, &VyrZXGSegmentControl::btnRightClick};
  addSubview(button);
  m_tabs.push_back({group, button});
  changeScheme();
  showCount(m_tabs.back(), VyrZXGManager::stockCountOf(group.key));
  setSelectedIndex(m_selectedIndex);
}

void VyrZXGSegmentControl::removeItemAtIndex(int index) {
  if (index < 0 || index >= std::ssize(m_tabs)) return;
  delete m_tabs[size_t(index)].button;
  m_tabs.erase(m_tabs.begin() + index);
  placeTabs();
}

void VyrZXGSegmentControl::setSelectedIndex(int index) {
  m_selectedIndex = index;
  for (const Tab& tab : m_tabs) tab.button->setState(tab.button->tag() == index);
}

double VyrZXGSegmentControl::GetStartX(int index) const {
  if (index < 0 || index > std::ssize(m_widths)) return 0;
  return std::accumulate(m_widths.begin(), m_widths.begin() + index, kFirstTabX + kTabGap * index);
}

void VyrZXGSegmentControl::setFrame(const QRectF& frame) {
  View::setFrame(frame);
  placeTabs();
}

void VyrZXGSegmentControl::changeScheme() {
  const auto colour = [](QAnyStringView name) { return VyrColorSet::sharedInstance().GetColor("ZXGrid", name); };
  setBackground(colour("BackColor"));
  for (const Tab& tab : m_tabs)
    tab.button->setColors({.background = colour("BackColor"), .title = colour("GroupNameColor")},
                          {.background = colour("BackColor_GroupSel"), .title = colour("GroupNameColor_Sel")});
}

void VyrZXGSegmentControl::showCount(const Tab& tab, int count) {
  tab.button->setTitle(count > 0 ? tab.group.name + '(' + QString::number(count) + ')' : tab.group.name);
  placeTabs();
}

void VyrZXGSegmentControl::placeTabs() {
  std::vector<int> wanted;
  for (const Tab& tab : m_tabs)
    wanted.push_back(int(textSize(tab.button->title(), tab.button->font(), 1e4).width() + kTabPadding));
  const double widthBefore = GetTotalWidth();
  m_widths = fittedTabWidths(wanted, bounds().width());

  const double height = std::min(kHighestTab, bounds().height());
  for (int index = 0; const Tab& tab : m_tabs) {
    tab.button->setTag(index);
    tab.button->setFrame({GetStartX(index), (bounds().height() - height) / 2, double(m_widths[size_t(index)]), height});
    ++index;
  }
  if (GetTotalWidth() != widthBefore) send(delegate, &VyrZXGSegmentCtrDelegate::NeedUpdateButton);
}

void VyrZXGSegmentControl::btnClick(Element* button) {
  setSelectedIndex(button->tag());
  send(delegate, &VyrZXGSegmentCtrDelegate::segmentControlClick, button->tag());
}

void VyrZXGSegmentControl::btnRightClick(Element* button, const QPoint& globalPlace) {
  if (button->tag() == 0) return;
  const Callback<> deleteGroup(this, &VyrZXGSegmentControl::deleteClick, m_tabs[size_t(button->tag())].group.key);
  ChoiceMenu::open(this, mapFromGlobal(globalPlace), {"删除分组"}, -1, Callback<int>(this, deleteGroup));
}

void VyrZXGSegmentControl::deleteClick(const QString& key) {
  const auto tab = std::ranges::find(m_tabs, key, [](const Tab& each) { return each.group.key; });
  if (tab != m_tabs.end()) send(delegate, &VyrZXGSegmentCtrDelegate::segmentControlRightClickIndex, tab->button->tag());
}

void VyrZXGSegmentControl::OnZxgNumChange(const Notice& notice) {
  for (const Tab& tab : m_tabs)
    if (tab.group.key == notice.userInfo["GROUPNAME"]) showCount(tab, intOf(notice.userInfo["TOTALNUM"]));
}

void VyrZXGSegmentControl::OnZxgNumChange2(const Notice& notice) {
  for (const Tab& tab : m_tabs)
    if (concernsGroup(notice, tab.group.key)) showCount(tab, VyrZXGManager::stockCountOf(tab.group.key));
}
