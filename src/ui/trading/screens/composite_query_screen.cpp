/*
 * Stacks two lists that one frame item describes: a query page above, a line, and a set of query
 * tabs below.
 */
#include "ui/trading/screens/composite_query_screen.h"

#include <cmath>

#include "ui/shell/containers/tab_page.h"
#include "ui/shell/frame/page_registry.h"

void VyrComboQueryController::viewDidLoad() {
  constexpr int hostTypeField = 2, tabsField = 8;
  m_queryvc = addPart(PageRegistry::sharedInstance().make("VyrQueryController", m_item));
  m_queryvc->vcdelegate = this;
  const QString usualTabs = hostTypeAt(hostTypeField) == HostType::credit ? QString("UPQUERY_XY") : QString("UPQUERY");
  // Eight commas mean that field 8 exists; a shorter run tag gets the usual tabs.
  m_downtab = addQueryTabs(m_item.runTag.count(u',') >= tabsField ? m_item.runTagField(tabsField) : usualTabs);
  m_line = addLine();
  layOutAgain();
}

void VyrComboQueryController::layOut(const QSizeF& size) {
  // The line is made last, so it stands for all three parts.
  if (!m_line) return;
  const double half = std::floor(size.height() / 2);
  place(m_queryvc, {0, 0, size.width(), half});
  m_line->setFrame({0, half, size.width(), 1});
  place(m_downtab, {0, half + 1, size.width(), size.height() - half - 1});
}
