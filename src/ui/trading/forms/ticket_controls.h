// What the rows of an order ticket are made of: fields, figures, buttons and notes. They read their colours whenever
// they paint, so a new scheme needs only a repaint.
#pragma once

#include <QCheckBox>
#include <QPushButton>

#include "platform/view.h"
#include "ui/trading/forms/ticket_colours.h"
#include "ui/widgets/text_fields.h"

// The rounded box of all controls.
void drawTicketBox(QPainter& painter, const QRectF& rect, const QColor& fill, const QColor& line);
// On one line, in a smaller font where it wouldn't fit: a figure is never cut.
void drawFittedText(QPainter& painter, const QString& text, const QRectF& rect, QFont font, const QColor& colour,
                    Qt::Alignment alignment = Qt::AlignLeft);

// A click selects the whole text, and the next one places the cursor.
class TicketEntry : public CustonTextField {
 public:
  TicketEntry();

  // The focus has gone to something else in the window: not to an alert, a menu or another window.
  Callback<> onLeave;
  TicketTone tone = TicketTone::plain;  // of its frame while it has the focus

  // What is typed next replaces the text.
  void takeKeys();
  // What is typed next replaces it, too. Changes nothing, not even the cursor, when it has this text.
  void showText(const QString& text);
  // Stands behind the text: the name of a security.
  void setName(const QString& name);
  const QString& name() const { return m_name; }
  // Two arrows at the right end, which repeat while they are held. `step` is told whether it goes up.
  void addStepper(Callback<bool> step);
  // A minus and a plus at its two ends in their place, the text between them, all in the colour of its tone.
  void moveStepperToEnds();
  bool hasStepperAtEnds() const { return m_hasStepperAtEnds; }
  // For tests, and null without a stepper.
  QAbstractButton* arrow(bool up) const { return up ? m_up : m_down; }

  void changeScheme();
  void setFrame(const QRectF& frame) override;

 protected:
  void paintEvent(QPaintEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void focusInEvent(QFocusEvent* event) override;
  void focusOutEvent(QFocusEvent* event) override;

 private:
  void typeDigit(QKeyEvent* event);
  void placeStepper();

  QString m_name;
  QString m_clickedText;  // selected by the last click, and no key was pressed since
  QAbstractButton *m_up = nullptr, *m_down = nullptr;
  bool m_hasStepperAtEnds = false;
  bool m_isUntouched = true;     // nothing was typed since it got the focus or a click
  bool m_isInterrupted = false;  // another window or a menu has taken the keys
};

// A figure that the user can't change.
class TicketValue : public View {
 public:
  const QString& text() const { return m_text; }
  void setText(const QString& text);
  bool isBoxed = true;   // else it stands bare at the right, beside its unit
  bool isFigure = true;  // else it has the colour of captions

 protected:
  void draw(Canvas& canvas) override;

 private:
  QString m_text;
};

// Small and plain; with a tone it is the order button, which also takes the focus and answers Return.
class TicketButton : public Placed<QPushButton> {
 public:
  explicit TicketButton(const QString& title = {});

  bool isMain = true;  // filled with its tone; else only its frame and title have it

  void setTone(TicketTone tone);
  // Marks a plain button as the chosen one.
  void setLight(TicketTone light);
  bool isLit() const { return m_light != TicketTone::plain; }
  // The button looks disabled, but keeps the focus.
  void setWaiting(bool isWaiting);
  void setFocusDelegate(Weak<getFocusDelegate> delegate) { m_keys.delegate = delegate; }

 protected:
  void paintEvent(QPaintEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void focusInEvent(QFocusEvent* event) override;
  void focusOutEvent(QFocusEvent* event) override;

 private:
  TicketTone m_tone = TicketTone::plain, m_light = TicketTone::plain;
  bool m_isWaiting = false;
  FormKeys m_keys;
};

// A warning or a tip, on as many lines as it needs. The tool tip has the whole text, should the room end before it.
class TicketNote : public View {
 public:
  const QString& text() const { return m_text; }
  void setText(const QString& text);  // CR breaks a line, too
  double heightFor(double width) const;
  bool isWarning = true;  // else it has the colour of captions

 protected:
  void draw(Canvas& canvas) override;

 private:
  QString m_text;
};

using TicketCheckBox = Placed<QCheckBox>;
