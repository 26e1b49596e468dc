#include "ui/trading/bar/date_field.h"

#include <QCalendarWidget>
#include <QKeyEvent>
#include <QLayout>
#include <QLineEdit>
#include <QPainter>
#include <QTextCharFormat>
#include <QToolButton>

#include "ui/trading/forms/ticket_controls.h"
#include "ui/trading/forms/ticket_menus.h"

namespace {

// Days that can't be chosen are faint.
class BarCalendar : public QCalendarWidget {
 public:
  BarCalendar() {
    setLocale(QLocale::Chinese);
    setVerticalHeaderFormat(NoVerticalHeader);
    setFirstDayOfWeek(Qt::Monday);
    setHorizontalHeaderFormat(SingleLetterDayNames);
    setMinimumSize(238, 200);
    layout()->setContentsMargins(1, 1, 1, 1);
    const std::pair<QString, QString> arrows[] = {{"qt_calendar_prevmonth", "<"}, {"qt_calendar_nextmonth", ">"}};
    for (const auto& [name, sign] : arrows)
      if (auto* arrow = findChild<QToolButton*>(name)) {
        arrow->setToolButtonStyle(Qt::ToolButtonTextOnly);
        arrow->setText(sign);
      }
  }

 protected:
  void paintEvent(QPaintEvent*) override { QPainter(this).fillRect(rect(), TicketColours::now().line); }

  void paintCell(QPainter* painter, const QRect& cell, QDate day) const override {
    const TicketColours colours = TicketColours::now();
    const bool isChosen = day == selectedDate();
    painter->save();
    painter->fillRect(cell, colours.background);
    if (isChosen) drawTicketBox(*painter, cell.adjusted(2, 1, -2, -1), colours.sellFill, colours.sellFill);
    painter->setOpacity(day > maximumDate() ? 0.45 : day.month() != monthShown() ? 0.7 : 1);
    painter->setPen(isChosen ? colours.onFill : colours.text);
    painter->drawText(cell, Qt::AlignCenter, QString::number(day.day()));
    painter->restore();
  }
};

}  // namespace

BarDateField::BarDateField() {
  setLocale(QLocale::Chinese);
  setDisplayFormat("yyyy-MM-dd");
  setCalendarPopup(true);
  setCalendarWidget(new BarCalendar);
  setAttribute(Qt::WA_Hover);
  lineEdit()->installEventFilter(this);
}

void BarDateField::setLastDay(const QDate& day) {
  m_lastDay = day;
  setMaximumDate(day);
}

void BarDateField::finishDay() {
  interpretText();
  setMaximumDate(m_lastDay);
}

// Who types 5 December over 30 November passes 30 December, which may be too late. Qt would drop the digit.
void BarDateField::keyPressEvent(QKeyEvent* event) {
  const bool isAllSelected = lineEdit()->selectedText() == lineEdit()->text();
  const bool isDigit = !event->text().isEmpty() && event->text().front().isDigit();
  if (isDigit) {
    clearMaximumDate();
    if (isAllSelected) setSelectedSection(YearSection);
    if (m_digits.isEmpty()) m_formerDate = date();
    m_digits = (m_digits + event->text()).right(8);
  } else if (event->text() != "-") {
    m_digits.clear();
  }
  Placed::keyPressEvent(event);
  if (isDigit) takeWholeDate();
  if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) onReturn();
}

void BarDateField::takeWholeDate() {
  constexpr int kFirstYear = 1990, kLastYear = 2099;
  const int year = m_digits.left(4).toInt();
  if (m_digits.size() < 8 || year < kFirstYear || year > kLastYear) return;
  const QDate typed = QDate::fromString(m_digits, "yyyyMMdd");
  if (typed.isValid()) m_formerDate = typed;
  setDate(m_formerDate);
  if (!typed.isValid()) lineEdit()->selectAll();
}

void BarDateField::focusOutEvent(QFocusEvent* event) {
  m_digits.clear();
  Placed::focusOutEvent(event);
  setMaximumDate(m_lastDay);
}

// It may open the calendar, which must offer no later day.
void BarDateField::mousePressEvent(QMouseEvent* event) {
  setMaximumDate(m_lastDay);
  Placed::mousePressEvent(event);
}

// Qt takes no digits between those of a complete date, so a click chooses the part that it meets.
bool BarDateField::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() == QEvent::MouseButtonPress) m_digits.clear();
  if (event->type() == QEvent::MouseButtonRelease && !lineEdit()->hasSelectedText())
    setSelectedSection(currentSection());
  return Placed::eventFilter(watched, event);
}

void BarDateField::changeScheme() {
  const TicketColours colours = TicketColours::now();
  QPalette own = palette();
  for (const QPalette::ColorRole role : {QPalette::Base, QPalette::AlternateBase})
    own.setColor(role, colours.background);
  own.setColor(QPalette::Text, colours.text);
  setPalette(own);

  // The calendar's head is painted as a selection.
  own.setColor(QPalette::Highlight, colours.button);
  own.setColor(QPalette::HighlightedText, colours.text);
  calendarWidget()->setPalette(own);
  // Qt squeezes a mark for the list of months under the last letter. A style sheet takes no colours from the palette.
  if (auto* month = calendarWidget()->findChild<QToolButton*>("qt_calendar_monthbutton"))
    month->setStyleSheet("QToolButton { color: " + colours.text.name() +
                         "; } QToolButton::menu-indicator { image: none; }");
  QTextCharFormat weekday;
  weekday.setForeground(colours.caption);
  for (int day = Qt::Monday; day <= Qt::Sunday; ++day)
    calendarWidget()->setWeekdayTextFormat(Qt::DayOfWeek(day), weekday);
}

void BarDateField::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  drawChoiceBox(painter, *this, isEnabled());
}
