/*
 * Gives composed pages their view, colours and placing of parts, and posts titles for the main
 * window. The view reports to the page as its delegate, and a new size leads to layOut(), where
 * the subclass calls place() for its parts. Parts are owned from addPart() on, but get a view only
 * when first placed with a real frame.
 */
#include "ui/quotes/stockpage/composed_page.h"

#include "platform/base/notifications.h"
#include "settings/screen_texts.h"
#include "settings/security_names.h"
#include "ui/shell/frame/frame_config.h"
#include "ui/theme/colour_set.h"
#include "ui/widgets/windows/window_notices.h"

std::unique_ptr<View> ComposedPage::loadView() {
  auto view = std::make_unique<VyrNSView>();
  view->setBackground(background());
  view->m_delegate = this;
  return view;
}

QColor ComposedPage::background() const { return VyrColorSet::sharedInstance().GetColor("TOPBAR", "SpanColor"); }

void ComposedPage::changeScheme() {
  if (isViewLoaded()) view()->setBackground(background());
  // Parts are told even if they have no view yet, so their overrides must allow for that.
  for (const auto& part : m_parts) part->changeScheme();
}

void ComposedPage::layOutAgain() {
  if (isViewLoaded()) layOut(view()->bounds().size());
}

void ComposedPage::place(Page* part, const QRectF& frame, Element* parent) {
  // A part that was never shown isn't given a view just to be hidden.
  if (!part || (frame.isEmpty() && !part->isViewLoaded())) return;
  View* partView = part->view();
  if (!frame.isEmpty()) partView->setFrame(frame);
  // The parent counts only at the first placing; a view that already has a superview stays there.
  // An empty frame hides the view but leaves its last frame as it was.
  if (!partView->superview()) (parent ? parent : view())->addSubview(partView);
  partView->setVisible(!frame.isEmpty());
}

const VyrItemInfo& frameItemOrEmpty(const QString& id) {
  // Static, so that the returned reference stays valid after the call.
  static const VyrItemInfo none;
  const VyrItemInfo* item = FrameConfigInfo::sharedInstance().GetFrameItem(id);
  return item ? *item : none;
}

void postPageTitle(const QString& title, bool showsManySecurities) {
  QVariantMap info{{"ZQNAME", title}, {"ZQVIEWFLAG", "0"}};
  if (showsManySecurities) info.insert("DGTLFLAG", "1");
  NotificationCenter::shared().post(notice::kSecurityTitle, nullptr, info);
}

void postQuoteTitle(const SecurityInfo& security) {
  // The name cache is asked only when there is a code to look up and the sender gave no name.
  const QString name = security.name.isEmpty() && !security.isEmpty()
                           ? ZQNameCache::sharedInstance().GetZQName(security.code, unsigned(security.setcode))
                           : security.name;
  // The name 平安银行 and the code 000001 give "平安银行 000001". The outer trim removes the space when
  // one of the two is blank.
  const QString title = (VyrUtil::F(name).trimmed() + u' ' + security.code).trimmed();
  NotificationCenter::shared().post(notice::kSecurityTitle, nullptr,
                                    {{"ZQNAME", title}, {"ZQVIEWFLAG", "2"}, {"DGTLFLAG", "0"}});
}
