#include "ui/widgets/segment_bar.h"

#include <QMouseEvent>
#include <QPainter>
#include <algorithm>
#include <numeric>
#include <ranges>

#include "platform/presses.h"
#include "ui/theme/size_set.h"
#include "ui/theme/skin_images.h"
#include "ui/widgets/paint.h"
#include "ui/widgets/text_fields.h"

namespace {

constexpr double kBandHeight = 20;
constexpr double kAroundMark = 17;
constexpr int kSmallestSegmentFont = 8;

QFont segmentFont() { return VyrSizeSet::sharedInstance().GetBoldFont("GGBAR", "Font"); }
double segmentTextWidth(const QString& text, const QFont& font) { return textSize(text, font, 1e4).width(); }

// What a segment that shares the bar's width needs beside its title.
double besideSharedTitle(SegmentStyle style) { return style == SegmentStyle::parted ? 18 : 4; }

// The width of a bar that has no frame yet: room for the longest title in large letters.
double unplacedSegmentWidth(const QStringList& titles) {
  constexpr double insets = 10;
  QFont font;
  font.setPixelSize(18);
  double width = 100;
  for (const QString& title : titles) width = std::max(width, segmentTextWidth(title, font) + insets);
  return width;
}

}  // namespace

TabrelControl::TabrelControl(const QStringList& titles) {
  setMouseTracking(true);
  SetSectionTitles1(titles);
}

// --- segments ---

void TabrelControl::SetSectionTitles1(const QStringList& titles) {
  m_titles = titles;
  m_shownTitles = QStringList(titles.size(), QString());
  m_layout.first = std::clamp(m_layout.first, 0, std::max(0, int(titles.size()) - 1));
  redraw();
}

void TabrelControl::SetSegShowStr(const QString& text) {
  if (m_selected < 0 || m_selected >= m_shownTitles.size()) return;
  m_shownTitles[m_selected] = text;
  AutoFitMaxWidth();
}

QString TabrelControl::shownTitle(int index) const {
  const QString shown = m_shownTitles.value(index);
  return shown.isEmpty() ? m_titles.value(index) : shown;
}

const TabrelControl::Extra& TabrelControl::extraOf(int index) const {
  static const Extra none;
  return index >= 0 && index < int(m_extras.size()) ? m_extras[size_t(index)] : none;
}

TabrelControl::Extra& TabrelControl::changeExtra(int index) {
  m_extras.resize(std::max(m_extras.size(), size_t(index) + 1));
  redraw();
  return m_extras[size_t(index)];
}

void TabrelControl::SetSectionTitles_Subflag1(const QStringList& flags) {
  if (m_layout.style != SegmentStyle::dropDown) return;
  m_extras.clear();
  for (int i = 0; i < flags.size(); ++i) changeExtra(i).hasMark = flags[i] == "1";
}

void TabrelControl::SetSectionImage_Toolbar(const QStringList& imageNames) {
  if (m_layout.style != SegmentStyle::toolBar) return;
  for (Extra& extra : m_extras) extra.icon.clear();
  for (int i = 0; i < imageNames.size(); ++i) changeExtra(i).icon = imageNames[i];
}

void TabrelControl::SpecToolBar_Color(int index, const QColor& color) {
  if (m_layout.style != SegmentStyle::toolBar || index < 0 || index >= m_titles.size()) return;
  changeExtra(index).color = color.isValid() ? color : QColor(Qt::transparent);
}

void TabrelControl::SpecToolBar_ColorAndImage(int index, const QString& imageName, const QColor& color) {
  if (index >= m_titles.size() || extraOf(index).icon.isEmpty()) return;
  changeExtra(index).icon = imageName;
  SpecToolBar_Color(index, color);
}

QPixmap TabrelControl::imageOf(int index) const {
  const Extra& extra = extraOf(index);
  QString name = m_layout.style == SegmentStyle::toolBar ? extra.icon : QString();
  if (m_layout.style == SegmentStyle::dropDown && extra.hasMark) {
    const bool isChosen = index == m_selected;
    name = isChosen && m_isMenuOpen ? QString("tripup") : QString("tripdown");
    if (isChosen && VyrUtil::GetSkinScheme() == 0) name += "_p";
  }
  return name.isEmpty() ? QPixmap() : VyrUtil::GetVyrSkinImg2("VyrController_Resource", name);
}

