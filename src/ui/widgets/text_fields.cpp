#include "ui/widgets/text_fields.h"

#include <QAbstractButton>
#include <QAbstractSpinBox>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QScopedValueRollback>
#include <algorithm>

#include "platform/key_repeat.h"
#include "platform/presses.h"

// --- keys and focus ---

static bool isFormKey(int key) {
  return key == Qt::Key_Return || key == Qt::Key_Enter || key == Qt::Key_Down || key == Qt::Key_Up;
}

FormKeys::FormKeys() {
  watchKeyRepeats();
  PressWatch::start();
}

void FormKeys::pressed(const QKeyEvent& event, int tag, bool arrows, bool escape) {
  if (event.isAutoRepeat()) return;
  if (!m_hasFocus || m_composing) return;
  const int key = event.key();
  if (key == Qt::Key_Return || key == Qt::Key_Enter) send(delegate, &getFocusDelegate::getEnter, tag);
  if (arrows && key == Qt::Key_Down) send(delegate, &getFocusDelegate::getNext, tag);
  if (arrows && key == Qt::Key_Up) send(delegate, &getFocusDelegate::getPrev, tag);
  if (escape && key == Qt::Key_Escape) send(delegate, &getFocusDelegate::getEsc, tag);
}

void FormKeys::focusIn(Qt::FocusReason reason, int tag) {
  m_hasFocus = true;
  const bool comesBack = std::exchange(m_onlyAway, false);
  if (comesBack && (reason == Qt::ActiveWindowFocusReason || reason == Qt::PopupFocusReason)) return;
  send(delegate, &getFocusDelegate::getFocus, tag);
}

void FormKeys::focusOut(Qt::FocusReason reason) {
  m_composing = m_hasFocus = false;
  m_onlyAway = reason == Qt::ActiveWindowFocusReason || reason == Qt::PopupFocusReason;
}

QValidator::State KeystrokeGuard::validate(QString& text, int& cursor) const {
  if (source == Source::program || rule.allows(text)) return Acceptable;
  const bool isPasted = source == Source::paste;
  const auto plain = [&](const QString& part) {
    QString number = part.normalized(QString::NormalizationForm_KC);  // wide digits become plain ones
    if (isPasted) number.removeIf([](QChar unit) { return unit.isSpace() || unit == u','; });
    return number;
  };
  const QString number = plain(text);
  const bool isAllowed = rule.allows(number);
  if (!isAllowed && !isPasted) return Invalid;
  cursor = isAllowed ? int(plain(text.left(cursor)).size()) : 0;
  text = isAllowed ? number : QString();
  return Acceptable;
}

void endTyping(QWidget& clicked) {
  const QWidget* control = clicked.window()->focusWidget();
  const bool isField = qobject_cast<const QLineEdit*>(control) || qobject_cast<const QAbstractSpinBox*>(control);
  if (isField || qobject_cast<const QAbstractButton*>(control)) clicked.setFocus();
}

// --- a line ---

QVariant FlippedTextField::inputMethodQuery(Qt::InputMethodQuery query) const {
  if (query == Qt::ImEnabled && !testAttribute(Qt::WA_InputMethodEnabled)) return false;
  return Placed::inputMethodQuery(query);
}

CustonTextField::CustonTextField(const QRectF& frame) {
  Element::setFrame(frame);
  setValidator(&m_guard);
  m_guard.source =
      KeystrokeGuard::Source::paste;  // from the menu, by the middle button or dropped; keys say that they are
}

void CustonTextField::setText(const QString& text) {
  const QScopedValueRollback source(m_guard.source, KeystrokeGuard::Source::program);
  QLineEdit::setText(text);
}

void CustonTextField::setTextColor(const QColor& color) {
  QPalette colors = palette();
  for (const auto group : {QPalette::Active, QPalette::Inactive}) colors.setColor(group, QPalette::Text, color);
  setPalette(colors);
}

void CustonTextField::setBackgroundColor(const QColor& color) {
  QPalette colors = palette();
  colors.setColor(QPalette::Base, color);
  setPalette(colors);
}

void CustonTextField::SetCellOffset(double left, double right) { setTextMargins(pixelOf(left), 0, pixelOf(right), 0); }

