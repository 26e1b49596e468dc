// What the user does among lists, charts, pages and tickets. A step is a text, so that it can be told and played again:
//
//   click tab 行业板块    open row 600036 1    menu period 日线    key F5    type 600036    market advance 3
//
// Some 40 of 100 lead back to where he was before the last one. What opens and wants an answer, he closes.
#pragma once

#include <QObject>
#include <QStringList>
#include <map>

#include "monkey/input.h"
#include "support/chance.h"
#include "support/program_fixture.h"

class Steps : public QObject, Chance {
 public:
  Steps(ProgramFixture& program, std::uint64_t seed);

  QString choose();
  void play(const QString& step);

  const QStringList& played() const { return m_played; }
  // The code that the last step has asked for; empty when it asked for none.
  const QString& wanted() const { return m_wanted; }

 private:
  struct Place {
    QWidget* widget;
    QPoint at;
  };
  using Places = std::map<QString, Place>;  // each name begins with the kind of the place

  QWidget& front() const;
  Places places() const;
  void click(const QString& way, const QString& name);
  bool eventFilter(QObject* object, QEvent* event) override;

  ProgramFixture& m_program;
  Input m_input;
  QStringList m_played;
  QString m_wanted;
};
