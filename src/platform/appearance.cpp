#include "platform/appearance.h"

#include <QGuiApplication>
#include <QPalette>

bool isSystemDark() {
  const QPalette palette = QGuiApplication::palette();
  return palette.color(QPalette::Window).lightness() < palette.color(QPalette::WindowText).lightness();
}
