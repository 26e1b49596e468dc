#include "ui/trading/forms/ticket_keys.h"

#include <QApplication>
#include <QKeyEvent>
#include <QScopedValueRollback>

#include "trading/trading_core.h"

bool giveToForm(const QKeyEvent& character) {
  const bool isDigit = character.key() >= Qt::Key_0 && character.key() <= Qt::Key_9;
  const QWidget* window = QApplication::activeWindow();
  QWidgetList widgets = window ? window->findChildren<QWidget*>() : QWidgetList();
  if (isTradingLocked()) widgets += QApplication::allWidgets();
  for (QWidget* widget : widgets) {
    auto* form = dynamic_cast<DigitForm*>(widget);
    if (!form || !widget->isVisible() || (!isDigit && !form->takesLetters())) continue;
    QKeyEvent copy(QEvent::KeyPress, character.key(), character.modifiers(), character.text());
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
  m_isCodeNew = false;
  const bool lacksPart =
      m_form.shows(TicketItem::partQuantity) && m_form.field(TicketItem::partQuantity).text().isEmpty();
  moveTo(lacksPart ? TicketItem::partQuantity : TicketItem::quantity);
}

void TicketKeys::OnAskedOrCleared() {
  m_isCodeNew = false;
  if (hasKeys()) toNextOrder();
}

void TicketKeys::OnOutcomeUnknown() {
  if (m_form.isVisible() && m_form.window()->focusWidget() == &m_form.field(TicketItem::amount)) m_form.setFocus();
}

// --- keys ---

void TicketKeys::getFocus(int) {
  if (!m_isMoving) OnInput();
}

void TicketKeys::getEnter(int tag) {
  if (m_confirm()) return;
  const TicketItem item{tag};
  const bool isQuantity = item == TicketItem::quantity || item == TicketItem::amount;
  if (m_isCodeNew || (!isQuantity && item != TicketItem::order)) return getNext(tag);
  if (!isQuantity || !m_form.field(item).text().isEmpty()) m_ask();
}

// On to the next field, and from the last one to the button.
void TicketKeys::getNext(int tag) {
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
  m_form.field(TicketItem::code).end(false);
  m_form.field(TicketItem::code).backspace();
  return true;
}

// A selector or a button leaves the digit to the field behind it. Behind the last one, and before there is a code, it
// belongs to that.
QWidget* TicketKeys::fieldForDigit() {
  const auto* control = hasKeys() ? dynamic_cast<Element*>(m_form.window()->focusWidget()) : nullptr;
  const bool lacksCode = m_form.shows(TicketItem::code) && m_form.field(TicketItem::code).text().isEmpty();
  !control || lacksCode ? void(toNextOrder()) : getNext(control->tag());
  const auto field = [this] { return qobject_cast<QLineEdit*>(m_form.window()->focusWidget()); };
  return field() || toNextOrder() ? field() : nullptr;
}
