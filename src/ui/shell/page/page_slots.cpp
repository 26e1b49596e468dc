#include "ui/shell/page/page_slots.h"

Page* PageSlots::made(int index) {
  if (has(index) && !existing(index)) m_pages[std::size_t(index)] = m_make(index);
  return existing(index);
}

std::vector<Page*> PageSlots::pages() const {
  std::vector<Page*> pages;
  for (const auto& page : m_pages)
    if (page) pages.push_back(page.get());
  return pages;
}

void PageSlots::show(int index, View& area) {
  if (index == m_shown || !has(index)) return;
  if (Page* former = shown()) {
    // Else Qt would give the focus to whichever widget comes next; the window passes keys on to the application.
    if (former->view()->isAncestorOf(area.window()->focusWidget())) area.window()->setFocus();
    former->view()->hide();
    former->view()->setPins({});
  }
  m_shown = index;
  Page* page = made(index);
  if (!page) return;
  View* view = page->view();
  view->hide();
  area.addSubview(view);
  view->setPins({.left = 0, .top = 0, .right = 0, .bottom = 0});
  view->show();
}
