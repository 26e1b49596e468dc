// The drawing functions that annotate a pane: icons, images, buy and sell signals, texts and numbers.
#pragma once

#include <QPixmap>

#include "ui/charts/indicators/pane_look.h"

// Nothing for a line of another kind.
void paintMarks(const LinePaint& paint);

// An image of the skin's folder "ZbIcons". Formulas come from files and other devices, so only a bare name of
// letters, digits, "_" and "-" finds one.
QPixmap formulaImage(const QString& name);
