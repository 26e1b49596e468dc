// The drawn list of the latest trades: as many as fit, the newest at the bottom. A click asks for all of them.
#pragma once

#include <vector>

#include "platform/weak.h"
#include "ui/quotes/panels/drawn_list.h"
#include "ui/quotes/panels/trade_texts.h"

// The side panels take the form as it stands here.
struct TradeListForm {
  bool bsmallonlytickflag = true;     // fourteen low rows; else eleven, and a line down the middle
  bool m_btwocolflag = false;         // the first twenty trades, ten in each half
  bool m_bvyrvertmode = true;         // below another panel: a divider above the first row
  bool m_bheriflag = false;           // beside a landscape chart
  bool hasMoreLabel = false;          // the last row opens all trades; only in a small list without the other flags
  bool m_bzstexpandvertflag = false;  // the trend is expanded: beside a level-2 book a divider from edge to edge
};

struct VyrPkTickDelegate {
  static constexpr int kMoreTrades = 999;
  virtual void OnClickPkTick(int index) = 0;  // the list's own index, or `kMoreTrades`

 protected:
  ~VyrPkTickDelegate() = default;
};

class TradeListView : public DataFulltickComponent {
 public:
  Weak<VyrPkTickDelegate> m_pktickdelegate;
  int m_npktickindex = 0;

  const ShownSecurity& security() const override { return m_security; }
  const std::vector<TradeTexts>& rows() const { return m_rows; }  // those that are shown

  // Forgets everything of the security before.
  void InitWithGGInfos(const ShownSecurity& security);
  void showTick(std::vector<TickInfo> trades);  // the oldest first
  void UpdateXsflag(int decimals, float close);
  void showDivider(bool shown);  // above the first row
  void setForm(const TradeListForm& form);
  void setM_bablevel2flag(bool isBesideLevel2);  // then it has no divider and no label
  QRectF moreLabelFrame() const;                 // empty while it isn't shown
  void OnClickTick();

  void setFrame(const QRectF& frame) override;

 protected:
  void prepare() override;
  void draw(Canvas& canvas) override;
  void mouseReleaseEvent(QMouseEvent* event) override;

 private:
  double rowHeight() const;
  void drawLines(Canvas& canvas) const;
  void OnClickTickMore();
  void followTrades();

  ShownSecurity m_security;
  std::vector<TickInfo> m_trades;
  bool m_showsDivider = true, m_bablevel2flag = false;
  TradeListForm m_form;

  std::vector<TradeTexts> m_rows;
  QFont m_font;
  Columns m_columns;
};

// Large trades stand out.
QColor tradeVolumeColour(const ColourInfo& colours, const TradeTexts& trade);