void CustonTextField::keyPressEvent(QKeyEvent* event) {
  {
    const bool pastes = event->matches(QKeySequence::Paste);
    const QScopedValueRollback source(m_guard.source,
                                      pastes ? KeystrokeGuard::Source::paste : KeystrokeGuard::Source::keystroke);
    Placed::keyPressEvent(event);
  }
  // The form's keys are consumed here, or the window would handle them too.
  if (isFormKey(event->key())) event->accept();
  m_keys.pressed(*event, tag(), true, m_reportsEscape);
}

void CustonTextField::focusInEvent(QFocusEvent* event) {
  Placed::focusInEvent(event);
  m_keys.focusIn(event->reason(), tag());
}

void CustonTextField::focusOutEvent(QFocusEvent* event) {
  m_keys.focusOut(event->reason());
  Placed::focusOutEvent(event);
}

void CustonTextField::inputMethodEvent(QInputMethodEvent* event) {
  const QScopedValueRollback source(m_guard.source, KeystrokeGuard::Source::keystroke);
  m_keys.composing(!event->preeditString().isEmpty());
  Placed::inputMethodEvent(event);
}

CustomSecureTextField::CustomSecureTextField(const QRectF& frame) : CustonTextField(frame) {
  setEchoMode(Password);
  m_reportsEscape = false;
}

void CustomSecureTextField::mouseReleaseEvent(QMouseEvent* event) {
  CustonTextField::mouseReleaseEvent(event);
  if (event->button() == Qt::LeftButton) selectAll();
}

// --- a list to choose from ---

CustonComboBox::CustonComboBox(const QRectF& frame) { Element::setFrame(frame); }

void CustonComboBox::setFormatter(const InputRule& rule) {
  m_guard.rule = rule;
  setValidator(&m_guard);
}

void CustonComboBox::keyPressEvent(QKeyEvent* event) {
  Placed::keyPressEvent(event);
  if (isFormKey(event->key())) event->accept();
  m_keys.pressed(*event, tag(), false, false);
}

void CustonComboBox::focusInEvent(QFocusEvent* event) {
  Placed::focusInEvent(event);
  m_keys.focusIn(event->reason(), tag());
}

void CustonComboBox::focusOutEvent(QFocusEvent* event) {
  m_keys.focusOut(event->reason());
  Placed::focusOutEvent(event);
}

void CustonComboBox::inputMethodEvent(QInputMethodEvent* event) {
  m_keys.composing(!event->preeditString().isEmpty());
  Placed::inputMethodEvent(event);
}

// --- many lines ---

CustonTextView::CustonTextView(const QRectF& frame) {
  Element::setFrame(frame);
  // Blue letters on the light blue of a selection are readable in every scheme.
  QPalette colors = palette();
  colors.setColor(QPalette::Highlight, QColor(179, 215, 255));
  colors.setColor(QPalette::HighlightedText, Qt::blue);
  setPalette(colors);
  connect(this, &QPlainTextEdit::selectionChanged, this, &CustonTextView::followSelection);
  connect(this, &QPlainTextEdit::textChanged, this, [this] {
    m_selected = {0, 0};
    m_read.clear();
    setExtraSelections({});
  });
}

void CustonTextView::keyReleaseEvent(QKeyEvent* event) { send(m_focusDelegate, &getFocusDelegate::getKeyUp, event); }

void CustonTextView::followSelection() {
  const QTextCursor cursor = textCursor();
  Range added = std::exchange(m_selected, {cursor.selectionStart(), cursor.selectionEnd()});
  if (added.first >= added.second) return;
  // One range for all that touch each other.
  std::erase_if(m_read, [&](const Range& range) {
    if (range.second < added.first || range.first > added.second) return false;
    added = {std::min(range.first, added.first), std::max(range.second, added.second)};
    return true;
  });
  m_read.push_back(added);
  markRead();
}

void CustonTextView::changeEvent(QEvent* event) {
  Placed::changeEvent(event);
  if (event->type() == QEvent::PaletteChange) markRead();
}

void CustonTextView::markRead() {
  const bool isDark = palette().color(QPalette::Base).lightness() < 128;
  const int end = document()->characterCount() - 1;  // deleted text is heard of only after its selection has gone
  QList<QTextEdit::ExtraSelection> selections;
  for (const auto& [from, to] : m_read) {
    QTextEdit::ExtraSelection selection{textCursor(), {}};
    selection.cursor.setPosition(std::min(from, end));
    selection.cursor.setPosition(std::min(to, end), QTextCursor::KeepAnchor);
    selection.format.setForeground(isDark ? QColor(192, 192, 0) : QColor(140, 110, 0));
    selections.append(selection);
  }
  setExtraSelections(selections);
}
