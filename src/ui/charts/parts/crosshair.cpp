/*
 * Keeps the tags of the cross-hair in step with the state that the chart has set, and paints them
 * with the lines. refreshShow is the hub: it computes the tags, shows or hides the view and limits
 * the repaint, while draw and the event filter read the stored tags. What is painted and what can
 * be clicked thus agree until the next refresh. Clicks on the history link arrive through a filter
 * on the parent, and the delegate then opens or closes the trend of the day.
 */
#include "ui/charts/parts/crosshair.h"

#include <QEvent>
#include <QMouseEvent>
#include <algorithm>

#include "settings/user_settings.h"
#include "ui/shell/core/core_object.h"
#include "ui/theme/colour_set.h"
#include "ui/theme/scheme_colours.h"
#include "ui/widgets/number_texts.h"

namespace {

constexpr int kDarkScheme = 0;
constexpr double kLinkSize = 20, kLinkMargin = 5;

const CustomSetting& crossSettings() { return VyrCore::sharedInstance().GetCustomSetting(); }

// The link names the day instead of being a small button.
bool linkShowsDate() { return crossSettings().bvobeflag || crossSettings().m_bfxtls_textflag; }

// Clamps a value; when the range is too short, `high` wins.
double keptWithin(double value, double low, double high) { return std::min(std::max(value, low), high); }

}  // namespace

EVyrCrossView::EVyrCrossView(CrossLayout layout, Weak<CrossDelegate> chart) : m_crossdelegate(chart) {
  typeFlag = layout;
  // The view covers the whole chart but gets no mouse events of its own, which is why the link is
  // served by eventFilter.
  setAttribute(Qt::WA_TransparentForMouseEvents);
  setPins({.left = 0, .top = 0, .right = 0, .bottom = 0});
  hide();
}

void EVyrCrossView::refreshShow() {
  // Must come after the chart has cleared showFlag: CloseHisZst then skips its own refresh, so the
  // two methods don't call each other in a circle.
  if (!showFlag) CloseHisZst();
  m_tags = showFlag ? Tags{priceTag(), timeTag(), volumeTag(), historyTag()} : Tags{};
  if (showFlag && isHidden()) raise();
  setVisible(showFlag);
  const QRegion covered = showFlag ? coveredRegion() : QRegion();
  // The former region is repainted with the new one, or the old lines would stay on screen. When
  // the line moves from x 100 to x 140, both strips are updated.
  update(std::exchange(m_covered, covered) | covered);
}

QRegion EVyrCrossView::coveredRegion() const {
  // A line has a rectangle without width, so the margin gives it an area to repaint. A line at x
  // 100.5 covers 98 to 103.
  const auto around = [](const QRectF& rect) { return rect.adjusted(-2, -2, 2, 2).toAlignedRect(); };
  QRegion region = around({xPos, 0, 0, double(height())});
  region += around({0, yPos, double(width()), 0});
  for (const Tag* tag : {&m_tags.price, &m_tags.time, &m_tags.volume, &m_tags.history})
    if (!tag->text.isEmpty()) region += around(tag->frame);
  return region;
}

double EVyrCrossView::GetFxtZbBottom() const {
  // Starting from the price pane gives a result for a chart without lower panes too.
  double bottom = topRect.bottom();
  for (const QRectF& pane : lowerRects)
    if (pane.height() > 0) bottom = std::max(bottom, pane.bottom());
  return bottom - 0.5;
}

// --- tags ---

EVyrCrossView::Tag EVyrCrossView::priceTag() const {
  const QString text = priceText(m_fyprice, nxsflag);
  const QSizeF size = textSize(text);
  // The tag is centred on the horizontal line: with yPos 150 and a text 16 high it runs from 141
  // to 159. Near the edges of the price pane the clamp holds it back.
  const double y = keptWithin(yPos - size.height() / 2 - 1, topRect.top() + 1, topRect.bottom() - size.height() - 1);
  return {{topRect.left(), y, size.width() + 5, size.height() + 2}, text};
}

EVyrCrossView::Tag EVyrCrossView::timeTag() const {
  if (typeFlag != CrossLayout::trend || m_strtime.isEmpty()) return {};
  const QSizeF size = textSize(m_strtime) + QSizeF(6, 2);
  const double x = keptWithin(xPos - size.width() / 2, 0, bounds().width() - size.width());
  // The tag stands one point below the top of the time row, and moves up when the view ends too
  // soon for it.
  return {{QPointF(x, std::min(timeRowTop.value_or(topRect.bottom()) + 1, bounds().height() - size.height())), size},
          m_strtime};
}

