#include "ui/charts/indicators/trade_marks.h"

#include <QPainter>

#include "platform/canvas.h"
#include "ui/shell/core/core_object.h"
#include "ui/theme/skin_images.h"

void TradeSums::add(const OwnTrade& trade) {
  Side& side = trade.sells ? m_sales : m_buys;
  side.quantity += trade.quantity;
  side.amount += trade.price * trade.quantity;
}

ChartMark TradeSums::mark(const UiColours& theme) const {
  const auto markOf = [](const char* name, const QColor& colour) {
    const QPixmap image = VyrUtil::GetVyrSkinImg2("VyrCore", name);
    return ChartMark{.image = image, .frame = {{}, image.deviceIndependentSize()}, .colour = colour};
  };
  if (m_sales.quantity <= 0) return markOf("btn_jy_b", theme.GGKEX_BColor);
  return m_buys.quantity <= 0 ? markOf("btn_jy_s", theme.GGKEX_SColor) : markOf("btn_jy_t", theme.GGKEX_TColor);
}

bool TradeSums::belongsBelow(float price, float priceBefore) const {
  if (m_buys.quantity > 0 && m_sales.quantity > 0) return m_sales.average() > m_buys.average();
  const double average = m_buys.average() + m_sales.average();
  return std::abs(average - price) < 0.0001 ? price < priceBefore : average < price;
}

OwnHolding ownHoldingOf(int market, const QString& code) {
  return VyrCore::sharedInstance().part<OwnTrades>().holdingOf(market, code);
}

void paintChartMarks(Canvas& canvas, const ChartMarks& marks, const UiColours& theme) {
  if (marks.costLine) {
    canvas.setStroke(theme.GGKEX_CbxColor, 1, {5, 5});
    canvas.line(marks.costLine->p1(), marks.costLine->p2());
  }
  QPainter& painter = canvas.painter();
  painter.save();
  painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
  for (const ChartMark& mark : marks.icons) {
    if (!mark.dot) continue;
    const QPointF dot = *mark.dot;
    canvas.setStroke(mark.colour);
    canvas.line(dot, {dot.x(), mark.frame.top() > dot.y() ? mark.frame.top() : mark.frame.bottom()});
    painter.setPen(Qt::NoPen);
    painter.setBrush(mark.colour);
    painter.drawEllipse(QPointF(canvas.snapped(dot.x()) + 0.5, dot.y()), 2.5, 2.5);
  }
  for (const ChartMark& mark : marks.icons) {
    const QPointF corner(canvas.snapped(mark.frame.left()), canvas.snapped(mark.frame.top()));
    painter.drawPixmap(QRectF(corner, mark.frame.size()), mark.image, mark.image.rect());
  }
  painter.restore();
}
