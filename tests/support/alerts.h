// Answering the alerts and menus that a screen opens.
#pragma once

#include <QAbstractButton>
#include <QApplication>
#include <QLineEdit>
#include <QMenu>
#include <QMessageBox>

#include "support/screens.h"

// Types `text` into the open alert's field, presses a button, and gives the alert's texts; empty without an alert.
inline QString answerAlert(const QString& button = "确定", const QString& text = {}) {
  settle();
  auto* box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
  if (!box) return {};
  const QString shown = box->informativeText().isEmpty() ? box->text() : box->text() + '|' + box->informativeText();
  if (auto* field = box->findChild<QLineEdit*>()) field->setText(text);
  for (QAbstractButton* each : box->buttons())
    if (each->text() == button) each->click();
  settle();
  return shown;
}

// The same for one that may still be to come: what has become of an order is told once the user pauses.
inline QString nextAlert() { return QTest::qWaitFor(QApplication::activeModalWidget) ? answerAlert() : QString(); }

// The entries in one line: "删除 - 复制到(✓银行 - 新建分组)".
inline QString menuText(const QMenu& menu) {
  QStringList entries;
  for (const QAction* entry : menu.actions()) {
    entries << (entry->isSeparator() ? QString("-") : entry->isChecked() ? "✓" + entry->text() : entry->text());
    if (entry->menu()) entries.last() += '(' + menuText(*entry->menu()) + ')';
  }
  return entries.join(' ');
}

// Chooses the entry at the end of a path of titles. False when there is none.
inline bool chooseEntry(QMenu* menu, const QStringList& path) {
  const QList<QAction*> entries = menu ? menu->actions() : QList<QAction*>();
  const auto entry = std::ranges::find(entries, path.first(), &QAction::text);
  if (entry == entries.end()) return false;
  menu->hide();
  if (path.size() > 1) return chooseEntry((*entry)->menu(), path.mid(1));
  (*entry)->trigger();
  settle();
  return true;
}

inline QMenu* openMenu() { return qobject_cast<QMenu*>(QApplication::activePopupWidget()); }