EVyrCrossView::Tag EVyrCrossView::volumeTag() const {
  const auto pane = std::ranges::find_if(lowerRects, [](const QRectF& rect) { return rect.height() > 0; });
  if (!isTrend() || m_volume.isEmpty() || pane == lowerRects.end()) return {};
  const QSizeF size = textSize(m_volume);
  // The text changes to the left of the line when it would come too near the right edge. In a view
  // 400 wide, a text of 60 at xPos 330 gives 400, which isn't less than 400, so it starts at 267.
  const bool fitsAtRight = xPos + size.width() + 10 < bounds().width();
  return {{QPointF(fitsAtRight ? xPos + 3 : xPos - 3 - size.width(), pane->top() + 2), size}, m_volume};
}

EVyrCrossView::Tag EVyrCrossView::historyTag() const {
  const HistoryLink link = historyLink();
  if (link == HistoryLink::none) return {};
  // Of the three kinds of link, `opens` keeps its small button even when the user's settings ask
  // for a date.
  if (link != HistoryLink::opens && linkShowsDate()) {
    const QString text = slashedDate(nhisdate) + (link == HistoryLink::toggles ? QString(">>历") : QString());
    // A bare date is measured with a wide character at both ends, which serve as padding and
    // aren't painted.
    const double width = textSize(link == HistoryLink::toggles ? text : "一" + text + "一").width() + 10;
    const double x = keptWithin(xPos - width / 2, topRect.left() + kLinkMargin, topRect.right() - width - kLinkMargin);
    return {{x, std::min(GetFxtZbBottom() + 1, bounds().height() - kLinkSize), width, kLinkSize}, text};
  }
  if (link == HistoryLink::dateOnly) return {};
  double y = topRect.bottom() + 2;
  // An `opens` button stands inside the price pane. A `toggles` button stands below it, unless one
  // pane fills the chart or the room is short: with the pane's bottom at 300 and a view 320 high,
  // 302 + 20 is too much, so the button goes up to 278.
  if (link == HistoryLink::opens)
    y = topRect.bottom() - 28;
  else if (send(m_crossdelegate, &CrossDelegate::IsFtMaxFlag) || y + kLinkSize > bounds().height())
    y = topRect.bottom() - 22;
  const double x = keptWithin(xPos - kLinkSize / 2, topRect.left() + kLinkMargin, bounds().width() - kLinkSize);
  return {{x, y, kLinkSize, kLinkSize}, m_bhiszstflag ? "关" : "历"};
}

// --- the trend of a past day ---

HistoryLink EVyrCrossView::historyLink() const {
  return isTrend() ? HistoryLink::none : send(m_crossdelegate, &CrossDelegate::GetPeriod);
}

void EVyrCrossView::OnHisZst() {
  if (!showFlag) return;
  if (m_bhiszstflag)
    CloseHisZst();
  else
    OnHisZst2();
}

void EVyrCrossView::OnHisZst2() {
  const HistoryLink link = historyLink();
  if (!showFlag || m_bhiszstflag || (link != HistoryLink::opens && link != HistoryLink::toggles)) return;
  // Only a toggling link remembers that it is open. After `opens` the flag stays false, so the
  // next click opens again.
  m_bhiszstflag = link == HistoryLink::toggles;
  // The tag changes to its open state before the delegate is told.
  refreshShow();
  send(m_crossdelegate, &CrossDelegate::OnHisZst);
}

void EVyrCrossView::CloseHisZst() {
  // Clearing the flag in the same step makes a second call harmless: the delegate hears of one
  // closing for one opening.
  if (!std::exchange(m_bhiszstflag, false)) return;
  if (showFlag) refreshShow();
  send(m_crossdelegate, &CrossDelegate::OnHideHisZst);
}

bool EVyrCrossView::event(QEvent* event) {
  // At this event parent() is still the old chart, and at ParentChange it is the new one, so the
  // filter moves along with the view.
  if (event->type() == QEvent::ParentAboutToChange && parent()) parent()->removeEventFilter(this);
  if (event->type() == QEvent::ParentChange && parent()) parent()->installEventFilter(this);
  return View::event(event);
}

