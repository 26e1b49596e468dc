/*
 * Paints a picture from a list of words. draw() splits the text and hands the list to a Pen, which
 * takes one command and its arguments from the front at each call until the list is empty. Colour
 * and line width stay in the Pen from one command to the next, so the order of words matters. A
 * word that can't be used ends the drawing, and the half-painted image is dropped.
 */
#include "make/icons/drawing.h"

#include <QPainter>
#include <QPainterPath>
#include <QStringList>
#include <cmath>
#include <numbers>

namespace {

// Letters on a grid of 4 by 6: lines between the points, "-" lifts the pen.
struct Glyph {
  // Each point is a column from 0 to 4 and a row from 0 to 6, counted from the top left. T is "00
  // 40 - 20 26": the bar along the top, then the stem from its middle. A point given twice in a
  // row makes a dot.
  char16_t letter;
  const char* strokes;
};
constexpr Glyph kGlyphs[] = {{'B', "06 00 30 41 42 33 03 - 33 44 45 36 06"},
                             {'C', "41 30 10 01 05 16 36 45"},
                             {'H', "00 06 - 40 46 - 03 43"},
                             {'K', "00 06 - 40 03 46"},
                             {'N', "06 00 46 40"},
                             {'Q', "10 30 41 45 36 16 05 01 10 - 24 46"},
                             {'R', "06 00 30 41 42 33 03 - 23 46"},
                             {'S', "41 30 10 01 02 13 33 44 45 36 16 05"},
                             {'T', "00 40 - 20 26"},
                             {'U', "00 05 16 36 45 40"},
                             {'Z', "00 40 06 46"},
                             {'1', "11 20 26"},
                             {'2', "01 10 30 41 42 06 46"},
                             {'3', "01 10 30 41 42 33 23 - 33 44 45 36 16 05"},
                             {'4', "36 30 04 44"},
                             {'5', "40 00 02 32 43 45 36 06"},
                             {'6', "40 20 03 05 16 36 45 44 33 03"},
                             {'7', "00 40 16"},
                             {'8', "13 02 01 10 30 41 42 33 13 04 05 16 36 45 44 33"},
                             {'?', "01 10 30 41 42 23 24 - 26 26"},
                             {'!', "20 24 - 26 26"}};

class Pen {
 public:
  Pen(QPainter& painter, const Palette& palette) : m_painter(painter), m_palette(palette) {}

  // False for a word that means nothing here.
  bool take(QStringList& words) {
    const QString word = words.takeFirst();
    // The palette comes first, so a colour named like a command would hide that command.
    if (m_palette.contains(word)) return m_colour = word, true;
    // A text that is no number reads as 0 and is refused together with "w0".
    if (word.startsWith('w')) return m_width = word.mid(1).toDouble(), m_width > 0;
    if (word == "T") return letters(words);
    const QList<QPointF> points = pointsAt(words);
    if (points.isEmpty()) return false;
    // M, P and F take points only. For the rest a missing number counts as 0, so "R 1,1 5,5" gets
    // square corners. The test for an empty list protects numberAt, which reads the first word
    // unasked.
    const double last = words.isEmpty() || QString("MPF").contains(word) ? 0 : numberAt(words);
    return shape(word, points, last);
  }

 private:
  static QList<QPointF> pointsAt(QStringList& words) {
    QList<QPointF> points;
    while (!words.isEmpty() && words.first().count(',') == 1) {
      const QStringList parts = words.takeFirst().split(',');
      points.append({parts[0].toDouble(), parts[1].toDouble()});
    }
    return points;
  }

  // A number that may follow; 0 when another word comes.
  static double numberAt(QStringList& words) {
    bool isNumber = false;
    const double number = words.first().toDouble(&isNumber);
    // A word that is no number stays in the list as the next command.
    if (isNumber) words.removeFirst();
    return isNumber ? number : 0;
  }

