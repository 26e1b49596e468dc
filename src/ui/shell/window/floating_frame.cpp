#include "ui/shell/window/floating_frame.h"

#include "ui/services/app_services.h"
#include "ui/widgets/windows/window_host.h"

QRectF floatingFrame(const QSizeF& size, const QRectF& mainView, const std::optional<QRectF>& before) {
  if (mainView.isEmpty()) return {QPointF(), size};
  const double height = std::min(size.height(), mainView.height());
  const double bottom = std::clamp(before.value_or(mainView).bottom(), mainView.top() + height, mainView.bottom());
  return {std::max(mainView.left(), mainView.right() - size.width()), bottom - height, size.width(), height};
}

void placeFloatingWindow(VyrWindowController& host, const QSizeF& size) {
  const QWidget& window = host.myWindow();
  const auto before = window.testAttribute(Qt::WA_Moved) ? std::optional(QRectF(window.geometry())) : std::nullopt;
  host.SetWindowFrame(floatingFrame(size, appServices().GetMainViewFrame(), before));
}
