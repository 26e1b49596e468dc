// The user's securities as a grid of 4 to 25 small charts, page by page. One bar gives all of them their period; the
// tools beside it act on the chart that has the frame.
#pragma once

#include <QHash>
#include <QList>
#include <chrono>

#include "ui/quotes/stockpage/composed_page.h"

class TabrelControl;
class VyrFxZstViewController;
struct Notice;

class VyrDgtlControllerEx : public ComposedPage {
 public:
  // In the order of the tool bar.
  enum class Tool { otherSecurity, layout, open, watch, previousPage, nextPage };

  using ComposedPage::ComposedPage;

  // Another layout begins at the first page, unless it is `forced`.
  void ResetDgtlFace(int columns, int rows, bool forced = false);
  void useTool(Tool tool);
  void choosePeriod(int index);  // among `builtInChartTabs`
  void OnPrePage() { turnPage(-1); }
  void OnNextPage() { turnPage(1); }

  void UpdateGgTitlex() override;
  void changeScheme() override;

  std::vector<VyrFxZstViewController*> shownCharts() const;
  VyrFxZstViewController* GetCurSelFxzst() const;
  int pageIndex() const { return m_npageindex; }
  int pageCount() const;

 protected:
  void layOut(const QSizeF& size) override;
  void viewDidLoad() override;
  void viewDidAppear() override;
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  int chartCount() const { return m_nwidthdiv * m_nheightdiv; }
  void GenSegment();
  void colourBars();
  void addChart();
  void loadZXGGroups();
  void turnPage(int step);
  void openLayoutMenu();
  void OnSelSubMenu(int index);
  void segmentAction();
  void segmentAction_ToolBar();
  void OnSelDgtlView(const Notice& press);
  void OnMsgEnter();
  void OnSecurityChanged(const Notice& change);
  void UpdateToolBar();

  std::vector<VyrFxZstViewController*> m_zsfxtarr;  // also those of a larger layout before
  QList<SecurityInfo> zxgarr;
  QHash<int, SecurityInfo> m_chosen;      // by the user for a tile, in place of that one
  int m_nheightdiv = 2, m_nwidthdiv = 2;  // rows and columns
  int m_npageindex = 0;
  int m_nlastsegindex = 0;
  std::chrono::steady_clock::time_point m_lastWheelTurn;
  TabrelControl* m_segment = nullptr;
  TabrelControl* m_segment_toolbar = nullptr;
};
