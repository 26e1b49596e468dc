// A date of the function bar, typed or picked from a calendar, in the look of the tickets' fields. Digits replace the
// year, month or day that was clicked, and go on with the next one. Eight digits in a row are the whole date, wherever
// they were begun; when there is no such day, the former date is back and selected.
#pragma once

#include <QDateEdit>
#include <QWheelEvent>
#include <algorithm>

#include "platform/base/callback.h"
#include "platform/view.h"

class BarDateField : public Placed<QDateEdit> {
 public:
  BarDateField();

  void changeScheme();

  // No later day can be chosen. One that is typed becomes this one.
  void setLastDay(const QDate& day);
  QDate day() const { return std::min(date(), m_lastDay); }
  // Shows that day, also when the user is still typing.
  void finishDay();

  Callback<> onReturn;

 protected:
  void paintEvent(QPaintEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void focusOutEvent(QFocusEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  bool eventFilter(QObject* watched, QEvent* event) override;
  // The wheel, turned over a list's bar in passing, must not change what is asked for.
  void wheelEvent(QWheelEvent* event) override { event->ignore(); }

 private:
  void takeWholeDate();

  QDate m_lastDay = maximumDate();
  QString m_digits;    // the latest that were typed in a row
  QDate m_formerDate;  // before these
};
