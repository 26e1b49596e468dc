#include "ui/charts/parts/quote_caption.h"

#include <algorithm>
#include <ranges>

#include "securities/market_numbers.h"
#include "ui/charts/kline/model/breed.h"
#include "ui/charts/records/quote_snapshot.h"
#include "ui/theme/chart_colour_keys.h"
#include "ui/theme/skin_images.h"
#include "ui/theme/ui_colours.h"
#include "ui/widgets/number_texts.h"

namespace {

constexpr float kLeastCaptionPrice = 0.00001f;

QPixmap captionImage(const char* name) { return VyrUtil::GetVyrSkinImg2("VyrController_Resource", name); }

// Each step gives the x at which the next one may begin.
class CaptionWriter {
 public:
  CaptionWriter(const QuoteCaption& caption, const CaptionLook& look) : m_caption(caption), m_look(look) {}

  ChartLabels write() {
    const double nameEnd = addName();
    if (m_look.isLarge) addBadges(nameEnd);
    if (m_price >= kLeastCaptionPrice) addPairs(addPrice(nameEnd) + 5);
    return std::move(m_labels);
  }

 private:
  double add(const QString& text, double x, double y, double height, int size, const QColor& colour) {
    const QRectF frame(x, y, labelWidth(text, size), height);
    if (!text.isEmpty()) m_labels.push_back({.text = text, .frame = frame, .colour = colour, .fontSize = size});
    return frame.right();
  }

  double addName() {
    constexpr double widest = 100;
    const double x = m_look.brokerProfile ? 10 : 5;
    const auto addLine = [&](const QString& text, double y, const QColor& colour) {
      return add(text, x, y, m_row, fittedFontSize(text, widest - 2, m_look.brokerProfile ? 18 : 16, 8), colour);
    };
    const double nameEnd = addLine(m_caption.name, 3, m_look.colours.FULLFXT_NAMECOLOR);
    const double end = std::max(nameEnd, addLine(m_caption.code, m_row + 5, m_look.colours.FULLFXT_CODECOLOR));
    return end > x ? end + 5 : 0;
  }

  void addBadges(double nameEnd) {
    QPointF corner(nameEnd + 4.5, 9);
    for (const char* name : m_caption.badges) {
      const QPixmap image = captionImage(name);
      m_labels.push_back({.frame = {corner, image.deviceIndependentSize()}, .leftImage = image});
      corner.ry() += image.deviceIndependentSize().height() + 5;
    }
  }

  double addPrice(double nameEnd) {
    const float reference = m_caption.reference;
    const Direction way = m_price > reference   ? Direction::rise
                          : m_price < reference ? Direction::fall
                                                : Direction::level;
    const QColor colour = m_look.theme.GetUpDownColor("GGHQ1_PriceColor", way);
    const QString price = priceText(m_price, m_caption.decimals);
    const QString change = signedPriceText(m_price - reference, m_caption.decimals);
    const QString percent =
        reference > kLeastCaptionPrice ? signedPercentText(percentChange(m_price, reference)) : QString();

    if (m_look.isLarge) {
      const double x = nameEnd + 35, priceEnd = add(price, x, 1, 30, 28, colour);
      m_labels.back().isBold = true;
      const double changeEnd = add(change, x - 10, 32, 15, 14, colour);
      return std::max(priceEnd + 10, add(percent, changeEnd + 7, 32, 15, 14, colour));
    }
    if (m_caption.hasArrow && way != Direction::level)
      add(way == Direction::rise ? QString("▲") : QString("▼"), nameEnd, m_row + 6, m_row, 13, colour);
    const double x = add(price, nameEnd + 16, 3, 2 * m_row, 38, colour) + 5;
    const double changeEnd = add(change, x, 3, m_row, 14, colour);
    return std::max(changeEnd, add(percent, x, m_row + 5, m_row, 14, colour));
  }

  void addPairs(double left) {
    const int size = m_look.brokerProfile ? 12 : 11;
    const ChartColours& colours = m_look.colours;
    double right = m_look.right;
    for (const auto& pair : m_caption.pairs | std::views::reverse) {
      const auto widthOf = [&](QString CaptionFigure::*text) {
        return std::max(labelWidth(pair[0].*text, size), labelWidth(pair[1].*text, size));
      };
      const double namesEnd = right - widthOf(&CaptionFigure::value) - 5;
      if (namesEnd - widthOf(&CaptionFigure::name) < left) return;
      for (double y = 2; const CaptionFigure& figure : pair) {
        const bool isColoured = m_look.brokerProfile && figure.colour.isValid();
        add(figure.name, namesEnd - labelWidth(figure.name, size), y, m_row, size, colours.FULLFXT_LABELNAMECOLOR);
        add(figure.value, right - labelWidth(figure.value, size), y, m_row, size,
            isColoured ? figure.colour : colours.FULLFXT_LABELNUMCOLOR);
        y += m_row;
      }
      right = namesEnd - widthOf(&CaptionFigure::name) - (m_look.isLarge ? 15 : 10);
    }
  }

  const QuoteCaption& m_caption;
  const CaptionLook& m_look;
  const double m_row = m_look.isLarge ? 22 : 16;
  const float m_price = m_caption.price < kLeastCaptionPrice ? m_caption.reference : m_caption.price;
  ChartLabels m_labels;
};

}  // namespace

ChartLabels quoteCaptionLabels(const QuoteCaption& caption, const CaptionLook& look) {
  return CaptionWriter(caption, look).write();
}

std::vector<const char*> captionBadges(securities::Kind kind, const EVyrSinHqInfo& quote) {
  const bool isMainland = securities::isMainland(quote.setcode), isNewest = quote.has(QuoteFlag::newlyListed);
  const std::pair<bool, const char*> all[] = {
      {kind == securities::Kind::MGGG || kind == securities::Kind::SIMPLEMG, "zxg_flag_us"},
      {IsHkflag(kind), "zxg_flag_hk"},
      {IsQhflag(kind), "zxg_flag_q"},
      {isMainland && isNewest, "zxg_flag_newest"},
      {isMainland && !isNewest && quote.has(QuoteFlag::recentlyListed), "zxg_flag_new"},
      {quote.has(QuoteFlag::margin), "zxg_flag_r"}};
  std::vector<const char*> badges;
  for (const auto& [applies, name] : all)
    if (applies) badges.push_back(name);
  return badges;
}

QColor colourAgainst(float price, float reference, const ChartColours& colours) {
  return price > reference ? colours.HQ_KPCOLOR : price < reference ? colours.HQ_KNCOLOR : colours.HQ_LEVELCOLOR;
}

void LabelRow::add(const QString& text, const QColor& colour, double gapAfter) {
  const QRectF frame(m_rest.topLeft(), QSizeF(labelWidth(text, m_fontSize), m_rest.height()));
  if (!text.isEmpty() && frame.right() <= m_rest.right())
    m_labels.push_back({.text = text, .frame = frame, .colour = colour, .fontSize = m_fontSize});
  m_rest.setLeft(frame.right() + gapAfter);
}