void TabrelControl::AutoFitMaxWidth() {
  redraw();
  const SegmentStyle style = m_layout.style;
  if (style != SegmentStyle::divided && !hasOwnWidths(style)) return;
  m_layout.widths.clear();
  const QFont font = segmentFont();
  for (int i = 0; i < m_titles.size(); ++i) {
    const double image = imageOf(i).deviceIndependentSize().width();
    double around = 10;
    if (style == SegmentStyle::dropDown) around = extraOf(i).hasMark ? 8 + image + kAroundMark : 16;
    if (style == SegmentStyle::toolBar && image > 0) around += image + 4;
    const double width = segmentTextWidth(shownTitle(i), font) + around;
    m_fmaxwidth = std::max(m_fmaxwidth, width);
    if (hasOwnWidths(style)) m_layout.widths.push_back(style == SegmentStyle::toolBar ? width : width + 5);
  }
}

// --- the choice ---

void TabrelControl::showSelectedIndex(int index) {
  if (index != m_selected) m_isMenuOpen = false;
  m_selected = index;
  redraw();
}

void TabrelControl::setSelectedIndex(int index) {
  showSelectedIndex(index);
  if (m_delegate)
    send(m_delegate, &VyrSegmentDelegate::OnSegmentChange, index);
  else if (parentWidget() && m_action)
    afterPress({this, [this, action = m_action] { action(this); }});
}

void TabrelControl::setSelectedTitle(const QString& title) {
  const int index = int(m_titles.indexOf(title));
  if (index < 0) return;
  ResetSegImage(index);
  setSelectedIndex(index);
}

void TabrelControl::ResetSegImage(int index) {
  if (index < 0 || index >= m_titles.size()) return;
  m_isMenuOpen = false;
  redraw();
}

void TabrelControl::mousePressEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return View::mousePressEvent(event);
  const int index = indexAt(event->position().x());
  if (index < 0) return;
  const bool isSegment = index < m_titles.size();
  endTyping(*this);
  m_isMenuOpen = isSegment && index == m_selected && m_layout.style == SegmentStyle::dropDown && extraOf(index).hasMark;
  if (isSegment && (index != m_selected || m_isMenuOpen || m_layout.style == SegmentStyle::toolBar))
    setSelectedIndex(index);
  else
    send(m_hdelegate, &TabrelDelegate::OnTouchit, index);
}

int TabrelControl::indexAt(double x) const {
  if (x < 0) return -1;
  if (hasOwnWidths(m_layout.style)) return GetIndexFromPt(x);
  return int(std::ranges::count_if(sharedPlaces(), [x](const QRectF& place) { return place.right() <= x; }));
}

void TabrelControl::mouseMoveEvent(QMouseEvent* event) {
  View::mouseMoveEvent(event);
  if (const int near = indexAt(event->position().x()); std::exchange(m_near, near) != near) redraw();
}

void TabrelControl::leaveEvent(QEvent* event) {
  View::leaveEvent(event);
  if (std::exchange(m_near, -1) >= 0) redraw();
}

// Accept the release, so that the view below doesn't get it.
void TabrelControl::mouseReleaseEvent(QMouseEvent* event) { event->setAccepted(event->button() == Qt::LeftButton); }

// --- places ---

double TabrelControl::segmentWidth() const {
  if (m_titles.isEmpty() || frame().isEmpty()) return unplacedSegmentWidth(m_titles);
  const double width = frame().width() / double(m_titles.size());
  return m_fmaxwidth > 0 ? std::min(width, m_fmaxwidth) : width;
}

QPointF TabrelControl::GetIndexStartPt(int index) const {
  return {GetStartX(index) + (m_layout.style == SegmentStyle::toolBar ? 5 : 0), 0};
}

QRectF TabrelControl::segmentRect(int index) const {
  if (hasOwnWidths(m_layout.style)) return {GetStartX(index), 0, GetWidthX(index), bounds().height()};
  const std::vector<QRectF> places = sharedPlaces();
  return index >= 0 && index < std::ssize(places) ? places[size_t(index)] : QRectF();
}

std::vector<QRectF> TabrelControl::sharedPlaces() const {
  const double equal = segmentWidth(), all = equal * double(m_titles.size());
  const QFont font = segmentFont();
  std::vector<double> widths;
  for (int i = 0; i < m_titles.size(); ++i)
    widths.push_back(segmentTextWidth(shownTitle(i), font) + besideSharedTitle(m_layout.style));
  const double needed = std::accumulate(widths.begin(), widths.end(), 0.0);
  const bool fitsEqually = std::ranges::all_of(widths, [equal](double width) { return width <= equal + 0.01; });

  std::vector<QRectF> places;
  double x = 0;
  for (const double width : widths) {
    const double own = width * std::min(1.0, all / needed) + std::max(0.0, all - needed) / double(widths.size());
    places.emplace_back(x, 0, fitsEqually ? equal : own, bounds().height());
    x = places.back().right();
  }
  return places;
}

