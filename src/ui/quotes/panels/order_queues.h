// The orders that wait at the best prices, one by one, as level-2 quotes tell them: the ask's at the left, the bid's at
// the right, under a line with each side's average price and total. It only draws what its host hands in. For plug-ins
// and editions; nothing here uses it.
#pragma once

#include <vector>

#include "ui/quotes/panels/drawn_list.h"

struct OrderQueueHeader {
  std::uint32_t RefreshNum = 0;
  float Buyp = 0, Sellp = 0;
  int buy1num = 0, sell1num = 0;  // orders in each queue
};

// The total of one side. It keeps the colour of its last change.
struct QueueTotal {
  std::uint32_t value = 0;
  Direction tone = Direction::level;
  void set(std::uint32_t total);
};

class OrderQueueView : public DataFulltickComponent {
 public:
  struct Cell {
    QRectF frame;
    QString text;
    QColor colour;
    Qt::Alignment alignment;
  };

  const ShownSecurity& security() const override { return m_security; }
  void InitWithGGInfos(const ShownSecurity& security);

  // The volumes of the bid's orders, then those of the ask's; at most 50 of each.
  void showMmpQueue(std::vector<std::int64_t> volumes, const OrderQueueHeader& header);
  void clearMmpQueue() { showMmpQueue({}, {}); }
  void setSides(float buyAverage, std::uint32_t buyTotal, float sellAverage, std::uint32_t sellTotal);

  std::vector<Cell> cells() const;

 protected:
  void draw(Canvas& canvas) override;

 private:
  void addHead(std::vector<Cell>& cells, double left, const QString& label, float average,
               const QueueTotal& total) const;
  void addQueue(std::vector<Cell>& cells, double left, int first, int count, Direction tone) const;
  double halfWidth() const;

  ShownSecurity m_security;
  OrderQueueHeader m_Queueans;
  std::vector<std::int64_t> m_mmpQueueData;
  float m_buyavg = 0, m_sellavg = 0;
  QueueTotal m_buytotal, m_selltotal;
};
