/*
 * Reads the files behind the trading hours and hands their texts to the table's constructor. A
 * file that can't be found or read counts as an empty text.
 */
#include "securities/trading_hours_files.h"

#include "foundation/system/directories.h"
#include "foundation/system/files.h"

namespace securities {

static std::string shippedText(std::string_view name) {
  const auto path = foundation::homeFile(name);
  return path ? foundation::readFile(*path).value_or("") : "";
}

TradingHoursTable loadTradingHours(int today) {
  const std::string zone = foundation::readFile("/usr/share/zoneinfo/America/New_York").value_or("");
  return {shippedText("syscfg/timecfg.ini"), newYorkSeason(today, zone, shippedText("config/mgrule.xml"))};
}

}  // namespace securities
