// A small language for pictures of plain shapes. A picture is a list of words:
//
//   up  down  text  dim  accent  gold  sell  page     the colour from here on; "main" is the picture's own
//   w1.5                                              the width of lines from here on; usually 1
//   M x,y x,y ...      a line through the points           P x,y x,y ...    the same, closed
//   F x,y x,y ...      a filled area                       S x,y r          a star of five points, filled: S* x,y r
//   O x,y r            a circle                            D x,y r          a disc
//   R x,y w,h r        a rectangle with round corners      B x,y w,h r      a filled one
//   A x,y r,from sweep an arc around x,y, in degrees against the clock from the right
//   T word x,y h       capital letters and digits of the height h, centred
//
// Points count from the top-left corner in units of the picture's logical size. A line of width 1 is crisp when its
// points lie on halves.
#pragma once

#include <QColor>
#include <QHash>
#include <QImage>
#include <QString>
#include <optional>

using Palette = QHash<QString, QColor>;

// Nothing, with `error` set, when a word isn't understood.
std::optional<QImage> draw(const QString& shapes, int size, int factor, const Palette& palette, QString& error);
