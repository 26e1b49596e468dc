/*
 * Puts two child pages into a splitter and keeps each within its configured shares. Loading builds
 * the splitter once; every new frame turns the shares into pixel limits again, since widgets know
 * limits in pixels alone.
 */
#include "ui/shell/containers/split_page.h"

#include <QSplitter>

#include "platform/base/values.h"
#include "settings/screen_texts.h"

namespace {

constexpr int kEqualShare = 10'000;  // above any minimum size; the splitter scales it to the available room

int extentOf(const VyrItemInfo& child, const QString& key, double whole, int unlimited) {
  const QString text = VyrUtil::GetRunParamValue(key, child.preParam);
  if (text.isEmpty()) return unlimited;
  // A share outside 0 to 1 counts as a half: of 1000 points, 0.2 gives 200 and 1.5 gives 500.
  const double share = doubleOf(text);
  return pixelOf(whole * (share < 0 || share > 1 ? 0.5 : share));
}

}  // namespace

std::unique_ptr<View> VyrViewLayoutViewController::loadView() {
  auto view = std::make_unique<VyrNSView>();
  view->m_delegate = this;
  return view;
}

void VyrViewLayoutViewController::viewDidLoad() {
  const bool isSideBySide = flagOf(VyrUtil::GetRunParamValue("Vertical", m_item.preParam));
  auto* splitter = new Placed<QSplitter>(isSideBySide ? Qt::Horizontal : Qt::Vertical);
  splitter->setHandleWidth(1);
  splitter->setChildrenCollapsible(false);
  // This item has the container's ID and title but no children or parameters, and its page fills
  // the splitter alone.
  const std::vector<VyrItemInfo> damaged{{.itemID = m_item.itemID, .title = m_item.title}};
  for (const VyrItemInfo& child : m_item.childItems.size() == 2 ? m_item.childItems : damaged)
    splitter->addWidget(addChildPage(child).view());
  splitter->setSizes({kEqualShare, kEqualShare});
  view()->addSubview(splitter);
  splitter->setPins({.left = 0, .top = 0, .right = 0, .bottom = 0});
}

void VyrViewLayoutViewController::ResetFrame2(const QRectF& frame) {
  const bool limitsWidth = intOf(VyrUtil::GetRunParamValue("Vertical", m_item.preParam)) >= 1;
  const double whole = limitsWidth ? frame.width() : frame.height();
  for (const auto& page : childPages()) {
    const int least = extentOf(page->GetItem(), "ViewMinScale", whole, 0);
    // The least share wins over a smaller greatest one: with 0.6 and 0.4 of 1000, both limits
    // become 600.
    const int most = std::max(least, extentOf(page->GetItem(), "ViewMaxScale", whole, QWIDGETSIZE_MAX));
    // Across the divider's direction the pages stay unlimited.
    page->view()->setMinimumSize(limitsWidth ? QSize(least, 0) : QSize(0, least));
    page->view()->setMaximumSize(limitsWidth ? QSize(most, QWIDGETSIZE_MAX) : QSize(QWIDGETSIZE_MAX, most));
  }
}
