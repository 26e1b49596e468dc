/*
 * Measures, paints and hit-tests a finished PanelPicture without knowing the quote behind it.
 * Painting and clicks read the same frames, so what is drawn and what answers a click move
 * together.
 */
#include "ui/quotes/quotepanel/panel_picture.h"

#include <QPainter>
#include <algorithm>
#include <cmath>

#include "platform/canvas.h"
#include "ui/theme/skin_images.h"

namespace {

QPixmap panelPixmap(const QString& name) { return VyrUtil::GetVyrSkinImg2("VyrCore", name); }

template <class Thing>
const Thing* clickableAt(const std::vector<Thing>& things, const QPointF& point) {
  // The first match in the vector wins. The pointer leads into that vector and is void once the
  // picture is replaced.
  const auto found = std::ranges::find_if(
      things, [&](const Thing& thing) { return thing.click != PanelClick::none && thing.frame.contains(point); });
  return found == things.end() ? nullptr : &*found;
}

}  // namespace

double PanelFont::widthOf(const QString& text) const { return textSize(text, systemFont(size, bold), 1e4).width(); }

// Two points are kept free: a width of 60.7 admits a text of at most 58. A font already at or
// below `smallest` stays as it is.
PanelFont PanelFont::fitted(const QString& text, double width, int smallest) const {
  PanelFont font = *this;
  while (font.size > smallest && font.widthOf(text) > std::trunc(width) - 2) --font.size;
  return font;
}

void PanelPicture::paint(Canvas& canvas) const {
  for (const PanelImage& image : images) {
    const QPixmap pixmap = panelPixmap(image.name);
    QRectF place = image.frame;
    if (!image.isStretched) {
      // The image keeps its own size, so a frame larger than the image only widens the area that
      // takes clicks.
      place.setSize(pixmap.deviceIndependentSize());
      place.moveCenter(image.frame.center());
    }
    canvas.painter().setRenderHint(QPainter::SmoothPixmapTransform);
    canvas.painter().drawPixmap(place.toRect(), pixmap);
  }
  if (separator) {
    canvas.setStroke(separatorColour);
    canvas.line(separator->p1(), separator->p2());
  }
  for (const PanelText& text : texts)
    canvas.text(text.text, text.frame, systemFont(text.font.size, text.font.bold), text.colour,
                int(text.alignment | Qt::AlignVCenter), Qt::ElideRight);
}

const PanelText* PanelPicture::clickableTextAt(const QPointF& point) const { return clickableAt(texts, point); }

PanelClick PanelPicture::clickAt(const QPointF& point) const {
  // Images go first, so a button wins over a clickable text that overlaps it.
  if (const PanelImage* image = clickableAt(images, point)) return image->click;
  const PanelText* text = clickableTextAt(point);
  return text ? text->click : PanelClick::none;
}

QSizeF panelImageSize(const QString& name) { return panelPixmap(name).deviceIndependentSize(); }
