// The selectors of the tickets: shareholder accounts, price types, directions, currencies. A selector only shows a
// choice; whoever owns it keeps the choice itself and says what to show.
#pragma once

#include <QPushButton>
#include <QStringList>

#include "platform/element.h"

class TicketChoice : public Placed<QPushButton> {
 public:
  TicketChoice();

  // The place in the present titles, also when they have changed while the menu was open.
  Callback<int> onChoice;
  // For its form: the user is about to choose.
  Callback<> beforeChoice;

  // Shows `current`, which need not be among the titles. Nobody is told.
  void setChoices(const QStringList& titles, const QString& current);
  const QStringList& titles() const { return m_titles; }

 protected:
  void paintEvent(QPaintEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;

 private:
  void openMenu();
  void choose(const QString& title);

  QStringList m_titles;
};

// The frame and the triangle of a field that drops something down.
void drawChoiceBox(QPainter& painter, const QWidget& field, bool opens);
