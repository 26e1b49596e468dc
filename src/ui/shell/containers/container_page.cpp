/*
 * Creates the child pages, owns them and passes messages down to them. Each child has the
 * container as delegate and parent.
 */
#include "ui/shell/containers/container_page.h"

#include "ui/shell/frame/page_factory.h"

Page& ContainerPage::addChildPage(const VyrItemInfo& item) {
  Page& page = *m_pages.emplace_back(createPageOrNotice(item));
  page.vcdelegate = this;
  page.parentvc = this;
  return page;
}

void ContainerPage::OnPushVC(const PageMessage& message) {
  // A message that is taken here goes no further down.
  if (ConvergeMsg(this, vcdelegate, message)) return;
  const bool bringsSecurity = messageType(message) == MessageType::security;
  const SecurityInfo security = securityOf(message);
  if (bringsSecurity) {
    // An empty security leaves the current one, and the children, as they were.
    if (security.isEmpty()) return;
    setCurrentSecurity(security);
    m_bzsflag = false;
  }
  for (const auto& page : m_pages) {
    if (bringsSecurity && IsVyrMacGGViewController(*page))
      page->InitWithGGInfos(security);
    else
      DeliverMsg(page.get(), message);
  }
}

void ContainerPage::changeScheme() {
  for (const auto& page : m_pages) page->changeScheme();
}
