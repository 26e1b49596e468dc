// The label of forms. It looks like `NSLabelEx`, and the user may type into it when its form allows it. For plug-ins
// and editions; nothing here uses it.
//
//   auto* code = new NSLabel({56, 0, 158, 30});
//   code->SetRoundInfo2(4, true, 0, 2);
//   code->setEditable(true);
//   code->setFormatter({.maxLength = 6});
//   code->setFocusDelegate(this);
//   connect(code->field(), &QLineEdit::textEdited, …);
//
// `text` is what the label says by itself, `title` what stands in the field.
#pragma once

#include "ui/widgets/label.h"
#include "ui/widgets/text_fields.h"

class NSLabel : public NSLabelEx {
 public:
  explicit NSLabel(const QRectF& frame = {});

  void setEditable(bool editable);
  bool isEditable() const { return m_field && !m_field->isReadOnly(); }
  // What the user types into; made on first use.
  CustonTextField* field();

  QString title() const { return m_field ? m_field->text() : QString(); }
  void setTitle(const QString& title) { field()->setText(title); }
  void setText(const QString& text);  // also empties the field

  void setFormatter(const InputRule& rule) { field()->setFormatter(rule); }
  void setFocusDelegate(Weak<getFocusDelegate> delegate) { field()->setFocusDelegate(delegate); }
  void setTag(int tag);

 protected:
  void prepare() override;

 private:
  CustonTextField* m_field = nullptr;
};
