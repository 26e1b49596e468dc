// Four live indexes in a row: name, price, change, percent, turnover. Each has its own place, whether or not its quote
// has come, and a click on it opens its trend chart.
#pragma once

#include <QByteArray>
#include <QColor>
#include <array>
#include <optional>
#include <vector>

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

  int fontSize() const { return m_fontSize; }

  Callback<> onQuotes;  // the server has answered with quotes

  struct Piece {
    QString text;
    QColor color;
    double gap;  // after it
  };

 protected:
  void prepare() override;
  void draw(Canvas& canvas) override;
  void changeEvent(QEvent* event) override;

 private:
  void OnClickView(Element* area);
  std::array<std::vector<Piece>, kIndexes> shownPieces() const;

  std::array<std::optional<IndexQuote>, kIndexes> m_quotes;
  std::array<VyrNSView*, kIndexes> m_areas;
  int m_fontSize = 12;
  Timer m_timer;
};
