// What the user chooses in one chart for all of them, such as the adjustment, the number of panes or an overlaid index.
// The choices live in `CustomSetting` alone: set one there, then call `saveSharedChoices()`.
#pragma once

#include <QLatin1String>

namespace notice {

// Every trend chart reads its settings again. K-line charts hear of `kRedrawKline`.
inline constexpr QLatin1String kTrendRefresh("ACTION_ZSTREFRESH");

}  // namespace notice

// Writes the settings, and every open chart follows.
void saveSharedChoices();
