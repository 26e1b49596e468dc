// Pages in rows and columns, as in the windows of the overall ranking. The children "ROW" of the frame item are the
// rows, and their children the pages. A row's run tag is "share of the height,1 for a ranking".
#pragma once

#include "ui/quotes/stockpage/composed_page.h"
#include "ui/widgets/windows/window_host.h"

struct GridRowShape {
  double heightShare = 0;  // 0: an equal one. The last row takes what is left.
  int cells = 0;
};

// Row by row, with a gap of one point around and between them.
std::vector<QRectF> pageGridFrames(const std::vector<GridRowShape>& rows, const QSizeF& size);

class VyrQjkpComboController : public ComposedPage, public VyrWndDelegate {
 public:
  using ComposedPage::ComposedPage;

  // Whether it is the ranking that the notice with this name asks for.
  bool IsRightZhSort(const QString& noticeName) const;
  void UpdateGgTitlex() override;

  const std::vector<Page*>& cells() const { return m_viewarr; }

 protected:
  void layOut(const QSizeF& size) override;
  void viewDidLoad() override;
  void viewDidAppear() override;

 private:
  bool isRanking() const { return m_item.subtitle == "ZHSORT"; }
  bool isInRankingWindow() const { return m_bpopupflag && m_bzhsortflag; }
  void addRow(const VyrItemInfo& row);

  std::vector<GridRowShape> m_rows;
  std::vector<Page*> m_viewarr;
};
