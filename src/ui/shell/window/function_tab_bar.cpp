#include "ui/shell/window/function_tab_bar.h"

#include <QPainter>

#include "foundation/diagnostics/log_file.h"
#include "platform/base/activity.h"
#include "settings/screen_texts.h"
#include "ui/shell/frame/page_factory.h"
#include "ui/theme/colour_set.h"
#include "ui/theme/size_set.h"
#include "ui/theme/skin_images.h"
#include "ui/widgets/paint.h"
#include "ui/widgets/text_fields.h"

namespace {

constexpr double kFirstTabTop = 5, kTabHeight = 93, kTabTitleHeight = 20;

bool brokerOffers(const QString& id, TradingOffer offer) {
  using enum TradingOffer;
  if (id == "PTJYCOMBO") return offer == unknown || offer == ordinary || offer == both;
  return id != "XYJYCOMBO" || offer == credit || offer == both;
}

}  // namespace

std::vector<TabButton> functionTabs(const std::vector<VyrItemInfo>& items, TradingOffer offer) {
  std::vector<TabButton> tabs;
  for (int index = 0; index < int(items.size()); ++index) {
    const VyrItemInfo& item = items[std::size_t(index)];
    if (!brokerOffers(item.itemID, offer)) continue;
    if (!isOffered(item)) {
      XLog::shared().write(2, "no button for the frame item " + item.title.toStdString());
      continue;
    }
    const bool isOnlyTradingTab =
        offer != TradingOffer::both && (item.itemID == "PTJYCOMBO" || item.itemID == "XYJYCOMBO");
    const QRectF frame(0, kFirstTabTop + kTabHeight * double(tabs.size()), VyrMacTabBar::kWidth, kTabHeight);
    tabs.push_back({index, item.image, VyrUtil::F(isOnlyTradingTab ? QStringLiteral("交易") : item.title), frame});
  }
  return tabs;
}

// --- a button ---

VyrMacTabBarItem::VyrMacTabBarItem(const TabButton& button, Form form)
    : ClickableView(button.frame), m_button(button), m_form(form) {
  setUserInteractionEnabled(true);
  setAccessibleName(button.title);
  if (form == Form::iconOnly) setToolTip(button.title);
}

void VyrMacTabBarItem::setSelected(bool isSelected) {
  if (std::exchange(m_isSelected, isSelected) != isSelected) redraw();
}

void VyrMacTabBarItem::draw(Canvas& canvas) {
  const VyrColorSet& colors = VyrColorSet::sharedInstance();
  const bool isTitled = m_form == Form::titled;
  if (!isTitled) drawPlateUnderPointer(canvas);
  if (!isTitled && m_isSelected) {
    canvas.setStroke(colors.GetColor("BOTTOMBAR", "BtnTxtColor_Sel"));
    canvas.strokeRect(bounds());
  }
  const QString name = isTitled && m_isSelected ? m_button.image + "_p" : m_button.image;
  const QPixmap icon = m_button.image.isEmpty() ? QPixmap() : VyrUtil::GetVyrSkinImg2("VyrController_Resource", name);
  const QSizeF size = icon.deviceIndependentSize();
  const double top = std::floor((bounds().height() - size.height() - (isTitled ? kTabTitleHeight : 0)) / 2);
  if (isTitled && underMouse() && !m_isSelected) {
    const QRectF plate(3, top - 6, bounds().width() - 6, size.height() + kTabTitleHeight + 10);
    FillRoundRect(canvas.painter(), colors.GetColor("BOTTOMBAR", "BtnbackColor_Sel"), 4, plate);
  }
  canvas.painter().setRenderHint(QPainter::SmoothPixmapTransform);
  canvas.painter().drawPixmap(QPointF(std::floor((bounds().width() - size.width()) / 2), top), icon);
  if (!isTitled) return;
  canvas.text(m_button.title, {0, top + size.height(), bounds().width(), kTabTitleHeight},
              systemFont(VyrSizeSet::sharedInstance().GetFont("GNTABBAR", "Font")),
              colors.GetColor("BOTTOMBAR", m_isSelected ? "BtnTxtColor_Sel" : "BtnTxtColor"), Qt::AlignCenter,
              Qt::ElideRight);
}

// --- the bar ---

VyrMacTabBar::VyrMacTabBar(const std::vector<TabButton>& buttons, VyrMacTabBarItem::Form form) : m_form(form) {
  setMouseTracking(true);
  for (const TabButton& button : buttons) {
    auto* item = m_itemArr.emplace_back(new VyrMacTabBarItem(button, form));
    item->setMouseTracking(true);
    item->setAction(this, [this, index = button.index] { tabbarItemClick(index); });
    addSubview(item);
  }
  if (!buttons.empty()) showSelection(buttons.front().index);
  OnChangeScheme();
}

void VyrMacTabBar::setFrame(const QRectF& frame) {
  View::setFrame(frame);
  if (m_form != VyrMacTabBarItem::Form::titled || m_itemArr.empty() || frame.height() <= kFirstTabTop) return;
  const double height = std::min(kTabHeight, std::floor((frame.height() - kFirstTabTop) / double(m_itemArr.size())));
  double top = kFirstTabTop;
  for (VyrMacTabBarItem* item : m_itemArr) {
    item->setFrame({0, top, kWidth, height});
    top += height;
  }
}

void VyrMacTabBar::tabbarItemClick(int index) {
  endTyping(*this);
  send(delegate, &VyrMacTabBarDelegate::OnTabClicked, index);
  setSelecteIndex(index);
}

void VyrMacTabBar::setSelecteIndex(int index) {
  if (index == m_selected) return send(delegate, &VyrMacTabBarDelegate::OnTabTouchSelectTabAtIndex, index);
  showSelection(index);
  send(delegate, &VyrMacTabBarDelegate::OnTabChanged, index);
}

void VyrMacTabBar::showSelection(int index) {
  m_selected = index;
  for (VyrMacTabBarItem* item : m_itemArr) item->setSelected(item->index() == index);
}

void VyrMacTabBar::OnChangeScheme() {
  setBackground(VyrColorSet::sharedInstance().GetColor("GNTABBAR", "BackColor"));
  for (VyrMacTabBarItem* item : m_itemArr) item->redraw();
}

void VyrMacTabBar::mouseMoveEvent(QMouseEvent* event) {
  stampUserActivity();
  View::mouseMoveEvent(event);
}