// A click on the link isn't passed on to the chart, which would hide the cross-hair.
bool EVyrCrossView::eventFilter(QObject*, QEvent* event) {
  const QEvent::Type type = event->type();
  const bool isPress = type == QEvent::MouseButtonPress || type == QEvent::MouseButtonDblClick;
  // While the link is held down, moves are kept from the chart. Other events pass.
  if (!isPress && type != QEvent::MouseButtonRelease) return type == QEvent::MouseMove && m_linkPressed;
  const auto& mouse = static_cast<const QMouseEvent&>(*event);
  if (mouse.button() != Qt::LeftButton) return false;
  // Without a link the frame is empty and contains no point, so the click goes to the chart.
  const bool isOnLink = m_tags.history.frame.contains(mouse.position());
  if (isPress) return m_linkPressed = isOnLink;
  // A release belongs to the link only when its press did. It is then swallowed even beside the
  // link, where it opens nothing, so the chart doesn't get a release without its press.
  if (!std::exchange(m_linkPressed, false)) return false;
  if (isOnLink) OnHisZst();
  return true;
}

// --- painting ---

QColor EVyrCrossView::color(QAnyStringView section, QAnyStringView name) const {
  const bool staysDark = m_bheriflag && !crossSettings().m_bbwflag_heri;
  return VyrColorSet::sharedInstance().GetColor(section, name, staysDark ? kDarkScheme : VyrUtil::GetSkinScheme());
}

void EVyrCrossView::draw(Canvas& canvas) {
  if (!showFlag) return;
  drawLines(canvas);
  drawTag(canvas, m_tags.price);
  drawTag(canvas, m_tags.time);
  canvas.text(m_tags.volume.text, m_tags.volume.frame, systemFont(12),
              m_volumeColor.isValid() ? m_volumeColor : GetSysYellowColor());
  drawHistoryLink(canvas);
}

void EVyrCrossView::drawLines(Canvas& canvas) const {
  // When the bar lies at or past the right edge of the price pane, a K-line chart gets no lines,
  // though its tags are still painted.
  if (!isTrend() && xPos >= topRect.right()) return;
  canvas.setStroke(color("GGK", "CrossColor"), crossSettings().bvobeflag ? 0.5 : 1);
  canvas.line(xPos, topRect.top(), xPos, topRect.bottom());
  for (const QRectF& pane : lowerRects)
    if (pane.height() > 0) canvas.line(xPos, pane.top(), xPos, pane.bottom());
  if (typeFlag == CrossLayout::kline || typeFlag == CrossLayout::trend)
    canvas.line(topRect.left(), yPos, topRect.right(), yPos);
}

void EVyrCrossView::drawTag(Canvas& canvas, const Tag& tag) const {
  if (tag.text.isEmpty()) return;
  canvas.setFill(color("TOPBAR", "BackColor"));
  canvas.fillRect(tag.frame);
  canvas.setStroke(color("GGK", "CrossColor"));
  canvas.strokeRect(tag.frame);
  canvas.text(tag.text, tag.frame, systemFont(12), color("TOPBAR", "TxtColor"), Qt::AlignCenter);
}

void EVyrCrossView::drawHistoryLink(Canvas& canvas) const {
  const auto& [frame, text] = m_tags.history;
  // The text tells the two forms apart: a single character is the small button and is painted like
  // the other tags, anything longer contains a date.
  if (text.size() <= 1) return drawTag(canvas, m_tags.history);
  const QFont font = systemFont(12);
  canvas.setFill(color("GGK", "HstBackColor"));
  canvas.fillRect(frame);
  if (!text.endsWith(">>历")) return canvas.text(text, frame, font, color("GGK", "HstTxtColor"), Qt::AlignCenter);
  const QRectF inner = frame.adjusted(5, 0, -5, 0);
  // The last character is cut off here and painted by itself at the right, because it has a colour
  // of its own.
  canvas.text(text.chopped(1), inner, font, color("GGK", "HstTxtColor"), Qt::AlignLeft | Qt::AlignVCenter);
  canvas.text("历", inner, font, color("HQXZZBEX", "SzBtnTxtColor"), Qt::AlignRight | Qt::AlignVCenter);
}
