// Colours that follow the scheme without standing in its files.
#pragma once

#include <QColor>

#include "ui/theme/skin_images.h"

// For figures that stand out: yellow on the dark page, dark grey on the light one.
inline QColor GetSysYellowColor() { return VyrUtil::GetSkinScheme() == 0 ? QColor(Qt::yellow) : QColor(90, 90, 90); }
