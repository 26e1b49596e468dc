// The panels that show a credit account's figures in place of a grid. Each is a table of captions and fields; the query
// list hands it the answers of its steps. A value is the broker's text as it came, and empty when the answer lacks it.
#pragma once

#include <vector>

#include "platform/view.h"

class ParseRecv;

class CreditPanel : public View {
 public:
  struct Figure {
    QString caption{};
    int step = 0;     // the answer that has it, from 0
    int fieldId = 0;  // in that answer's first row; 0: the panel computes it
    QString value{};
  };
  struct Group {
    QString title{};
    std::vector<Figure> figures{};
    bool isProminent = false;
  };

  // The figures of other steps keep their values.
  virtual void showStep(int step, const ParseRecv& answer);
  void ShowInfo(const ParseRecv& answer) { showStep(0, answer); }
  void ShowInfo2(const ParseRecv& answer) { showStep(1, answer); }
  void ShowInfo3(const ParseRecv& answer) { showStep(2, answer); }
  void setFailure(const QString& text);  // stands below the figures
  void clear();

  QList<std::pair<QString, QString>> figures() const;  // captions and values
  const QString& failure() const { return m_failure; }

  // Takes the width of the room, and more than its height where the figures need that.
  void fit(const QSizeF& room);
  void changescheme() { redraw(); }

 protected:
  explicit CreditPanel(std::vector<Group> groups) : m_groups(std::move(groups)) {}
  void draw(Canvas& canvas) override;

  std::vector<Group> m_groups;

 private:
  struct Layout {
    std::vector<QRectF> titles{}, tiles{};
    double bottom = 0;
  };
  Layout layoutFor(double width) const;

  QString m_failure;
};

// Assets, debts and lines, from one answer.
struct CWenkXyZhxxCxView : CreditPanel {
  CWenkXyZhxxCxView();
};

// The state of the debts. Its steps: the lines, the credit funds, the funds.
struct CKestFzglView : CreditPanel {
  CKestFzglView();
};

// What is owed in money. Its steps: the lines, the credit funds.
struct CKestRzfzView : CreditPanel {
  CKestRzfzView();
};

// What is owed in securities. Its steps: the credit funds, the lines.
struct CKestRqfzView : CreditPanel {
  CKestRqfzView();
};

// Unpaid interest and fees, settled or not. Its steps: the credit funds, and a row each for financing and lending.
struct InterestSummary : CreditPanel {
  InterestSummary();
  void showStep(int step, const ParseRecv& answer) override;
};
