/*
 * Lays out, paints and scrolls a strip of tabs, as a row or as a column. layOut computes the
 * frames of the tabs as if nothing were scrolled, and tabFrame shifts them by the scroll offset
 * for painting and for finding the tab under the pointer. Whatever changes a length must therefore
 * run layOut again, while a change of colours needs just a repaint. Code selects a tab silently
 * through SelSegment; a click also tells the delegate.
 */
#include "ui/charts/parts/period_tabs.h"

#include <QMouseEvent>
#include <QPainter>
#include <QWheelEvent>
#include <algorithm>

#include "settings/screen_texts.h"
#include "ui/theme/chart_colours.h"
#include "ui/theme/skin_images.h"

namespace {

constexpr double kFirstTabInset = 3, kTabPadding = 15, kTightestPadding = 5, kArrowGap = 5, kArrowRoom = 14;
constexpr int kSmallestTabFont = 8;

struct TabColours {
  QColor text, plate;
};

const ChartColours& coloursOrBlack(const EVyrGetData* colours) {
  // It is static because a reference to it is returned. It stands in when there is no source of
  // colours.
  static const ChartColours none;
  return colours ? colours->colorcfg() : none;
}

// A plate that is left invalid means that drawTab paints none. The column is decided first, so the
// mode has no say there.
TabColours tabColours(const ChartColours& colours, CheckMode mode, bool isColumn, bool isCurrent) {
  if (isColumn && isCurrent) return {colours.HQ_FXTZQSEG_SELTXTCOLOR2, colours.HQ_FXTZQSEG_BACKCOLOR_SEL2};
  if (isColumn) return {colours.HQ_FXTZQSEG_TXTCOLOR2, {}};
  if (mode == CheckMode::chip)
    return {isCurrent ? colours.CMFB_TxtColor3_Sel : colours.CMFB_TxtColor, colours.CMFB_BackColor};
  if (!isCurrent) return {colours.HQ_FXTZQSEG_TXTCOLOR, {}};
  if (mode == CheckMode::underlined) return {colours.HQ_FXTZQSEG_BACKCOLOR_SEL, {}};
  return {colours.HQ_FXTZQSEG_SELTXTCOLOR,
          mode == CheckMode::tinted ? colours.HQ_FXTZQSEG_BACKCOLOR_SEL3 : colours.HQ_FXTZQSEG_BACKCOLOR_SEL};
}

int fittingFontSize(const QString& title, int wanted, double width) {
  // The size falls until the title leaves 2 points free, or until 8 is reached, where a long title
  // may still be too wide.
  int size = wanted;
  while (size > kSmallestTabFont && textSize(title, systemFont(size)).width() > int(width) - 2) --size;
  return size;
}

QPixmap tabsArrow() { return VyrUtil::GetVyrSkinImg2("VyrController_Resource", "tripdown_p"); }

}  // namespace

EFxtSegment::EFxtSegment(const QStringList& titles, const EVyrGetData* colours, int index, int tag, Direction direction)
    : m_colours(colours), m_nviewtag(tag), m_direction(direction) {
  setMouseTracking(true);
  ResetTitle(titles, index);
  // ResetTitle turns an index outside the tabs into 0. Setting it again lets a strip start with no
  // tab marked, for instance with -1.
  m_current = index;
  changeScheme();
}

void EFxtSegment::ResetTitle(const QStringList& titles, int index) {
  m_cells.clear();
  for (const QString& title : titles) m_cells.push_back({.title = VyrUtil::F(title)});
  m_current = index >= 0 && index < titles.size() ? index : 0;
  // A press on an old tab must not become a click on whichever new tab has its index.
  m_pressed = -1;
  layOut();
}

QString EFxtSegment::GetTitle(int index) const {
  return index >= 0 && index < GetSegNum() ? m_cells[size_t(index)].title : QString();
}

QRectF EFxtSegment::tabFrame(int index) const {
  if (index < 0 || index >= GetSegNum()) return {};
  return m_cells[size_t(index)].frame.translated(isColumn() ? QPointF(0, -m_scrolled) : QPointF(-m_scrolled, 0));
}

void EFxtSegment::SelSegment(int index) {
  // SelSegment3 also works for the current tab, which it scrolls back into sight.
  if (index != m_current) SelSegment3(index);
}

void EFxtSegment::SelSegment3(int index) {
  m_current = index;
  redraw();
  // An index outside the tabs is stored all the same: no tab is marked then, and nothing scrolls.
  if (!bscrollflag || index < 0 || index >= GetSegNum()) return;
  const QRectF frame = m_cells[size_t(index)].frame;
  const double start = isColumn() ? frame.top() : frame.left(), end = isColumn() ? frame.bottom() : frame.right();
  // Scrolls as little as needed, and the start of a tab wins over its end. With 200 visible and
  // nothing scrolled, a tab from 250 to 300 gives 100. From there a tab from 53 to 90 gives 50,
  // which keeps the inset of 3 before it.
  scrollTo(std::min(std::max(m_scrolled, end - visibleLength()), start - kFirstTabInset));
}

