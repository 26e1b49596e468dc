/*
 * Decides which widget receives a keystroke: giveToForm() finds a form for a stray digit or
 * letter, and TicketKeys moves the focus between the fields of one ticket. The moves hinge on
 * m_isCodeNew. While it is set, the focus may already be in the quantity, yet Return, Tab and
 * Backspace act as if the cursor were still in the code. m_isMoving marks the moves made here, so
 * that getFocus() doesn't take them for input of the user and clear that flag.
 */
#include "ui/trading/forms/ticket_keys.h"

#include <QApplication>
#include <QKeyEvent>
#include <QScopedValueRollback>

#include "platform/presses.h"
#include "trading/trading_core.h"

bool giveToForm(const QKeyEvent& character) {
  const bool isDigit = character.key() >= Qt::Key_0 && character.key() <= Qt::Key_9;
  const QWidget* window = QApplication::activeWindow();
  QWidgetList widgets = window ? window->findChildren<QWidget*>() : QWidgetList();
  // These are appended, so a form in the active window still comes first.
  if (isTradingLocked()) widgets += QApplication::allWidgets();
  for (QWidget* widget : widgets) {
    auto* form = dynamic_cast<DigitForm*>(widget);
    if (!form || !widget->isVisible() || (!isDigit && !form->takesLetters())) continue;
    QKeyEvent copy(QEvent::KeyPress, character.key(), character.modifiers(), character.text());
    // The first form that accepts the character ends the search even if it has no field for it; no
    // other form gets it then.
    if (QWidget* field = form->fieldForDigit()) QCoreApplication::sendEvent(field, &copy);
    return true;
  }
  return false;
}

// --- giving the keys to a field ---

// Also while another window is the active one.
bool TicketKeys::hasKeys() const { return m_form.isVisible() && m_form.isAncestorOf(m_form.window()->focusWidget()); }

bool TicketKeys::moveTo(TicketItem item) {
  const QScopedValueRollback moving(m_isMoving, true);
  return m_form.isVisible() && m_form.focus(item);
}

// Stops at the first item that can take the keys, so the order of the list is the order of
// preference.
bool TicketKeys::moveToFirstOf(std::initializer_list<TicketItem> items) {
  return std::ranges::any_of(items, [this](TicketItem item) { return moveTo(item); });
}

bool TicketKeys::toNextOrder() { return moveToFirstOf({TicketItem::code, TicketItem::amount, TicketItem::quantity}); }

void TicketKeys::OnAppear() { m_isCodeNew ? OnCodeComplete() : void(toNextOrder()); }

void TicketKeys::OnCodeComplete() {
  m_isCodeNew = true;
  moveToFirstOf({TicketItem::partQuantity, TicketItem::quantity});
}

void TicketKeys::OnPriceChosen() {
  OnCodeComplete();
  // Cleared after the move, so that the next Return in the quantity asks for the order instead of
  // going on to the price.
  m_isCodeNew = false;
}

// Without a code no field keeps the keys, or Return would ask for the same amount again.
void TicketKeys::OnAsked() {
  m_isCodeNew = false;
  if (hasKeys() && !moveTo(TicketItem::code)) m_form.setFocus();
}

// A code is completed or typed anew, but the first digits of a number would be a number, too.
void TicketKeys::OnAlert() {
  auto* field = dynamic_cast<TicketEntry*>(hasKeys() ? m_form.window()->focusWidget() : nullptr);
  if (field && field != &m_form.field(TicketItem::code) && PressWatch::start().isText()) {
    field->selectAll();
    field->del();
  }
  OnAsked();
}

void TicketKeys::OnCleared() {
  m_isCodeNew = false;
  if (hasKeys()) toNextOrder();
}

// --- keys ---

void TicketKeys::getFocus(int) {
  if (!m_isMoving) OnInput();
}

void TicketKeys::getEnter(int tag) {
  if (m_confirm()) return;
  const TicketItem item{tag};
  const bool isQuantity = item == TicketItem::quantity || item == TicketItem::amount;
  // A new code comes first: its Return leads to the price, although the tag is that of the
  // quantity.
  if (m_isCodeNew || (!isQuantity && item != TicketItem::order)) return getNext(tag);
  if (!isQuantity || !m_form.field(item).text().isEmpty()) m_ask();
}

// On to the next field, and from the last one to the button.
void TicketKeys::getNext(int tag) {
  // With code, price and quantity arranged and the focus in the quantity, a new code makes the
  // search start at the code and end at the price. The flag is used up by this, so the following
  // Return counts from the field it was pressed in.
  const TicketItem item = std::exchange(m_isCodeNew, false) ? TicketItem::code : TicketItem(tag);
  const auto& controls = m_form.arrangement().controls;
  auto next = std::ranges::find(controls, item, &TicketArrangement::Control::item);
  if (next == controls.end()) return;
  while (++next != controls.end())
    if (TicketForm::isEntry(next->item) && moveTo(next->item)) return;
  moveTo(TicketItem::order);
}

bool TicketKeys::OnTab() {
  if (!m_isCodeNew) return false;
  getNext(int(TicketItem::code));
  return true;
}

bool TicketKeys::OnBackspace() {
  if (!std::exchange(m_isCodeNew, false) || !moveTo(TicketItem::code)) return false;
  // moveTo() has selected the whole code; without dropping the selection, Backspace would erase
  // all of it rather than its last character.
  m_form.field(TicketItem::code).end(false);
  m_form.field(TicketItem::code).backspace();
  return true;
}

QWidget* TicketKeys::fieldForDigit() { return toNextOrder() ? m_form.window()->focusWidget() : nullptr; }
