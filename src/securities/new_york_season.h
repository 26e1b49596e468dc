// Whether New York's clock is on summer time: its exchanges then open and close an hour earlier in China.
#pragma once

#include <string_view>

namespace securities {

enum class Season { unknown, summer, winter };

// The season on a day, YYYYMMDD.
//
// `zoneFile` is the system's /usr/share/zoneinfo/America/New_York. Its last line holds the rule for all coming years,
// such as "EST5EDT,M3.2.0,M11.1.0": from the second Sunday of March to the first of November.
//
// `mgrule` is the shipped "config/mgrule.xml" for systems without zone files: date/a with the first days of "winter"
// and "summer"; 0 or nothing switches one off. Of those that have passed the later one holds.
Season newYorkSeason(int date, std::string_view zoneFile, std::string_view mgrule);

}  // namespace securities
