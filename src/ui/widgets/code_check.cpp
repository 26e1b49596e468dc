#include "ui/widgets/code_check.h"

#include <QMouseEvent>

#include "crypto/secure_random.h"
#include "ui/widgets/paint.h"

void CustomCellBackground::GenYzm() {
  m_yzmstr = QString::fromStdString(crypto::secureRandomText(4, "0123456789"));
  redraw();
}

void CustomCellBackground::prepare() {
  if (m_yzmstr.isEmpty()) GenYzm();
}

void CustomCellBackground::draw(Canvas& canvas) {
  const QRectF area = bounds();
  if (m_backcolor.isValid()) {
    canvas.setFill(m_backcolor);
    canvas.fillRect(area);
  } else {
    DrawGradientRect(canvas.painter(), Qt::white, QColor(128, 230, 230), area);
    canvas.setStroke(Qt::white);
    canvas.strokeRect(area);
  }
  constexpr double kStep = 15;
  double x = (area.width() - kStep * double(m_yzmstr.size())) / 2;
  for (const QChar digit : m_yzmstr) {
    canvas.text(digit, QRectF(x, 0, kStep, area.height()), systemFont(16),
                m_textcolor.isValid() ? m_textcolor : QColor(Qt::black), Qt::AlignCenter);
    x += kStep;
  }
}

// Accept the press, so that the release comes here too.
void CustomCellBackground::mousePressEvent(QMouseEvent* event) { event->accept(); }

void CustomCellBackground::mouseReleaseEvent(QMouseEvent* event) {
  if (isClick(*event)) GenYzm();
}
