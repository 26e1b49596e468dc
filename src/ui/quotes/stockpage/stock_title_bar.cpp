/*
 * Turns a quote into texts with colours, gaps and reserved widths, lays them out and paints them.
 * UpdateHq keeps a new quote and asks for a redraw; prepare puts the name before the quote's texts
 * and stores those that fit in m_shown; draw paints that list. The mouse handler uses the search
 * area that the same prepare computed. Texts stand in order of priority, because room runs out at
 * the right.
 */
#include "ui/quotes/stockpage/stock_title_bar.h"

#include <QFontMetricsF>
#include <QMouseEvent>
#include <QPainter>

#include "platform/base/notifications.h"
#include "settings/screen_texts.h"
#include "ui/charts/parts/tile_press.h"
#include "ui/quotes/quotepanel/quote_figures.h"
#include "ui/shell/core/core_object.h"
#include "ui/theme/skin_images.h"
#include "ui/widgets/number_texts.h"

namespace {

// A price up to this counts as missing, which also keeps a zero previous close out of the
// percentage.
constexpr double kLowestPrice = 0.0001;
constexpr float kHeavyVolumeRatio = 3;
constexpr double kAddButtonLeft = 14;

const ColourInfo& titleColours() { return VyrCore::sharedInstance().GetColorInfo(); }

QFont titleFont() {
  const PositionInfo& sizes = VyrCore::sharedInstance().GetPosInfo();
  return systemFont(sizes.GGK_DgtlFont, sizes.GGK_DgtlFontBold != 0);
}

QColor changeColour(double difference) { return titleColours().GetUpDownColor("", panelDirectionOf(difference)); }

QPixmap addButtonImage() { return VyrUtil::GetVyrSkinImg2("VyrController_Resource", "zxgadd"); }

TitleText priceAndChange(const EVyrSinHqInfo& quote, TitleMode mode) {
  const double gap = mode == TitleMode::tile ? 8 : 12;
  if (quote.has(QuoteFlag::suspended)) return {VyrUtil::F("停牌"), changeColour(0), gap};
  const float last = shownPriceOf(quote);
  if (last <= kLowestPrice) return {"--", changeColour(0), gap};
  const QString price = priceText(last, quote.xsflag);
  // Without a previous close there is nothing to compare with, so the price stands alone in the
  // neutral colour.
  if (quote.closeP <= kLowestPrice) return {price, changeColour(0), gap};
  const double change = last - quote.closeP;
  const QString amount = priceText(change, quote.xsflag), percent = percentText(percentChange(last, quote.closeP));
  if (mode != TitleMode::tile) return {price + "    " + amount + "  " + percent, changeColour(change), gap};
  const QString arrow = change > 0 ? QString("▲ ") : change < 0 ? QString("▼ ") : QString();
  // The reserved text has a minus and a down arrow even while the price rises, so the figures
  // behind it don't jump when the change turns negative.
  const auto minus = [&](const QString& text) { return change < 0 ? text : '-' + text; };
  return {.text = price + "  " + percent + "  " + arrow + amount,
          .color = changeColour(change),
          .gap = gap,
          .widest = price + "  " + minus(percent) + "  ▼ " + minus(amount)};
}

// The change in percent outlasts the one in money.
QString withoutOneNumber(const QString& text) {
  // Numbers are parted by two spaces, while an arrow has one and so stays with its amount. In a
  // three-part text the percentage is last in one mode and second in the other: "10.50    0.50
  // 5.00%" loses its middle, "10.50  5.00%  ▲ 0.50" its end, and both become "10.50  5.00%".
  // Further calls take the percentage and then the price. The text must not be empty.
  QStringList numbers = text.split("  ", Qt::SkipEmptyParts);
  numbers.removeAt(numbers.size() == 3 && numbers.back().endsWith(u'%') ? 1 : numbers.size() - 1);
  return numbers.join("  ");
}

// Adds pairs of caption and value, the most important first, since prepare cuts the list off at
// its end. An index gets its two counts in place of the trading figures.
void addTileFigures(std::vector<TitleText>& texts, const EVyrSinHqInfo& quote) {
  const ColourInfo& colours = titleColours();
  const auto add = [&](const QString& caption, const QString& value, const QColor& color, const QString& widest = {}) {
    texts.push_back({VyrUtil::F(caption), colours.GGK_DGTLOtherColor, 8});
    texts.push_back({VyrUtil::F(value), color, 4, true, widest});
  };
  const auto count = [](const auto& counts) { return counts.empty() ? QString("--") : QString::number(counts[0]); };
  if (quote.zsflag) {
    add("涨家", count(quote.buyV), changeColour(1), "0000");
    add("跌家", count(quote.sellV), changeColour(-1), "0000");
    return;
  }
  if (quote.nowP <= kLowestPrice || quote.has(QuoteFlag::suspended)) return;
  // Up to 100,000 the volume is written out; above that it is divided by ten thousand, so 250,000
  // becomes 25 with the unit behind it.
  add("现量", quote.nowVol <= 100'000 ? QString::number(quote.nowVol) : priceText(quote.nowVol / 1e4, 1) + "万",
      colours.GGK_DGTLVolColor, "00000");
  const auto addIfKnown = [&](bool known, const QString& caption, const QString& value, const QColor& color,
                              const QString& widest = {}) {
    // An unknown value keeps its caption and its reserved width, so later figures stay where they
    // are when it arrives.
    add(caption, known ? value : QString("--"), known ? color : colours.GGK_DGTLOtherColor, widest);
  };
  // A turnover of zero is a real value once the active capital is known; without either it is
  // shown as unknown.
  addIfKnown(quote.hsl > 0 || quote.ActiveCapital > 0, "换手", percentText(quote.hsl), colours.GGK_DGTLOtherColor,
             "00.00%");
  // From 3 on the ratio has a colour of its own; below that its distance from 1 decides, so 0.8 is
  // coloured by -0.2.
  addIfKnown(quote.liangbi > 0, "量比", priceText(quote.liangbi, 2),
             quote.liangbi >= kHeavyVolumeRatio ? colours.GGKPanKou_BigMountColor : changeColour(quote.liangbi - 1),
             "00.00");
  addIfKnown(quote.fjj > 0, "均价", priceText(quote.fjj, quote.xsflag), changeColour(quote.fjj - quote.openP));
}

}  // namespace

