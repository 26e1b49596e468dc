// Whether New York's clock is on summer time: its exchanges then open and close an hour earlier in China.
#pragma once

#include <optional>
#include <string_view>

namespace securities {

enum class Season { unknown, summer, winter };

// The season on a day, YYYYMMDD, from the system's zone file (/usr/share/zoneinfo/America/New_York). The last line
// of the file holds the rule for all coming years, such as "EST5EDT,M3.2.0,M11.1.0": from the second Sunday of
// March to the first of November. Unknown when there is no such line.
Season seasonFromZone(std::string_view zoneFile, int date);

// The same from "config/mgrule.xml", for systems without zone files: the first days of both seasons, 0 for none.
// Of those that have passed the later one holds.
Season seasonFromDates(int winter, int summer, int date);

}  // namespace securities
