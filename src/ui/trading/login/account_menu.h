// The drop-down of the accounts that were used before. Each entry has a mark at its right that deletes it.
#pragma once

#include <QMenu>

#include "platform/base/callback.h"

class AccountMenu : public QMenu {
 public:
  // Both are told the entry's place among `titles`. The menu deletes itself when it has closed.
  AccountMenu(const QStringList& titles, Callback<int> chosen, Callback<int> deleted, QWidget* parent);

  QRect deleteMark(QAction* entry) const;

 protected:
  void paintEvent(QPaintEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;

 private:
  const Callback<int> m_deleted;
};
