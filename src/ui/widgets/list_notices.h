// Notices by which keys and the wheel reach the lists of securities. They come from the list's own table, or without a
// sender for the current list.
#pragma once

#include <QLatin1String>

namespace notice {

inline constexpr QLatin1String kListArrowDown("MSG_HQ_ARROWDOWN");
inline constexpr QLatin1String kListArrowUp("MSG_HQ_ARROWUP");
inline constexpr QLatin1String kListPageDown("MSG_HQ_PAGEDOWN");
inline constexpr QLatin1String kListPageUp("MSG_HQ_PAGEUP");
inline constexpr QLatin1String kListEnter("MSG_HQ_ENTER");

}  // namespace notice
