// A date of the function bar, typed or picked from a calendar, in the look of the tickets' fields.
#pragma once

#include <QDateEdit>

#include "platform/view.h"

class BarDateField : public Placed<QDateEdit> {
 public:
  BarDateField();

  void changeScheme();

 protected:
  void paintEvent(QPaintEvent* event) override;
};
