// The base of the plain forms of an account, in the look of the tickets: rows of a caption and a control, with the
// keys of a form. The down arrow moves on and never submits; Return moves on, and submits in the last field. What is
// typed replaces what a field held before, and characters reach the form from everywhere on its page
// (ui/trading/forms/ticket_keys.h). An alert empties the field that is being typed into, and the cursor is at the first
// one, which may be a password's. When it swallows what he types, the whole form is emptied.
#pragma once

#include <vector>

#include "ui/trading/forms/ticket_keys.h"

class CaptionedForm : public View, public DigitForm, public getFocusDelegate {
 public:
  virtual void changeScheme();
  virtual void cleanscreen() = 0;
  void focusFirstEntry();
  QWidget* fieldForDigit() override;
  bool takesLetters() const override { return true; }

 protected:
  static constexpr double kLeft = 30, kRowPitch = 35, kFieldHeight = 26;

  struct Row {
    QString caption;
    Element* control;
  };

  CaptionedForm(double captionWidth, double fieldWidth);

  template <class Control>
  Control* add(Control* control, int tag = 0) {
    control->setTag(tag);
    addSubview(control);
    return control;
  }
  TicketEntry* addEntry(int tag, const InputRule& rule, bool isSecret);
  TicketButton* addButton(int tag, const QString& title, Callback<> action);

  // Takes the place of the rows before, whose controls are hidden. Gives the frame of a field below the last row.
  QRectF showRows(const std::vector<Row>& rows, double top);
  virtual void submitByKey() = 0;  // Return in the last entry

  void draw(Canvas& canvas) override;
  void keyPressEvent(QKeyEvent* event) override;

 private:
  std::vector<TicketEntry*> entries() const;
  // False when there is no such neighbour.
  bool focusNeighbour(int tag, int step);
  void getEnter(int tag) override;
  void getNext(int tag) override { focusNeighbour(tag, 1); }
  void getPrev(int tag) override { focusNeighbour(tag, -1); }

  const double m_captionWidth, m_fieldWidth;
  std::vector<Row> m_rows;
};
