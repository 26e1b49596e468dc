#include "ui/widgets/field_label.h"

NSLabel::NSLabel(const QRectF& frame) : NSLabelEx(frame) {
  m_fspan_imageedge2 = 8;
  m_rightImageGap = 6;
}

CustonTextField* NSLabel::field() {
  if (m_field) return m_field;
  m_field = new CustonTextField;
  m_field->QLineEdit::setFrame(false);
  m_field->setBackgroundColor(Qt::transparent);
  m_field->setReadOnly(true);
  m_field->hide();
  m_field->setTag(tag());
  setFocusProxy(m_field);
  addSubview(m_field);
  redraw();
  return m_field;
}

void NSLabel::setEditable(bool editable) {
  field()->setReadOnly(!editable);
  m_field->setVisible(editable);
  m_paintsText = !editable;
  redraw();
}

void NSLabel::setText(const QString& text) {
  if (m_field) m_field->setText({});
  NSLabelEx::setText(text);
}

void NSLabel::setTag(int tag) {
  NSLabelEx::setTag(tag);
  if (m_field) m_field->setTag(tag);
}

void NSLabel::prepare() {
  NSLabelEx::prepare();
  if (!m_field) return;
  const double margin = 2;  // the field's own built-in margin
  m_field->setFrame(textArea().adjusted(m_fleftspan - margin, 0, 0, 0));
  m_field->setFont(tfont());
  m_field->setAlignment(levelAlignment() | Qt::AlignVCenter);
  m_field->setTextColor(textColor1);
  m_field->setPlaceholderText(textholder);
}
