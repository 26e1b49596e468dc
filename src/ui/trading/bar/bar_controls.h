// The buttons and texts of the function bar. They read their colours whenever they paint.
#pragma once

#include <QPushButton>
#include <vector>

#include "platform/view.h"

QFont barFont();

class BarPushButton : public Placed<QPushButton> {
 public:
  BarPushButton(const QString& title, bool hasRefreshIcon);

  double neededWidth() const;
  void setChosen(bool isChosen);  // of several that exclude each other

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  const bool m_hasIcon;
  bool m_isChosen = false;
};

// Breaks into lines where it must. Of figures, as in "余额:1000.00  盈亏:-5.00", the captions stand back, and a profit
// or loss has its colour.
class BarLabel : public View {
 public:
  enum class Look { caption, figures, warning };
  explicit BarLabel(Look look, const QString& text = {});

  const QString& text() const { return m_text; }
  void setText(const QString& text, Look look);
  double neededWidth() const;
  double heightFor(double width) const;
  // The figures of these lines begin at the same places, as long as there is room for that.
  static void alignFigures(const std::vector<BarLabel*>& lines);

 protected:
  void draw(Canvas& canvas) override;

 private:
  QString m_text;
  Look m_look;
  std::vector<double> m_stops;
};
