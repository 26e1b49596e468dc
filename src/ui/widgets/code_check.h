// Shows four digits that the user must type before a login goes on. A click makes new ones.
#pragma once

#include "ui/widgets/clickable.h"

class CustomCellBackground : public ClickableView {
 public:
  using ClickableView::ClickableView;

  bool bshowyzm = false;  // no text is valid while this is off
  // Without a background the view has a light one of its own. A change shows with the next `redraw`.
  QColor m_backcolor, m_textcolor;

  // Empty until a code is made, which the first painting does at the latest.
  const QString& yzmstr() const { return m_yzmstr; }
  void GenYzm();
  // Exactly the digits that are shown.
  bool IsValidYzm(const QString& text) const { return bshowyzm && !m_yzmstr.isEmpty() && text == m_yzmstr; }

 protected:
  void prepare() override;
  void draw(Canvas& canvas) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;

 private:
  QString m_yzmstr;
};
