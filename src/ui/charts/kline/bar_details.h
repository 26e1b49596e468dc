// The box beside the cross-hair of the K-line chart, with the figures of the bar under it.
#pragma once

#include <vector>

#include "platform/view.h"
#include "ui/theme/direction.h"

struct KlineState;

struct BarDetail {
  enum class Tone { caption, figure, volume };

  QString caption{}, text{};  // the text is empty where the security has no such figure
  Tone tone = Tone::figure;
  Direction direction = Direction::level;  // of a price, against the close before

  bool operator==(const BarDetail&) const = default;
};

// Where the number of tradable shares comes from, in 10,000.
struct DetailCapital {
  float today = 0;           // 0: unknown
  bool alwaysToday = false;  // volumes are adjusted to `today`; else a bar's own share count is preferred
};

// The eleven rows for the bar of the window's cursor, which must exist. The first bar is compared with itself, but for
// the first day of a new share.
std::vector<BarDetail> barDetails(const KlineState& state, DetailCapital capital);

// In the upper corner of the prices that lies away from the cursor; at the left it leaves `tagWidth` to the price tag.
// In a low pane the rows move together and then the last ones go, so that the legends below stay in sight.
QRectF detailFrame(const KlineState& state, double tagWidth, int rowCount);

class DataFxtDetailComponent : public View {
 public:
  DataFxtDetailComponent() { setAttribute(Qt::WA_OpaquePaintEvent); }

  void showDetail(std::vector<BarDetail> rows);
  const std::vector<BarDetail>& rows() const { return m_rows; }

 protected:
  void draw(Canvas& canvas) override;

 private:
  std::vector<BarDetail> m_rows;
};
