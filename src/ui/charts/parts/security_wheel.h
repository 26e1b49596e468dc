// The wheel over a chart of the stock page goes through the list that the security came from.
#pragma once

#include <QtGlobal>

class QWheelEvent;

class SecurityWheel {
 public:
  // One security a notch, ten a second at most. The small steps of a touch pad add up to notches.
  void turn(const QWheelEvent& event);

 private:
  quint64 m_lastStep = 0;  // its timestamp
  int m_travel = 0;
};
