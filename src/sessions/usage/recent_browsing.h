// What is new in the list of securities that the user has looked at.
//
//   [[market, "code", "name", "HH:MM", seconds so far], ...]
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "foundation/config/json/json_value.h"

namespace vyr::mobile {

class RecentBrowsing {
 public:
  struct Visit {
    std::string security;  // "market#code#name"
    std::string time;      // HHMMSS
    std::int64_t seconds;  // since the last report
  };
  using Visits = std::vector<Visit>;

  // The entries whose seconds have grown, in portions of about 200; they count as reported from now on.
  std::vector<Visits> takeNews(const JsonHandle& list);

 private:
  std::map<std::string, std::uint32_t> reported_;
};

}  // namespace vyr::mobile
