#include "ui/charts/indicators/mark_painter.h"

#include <QPainter>

#include "platform/canvas.h"
#include "ui/charts/parts/chart_labels.h"
#include "ui/theme/skin_images.h"
#include "ui/widgets/number_texts.h"

namespace {

constexpr int kMarkFontSize = 11;

struct SignalMark {
  int icon;
  double offset;  // of its top from the price, downwards
};

// From `Drawing::buy` on.
constexpr SignalMark kSignalMarks[] = {{1, 2}, {2, -34}, {2, -40}, {1, 8}, {1, 2}, {2, -34}, {36, -34}, {37, 2}};

// The top of an item that should stand at y, moved as far as needed to keep the item inside the pane.
double topInsidePane(const QRectF& pane, double y, double height) {
  return std::max(pane.top() + 2, std::min(y, pane.bottom() - height - 1));
}

// --- images ---

// The images of one line in the size of its marks, each scaled once.
class MarkImages {
 public:
  MarkImages(const Canvas& canvas, double side) : m_ratio(1 / canvas.pixel()), m_side(qRound(side * m_ratio)) {}

  const QPixmap& named(const QString& name) {
    const auto [place, isNew] = m_images.try_emplace(name);
    if (const QPixmap image = isNew ? formulaImage(name) : QPixmap(); !image.isNull()) {
      place->second = image.scaled(m_side, m_side, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
      place->second.setDevicePixelRatio(m_ratio);
    }
    return place->second;
  }

 private:
  double m_ratio;
  int m_side;
  std::map<QString, QPixmap> m_images;
};

QString iconName(int number) { return QString::asprintf("zb_icon_%02i", number); }

void paintImageMarks(const LinePaint& paint) {
  const Drawing drawing = paint.line.drawing;
  const SignalMark* signal = IsBuySellType(drawing) ? &kSignalMarks[int(drawing) - int(Drawing::buy)] : nullptr;
  // As wide as a bar; with a few bars in a wide chart that would be larger than any image was made for.
  const double side = paint.grid.axis.pitch > 8 ? std::min(paint.grid.axis.pitch - 1, 32.0) : 8;
  MarkImages images(paint.canvas, side);
  for (int bar = paint.bars.first; bar < paint.bars.end(); ++bar) {
    const zb_Unit unit = paint.at(bar);
    const double y = paint.yOf(unit.markValue().value_or(formula::kInvalid));
    if (std::isnan(y)) continue;
    const QString name =
        drawing == Drawing::image ? unit.GetTextString() : iconName(signal ? signal->icon : unit.GetIconValue_type());
    const double top = topInsidePane(paint.grid.rect, y + (signal ? signal->offset : 0), side);
    const QPointF corner(paint.canvas.snapped(paint.grid.xOf(bar) - side / 2), paint.canvas.snapped(top));
    paint.canvas.painter().drawPixmap(corner, images.named(name));
  }
}

// --- texts ---

QString textOfMark(const LinePaint& paint, const zb_Unit& unit) {
  if (paint.line.drawing == Drawing::text || paint.line.drawing == Drawing::fixedText) return unit.GetTextString();
  return formula::isValid(unit.GetNum()) ? priceText(unit.GetNum(), paint.look.decimals()) : QString();
}

// With its top left corner at the anchor, but moved back where it would run over the right edge: most texts stand
// at the latest bars.
ChartLabel labelOfMark(const LinePaint& paint, const QString& text, const QPointF& anchor) {
  const QRectF& pane = paint.grid.rect;
  const QSizeF size(labelWidth(text, kMarkFontSize), labelHeight(kMarkFontSize));
  const QPointF corner(std::max(pane.left(), std::min(anchor.x(), pane.right() - size.width() - 1)),
                       topInsidePane(pane, anchor.y(), size.height()));
  return {.text = text, .frame = {corner, size}, .colour = paint.colour, .fontSize = kMarkFontSize};
}

void paintTextMarks(const LinePaint& paint) {
  const double indent = paint.line.drawing == Drawing::number ? 2 : 0;
  ChartLabels labels;
  double free = -HUGE_VAL;  // texts in one column of pixels can't be read, and thousands of them take long
  for (int bar = paint.bars.first; bar < paint.bars.end(); ++bar) {
    const zb_Unit unit = paint.at(bar);
    const double x = paint.grid.xOf(bar), y = paint.yOf(unit.markValue().value_or(formula::kInvalid));
    if (std::isnan(y) || x < free) continue;
    labels.push_back(labelOfMark(paint, textOfMark(paint, unit), {x + indent, y}));
    free = x + paint.canvas.pixel();
  }
  paintLabels(paint.canvas, labels);
}

// Painted once, with the arguments of the first bar at which the condition holds.
void paintFixedText(const LinePaint& paint) {
  const QRectF& pane = paint.grid.rect;
  for (int bar = paint.bars.first; bar < paint.bars.end(); ++bar) {
    const zb_Unit unit = paint.at(bar);
    const auto place = unit.fixedPlace();
    const QString text = place ? textOfMark(paint, unit) : QString();
    if (text.isEmpty()) continue;
    const double x = pane.left() + 1 + pane.width() * place->x;
    const ChartLabel label = labelOfMark(paint, text, {x, pane.top() + pane.height() * place->y});
    return paintLabels(paint.canvas, {&label, 1});
  }
}

}  // namespace

void paintMarks(const LinePaint& paint) {
  switch (paint.line.drawing) {
    case Drawing::icon:
    case Drawing::image: return paintImageMarks(paint);
    case Drawing::text:
    case Drawing::number: return paintTextMarks(paint);
    case Drawing::fixedText:
    case Drawing::fixedNumber: return paintFixedText(paint);
    default:
      if (IsBuySellType(paint.line.drawing)) paintImageMarks(paint);
  }
}

QPixmap formulaImage(const QString& name) {
  const auto isHarmless = [](QChar letter) { return letter.isLetterOrNumber() || letter == u'_' || letter == u'-'; };
  return !name.isEmpty() && std::ranges::all_of(name, isHarmless) ? VyrUtil::GetVyrSkinImg2("ZbIcons", name)
                                                                  : QPixmap();
}
