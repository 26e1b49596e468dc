// Tells the user what has become of an order, a cancel or a transfer. By then he may be typing the next one, and an
// alert would swallow a part of it: a report waits until he has answered what is open or about to open, and pauses. All
// that have come meanwhile are told together, failures first.
//
// A second is enough for who has pressed nothing since he sent it. Who never pauses hears of a failure after ten
// seconds.
#pragma once

#include "trading/trade_report.h"

// While a report waits its outcome counts as awaited, so that the program asks before it ends.
void tellOutcome(const TradeReport& report);