  bool shape(const QString& word, const QList<QPointF>& points, double last) {
    const QPointF& first = points.first();
    QPainterPath path;
    if (word == "M" || word == "P" || word == "F") {
      path.addPolygon(points);
      if (word != "M") path.closeSubpath();
      return word == "F" ? fill(path) : stroke(path);
    }
    if (word == "O" || word == "D") {
      path.addEllipse(first, last, last);
      return word == "D" ? fill(path) : stroke(path);
    }
    if (word == "S" || word == "S*") {
      for (int i = 0; i < 10; ++i) {
        // Starts at -90 degrees, which is the top because y grows downwards, and goes on by 36.
        // Even corners lie at the full radius, odd ones at 0.42 of it.
        const double angle = std::numbers::pi * (i / 5.0 - 0.5), radius = i % 2 == 0 ? last : last * 0.42;
        const QPointF point = first + QPointF(std::cos(angle), std::sin(angle)) * radius;
        i == 0 ? path.moveTo(point) : path.lineTo(point);
      }
      path.closeSubpath();
      return word == "S*" ? fill(path) : stroke(path);
    }
    if ((word == "R" || word == "B") && points.size() == 2) {
      path.addRoundedRect(QRectF(first, QSizeF(points[1].x(), points[1].y())), last, last);
      return word == "B" ? fill(path) : stroke(path);
    }
    if (word == "A" && points.size() == 2) {  // centre, then radius and start; the sweep is the number behind
      const double radius = points[1].x();
      // Qt wants the box around the whole circle. "A 8,8 5,0 90" gives a box from 3,3 with sides
      // of 10, and an arc from 13,8 up to 8,3.
      const QRectF around(first - QPointF(radius, radius), QSizeF(2 * radius, 2 * radius));
      path.arcMoveTo(around, points[1].y());
      path.arcTo(around, points[1].y(), last);
      return stroke(path);
    }
    return false;
  }

  bool letters(QStringList& words) {
    if (words.size() < 3) return false;
    const QString text = words.takeFirst();
    const QList<QPointF> centre = pointsAt(words);
    const double height = centre.isEmpty() || words.isEmpty() ? 0 : numberAt(words);
    if (height <= 0) return false;
    // A letter is 4 units wide with a gap of 2, but at least 1.5 so that small letters don't run
    // together. At height 12 the unit is 2 and the step 12, so two letters span 20 and begin 10
    // left of the centre.
    const double unit = height / 6, step = unit * 4 + std::max(1.5, unit * 2);
    QPointF corner = centre.first() - QPointF((step * double(text.size() - 1) + unit * 4) / 2, height / 2);
    for (const QChar letter : text) {
      const auto glyph = std::ranges::find(kGlyphs, letter.unicode(), &Glyph::letter);
      // Letters before an unknown one are painted by now, which doesn't matter since draw() gives
      // up the image.
      if (glyph == std::end(kGlyphs)) return false;
      stroke(glyphPath(glyph->strokes, corner, unit), Qt::SquareCap, Qt::RoundJoin);
      corner.rx() += step;
    }
    return true;
  }

  static QPainterPath glyphPath(const char* strokes, const QPointF& corner, double unit) {
    QPainterPath path;
    bool isDown = false;
    for (const QString& point : QString::fromLatin1(strokes).split(' ')) {
      if (point == "-") {
        isDown = false;
        continue;
      }
      const QPointF at = corner + QPointF(point[0].digitValue(), point[1].digitValue()) * unit;
      // A line to the point where the path already stands would leave nothing to stroke. The shift
      // of 0.01 gives it a length, and the square cap of letters() widens it to a dot as broad as
      // the pen.
      const bool isDot = isDown && at == path.currentPosition();
      isDown ? path.lineTo(isDot ? at + QPointF(0.01, 0) : at) : path.moveTo(at);
      isDown = true;
    }
    return path;
  }

  // Flat caps end a line exactly at its points. Returns true so that shape() can pass the result
  // on.
  bool stroke(const QPainterPath& path, Qt::PenCapStyle cap = Qt::FlatCap, Qt::PenJoinStyle join = Qt::MiterJoin) {
    QPen pen(m_palette[m_colour], m_width);
    pen.setCapStyle(cap);
    pen.setJoinStyle(join);
    m_painter.strokePath(path, pen);
    return true;
  }
  bool fill(const QPainterPath& path) {
    m_painter.fillPath(path, m_palette[m_colour]);
    return true;
  }

  QPainter& m_painter;
  const Palette& m_palette;
  // Used until a colour word comes, so the palette has to contain it.
  QString m_colour = "main";
  double m_width = 1;
};

}  // namespace

std::optional<QImage> draw(const QString& shapes, int size, int factor, const Palette& palette, QString& error) {
  QImage image(size * factor, size * factor, QImage::Format_ARGB32_Premultiplied);
  image.fill(Qt::transparent);
  QPainter painter(&image);
  painter.setRenderHint(QPainter::Antialiasing);
  // Words count in logical units from here on: at size 16 and factor 2 the point 8,8 lands on
  // pixel 16,16 of 32.
  painter.scale(factor, factor);
  Pen pen(painter, palette);
  QStringList words = shapes.split(' ', Qt::SkipEmptyParts);
  while (!words.isEmpty()) {
    // Copied, because take() removes the word even when it fails and the error has to name it.
    const QString word = words.first();
    if (pen.take(words)) continue;
    error = "can't draw \"" + word + "\" in: " + shapes;
    return std::nullopt;
  }
  // The painter must let go of the image before it is returned.
  painter.end();
  return image;
}
