// The base of pages that are made of other pages and place them by numbers.
//
//   void viewDidLoad() override { m_chart = addPart(std::make_unique<ChartPage>()); }
//   void layOut(const QSizeF& size) override { place(m_chart, {{}, size}); }
#pragma once

#include <memory>
#include <vector>

#include "ui/shell/page/page.h"
#include "ui/widgets/clickable.h"

class ComposedPage : public Page, public VyrNSViewDelegate {
 public:
  using Page::Page;

  void changeScheme() override;  // of the parts too

 protected:
  // Where the parts leave a gap this colour shows, as a dividing line.
  virtual QColor background() const;
  virtual void layOut(const QSizeF& size) = 0;
  void layOutAgain();

  // The part belongs to this page from now on and may be null. Its view is made when it is first placed, so its options
  // may still be set.
  template <class Part>
  Part* addPart(std::unique_ptr<Part> part) {
    Part* added = part.get();
    if (part) m_parts.push_back(std::move(part));
    return added;
  }
  // An empty frame takes the part off the screen. It lies in `parent`, or else in the page's own view.
  void place(Page* part, const QRectF& frame, Element* parent = nullptr);

  std::unique_ptr<View> loadView() override;

 private:
  void ResetFrame2(const QRectF& frame) final { layOut(frame.size()); }

  std::vector<std::unique_ptr<Page>> m_parts;
};

// An item of the frame configuration; an empty one when it has none with this ID.
const VyrItemInfo& frameItemOrEmpty(const QString& id);

// What the title bar of the main window shows from now on.
void postPageTitle(const QString& title, bool showsManySecurities = false);
// Name and code, above the side panel: for a page that doesn't name its security itself. Empty for none.
void postQuoteTitle(const SecurityInfo& security);