std::vector<TitleText> titleQuoteTexts(const EVyrSinHqInfo& quote, TitleMode mode) {
  std::vector<TitleText> texts{priceAndChange(quote, mode)};
  if (mode == TitleMode::tile) addTileFigures(texts, quote);
  return texts;
}

VyrGpTitleView::VyrGpTitleView() { changeScheme(); }

void VyrGpTitleView::InitWithGGInfos(const SecurityInfo& security) {
  // The old quote has to go before the redraw, or the new name would stand beside the former
  // security's price until an answer comes.
  if (m_life.take(security)) m_sinHqInfo.reset();
  redraw();
  m_life.askNow();
}

void VyrGpTitleView::setTitleMode(TitleMode mode) {
  // The new mode is stored before changeScheme runs, because the background is chosen by it.
  if (std::exchange(m_ntitlemode, mode) != mode) changeScheme();
}

void VyrGpTitleView::setTextholder(const QString& text) {
  m_holder = VyrUtil::F(text);
  redraw();
}

void VyrGpTitleView::changeScheme() {
  setBackground(m_ntitlemode == TitleMode::tile ? titleColours().GGK_DGTLBackColor : titleColours().GGK_BackColor);
  redraw();
}

// --- quotes ---

void VyrGpTitleView::UpdateHq(const EVyrSinHqInfo& quote) {
  // An equal quote costs no new layout.
  if (m_sinHqInfo == quote) return;
  m_sinHqInfo = quote;
  redraw();
}

// --- painting ---

