// What the panels of one security tell the page that holds them.
#pragma once

#include "ui/quotes/panels/shown_security.h"
#include "ui/shell/page/page_message.h"

namespace MessageType {

// The quote panel wants to be "HEIGHT" points high.
inline constexpr QLatin1String panelHeight("RESET_HEIGHT");
// The user has clicked a price, "WTJG", for the order ticket.
inline constexpr QLatin1String chosenPrice("GGMMP_PRICE");
// The price cage has moved: "WTJG" is the ticket's own bound, "WTJG_NEXT" the other; -1 in an auction without one.
inline constexpr QLatin1String protectivePrices("GGMMP_BHXJ");

}  // namespace MessageType

// `row` is "PKINDEX", the row of the book that was clicked.
PageMessage chosenPriceMessage(const ShownSecurity& security, const QString& price, int row, bool isLandscape = false);
