// The look of all that Qt draws by itself: fields, buttons, menus, tips, alerts, in the colours of the present scheme.
#pragma once

#include <QPalette>

QPalette schemePalette();

// Gives them to the whole program: at its start, and after the scheme has changed. Every widget hears of it at once
// (QEvent::PaletteChange): labels take their images anew, windows and bars their colours.
void applySchemePalette();
