/*
 * Creates a ticket's controls on demand and keeps what is on screen in step with the current
 * arrangement. Everything goes through control(), which makes each item once and keeps it in
 * m_controls. arrange() places the listed items, chains their Tab order and then shows or hides
 * whatever has been made so far. shows() and focus() consult that same arrangement, so an item
 * must be arranged before it can be given the keys.
 */
#include "ui/trading/forms/ticket_form.h"

#include "settings/screen_texts.h"

namespace {

// The ranges are tested from the top down, so a lower bound is enough for each: 305 fails `>= all`
// (400) but meets `>= funds` (300) and becomes a TicketValue. Notes and check boxes lie above 400
// and would pass for buttons if they weren't caught first.
Element* makeTicketControl(TicketItem item) {
  if (TicketForm::isNote(item)) return new TicketNote;
  if (TicketForm::isCheckBox(item)) {
    auto* box = new TicketCheckBox;
    box->setFont(systemFont(12));
    box->setFocusPolicy(Qt::TabFocus);  // a click leaves the keys to the field that had them
    return box;
  }
  if (item >= TicketItem::all) return new TicketButton;
  if (item >= TicketItem::funds) return new TicketValue;
  if (item >= TicketItem::shareholder) return new TicketChoice;
  return new TicketEntry;
}

}  // namespace

QRectF TicketArrangement::frameOf(TicketItem item) const {
  const auto found = std::ranges::find(controls, item, &Control::item);
  return found == controls.end() ? QRectF() : found->frame;
}

TicketForm::TicketForm(const QRectF& frame) : View(frame) { changeScheme(); }

Element& TicketForm::control(TicketItem item) {
  Element*& control = m_controls[item];
  if (!control) {
    control = makeTicketControl(item);
    control->setTag(int(item));
    addSubview(control);
    control->widget()->hide();
    if (auto* selector = dynamic_cast<TicketChoice*>(control)) selector->beforeChoice = {this, &TicketForm::OnChoosing};
    if (auto* box = dynamic_cast<TicketCheckBox*>(control))
      connect(box, &QAbstractButton::clicked, this, &TicketForm::OnChoosing);
  }
  return *control;
}

void TicketForm::arrange(const TicketArrangement& arrangement) {
  if (arrangement == m_arrangement) return;
  m_arrangement = arrangement;
  QWidget* previous = nullptr;
  for (const auto& [item, frame] : arrangement.controls) {
    Element& placed = control(item);
    placed.setFrame(frame);
    // `previous` stays at the last control that takes focus, so the Tab chain runs straight across
    // values and notes.
    if (placed.widget()->focusPolicy() == Qt::NoFocus) continue;
    if (previous) setTabOrder(previous, placed.widget());
    previous = placed.widget();
  }
  // Iterates over copies: hiding a control moves the focus, and the focus handlers may create further controls.
  for (const auto& [item, each] : std::map(m_controls))
    if (shows(item)) each->widget()->show();
  // Comes after the showing, so that the controls of the new arrangement can already take the
  // focus from one that is being hidden.
  for (const auto& [item, each] : std::map(m_controls))
    if (!shows(item)) each->widget()->hide();
  redraw();
}

bool TicketForm::focus(TicketItem item) {
  QWidget* widget = shows(item) ? control(item).widget() : nullptr;
  if (!widget || !widget->isEnabled()) return false;
  // Under an open alert or a lock a field that loses the keys would keep its selection.
  for (const auto& [item, each] : m_controls)
    if (auto* line = qobject_cast<QLineEdit*>(each->widget())) line->deselect();
  widget->setFocus(Qt::OtherFocusReason);
  if (auto* line = qobject_cast<QLineEdit*>(widget)) line->selectAll();
  return true;
}

void TicketForm::changeScheme() {
  setBackground(TicketColours::now().background);
  for (const auto& [item, each] : m_controls) {
    if (auto* line = dynamic_cast<TicketEntry*>(each)) line->changeScheme();
    if (auto* view = dynamic_cast<View*>(each)) view->redraw();
  }
  redraw();
}

void TicketForm::draw(Canvas& canvas) {
  const TicketColours colours = TicketColours::now();
  const QFont font = ticketCaptionFont();
  for (const auto& [text, frame, tone] : m_arrangement.texts)
    drawFittedText(canvas.painter(), VyrUtil::F(text), frame, font, colours.textOf(tone));
}