// --- look ---

void EFxtSegment::SetSegWidth(int length) {
  if (std::exchange(m_fixedLength, length) != length) layOut();
}

void EFxtSegment::SetFontSize(int size) {
  if (std::exchange(m_fontSize, size) != size) layOut();
}

void EFxtSegment::SetCheckMode(CheckMode mode) {
  m_mode = mode;
  redraw();
}

void EFxtSegment::SetDropDownFlag(bool shown) {
  // The arrow takes room from the tabs, so they are laid out again.
  m_hasArrow = shown;
  layOut();
}

void EFxtSegment::setBfillresetflag(bool stretches) {
  m_stretchesLast = stretches;
  layOut();
}

void EFxtSegment::setBackgroundColors(const QColor& color) { setBackground(color); }

void EFxtSegment::setColours(const EVyrGetData* colours) {
  if (std::exchange(m_colours, colours) != colours) changeScheme();
}

void EFxtSegment::changeScheme() {
  const ChartColours& colours = coloursOrBlack(m_colours);
  setBackground(isColumn() ? colours.HQ_FXTZQSEG_BACKCOLOR2 : colours.HQ_FXTZQSEG_BACKCOLOR);
  redraw();
}

// --- layout ---

void EFxtSegment::setFrame(const QRectF& frame) {
  // Compared before the base class takes the new frame. A mere move leaves the layout as it is.
  const bool isResized = frame.size() != this->frame().size();
  View::setFrame(frame);
  if (isResized) layOut();
}

double EFxtSegment::GetRightSpace() const {
  return m_hasArrow ? tabsArrow().deviceIndependentSize().width() + kArrowRoom : 0;
}

double EFxtSegment::GetCheckViewTotalWidth() const {
  double total = 0;
  for (const EFxtCheckView& cell : m_cells) total += lengthOf(cell);
  return total;
}

double EFxtSegment::lengthOf(const EFxtCheckView& cell) const {
  if (m_fixedLength > 0) return m_fixedLength;
  // A font above 12 doesn't lengthen the tabs. layOut shrinks the title instead if it doesn't fit.
  const QSizeF size = textSize(cell.title, systemFont(std::min(m_fontSize, 12)));
  return (isColumn() ? size.height() : size.width()) + m_padding;
}

// Tabs that would just miss their room move together, so that none is cut off.
void EFxtSegment::fitPadding() {
  // Reset first, because the total width below is computed with m_padding.
  m_padding = kTabPadding;
  if (isColumn() || m_fixedLength > 0 || m_cells.empty()) return;
  const double excess = kFirstTabInset + GetCheckViewTotalWidth() - visibleLength();
  // The excess is shared out among the tabs. With 5 tabs and 30 too much, the padding falls from
  // 15 to 9. With 60 too much it would be 3, below the least of 5, so it stays 15 and the strip
  // has to scroll.
  const double tighter = kTabPadding - std::max(0.0, excess) / double(m_cells.size());
  if (tighter >= kTightestPadding) m_padding = tighter;
}

double EFxtSegment::visibleLength() const {
  return isColumn() ? bounds().height() : bounds().width() - GetRightSpace();
}

void EFxtSegment::layOut() {
  fitPadding();
  double start = kFirstTabInset;
  for (EFxtCheckView& cell : m_cells) {
    // The last tab takes the room that is left. When none is left it keeps its own length.
    const bool stretches = m_stretchesLast && &cell == &m_cells.back() && visibleLength() > start;
    const double length = stretches ? int(visibleLength() - start) : lengthOf(cell);
    // Both edges go through pixelOf, rather than the length, so a tab ends just where the next
    // begins. `start` itself grows by the exact length, so roundings don't add up.
    const double first = pixelOf(start), size = pixelOf(start + length) - first;
    cell.frame = isColumn() ? QRectF(0, first, bounds().width(), size) : QRectF(first, 0, size, bounds().height());
    cell.fontSize = fittingFontSize(cell.title, m_fontSize, cell.frame.width());
    start += length;
  }
  // The new layout may be shorter, so the old offset is first brought back into range. Then the
  // current tab is scrolled into sight if bscrollflag is set.
  scrollTo(m_scrolled);
  SelSegment3(m_current);
}

void EFxtSegment::scrollTo(double offset) {
  const QRectF last = m_cells.empty() ? QRectF() : m_cells.back().frame;
  const double hidden = (isColumn() ? last.bottom() : last.right()) - visibleLength();
  // The inner maximum keeps the upper bound from falling below 0, which clamp doesn't allow. Tabs
  // that end at 303 with 200 visible can scroll by 103 at most.
  m_scrolled = std::clamp(offset, 0.0, std::max(0.0, hidden));
  redraw();
}

// --- pointer ---

int EFxtSegment::tabAt(const QPointF& point) const {
  // Tabs that run on beneath the arrow are clipped there, so a point in that room hits none of
  // them.
  if ((isColumn() ? point.y() : point.x()) > visibleLength()) return -1;
  for (int index = 0; index < GetSegNum(); ++index)
    if (tabFrame(index).contains(point)) return index;
  return -1;
}

