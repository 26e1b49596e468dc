#include "platform/appearance.h"

#include <QGuiApplication>
#include <QPalette>

bool isSystemDark() {
  // The program replaces the window colours in the palette, but the tool-tip colours are still the desktop's.
  const QPalette palette = QGuiApplication::palette();
  return palette.color(QPalette::ToolTipBase).lightness() < palette.color(QPalette::ToolTipText).lightness();
}
