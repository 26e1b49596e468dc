// The buttons that close, minimise and enlarge a window that paints its own title bar.
#pragma once

#include "ui/widgets/clickable.h"

class CalmothWindowButton : public ClickableView {
 public:
  enum class Kind { close, minimise, zoom };
  static constexpr QSizeF kSize{14, 16};

  explicit CalmothWindowButton(Kind kind);

 protected:
  void draw(Canvas& canvas) override;
  bool event(QEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;

 private:
  void press();

  const Kind m_kind;
  bool m_isPressed = false;
};
