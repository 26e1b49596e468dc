// A date of the function bar, typed or picked from a calendar, in the look of the tickets' fields.
#pragma once

#include <QDateEdit>
#include <QWheelEvent>

#include "platform/view.h"

class BarDateField : public Placed<QDateEdit> {
 public:
  BarDateField();

  void changeScheme();

 protected:
  void paintEvent(QPaintEvent* event) override;
  // The wheel, turned over a list's bar in passing, must not change what is asked for.
  void wheelEvent(QWheelEvent* event) override { event->ignore(); }
};
