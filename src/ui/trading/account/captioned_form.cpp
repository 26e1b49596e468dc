/*
 * Stacks captioned entries in rows and moves the keyboard focus through them. Entries are created
 * hidden, and `showRows` decides which are visible and in what order; painting, focus and Enter
 * all follow that list. Enter goes from entry to entry and submits after the last. An opening
 * alert takes the focus back to the first entry.
 */
#include "ui/trading/account/captioned_form.h"

#include <QKeyEvent>

#include "platform/alert.h"
#include "platform/base/notifications.h"
#include "platform/presses.h"
#include "settings/screen_texts.h"

CaptionedForm::CaptionedForm(double captionWidth, double fieldWidth)
    : m_captionWidth(captionWidth), m_fieldWidth(fieldWidth) {
  NotificationCenter::shared().observe(this, kAlertOpens, [this] {
    QWidget* focused = window()->focusWidget();
    if (!isVisible() || focused == this || !isAncestorOf(focused)) return;
    auto* entry = dynamic_cast<TicketEntry*>(focused);
    if (entry && PressWatch::start().isText()) entry->clear();  // the first digits of an amount would be an amount
    focusFirstEntry();
  });
  // A hidden form keeps its entries.
  NotificationCenter::shared().observe(this, kTypingLost, [this] {
    if (isVisible()) cleanscreen();
  });
  // While the base class is being built no override of a derived class can run; the qualified name
  // makes that plain.
  CaptionedForm::changeScheme();
}

void CaptionedForm::changeScheme() {
  setBackground(TicketColours::now().background);
  for (Element* child : subviews())
    if (auto* entry = dynamic_cast<TicketEntry*>(child)) entry->changeScheme();
  redraw();
}

TicketEntry* CaptionedForm::addEntry(int tag, const InputRule& rule, bool isSecret) {
  TicketEntry* entry = add(new TicketEntry, tag);
  entry->setFormatter(rule);
  entry->setFocusDelegate(this);
  if (isSecret) entry->setEchoMode(QLineEdit::Password);
  // Stays out of sight until `showRows` gives it a place.
  entry->hide();
  return entry;
}

TicketButton* CaptionedForm::addButton(int tag, const QString& title, Callback<> action) {
  TicketButton* button = add(new TicketButton(VyrUtil::F(title)), tag);
  button->setTone(TicketTone::sell);
  button->setFocusDelegate(this);
  connect(button, &QAbstractButton::clicked, this, action);
  return button;
}

QRectF CaptionedForm::showRows(const std::vector<Row>& rows, double top) {
  // Controls that stay are not hidden in between, since hiding a widget takes the focus from it.
  for (const Row& old : m_rows)
    if (std::ranges::count(rows, old.control, &Row::control) == 0) old.control->widget()->hide();
  m_rows = rows;
  QRectF frame(kLeft + m_captionWidth, top, m_fieldWidth, kFieldHeight);
  for (const Row& row : rows) {
    row.control->setFrame(frame);
    row.control->widget()->show();
    frame.translate(0, kRowPitch);
  }
  redraw();
  // The frame is already one row further: after three rows it lies at top + 3 * kRowPitch, free
  // for whatever comes below. Without rows it is at `top`.
  return frame;
}

void CaptionedForm::draw(Canvas& canvas) {
  for (const Row& row : m_rows)
    drawFittedText(canvas.painter(), VyrUtil::F(row.caption),
                   {kLeft, row.control->frame().y(), m_captionWidth - 4, kFieldHeight}, ticketCaptionFont(),
                   TicketColours::now().caption);
}

std::vector<TicketEntry*> CaptionedForm::entries() const {
  std::vector<TicketEntry*> found;
  for (const Row& row : m_rows)
    if (auto* entry = dynamic_cast<TicketEntry*>(row.control)) found.push_back(entry);
  return found;
}

void CaptionedForm::focusFirstEntry() {
  if (!entries().empty()) entries().front()->takeKeys();
}

// While the form waits for the broker its entries are disabled.
QWidget* CaptionedForm::fieldForDigit() {
  focusFirstEntry();
  const std::vector<TicketEntry*> all = entries();
  return !all.empty() && all.front()->isEnabled() ? all.front() : nullptr;
}

void CaptionedForm::keyPressEvent(QKeyEvent* event) {
  const int key = event->key();
  const bool isOfForm = key == Qt::Key_Escape || key == Qt::Key_Return || key == Qt::Key_Enter;
  // Key events start out accepted, so leaving these three alone keeps them from reaching the
  // parent widget.
  if (!isOfForm) View::keyPressEvent(event);
}

bool CaptionedForm::focusNeighbour(int tag, int step) {
  const std::vector<TicketEntry*> all = entries();
  const std::ptrdiff_t own = std::ranges::find(all, tag, &TicketEntry::tag) - all.begin(), next = own + step;
  // An unknown tag has to be caught by itself: with three entries it gives position 3, and a step
  // of -1 would wrongly land on the last one.
  if (own == std::ssize(all) || next < 0 || next >= std::ssize(all)) return false;
  all[next]->takeKeys();
  return true;
}

void CaptionedForm::getEnter(int tag) {
  // Enter on a button presses it; the focus doesn't move on.
  if (auto* button = dynamic_cast<TicketButton*>(viewWithTag(tag))) return button->click();
  if (!focusNeighbour(tag, 1)) submitByKey();
}
