#include "ui/shell/window/floating_frame.h"

#include <QGuiApplication>
#include <QScreen>

#include "ui/services/app_services.h"
#include "ui/widgets/windows/window_host.h"

QRectF floatingFrame(const QSizeF& size, const QRectF& mainView, const std::optional<QRectF>& before) {
  if (mainView.isEmpty()) return {QPointF(), size};
  const double height = std::min(size.height(), mainView.height());
  const bool isKept = before && before->size().toSize() == QSizeF(size.width(), height).toSize();
  const double bottom = std::clamp((isKept ? *before : mainView).bottom(), mainView.top() + height, mainView.bottom());
  return {std::max(mainView.left(), mainView.right() - size.width()), bottom - height, size.width(), height};
}

void placeFloatingWindow(VyrWindowController& host, const QSizeF& size) {
  const QWidget& window = host.myWindow();
  const auto before = window.testAttribute(Qt::WA_Moved) ? std::optional(QRectF(window.geometry())) : std::nullopt;
  const QRectF mainView = appServices().GetMainViewFrame();
  QRectF frame = floatingFrame(size, mainView, before);
  if (const QScreen* screen = QGuiApplication::screenAt(mainView.center().toPoint())) {
    const QRectF sight = screen->availableGeometry();
    frame.moveBottomRight({std::min(frame.right(), sight.right()), std::min(frame.bottom(), sight.bottom())});
    frame.moveTopLeft({std::max(frame.left(), sight.left()), std::max(frame.top(), sight.top())});
  }
  host.SetWindowFrame(frame);
}
