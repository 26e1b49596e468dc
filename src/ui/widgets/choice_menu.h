// A small menu of choices in the colours of the scheme. Exactly one row looks chosen: the one under the pointer, or
// the current choice while the pointer is on none. The keys start there, too.
//
//   ChoiceMenu::open(m_bar, m_bar->GetIndexStartPt(i) + QPointF(0, m_bar->height()), titles, current,
//                    Callback<int>(this, &TabPage::OnChoice), Callback<>(m_bar, &TabrelControl::OnCancelDropMenu));
#pragma once

#include <QMenu>
#include <QPointer>
#include <QStringList>

#include "platform/base/callback.h"

class ChoiceMenu : public QMenu {
 public:
  explicit ChoiceMenu(QWidget* parent = nullptr) : QMenu(parent) {}

  // Shows a menu at a point of `owner` and returns; it deletes itself. `chosen` gets the place of the title in the
  // list, `closed` comes in any case. `current` may be -1. For `rowWidth` see `setRowWidth`.
  static ChoiceMenu* open(QWidget* owner, const QPointF& at, const QStringList& titles, int current,
                          Callback<int> chosen, Callback<> closed = {}, double rowWidth = 0);

  // A row whose action comes once the menu has closed. Titles are shown as they are.
  QAction* addChoice(const QString& title, Callback<> action, bool isCurrent = false);
  // Of the rows that are added from now on, in place of "SCGrid" / "MenuWidth"; a longer title widens the menu.
  void setRowWidth(double width) { m_rowWidth = width; }
  bool looksChosen(const QAction* choice) const;

 protected:
  void paintEvent(QPaintEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;

 private:
  QPointer<QAction> m_current;
  double m_rowWidth = 0;
};
