/*
 * Bars, the centred title and the main window's title bar. The base bar paints its colour and
 * separator line and turns a left-button drag into a move by the desktop. The title bar paints its
 * text on top, asking titlePlace for the room and the centre at each paint. The main window's
 * version answers from the frames of its logo, name, menus and notice, so placeParts must have run
 * before the title is drawn. Size, menus, notice text and layout requests therefore lead back to
 * placeParts.
 */
#include "ui/widgets/windows/title_bar.h"

#include <QFontMetricsF>
#include <QGuiApplication>
#include <QMouseEvent>
#include <QWindow>

#include "ui/services/app_services.h"
#include "ui/theme/colour_set.h"
#include "ui/theme/size_set.h"
#include "ui/theme/skin_images.h"
#include "ui/widgets/label.h"

static QColor topColor(QAnyStringView name) { return VyrColorSet::sharedInstance().GetColor("TOPBAR", name); }

// --- a bar ---

CalmothWindowBackgroundView::CalmothWindowBackgroundView(Edge edge) : m_edge(edge) {}

void CalmothWindowBackgroundView::draw(Canvas& canvas) {
  const QRectF bar = bounds();
  canvas.setFill(VyrColorSet::sharedInstance().GetColor(m_edge == Edge::top ? "TOPBAR" : "BOTTOMBAR", "BackColor"));
  canvas.fillRect(bar);
  if (!showsSeparator) return;
  canvas.setFill(topColor("SpanColor"));
  // The line lies on the side towards the content: a top bar 36 high has it at y 35, a bottom bar
  // at y 0.
  canvas.fillRect({0, m_edge == Edge::top ? bar.height() - 1 : 0, bar.width(), 1});
}

void CalmothWindowBackgroundView::changeEvent(QEvent* event) {
  if (event->type() == QEvent::PaletteChange) redraw();
  View::changeEvent(event);
}

void CalmothWindowBackgroundView::mousePressEvent(QMouseEvent* event) {
  if (event->button() == Qt::LeftButton) m_pressedAt = event->globalPosition();
}

// The desktop moves the window from here on, with its own rules for edges and other screens.
void CalmothWindowBackgroundView::mouseMoveEvent(QMouseEvent* event) {
  // Movement counts as the sum of both axes: 1 right and 1 down gives 2 and is still a click, 2
  // and 1 gives 3 and starts the move. This leaves clicks and double clicks with a slightly
  // unsteady hand working.
  if (!m_pressedAt || (event->globalPosition() - *m_pressedAt).manhattanLength() < 3 || window()->isFullScreen())
    return;
  // Cleared before the desktop takes over, so that further mouse moves don't ask for a second
  // system move.
  m_pressedAt.reset();
  if (QWindow* handle = window()->windowHandle()) handle->startSystemMove();
}

void CalmothWindowBackgroundView::mouseReleaseEvent(QMouseEvent*) { m_pressedAt.reset(); }

// --- the title ---

void CalmothTitlebarViewEx::setStrtitle(const QString& title) {
  if (title == m_title) return;
  m_title = title;
  redraw();
}

QFont CalmothTitlebarViewEx::titleFont() const {
  return systemFont(VyrSizeSet::sharedInstance().GetFont("TOPBAR", "Font"));
}

CalmothTitlebarViewEx::Place CalmothTitlebarViewEx::titlePlace(double) const {
  const double width = bounds().width();
  // The window buttons stand at 7, 27 and 47 and are 14 wide, so they end at 61; 70 keeps the
  // title clear of them.
  return {70, width - 10, width / 2};
}

void CalmothTitlebarViewEx::draw(Canvas& canvas) {
  CalmothWindowBackgroundView::draw(canvas);
  if (m_title.isEmpty()) return;
  const QFont font = titleFont();
  const double wanted = std::ceil(QFontMetricsF(font).horizontalAdvance(m_title));
  const Place place = titlePlace(wanted);
  const double width = std::min(wanted, place.right - place.left);
  // Also catches a right limit that lies left of the left one, where the width is negative.
  if (width < 10) return;
  // Centred where possible, otherwise pushed inside the limits. In a bar 400 wide, a title of 100
  // starts at 150. In one 200 wide, a title of 180 gets the 120 between 70 and 190, starts at 70
  // and is elided.
  const double x = std::clamp(place.center - width / 2, place.left, place.right - width);
  canvas.text(m_title, {x, 0, width + 1, bounds().height() - 1}, font, topColor("WindowTitleColor"),
              Qt::AlignLeft | Qt::AlignVCenter, Qt::ElideRight);
}

