/*
 * Stacks the child pages in a document view inside a vertical scroll view. Loading adds up the row
 * heights once; later resizing changes just the width, which the rows follow through their pins.
 */
#include "ui/shell/containers/scroll_page.h"

#include "platform/base/values.h"
#include "settings/screen_texts.h"
#include "ui/widgets/overlay_scroll.h"

static double heightInColumn(const VyrItemInfo& item) {
  constexpr int usual = 500, greatest = 10'000;
  const int height = intOf(VyrUtil::GetRunParamValue("Height", item.preParam));
  // Zero and negative heights give 500, and 20,000 is cut to 10,000.
  return height <= 0 ? usual : std::min(height, greatest);
}

std::unique_ptr<View> VyrScrollViewController::loadView() {
  auto view = std::make_unique<VyrNSView>();
  view->m_delegate = this;
  return view;
}

void VyrScrollViewController::viewDidLoad() {
  m_documentView = new View;
  double top = 0;
  for (const VyrItemInfo& child : m_item.childItems) {
    View* row = addChildPage(child).view();
    m_documentView->addSubview(row);
    row->setPins({.left = 0, .top = top, .right = 0, .height = heightInColumn(child)});
    top += heightInColumn(child);
  }
  // The document is as high as all rows together: heights of 300 and 500 give 800.
  m_documentView->setFrame({0, 0, view()->bounds().width(), top});
  m_scrollView = new SorvelScrollView("SCGrid", SorvelScrollView::Scrollers::vertical);
  m_scrollView->setDocumentView(m_documentView);
  view()->addSubview(m_scrollView);
  m_scrollView->setPins({.left = 0, .top = 0, .right = 0, .bottom = 0});
}

void VyrScrollViewController::ResetFrame2(const QRectF& frame) {
  // A frame may be set before the document view exists.
  if (!m_documentView) return;
  // Keeping the position preserves how far the user has scrolled.
  m_documentView->setFrame({m_documentView->pos(), QSizeF(frame.width(), m_documentView->frame().height())});
}

void VyrScrollViewController::changeScheme() {
  if (m_scrollView) m_scrollView->changescheme();
  ContainerPage::changeScheme();
}
