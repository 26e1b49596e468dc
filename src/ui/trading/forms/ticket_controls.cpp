#include "ui/trading/forms/ticket_controls.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPainter>
#include <QTextDocument>

#include "ui/widgets/form_parts.h"
#include "ui/widgets/windows/title_bar_window.h"

namespace {

constexpr double kTicketCorner = 4, kTicketTextInset = 6, kStepperWidth = 20;
constexpr int kStepperEndWidth = 30;
constexpr int kSmallTicketFont = 12, kSmallestTicketFont = 8;
constexpr int kNoteFlags = Qt::AlignLeft | Qt::AlignTop | Qt::TextWordWrap;

class StepArrow : public QAbstractButton {
 public:
  StepArrow(TicketEntry* field, bool up, const Callback<bool>& step)
      : QAbstractButton(field), m_field(*field), m_isUp(up) {
    setAutoRepeat(true);
    setAutoRepeatDelay(400);
    setAutoRepeatInterval(80);
    setFocusPolicy(Qt::NoFocus);
    setCursor(Qt::ArrowCursor);
    setAttribute(Qt::WA_Hover);
    connect(this, &QAbstractButton::clicked, this, [step, up] { step(up); });
  }

 protected:
  void paintEvent(QPaintEvent*) override {
    const TicketColours colours = TicketColours::now();
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    if (m_field.hasStepperAtEnds()) return paintSign(painter, colours);
    painter.setBrush(isEnabled() && underMouse() ? colours.buttonUnderPointer : colours.button);
    painter.drawRoundedRect(rect(), 2, 2);
    const QPointF middle = QRectF(rect()).center();
    const double rise = m_isUp ? -1.75 : 1.75;
    const QColor colour = !isEnabled() ? colours.line : underMouse() ? colours.text : colours.caption;
    painter.setPen(QPen(colour, 1.3, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    painter.drawPolyline(
        QPolygonF({middle + QPointF(-3.5, -rise), middle + QPointF(0, rise), middle + QPointF(3.5, -rise)}));
  }

 private:
  // Only the outer corners are round: the inner ones lie outside the button and are clipped.
  void paintSign(QPainter& painter, const TicketColours& colours) const {
    const bool isNear = isEnabled() && underMouse();
    const QColor fill = !isEnabled() ? colours.button
                        : isNear     ? colours.fillOf(m_field.tone)
                                     : colours.tintOf(m_field.tone);
    painter.setBrush(isDown() ? fill.darker(120) : fill);
    painter.drawRoundedRect(rect().adjusted(m_isUp ? -4 : 0, 0, m_isUp ? 0 : 4, 0), kTicketCorner - 1,
                            kTicketCorner - 1);
    const QColor sign = !isEnabled() ? colours.line : isNear ? colours.onFill : colours.textOf(m_field.tone);
    const QPoint middle(width() / 2, height() / 2);
    painter.fillRect(QRect(middle - QPoint(5, 1), QSize(10, 2)), sign);
    if (m_isUp) painter.fillRect(QRect(middle - QPoint(1, 5), QSize(2, 10)), sign);
  }

  const TicketEntry& m_field;
  const bool m_isUp;
};

}  // namespace

void drawTicketBox(QPainter& painter, const QRectF& rect, const QColor& fill, const QColor& line) {
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setBrush(fill);
  painter.setPen(line);
  painter.drawRoundedRect(rect.adjusted(0.5, 0.5, -0.5, -0.5), kTicketCorner, kTicketCorner);
  painter.restore();
}

void drawFittedText(QPainter& painter, const QString& text, const QRectF& rect, QFont font, const QColor& colour,
                    Qt::Alignment alignment) {
  for (int size = QFontInfo(font).pixelSize() - 1;
       size >= kSmallestTicketFont && QFontMetricsF(font).horizontalAdvance(text) > rect.width(); --size)
    font.setPixelSize(size);
  painter.setFont(font);
  painter.setPen(colour);
  painter.drawText(rect, int(alignment | Qt::AlignVCenter) | Qt::TextSingleLine, text);
}

// --- fields ---

TicketEntry::TicketEntry() {
  QLineEdit::setFrame(false);
  setFont(ticketTextFont());
  // No input method: digits go straight in, whatever the user uses elsewhere.
  setAttribute(Qt::WA_InputMethodEnabled, false);
  SetCellOffset(kTicketTextInset - 2, 2);
  changeScheme();
}

void TicketEntry::changeScheme() {
  setBackgroundColor(Qt::transparent);
  setTextColor(TicketColours::now().text);
}

void TicketEntry::takeKeys() {
  setFocus();
  selectAll();
}

void TicketEntry::showText(const QString& text) {
  if (text == this->text()) return;
  setText(text);
  if (hasFocus()) selectAll();
}

void TicketEntry::setName(const QString& name) {
  if (std::exchange(m_name, name) != name) update();
}

void TicketEntry::addStepper(Callback<bool> step) {
  m_up = new StepArrow(this, true, step);
  m_down = new StepArrow(this, false, step);
  SetCellOffset(kTicketTextInset - 2, kStepperWidth + 2);
}

void TicketEntry::moveStepperToEnds() {
  if (!m_up) return;
  m_hasStepperAtEnds = true;
  setAlignment(Qt::AlignCenter);
  SetCellOffset(kStepperEndWidth + 2, kStepperEndWidth + 2);
  placeStepper();
}

void TicketEntry::setFrame(const QRectF& frame) {
  CustonTextField::setFrame(frame);
  if (m_up) placeStepper();
}

void TicketEntry::placeStepper() {
  if (m_hasStepperAtEnds) {
    m_down->setGeometry(1, 1, kStepperEndWidth, height() - 2);
    m_up->setGeometry(width() - 1 - kStepperEndWidth, 1, kStepperEndWidth, height() - 2);
    return;
  }
  const int left = width() - int(kStepperWidth) - 2, half = (height() - 4) / 2;
  m_up->setGeometry(left, 2, int(kStepperWidth), half);
  m_down->setGeometry(left, height() - 2 - half, int(kStepperWidth), half);
}

void TicketEntry::paintEvent(QPaintEvent* event) {
  {
    const TicketColours colours = TicketColours::now();
    QPainter painter(this);
    QColor line = hasFocus() || (m_hasStepperAtEnds && isEnabled()) ? colours.fillOf(tone) : colours.line;
    if (m_hasStepperAtEnds && !hasFocus()) line.setAlphaF(0.45f);
    drawTicketBox(painter, rect(), isEnabled() ? colours.background : colours.button, line);
    const double left = kTicketTextInset + QFontMetricsF(font()).horizontalAdvance(text() + "  ");
    drawFittedText(painter, m_name, QRectF(rect()).adjusted(left, 0, -4, 0), font(), colours.text);
  }
  CustonTextField::paintEvent(event);
}

void TicketEntry::mousePressEvent(QMouseEvent* event) {
  m_isUntouched = true;
  if (event->button() == Qt::MiddleButton) return selectAll();
  const bool isSecond = hasSelectedText() && m_clickedText == text();
  if (event->button() != Qt::LeftButton || isSecond) return CustonTextField::mousePressEvent(event);
  m_clickedText = text();
  selectAll();
}

// Selects the whole number. Qt's word selection would stop at the decimal point, and typing would replace only a part
// of the price.
void TicketEntry::mouseDoubleClickEvent(QMouseEvent* event) {
  if (event->button() == Qt::LeftButton) selectAll();
}

// Whoever turns the wheel may press it, too, and a paste would change the price.
void TicketEntry::mouseReleaseEvent(QMouseEvent* event) {
  if (event->button() != Qt::MiddleButton) CustonTextField::mouseReleaseEvent(event);
}

// Its form may have a use for a Backspace that deletes nothing. Escape ends here, since the form has used it. A letter
// that no field of a flash order takes may call another one.
void TicketEntry::keyPressEvent(QKeyEvent* event) {
  if (event->key() == Qt::Key_Backspace && text().isEmpty()) return event->ignore();
  m_clickedText.clear();
  if (event->key() >= Qt::Key_0 && event->key() <= Qt::Key_9) return typeDigit(event);
  const QString former = text();
  CustonTextField::keyPressEvent(event);
  const bool isLetter = event->key() >= Qt::Key_A && event->key() <= Qt::Key_Z;
  if (event->key() == Qt::Key_Escape) event->accept();
  if (isLetter && text() == former && dynamic_cast<CalmothEx*>(window())) event->ignore();
}

// Where the old text leaves no room for a new one, its first digit takes the place of all.
void TicketEntry::typeDigit(QKeyEvent* event) {
  const QString former = text();
  const bool mayLackRoom = std::exchange(m_isUntouched, false) && !hasSelectedText();
  CustonTextField::keyPressEvent(event);
  if (!mayLackRoom || text() != former) return;
  selectAll();
  CustonTextField::keyPressEvent(event);
}

// Whoever comes back from another window or a menu begins anew. An alert has even swallowed a part of what was typed.
void TicketEntry::focusInEvent(QFocusEvent* event) {
  CustonTextField::focusInEvent(event);
  m_isUntouched = true;
  m_clickedText.clear();
  if (std::exchange(m_isInterrupted, false)) selectAll();
}

void TicketEntry::focusOutEvent(QFocusEvent* event) {
  const Qt::FocusReason reason = event->reason();
  const QWidget* menu = QApplication::activePopupWidget();
  const bool isOwnMenu = menu && menu->parentWidget() == this;  // it works on the selection
  m_isInterrupted = reason == Qt::ActiveWindowFocusReason || reason == Qt::MenuBarFocusReason ||
                    (reason == Qt::PopupFocusReason && !isOwnMenu);
  CustonTextField::focusOutEvent(event);
  if (reason != Qt::ActiveWindowFocusReason && reason != Qt::PopupFocusReason) onLeave();
}

// --- figures and notes ---

void TicketValue::setText(const QString& text) {
  if (std::exchange(m_text, text) != text) redraw();
}

void TicketValue::draw(Canvas& canvas) {
  const TicketColours colours = TicketColours::now();
  if (!isBoxed)
    return drawFittedText(canvas.painter(), m_text, bounds(), ticketTextFont(), colours.figure, Qt::AlignRight);
  const bool isNarrow = width() < 60;
  const double inset = isNarrow ? 2 : kTicketTextInset;
  QColor tint = colours.button;  // distinguishes it from an empty field
  tint.setAlphaF(0.6f);
  drawTicketBox(canvas.painter(), rect(), tint, colours.line);
  drawFittedText(canvas.painter(), m_text, bounds().adjusted(inset, 0, -2, 0),
                 isNarrow ? systemFont(kSmallTicketFont) : ticketTextFont(),
                 isFigure ? colours.figure : colours.caption, isNarrow ? Qt::AlignHCenter : Qt::AlignLeft);
}

void TicketNote::setText(const QString& text) {
  const QString lines = QString(text).replace("\r\n", "\n").replace(u'\r', u'\n').trimmed();
  if (std::exchange(m_text, lines) == lines) return;
  setToolTip(lines.isEmpty() ? lines : Qt::convertFromPlainText(lines, Qt::WhiteSpaceNormal));
  redraw();
}

double TicketNote::heightFor(double width) const {
  return std::ceil(textSize(m_text, systemFont(kSmallTicketFont), width).height());
}

void TicketNote::draw(Canvas& canvas) {
  const TicketColours colours = TicketColours::now();
  canvas.text(m_text, bounds(), systemFont(kSmallTicketFont), isWarning ? colours.warning : colours.caption,
              kNoteFlags);
}

// --- buttons ---

TicketButton::TicketButton(const QString& title) {
  setText(title);
  setAttribute(Qt::WA_Hover);
  setFocusPolicy(Qt::NoFocus);
}

void TicketButton::setTone(TicketTone tone) {
  setFocusPolicy(tone == TicketTone::plain ? Qt::NoFocus : Qt::StrongFocus);
  if (std::exchange(m_tone, tone) != tone) update();
}

void TicketButton::setLight(TicketTone light) {
  if (std::exchange(m_light, light) != light) update();
}

void TicketButton::setWaiting(bool isWaiting) {
  if (std::exchange(m_isWaiting, isWaiting) != isWaiting) update();
}

void TicketButton::paintEvent(QPaintEvent*) {
  const TicketColours colours = TicketColours::now();
  const bool isPlain = m_tone == TicketTone::plain, isNear = underMouse() || hasFocus();
  const bool isFilled = !isPlain && isMain;
  QColor fill = isFilled ? colours.fillOf(m_tone) : colours.button;
  QColor title = isFilled ? colours.onFill : colours.textOf(m_tone);
  if (isNear) fill = isFilled ? fill.darker(112) : colours.buttonUnderPointer;
  if (isNear && isPlain) title = colours.text;
  QColor line = hasFocus() ? colours.text : isFilled || isPlain ? fill : colours.fillOf(m_tone);
  if (isLit()) fill = colours.tintOf(m_light), line = colours.fillOf(m_light), title = colours.textOf(m_light);
  QPainter painter(this);
  painter.setOpacity(isEnabled() && !m_isWaiting ? 1 : isFilled ? 0.6 : 0.5);
  drawTicketBox(painter, rect(), isDown() ? fill.darker(120) : fill, line);
  if (isFilled) painter.setOpacity(1);  // a white title that pales with its box can't be read on a white page
  QFont font = isPlain ? systemFont(kSmallTicketFont) : ticketCaptionFont();
  font.setBold(!isPlain);
  drawFittedText(painter, closedUpTitle(text()), QRectF(rect()).adjusted(2, 0, -2, 0), font, title, Qt::AlignHCenter);
}

void TicketButton::keyPressEvent(QKeyEvent* event) {
  // An arrow would lead on to the list below the ticket, where Return chooses a row to sell.
  constexpr Qt::Key kept[] = {Qt::Key_Return, Qt::Key_Enter, Qt::Key_Down, Qt::Key_Right};
  if (!std::ranges::count(kept, event->key())) Placed::keyPressEvent(event);
  m_keys.pressed(*event, tag(), false, false);
}

void TicketButton::focusInEvent(QFocusEvent* event) {
  Placed::focusInEvent(event);
  m_keys.focusIn(event->reason(), tag());
}

void TicketButton::focusOutEvent(QFocusEvent* event) {
  m_keys.focusOut(event->reason());
  Placed::focusOutEvent(event);
}