void CalmothTitlebarViewEx::mouseDoubleClickEvent(QMouseEvent* event) {
  if (event->button() == Qt::LeftButton) m_doubleClick(this);
}

// --- the main window's ---

CalmothTitlebarView::CalmothTitlebarView()
    : m_logo(new VyrNSImageView), m_pAppLable(new NSLabelEx), m_notice(new NSLabelEx) {
  addSubview(m_logo);
  addSubview(m_pAppLable);
  addSubview(m_notice);
  m_notice->setTfont(systemFont(13));
  const VyrSizeSet& sizes = VyrSizeSet::sharedInstance();
  m_pAppLable->setTfont(systemFont(sizes.GetFont("TOPBAR", "Font") - 2, sizes.isFontBold("TOPBAR", "Font")));
  m_pAppLable->setText(QGuiApplication::applicationDisplayName());
  changeScheme();
}

// These parts are handed their image and colours, unlike draw, which looks its colours up at each
// paint. A new palette therefore needs this call besides the base class's redraw.
void CalmothTitlebarView::changeScheme() {
  m_logo->setImage(VyrUtil::GetVyrSkinImg2("VyrController_Resource", "qslogo"));
  m_pAppLable->setTextColor(VyrColorSet::sharedInstance().GetColor("GGK", "NameColor"));
  m_notice->setTextColor(VyrColorSet::sharedInstance().GetColor("Default", "Up"));
}

void CalmothTitlebarView::setMenus(Element* menus) {
  addSubview(m_menus = menus);
  placeParts();
}

const QString& CalmothTitlebarView::notice() const { return m_notice->text(); }

void CalmothTitlebarView::setNotice(const QString& text) {
  m_notice->setText(text);
  // Before the redraw, because the notice's left edge limits the title.
  placeParts();
  redraw();
}

// The menus tell when they need another size.
bool CalmothTitlebarView::event(QEvent* event) {
  if (event->type() == QEvent::LayoutRequest) placeParts();
  return CalmothTitlebarViewEx::event(event);
}

void CalmothTitlebarView::changeEvent(QEvent* event) {
  if (event->type() == QEvent::PaletteChange) changeScheme();
  CalmothTitlebarViewEx::changeEvent(event);
}

void CalmothTitlebarView::setFrame(const QRectF& frame) {
  // First, since placeParts works from the new bounds.
  CalmothTitlebarViewEx::setFrame(frame);
  placeParts();
}

void CalmothTitlebarView::placeParts() {
  const QRectF frame = bounds();
  // In a bar 36 high the logo is 24 square with 6 above and below, and the name starts at 72 + 24
  // + 6 = 102. Without an image the logo has no size and the name starts at 72.
  const double size = m_logo->image().isNull() ? 0 : std::max(0.0, frame.height() - 12);
  m_logo->setFrame({72, 6, size, size});
  const double width = textSize(m_pAppLable->text(), m_pAppLable->tfont()).width() + 6;
  m_pAppLable->setFrame({size + 72 + (size > 0 ? 6 : 0), 0, width, frame.height() - 1});
  if (m_menus) {
    const QSizeF menus = m_menus->widget()->sizeHint();
    m_menus->setFrame({{m_pAppLable->frame().right() + 12, std::floor((frame.height() - menus.height()) / 2)}, menus});
  }
  // An empty notice keeps a frame of no width, 10 from the right end, which titlePlace then uses
  // as the title's limit.
  const double noticeWidth = notice().isEmpty() ? 0 : textSize(notice(), m_notice->tfont()).width() + 12;
  m_notice->setFrame({frame.width() - 10 - noticeWidth, 0, noticeWidth, frame.height() - 1});
}

QFont CalmothTitlebarView::titleFont() const { return systemFont(18, true); }

CalmothTitlebarView::Place CalmothTitlebarView::titlePlace(double titleWidth) const {
  constexpr double gap = 12;
  const double left = (m_menus ? m_menus : m_pAppLable)->frame().right() + gap;
  const double right = m_notice->frame().left() - (notice().isEmpty() ? 0 : gap);
  if (m_ntitleflag == 0) return {left, right, bounds().width() / 2};
  const double from = appServices().GetGgTitlex();
  // The middle between `from` and the right end: with a width of 1000 and `from` at 200 it is 600.
  // The centre is never less than half the title's width, and draw still keeps the text between
  // left and right.
  return {left, right, std::max(titleWidth / 2, (bounds().width() + from) / 2)};
}
