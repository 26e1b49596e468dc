// The trading hours of this installation: from syscfg/timecfg.ini, with New York's season by the system's zone file or
// else by config/mgrule.xml.
#pragma once

#include "securities/trading_hours.h"

namespace securities {

// `today` is YYYYMMDD. Without the files all markets have the hours of the mainland. Any thread may call.
TradingHoursTable loadTradingHours(int today);

}  // namespace securities
