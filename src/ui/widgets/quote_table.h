// The table of the quote lists. A right click chooses its row before the menu opens, the wheel can turn pages, and all
// keys go to the application, which answers with the notices of list_notices.h.
#pragma once

#include <utility>

#include "ui/widgets/grid_rows.h"

class QMenu;

struct VyrScrollWheelDelegate {
  virtual void scrollWheelIt(QWheelEvent* /*event*/) {}  // the wheel has scrolled the table

 protected:
  ~VyrScrollWheelDelegate() = default;
};

struct TableMenuDelegate {
  // Fills the context menu for this row, or for -1 below the rows. A menu that stays empty isn't shown.
  virtual void ResetMenu(QMenu& /*menu*/, int /*row*/) {}

 protected:
  ~TableMenuDelegate() = default;
};

class NSRightClickSelTableView : public GridTable {
 public:
  // With both, the wheel posts the notices that turn a page, ten a second at most, and doesn't scroll.
  bool m_bscrollwheelflag = false;
  bool m_bpageflag = true;
  Weak<VyrScrollWheelDelegate> m_scrollgate;
  Weak<TableMenuDelegate> m_menuDelegate;

  // Whether a button went down in the table since this was last asked.
  bool IsMouseDownflag() { return std::exchange(m_bmousdownflag, false); }
  void OnMouseDown(bool isDown) { m_bmousdownflag = isDown; }

 protected:
  void mousePressEvent(QMouseEvent* event) override;
  void contextMenuEvent(QContextMenuEvent* event) override;
  void wheelEvent(QWheelEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;

 private:
  bool turnsPage(const QWheelEvent& event);

  bool m_bmousdownflag = false;
  int m_wheelTravel = 0;  // since the last page, in eighths of a degree
  quint64 m_pageTime = 0;
};
