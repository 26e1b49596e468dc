// What a quote panel shows, as values: texts in fonts that fit their places, images, and what a click on each does.
#pragma once

#include <QColor>
#include <QLineF>
#include <QRectF>
#include <QString>
#include <optional>
#include <vector>

class Canvas;

enum class PanelClick { none, expand, industry, watchList, compactView, price };

struct PanelFont {
  int size = 12;
  bool bold = false;

  PanelFont() = default;
  // As the theme gives them.
  PanelFont(double size, double bold) : size(int(size)), bold(int(bold) != 0) {}

  double widthOf(const QString& text) const;
  // Smaller, point by point, until the text fits `width`; `smallest` is taken whether it fits or not.
  PanelFont fitted(const QString& text, double width, int smallest = 8) const;

  friend bool operator==(const PanelFont&, const PanelFont&) = default;
};

struct PanelText {
  QString text{};
  QRectF frame{};
  PanelFont font{};
  QColor colour{};
  Qt::Alignment alignment = Qt::AlignLeft;
  PanelClick click = PanelClick::none;

  friend bool operator==(const PanelText&, const PanelText&) = default;
};

struct PanelImage {
  QString name{};  // in the skin's folder "VyrCore"
  QRectF frame{};
  PanelClick click = PanelClick::none;
  bool isStretched = false;  // else in the middle of its frame

  friend bool operator==(const PanelImage&, const PanelImage&) = default;
};

struct PanelPicture {
  std::vector<PanelImage> images{};
  std::vector<PanelText> texts{};  // above the images
  std::optional<QLineF> separator{};
  QColor separatorColour{};

  void paint(Canvas& canvas) const;
  // The text at a point that does something on a click; null when there is none.
  const PanelText* clickableTextAt(const QPointF& point) const;
  PanelClick clickAt(const QPointF& point) const;

  friend bool operator==(const PanelPicture&, const PanelPicture&) = default;
};

QSizeF panelImageSize(const QString& name);
