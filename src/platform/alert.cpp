#include "platform/alert.h"

#include <QApplication>
#include <QDialogButtonBox>
#include <QEventLoop>
#include <QGridLayout>
#include <QLabel>
#include <QMessageBox>
#include <QPushButton>

#include "platform/base/notifications.h"
#include "platform/key_repeat.h"

// Between the texts and the buttons.
static void insertField(QMessageBox& box, QWidget& field) {
  auto* grid = qobject_cast<QGridLayout*>(box.layout());
  auto* buttons = box.findChild<QDialogButtonBox*>();
  grid->removeWidget(buttons);
  const int row = grid->rowCount();
  grid->addWidget(&field, row, 0, 1, grid->columnCount());
  grid->addWidget(buttons, row + 1, 0, 1, grid->columnCount());
  field.show();
  field.setFocus();
}

// An alert that was just answered is still active, and would take this one with it.
static QWidget* windowAbove(const Alert& alert) {
  QWidget* window = alert.window ? alert.window->window() : QApplication::activeWindow();
  while (window && !window->isVisible()) window = window->parentWidget();
  return window;
}

void openAlert(const Alert& alert, Callback<int> answer) {
  watchKeyRepeats();
  auto* box = new QMessageBox(windowAbove(alert));
  box->setAttribute(Qt::WA_DeleteOnClose);
  box->setAttribute(Qt::WA_QuitOnClose, false);
  box->setWindowModality(Qt::ApplicationModal);
  box->setWindowTitle(alert.title);
  box->setTextFormat(Qt::PlainText);
  box->setText(alert.text);
  box->setInformativeText(alert.detail);
  if (auto* detail = box->findChild<QLabel*>(QStringLiteral("qt_msgbox_informativelabel"))) {
    detail->setTextFormat(Qt::PlainText);
    // Else it wraps at the width of a short text above it.
    detail->setMinimumWidth(std::clamp(detail->fontMetrics().size(0, alert.detail).width() + 8, 200, 420));
  }
  QList<QAbstractButton*> buttons;
  for (const QString& title : alert.buttons) buttons.append(box->addButton(title, QMessageBox::ActionRole));
  if (!buttons.isEmpty()) {
    box->setDefaultButton(static_cast<QPushButton*>(buttons.first()));
    box->setEscapeButton(buttons.last());
  }
  if (alert.field) insertField(*box, *alert.field);
  // An alert that goes with its window is answered too, as if it had been closed.
  const auto isOpen = std::make_shared<bool>(true);
  QObject::connect(box, &QObject::destroyed, box, [isOpen, answer, last = int(buttons.size()) - 1] {
    if (std::exchange(*isOpen, false)) answer(last);
  });
  QObject::connect(box, &QDialog::finished, box, [isOpen, box, buttons, field = alert.field, answer] {
    if (!std::exchange(*isOpen, false)) return;
    if (field && field->window() == box) field->setParent(nullptr);
    answer(int(buttons.indexOf(box->clickedButton())));
  });
  if (!alert.closedBy.isEmpty() && !buttons.isEmpty())
    NotificationCenter::shared().observe(box, alert.closedBy, [last = buttons.last()] { last->click(); });
  box->show();
}

int runAlert(const Alert& alert) {
  QEventLoop loop;
  int result = int(alert.buttons.size()) - 1;
  openAlert(alert, Callback<int>(&loop, [&](int button) {
              result = button;
              loop.quit();
            }));
  loop.exec(QEventLoop::DialogExec);
  return result;
}