void EFxtSegment::setNear(int index) {
  if (std::exchange(m_near, index) != index) redraw();
}

void EFxtSegment::mouseMoveEvent(QMouseEvent* event) {
  View::mouseMoveEvent(event);
  setNear(tabAt(locationOf(event)));
}

void EFxtSegment::leaveEvent(QEvent* event) {
  View::leaveEvent(event);
  setNear(-1);
}

void EFxtSegment::mousePressEvent(QMouseEvent* event) {
  m_pressed = event->button() == Qt::LeftButton ? tabAt(locationOf(event)) : -1;
  // A press that hits no tab is passed on to the parent widget.
  event->setAccepted(m_pressed >= 0);
}

void EFxtSegment::mouseReleaseEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return event->ignore();
  const int index = std::exchange(m_pressed, -1);
  if (index < 0) return;
  // The tab is selected before the delegate is called, so the delegate finds it as the current
  // one. A click on the tab that is already current is reported too.
  SelSegment3(index);
  send(m_delegate, &CheckViewDelegate::OnClick, m_nviewtag, index);
}

void EFxtSegment::wheelEvent(QWheelEvent* event) {
  const double before = m_scrolled;
  // Both axes count, so a plain wheel moves a horizontal strip as well. A usual notch of 120
  // scrolls by 40.
  scrollTo(m_scrolled - (event->angleDelta().x() + event->angleDelta().y()) / 3.0);
  // At either end nothing moves, and the wheel is left to the widget around the strip.
  event->setAccepted(m_scrolled != before);
}

// --- painting ---

void EFxtSegment::draw(Canvas& canvas) {
  const QSizeF size = bounds().size();
  canvas.painter().save();
  // Keeps scrolled tabs out of the arrow's room. The clip is lifted again before the arrow is
  // painted.
  canvas.painter().setClipRect(QRectF(0, 0, size.width() - GetRightSpace(), size.height()));
  for (int index = 0; index < GetSegNum(); ++index) drawTab(canvas, index);
  canvas.painter().restore();

  if (m_hasArrow) {
    const QPixmap arrow = tabsArrow();
    // The arrow follows the last tab, or stands at the end when the tabs overflow. With 276
    // visible, tabs of 150 put it at 158 and tabs of 400 at 281.
    const double x = std::min(kFirstTabInset + GetCheckViewTotalWidth(), visibleLength()) + kArrowGap;
    canvas.painter().drawPixmap(QPointF(x, (size.height() - arrow.deviceIndependentSize().height()) / 2), arrow);
  }
  const double y = m_direction == Direction::columnWithLineBelow ? size.height() - 0.5 : 0;
  canvas.setStroke(coloursOrBlack(m_colours).HQ_FXTZQSEG_LINECOLOR, 0.5);
  canvas.line(0, y, size.width(), y);
}

void EFxtSegment::drawTab(Canvas& canvas, int index) const {
  const EFxtCheckView& cell = m_cells[size_t(index)];
  const QRectF frame = tabFrame(index);
  const QFont font = systemFont(cell.fontSize);
  const bool isCurrent = index == m_current;
  TabColours colours = tabColours(coloursOrBlack(m_colours), m_mode, isColumn(), isCurrent);
  // The tab under the pointer borrows the text colour of a current one, but not its plate.
  if (index == m_near) colours.text = tabColours(coloursOrBlack(m_colours), m_mode, isColumn(), true).text;
  // Measured on a fixed sample in the full font size, so plates are equally high even where a
  // title had to shrink.
  const double height = std::min(frame.height(), textSize("日线", systemFont(m_fontSize)).height() + 2);
  const QRectF label(frame.x(), pixelOf(frame.center().y() - height / 2), frame.width(), pixelOf(height));

  QPainter& painter = canvas.painter();
  // Columns and chips fill the whole frame; the other plates are rounded and as high as the label.
  if (colours.plate.isValid() && (isColumn() || m_mode == CheckMode::chip)) {
    painter.fillRect(frame, colours.plate);
  } else if (colours.plate.isValid()) {
    // The painter keeps this setting for the tabs that follow, until draw restores it.
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(colours.plate);
    painter.drawRoundedRect(label, 4, 4);
  }
  // The images of the first two chip tabs lie over the plate and under the title, so they are
  // painted between the two.
  if (m_mode == CheckMode::chip && index < 2) {
    const QPixmap image = VyrUtil::GetVyrSkinImg2("VyrCore", index == 0 ? "chip_l_unsel" : "chip_r_unsel");
    painter.drawPixmap(label, image, image.rect());
  }
  if (m_mode == CheckMode::underlined && isCurrent) {
    // The underline is 10 wider than the title, but no wider than the tab.
    const double width = std::min(textSize(cell.title, font).width() + 10, label.width());
    painter.fillRect(QRectF(label.center().x() - width / 2, label.bottom(), width, 1), colours.text);
  }
  canvas.text(cell.title, label, font, colours.text, Qt::AlignCenter);
}
