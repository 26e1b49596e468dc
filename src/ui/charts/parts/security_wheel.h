// The wheel over a chart of the stock page goes through the list that the security came from.
#pragma once

#include <QtGlobal>
#include <optional>

class QWheelEvent;

class SecurityWheel {
 public:
  // One security a notch, ten a second at most. The small steps of a touch pad add up to notches.
  void turn(const QWheelEvent& event);

 private:
  std::optional<quint64> m_lastStep;  // timestamp of the last step
  int m_travel = 0;
};
