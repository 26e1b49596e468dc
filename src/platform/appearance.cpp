#include "platform/appearance.h"

#include <QGuiApplication>
#include <QPalette>

bool isSystemDark() {
  // The program paints windows in colours of its own; of tips it leaves the desktop's in the palette.
  const QPalette palette = QGuiApplication::palette();
  return palette.color(QPalette::ToolTipBase).lightness() < palette.color(QPalette::ToolTipText).lightness();
}
