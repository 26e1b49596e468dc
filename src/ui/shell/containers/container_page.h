// What the containers share that show all their pages at once: a page for each child item, and the relay of messages.
#pragma once

#include <memory>
#include <vector>

#include "ui/shell/page/page.h"

class ContainerPage : public Page {
 public:
  using Page::Page;

  const std::vector<std::unique_ptr<Page>>& childPages() const { return m_pages; }

  void OnPushVC(const PageMessage& message) override;
  void changeScheme() override;

 protected:
  Page& addChildPage(const VyrItemInfo& item);

 private:
  std::vector<std::unique_ptr<Page>> m_pages;
};