TitleText VyrGpTitleView::nameText() const {
  const SecurityInfo& shown = security();
  const QString name = VyrUtil::F(shown.name);
  if (m_ntitlemode == TitleMode::tile) return {name.isEmpty() ? shown.code : name, titleColours().GGK_DGTLNameColor, 9};
  // Even an empty name takes the first place in the list, and prepare relies on that to tell name,
  // quote and figures apart.
  if (m_ntitlemode != TitleMode::codeAndName) return {};
  if (shown.isEmpty()) return {m_holder, titleColours().Default_NoteTxtColor, 5};
  return {name.isEmpty() ? shown.code : shown.code + "  " + name, titleColours().GGK_NameColor, 5};
}

// Places the texts from left to right. The number of texts already in m_shown tells what comes
// next: 0 the name, 1 price and change, more the figures. The name is accepted at any width, so
// m_shown has a front element afterwards.
void VyrGpTitleView::prepare() {
  std::vector<TitleText> texts;
  if (m_sinHqInfo) texts = titleQuoteTexts(*m_sinHqInfo, m_ntitlemode);
  texts.insert(texts.begin(), nameText());

  m_shown.clear();
  const QFontMetricsF metrics(titleFont());
  double right = 0;
  for (TitleText& text : texts) {
    // A clipped number would read as another number, so numbers are dropped whole.
    const bool isQuote = m_shown.size() == 1;
    const qsizetype wholeLength = text.text.size();
    // Measures the text itself, not its reserved width, and ends at the latest when no number is
    // left.
    while (isQuote && !text.text.isEmpty() &&
           right + text.gap + metrics.horizontalAdvance(text.text) > bounds().width())
      text.text = withoutOneNumber(text.text);
    // The wider of the two counts, so a short value still pushes its successor as far as a long
    // one would.
    const double width = std::max(metrics.horizontalAdvance(text.text), metrics.horizontalAdvance(text.widest));
    const QRectF frame(right + text.gap, 0, width, bounds().height());
    right = frame.right();
    const bool isFigure = m_shown.size() > 1;
    // Four points stay free at the right edge. If a value doesn't fit, its caption, already
    // stored, is taken back; the loop then ends, so a narrower figure further on can't slip into
    // the gap.
    if (isFigure && right + 4 > bounds().width()) {
      if (text.isValue) m_shown.pop_back();
      break;
    }
    m_shown.push_back({text, frame});
    // Where the price text had to be shortened, no figures follow it.
    if (isQuote && text.text.size() < wholeLength) break;
  }
  // An empty tile takes clicks in its left 42 points, around the button; a tile with a security
  // has an empty area, so its clicks report false.
  if (m_ntitlemode == TitleMode::tile)
    m_searchArea = showsAddButton() ? QRectF(0, 0, 3 * kAddButtonLeft, bounds().height()) : QRectF();
  else
    m_searchArea = m_shown.front().frame;
}

void VyrGpTitleView::draw(Canvas& canvas) {
  const QFont font = titleFont();
  // The rectangle reaches to the bar's right edge instead of the frame's, and a text whose frame
  // goes beyond that edge may end in an ellipsis.
  for (const auto& [text, frame] : m_shown)
    canvas.text(text.text, QRectF(frame.topLeft(), bounds().bottomRight()), font, text.color,
                Qt::AlignLeft | Qt::AlignVCenter, frame.right() > bounds().width() ? Qt::ElideRight : Qt::ElideNone);
  if (!showsAddButton()) return;
  const QPixmap image = addButtonImage();
  canvas.painter().drawPixmap(QPointF(kAddButtonLeft, (bounds().height() - image.deviceIndependentSize().height()) / 2),
                              image);
}

QStringList VyrGpTitleView::shownTexts() const {
  QStringList texts;
  for (const Shown& shown : m_shown) texts << shown.text.text;
  return texts;
}

// --- pointer ---

void VyrGpTitleView::mousePressEvent(QMouseEvent* event) { postTilePress(*this, *event); }

void VyrGpTitleView::mouseReleaseEvent(QMouseEvent* event) {
  // Clicks outside the area are reported too, with false.
  if (event->button() == Qt::LeftButton) m_wantsSearch(m_searchArea.contains(locationOf(event)));
}
