// Where a floating window stands: at the right edge of the main window's content, on its status bar.
#pragma once

#include <QRectF>
#include <optional>

class VyrWindowController;

// One that the user has moved higher (`before`) keeps that height; when the shared window had another size, it showed
// something else. It is never taller than `mainView`.
QRectF floatingFrame(const QSizeF& size, const QRectF& mainView, const std::optional<QRectF>& before);

// Gives a host's window that frame, or the nearest on the screen when the main window reaches beyond it.
void placeFloatingWindow(VyrWindowController& host, const QSizeF& size);
