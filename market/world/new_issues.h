// Shares and convertible bonds that are offered today and not traded yet.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "market/world/securities.h"

namespace market {

struct NewIssue {
  enum Sale {
    lottery,  // Shanghai and Shenzhen: nobody pays before the draw, and only holders of shares apply for shares
    prepaid,  // Beijing and NEEQ: the whole price is frozen
    inquiry,  // the same before the price is set: investors name theirs
  };

  Security security{};      // under the code that orders name; its previous close is the issue price
  std::string shareCode{};  // under which it will be listed
  Sale sale{};
  std::int64_t step = 0, most = 0;  // of one application
};

const std::vector<NewIssue>& newIssues();
// Null for a listed security.
const NewIssue* issueOf(const Security& security);

}  // namespace market
