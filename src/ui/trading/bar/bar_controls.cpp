#include "ui/trading/bar/bar_controls.h"

#include <QPainter>
#include <QRegularExpression>
#include <QTextLayout>
#include <numeric>

#include "settings/screen_texts.h"
#include "ui/theme/colour_set.h"
#include "ui/theme/size_set.h"
#include "ui/theme/skin_images.h"
#include "ui/trading/forms/ticket_controls.h"

namespace {

QList<QTextLayout::FormatRange> figureFormats(const QString& text) {
  static const QRegularExpression kFigure("([^\\s:]+):(-?[\\d.]+|--)");
  const VyrColorSet& colours = VyrColorSet::sharedInstance();
  QList<QTextLayout::FormatRange> formats;
  for (const QRegularExpressionMatch& match : kFigure.globalMatch(text)) {
    const double figure = match.captured(2).toDouble();
    const bool isProfit = figure != 0 && match.captured(1).endsWith(VyrUtil::F("盈亏"));
    QTextCharFormat format;
    format.setForeground(isProfit ? colours.GetColor("Default", figure > 0 ? "Up" : "Down")
                                  : colours.GetColor("TradeList", "NoteTxtColor"));
    formats.append({int(match.capturedStart(2)), int(match.capturedLength(2)), format});
  }
  return formats;
}

// "余额:1000.00" and the like; the first one names the currency.
QStringList figuresIn(const QString& line) {
  static const QRegularExpression kBetween("(?<=[\\d:-])\\s+(?=[^\\s:]+:)");
  return line.trimmed().split(kBetween);
}

constexpr double kBarButtonInset = 10, kBarIconSize = 13, kBarIconRoom = kBarIconSize + 4;

}  // namespace

QFont barFont() { return systemFont(VyrSizeSet::sharedInstance().GetSize("GGBAR", "Font")); }

BarPushButton::BarPushButton(const QString& title, bool hasRefreshIcon) : m_hasIcon(hasRefreshIcon) {
  setText(VyrUtil::F(title));
  setAttribute(Qt::WA_Hover);
  setFocusPolicy(Qt::NoFocus);
}

double BarPushButton::neededWidth() const {
  return std::ceil(QFontMetricsF(barFont()).horizontalAdvance(text())) + 2 * kBarButtonInset +
         (m_hasIcon ? kBarIconRoom : 0);
}

void BarPushButton::setChosen(bool isChosen) {
  m_isChosen = isChosen;
  update();
}

void BarPushButton::paintEvent(QPaintEvent*) {
  const TicketColours colours = TicketColours::now();
  const QColor fill = underMouse() ? colours.buttonUnderPointer : colours.button;
  const QColor title = m_isChosen ? VyrColorSet::sharedInstance().GetColor("GGHQ4", "LabTxtColorSel") : colours.text;
  QPainter painter(this);
  drawTicketBox(painter, rect(), isDown() ? fill.darker(120) : fill, m_isChosen ? title : colours.line);
  drawFittedText(painter, text(), QRectF(rect()).adjusted(m_hasIcon ? kBarIconRoom : 0, 0, 0, 0), barFont(), title,
                 Qt::AlignHCenter);
  if (!m_hasIcon) return;
  const QPixmap icon = VyrUtil::GetVyrSkinImg2("VyrController_Resource", "refbut");
  painter.setRenderHint(QPainter::SmoothPixmapTransform);
  painter.drawPixmap(QRectF(kBarButtonInset, pixelOf((height() - kBarIconSize) / 2), kBarIconSize, kBarIconSize), icon,
                     icon.rect());
}

BarLabel::BarLabel(Look look, const QString& text) : m_look(look) { setText(text, look); }

void BarLabel::setText(const QString& text, Look look) {
  const QString lines = VyrUtil::F(text).replace("\r\n", "\n").replace(u'\r', u'\n');
  if (lines == m_text && look == m_look) return;
  m_text = lines;
  m_look = look;
  redraw();
}

double BarLabel::neededWidth() const { return std::ceil(QFontMetricsF(barFont()).horizontalAdvance(m_text)) + 1; }

double BarLabel::heightFor(double width) const {
  return std::ceil(textSize(m_text.trimmed(), barFont(), width).height());
}

void BarLabel::alignFigures(const std::vector<BarLabel*>& lines) {
  constexpr double kGap = 16;
  const QFontMetricsF metrics(barFont());
  std::vector<double> widths;
  int count = 0;
  for (const BarLabel* line : lines) {
    if (line->m_look != Look::figures || line->m_text.isEmpty()) continue;
    const QStringList figures = figuresIn(line->m_text);
    widths.resize(std::max(widths.size(), size_t(figures.size())));
    for (qsizetype at = 0; at < figures.size(); ++at)
      widths[size_t(at)] = std::max(widths[size_t(at)], std::ceil(metrics.horizontalAdvance(figures[at])) + kGap);
    ++count;
  }
  std::partial_sum(widths.begin(), widths.end(), widths.begin());
  if (count < 2) widths.clear();
  for (BarLabel* line : lines)
    if (std::exchange(line->m_stops, widths) != widths) line->redraw();
}

void BarLabel::draw(Canvas& canvas) {
  const TicketColours colours = TicketColours::now();
  const double height = heightFor(bounds().width()), top = std::max(0.0, std::floor((bounds().height() - height) / 2));
  if (m_look != Look::figures)
    return canvas.text(m_text.trimmed(), bounds().adjusted(0, top, 0, 0), barFont(),
                       m_look == Look::warning ? colours.warning : colours.caption, Qt::AlignTop | Qt::TextWordWrap);
  const bool isAligned = !m_stops.empty() && m_stops.back() <= bounds().width();
  QTextLayout layout(isAligned ? figuresIn(m_text).join(u'\t') : m_text.trimmed(), barFont());
  QTextOption option;
  QList<QTextOption::Tab> tabs;
  for (const double stop : m_stops) tabs.append({stop, QTextOption::LeftTab});
  option.setTabs(tabs);
  layout.setTextOption(option);
  layout.setFormats(figureFormats(layout.text()));
  layout.beginLayout();
  double y = top;
  for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine()) {
    line.setLineWidth(bounds().width());
    line.setPosition({0, y});
    y += line.height();
  }
  layout.endLayout();
  canvas.painter().setPen(colours.caption);
  layout.draw(&canvas.painter(), {});
}
