/*
 * Tells from market and code whether an entry is an index, and numbers the lists of members. The
 * public index tests look alike but accept different codes. memberListOf asks hasMembers first,
 * then adds a base for the family of codes to the number in the code's tail.
 */
#include "securities/index_codes.h"

#include "securities/code_tests.h"
#include "securities/market_numbers.h"

namespace securities {
namespace {

// The limit keeps a long run of digits from overflowing the int, also after a base is added. A
// code that ends before `place` gives 0.
int numberFrom(std::string_view code, std::size_t place) {
  return code.size() > place ? static_cast<int>(std::min<std::int64_t>(clibAtol(code.substr(place)), 999999)) : 0;
}

bool hasMembers(int market, std::string_view code) {
  switch (market) {
    case kShenzhen: return code.starts_with("39");
    // A leading 8 is decided here alone, so 888880 never reaches the number test.
    case kShanghai: return code.starts_with("8") ? code != "888880" : isShanghaiIndexNumber(code);
    case kBeijing: return isBeijingIndex(code);
    default: return false;
  }
}

}  // namespace

bool isIndexEntry(int market, std::string_view code) {
  if (code.empty()) return false;
  switch (market) {
    case kShenzhen: return code.starts_with("39");
    case kShanghai: return startsWithAny(code, {"880", "881"}) || isShanghaiIndexNumber(code);
    case kBeijing: return isBeijingIndex(code);
    case 12:
    case 27:
    case 42:
    case 70: return true;
    case 28:
    case 29:
    case 30:
    case 47:
    case 60: return isFuturesIndex(code);
    // Here market 37 counts only with a prefix of the third board; isIndex takes the whole market.
    case 37:
    case kEquitiesExchange: return isThirdBoardIndex(code);
    default: return false;
  }
}

bool isIndex(int market, std::string_view code) {
  switch (market) {
    case kShenzhen: return code.starts_with("39");
    // Narrower than isIndexEntry: 881001 counts there but not here.
    case kShanghai: return code.starts_with("880") || isShanghaiIndexNumber(code);
    case kBeijing: return isBeijingIndex(code);
    case kEquitiesExchange: return code.starts_with("899");
    case 12:
    case 27:
    case 37:
    case 42:
    case 70: return true;
    default: return false;
  }
}

bool isCloudFeedIndex(int market, std::string_view code) {
  if (market == kShenzhen) return code.starts_with("39");
  return market == kShanghai && (code.starts_with("8") || isShanghaiIndexNumber(code));
}

int memberListOf(int market, std::string_view code) {
  const bool members = hasMembers(market, code);
  if (members && code.starts_with("880")) return 20000 + numberFrom(code, 3);
  if (members && code.starts_with("881")) return 21000 + numberFrom(code, 3);
  if (members && code.starts_with("899")) return 32000 + numberFrom(code, 3);
  // These two go by prefix alone, whatever the market, so they must come before the refusal below.
  // HK shares its base with 880: HK0005 gives 20005, as 880005 does.
  if (code.starts_with("US")) return 30000 + numberFrom(code, 2);
  if (code.starts_with("HK")) return 20000 + numberFrom(code, 2);
  if (!members || code.empty()) return -1;
  return (market == kShenzhen ? 30000 : market == kShanghai ? 31000 : 32000) + numberFrom(code, 3);
}

}  // namespace securities
