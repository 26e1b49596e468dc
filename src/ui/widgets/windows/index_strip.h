// Four live indexes in a row: name, price, change, percent, turnover. Each has its own place, whether or not its quote
// has come, and a click on it opens its trend chart.
#pragma once

#include <QByteArray>
#include <array>
#include <optional>

#include "platform/base/timers.h"
#include "ui/widgets/clickable.h"

struct Answer;

struct IndexQuote {
  QString name;
  int decimals = 2;
  double price = 0, close = 0, turnover = 0;
};

class IndexStrip : public View {
 public:
  static constexpr int kIndexes = 4;
  static constexpr double kSlotWidth = 270;

  // Asks at once and then every two seconds, until it ends.
  IndexStrip();

  const std::optional<IndexQuote>& quote(int index) const { return m_quotes[size_t(index)]; }

  // Asks now; also for when the quote session has just connected.
  void OnRefZsHq();
  // Complete quotes of the answer are taken over; a failed or damaged one leaves the others as they were.
  void OnReceiveHq2(const Answer& answer);

  void setFrame(const QRectF& frame) override;

 protected:
  void draw(Canvas& canvas) override;
  void changeEvent(QEvent* event) override;

 private:
  void OnClickView(Element* area);

  std::array<std::optional<IndexQuote>, kIndexes> m_quotes;
  std::array<VyrNSView*, kIndexes> m_areas;
  Timer m_timer;
};