QFont TabrelControl::fittedFont(const std::vector<QRectF>& places) const {
  QFont font = segmentFont();
  const auto fits = [&](int index) {
    return segmentTextWidth(shownTitle(index), font) + besideSharedTitle(m_layout.style) <=
           places[size_t(index)].width() + 0.01;
  };
  while (font.pixelSize() > kSmallestSegmentFont && !std::ranges::all_of(std::views::iota(0, int(places.size())), fits))
    font.setPixelSize(font.pixelSize() - 1);
  return font;
}

void TabrelControl::ResetStartseg(bool forward) {
  m_layout.first = std::clamp(m_layout.first + (forward ? 1 : -1), 0, std::max(0, int(m_titles.size()) - 1));
  redraw();
}

void TabrelControl::TryToMoveFirst() {
  const int first = m_layout.firstThatFits(frame().width() - m_layout.startOf(m_layout.first));
  if (std::exchange(m_layout.first, first) != first) redraw();
}

// --- painting ---

TabrelControl::Shown TabrelControl::layOut(int index, const QRectF& place, const QFont& font) const {
  const SegmentStyle style = m_layout.style;
  Shown shown{.isChosen = index == m_selected, .text = shownTitle(index), .font = font, .image = imageOf(index)};
  const QSizeF image = shown.image.deviceIndependentSize();
  const bool hasMark = style == SegmentStyle::dropDown && extraOf(index).hasMark;
  const bool hasGap = style == SegmentStyle::divided || (style == SegmentStyle::parted && index + 1 < m_titles.size());

  double left = hasOwnWidths(style) || style == SegmentStyle::divided || style == SegmentStyle::parted ? 8 : 1;
  double right = hasMark ? image.width() + kAroundMark : left;
  if (style == SegmentStyle::toolBar) {
    left = image.width() > 0 ? 5 + image.width() + 4 : 5;
    right = 5;
  }
  const double text = std::min(segmentTextWidth(shown.text, shown.font), place.width());
  const double content = left + text + right;
  const double x = style == SegmentStyle::toolBar ? place.x() : place.center().x() - content / 2;
  shown.textFrame = QRectF(x + left, 0, text + 1, place.height());
  shown.imageAt = QPointF(pixelOf(hasMark ? x + content - image.width() - 10 : x + 5),
                          pixelOf((place.height() - image.height()) / 2));
  shown.color = shown.isChosen || index == m_near ? selectLableTextColor : textColor;
  if (style == SegmentStyle::toolBar) {
    const QColor own = extraOf(index).color;  // dimmed for a tool that does nothing now
    const bool isNear = index == m_near && (!own.isValid() || own == textColor);
    shown.color = isNear ? selectLableTextColor : own.isValid() ? own : textColor;
  } else if (hasOwnWidths(style)) {
    shown.fill = QRectF(x, (place.height() - kBandHeight) / 2, content, kBandHeight);
  } else {
    shown.fill = pixelsOf(place.adjusted(0, 0, hasGap ? -1 : 0, 0), Origin::topLeft, 0);
  }
  return shown;
}

void TabrelControl::prepare() {
  m_shown.clear();
  if (hasOwnWidths(m_layout.style)) {
    const int count = int(std::min<size_t>(m_layout.widths.size(), m_titles.size()));
    for (int i = m_layout.first; i < count; ++i) m_shown.push_back(layOut(i, segmentRect(i), segmentFont()));
    return;
  }
  const std::vector<QRectF> places = sharedPlaces();
  const QFont font = fittedFont(places);
  for (int i = 0; i < std::ssize(places); ++i) m_shown.push_back(layOut(i, places[size_t(i)], font));
}

void TabrelControl::draw(Canvas& canvas) {
  const bool hasBand = hasOwnWidths(m_layout.style);
  // Between equal segments, what lies below the bar shows as a divider.
  const double plainFrom = hasBand ? 0 : pixelOf(segmentWidth() * double(m_titles.size()));
  canvas.setFill(backgroundColor);
  canvas.fillRect(QRectF(plainFrom, 0, std::max(0.0, width() - plainFrom), height()));
  for (const Shown& shown : m_shown) {
    if (!hasBand) {
      canvas.setFill(shown.isChosen ? selectLableBackgroundColor : backgroundColor);
      canvas.fillRect(shown.fill);
    } else if (shown.isChosen && !shown.fill.isEmpty()) {
      FillRoundRect(canvas.painter(), selectLableBackgroundColor, 4, shown.fill);
    }
    canvas.text(shown.text, shown.textFrame, shown.font, shown.color, Qt::AlignLeft | Qt::AlignVCenter, Qt::ElideRight);
    if (!shown.image.isNull()) canvas.painter().drawPixmap(shown.imageAt, shown.image);
  }
}

// Marks and icons are those of the new scheme.
void TabrelControl::changeEvent(QEvent* event) {
  View::changeEvent(event);
  if (event->type() == QEvent::PaletteChange) redraw();
}
