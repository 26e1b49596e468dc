/*
 * Paints text labels with optional images, borders and backgrounds, and finds the label under a
 * point. Painting and measuring share the LabelFont caches, so a width from labelWidth is the one
 * paintLabel uses for the same size in regular weight. The caches are static and have no lock, so
 * calls belong on one thread.
 */
#include "ui/charts/parts/chart_labels.h"

#include <QCoreApplication>
#include <QFontMetricsF>
#include <QHash>
#include <QPainter>
#include <QStaticText>
#include <map>

#include "platform/canvas.h"

namespace {

constexpr double kLabelImageGap = 2;

// A cache of laid-out texts for one size of the system font. Laying a text out costs ten times as much as painting it,
// and most texts of a chart are the same as in the previous frame.
class LabelFont {
 public:
  struct Text {
    QStaticText glyphs;
    double width;
  };

  LabelFont(int size, bool isBold) : font(systemFont(size, isBold)), metrics(font) {}

  static LabelFont& ofSize(int size, bool isBold = false) {
    static std::map<std::pair<int, bool>, LabelFont> fonts;
    if (fonts.empty()) qAddPostRoutine([] { fonts.clear(); });  // fonts don't outlive the application
    // A map keeps its entries in place as it grows, so references to other sizes stay usable.
    return fonts.try_emplace({size, isBold}, size, isBold).first->second;
  }

  // Valid until the next call.
  const Text& laidOut(const QString& text) {
    if (const auto known = m_texts.constFind(text); known != m_texts.cend()) return *known;
    // Dropping everything at 2000 texts keeps the memory bounded. This and the growth of the hash
    // are why an earlier result may not be used any longer.
    if (m_texts.size() >= kMostTexts) m_texts.clear();
    QStaticText glyphs(text);
    // Otherwise Qt guesses the format, and a text that looks like markup would be laid out as rich
    // text.
    glyphs.setTextFormat(Qt::PlainText);
    return *m_texts.insert(text, {glyphs, metrics.horizontalAdvance(text)});
  }

  const QFont font;
  // Must stay below the font, since members are initialised in the order of their declaration and
  // the metrics are built from it.
  const QFontMetricsF metrics;

 private:
  static constexpr int kMostTexts = 2000;
  QHash<QString, Text> m_texts;
};

// Paints the images and returns what they leave of the frame.
QRectF paintLabelImages(Canvas& canvas, const ChartLabel& label) {
  QRectF rest = label.frame;
  const auto paint = [&](const QPixmap& image, double x) {
    const double y = label.frame.center().y() - image.deviceIndependentSize().height() / 2;
    canvas.painter().drawPixmap(QPointF(canvas.snapped(x), canvas.snapped(y)), image);
  };
  if (!label.leftImage.isNull()) {
    paint(label.leftImage, rest.left());
    rest.setLeft(rest.left() + label.leftImage.deviceIndependentSize().width() + kLabelImageGap);
  }
  if (!label.rightImage.isNull()) {
    const double left = rest.right() - label.rightImage.deviceIndependentSize().width();
    paint(label.rightImage, left);
    rest.setRight(left - kLabelImageGap);
  }
  return rest;
}

void paintLabel(Canvas& canvas, const ChartLabel& label) {
  if (label.background.isValid()) canvas.fillRects({&label.frame, 1}, label.background);
  if (label.border.isValid()) {
    canvas.setStroke(label.border, 0.5);
    canvas.strokeRect(label.frame);
  }
  const QRectF room = paintLabelImages(canvas, label);
  if (label.text.isEmpty()) return;

  LabelFont& font = LabelFont::ofSize(label.fontSize, label.isBold);
  const LabelFont::Text& text = font.laidOut(label.text);
  // The share is the part of the free width that goes to the left of the text: in a room from 10
  // with width 100, a text 40 wide starts at 10, 40 or 70.
  const double share = label.alignment == Qt::AlignLeft ? 0 : label.alignment == Qt::AlignRight ? 1 : 0.5;
  const double x = room.left() + (room.width() - text.width) * share;
  const double y = room.center().y() - font.metrics.height() / 2;
  QPainter& painter = canvas.painter();
  if (painter.font() != font.font) painter.setFont(font.font);
  painter.setPen(label.colour);
  painter.drawStaticText(QPointF(canvas.snapped(x), canvas.snapped(y)), text.glyphs);
}

}  // namespace

void paintLabels(Canvas& canvas, std::span<const ChartLabel> labels) {
  canvas.painter().save();
  for (const ChartLabel& label : labels) paintLabel(canvas, label);
  canvas.painter().restore();
}

const ChartLabel* labelAt(std::span<const ChartLabel> labels, const QPointF& point) {
  // Goes backwards, because a later label is painted over an earlier one and should get the click.
  for (auto label = labels.rbegin(); label != labels.rend(); ++label)
    if (label->action && (label->clickArea.isNull() ? label->frame : label->clickArea).contains(point)) return &*label;
  return nullptr;
}

double labelWidth(const QString& text, int fontSize) { return LabelFont::ofSize(fontSize).laidOut(text).width; }

double labelHeight(int fontSize) { return LabelFont::ofSize(fontSize).metrics.height(); }

int fittedFontSize(const QString& text, double width, int largest, int smallest) {
  // Ends at the smallest size even if the text is still too wide there, so the result may not fit.
  int size = largest;
  while (size > smallest && labelWidth(text, size) > width) --size;
  return size;
}
