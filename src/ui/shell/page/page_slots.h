// Pages of which one is shown at a time. Each is made when it is first needed and then kept; a hidden one is off
// screen, asks nothing and isn't laid out.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "ui/shell/page/page.h"

class PageSlots {
 public:
  using Maker = std::function<std::unique_ptr<Page>(int index)>;

  PageSlots(int count, Maker make) : m_pages(std::size_t(count)), m_make(std::move(make)) {}

  int count() const { return int(m_pages.size()); }
  bool has(int index) const { return index >= 0 && index < count(); }
  Page* existing(int index) const { return has(index) ? m_pages[std::size_t(index)].get() : nullptr; }
  Page* made(int index);             // makes it when needed; null outside the slots
  std::vector<Page*> pages() const;  // those made so far

  // The page fills `area` in place of the one before. It has its size before it comes on screen.
  void show(int index, View& area);
  Page* shown() const { return existing(m_shown); }
  int shownIndex() const { return m_shown; }  // -1 before the first

 private:
  std::vector<std::unique_ptr<Page>> m_pages;
  const Maker m_make;
  int m_shown = -1;
};
