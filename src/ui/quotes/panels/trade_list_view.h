// The drawn list of the latest trades: as many as fit, the newest at the bottom. A click asks for all of them.
#pragma once

#include <vector>

#include "ui/quotes/panels/drawn_list.h"
#include "ui/quotes/panels/trade_texts.h"

class TradeListView : public DataFulltickComponent {
 public:
  const ShownSecurity& security() const override { return m_security; }
  const std::vector<TradeTexts>& rows() const { return m_rows; }  // those that are shown

  // Forgets everything of the security before.
  void InitWithGGInfos(const ShownSecurity& security);
  void showTick(std::vector<TickInfo> trades);  // the oldest first
  void UpdateXsflag(int decimals, float close);
  void showDivider(bool shown);  // above the first row

  void setFrame(const QRectF& frame) override;

 protected:
  void prepare() override;
  void draw(Canvas& canvas) override;
  void mouseReleaseEvent(QMouseEvent* event) override;

 private:
  double rowHeight() const;
  void followTrades();

  ShownSecurity m_security;
  std::vector<TickInfo> m_trades;
  bool m_showsDivider = true;

  std::vector<TradeTexts> m_rows;
  QFont m_font;
  Columns m_columns;
};

// Large trades stand out.
QColor tradeVolumeColour(const ColourInfo& colours, const TradeTexts& trade);
