/*
 * Holds a fixed table of made-up offerings and finds the one that a security belongs to. The table
 * is built at the first call and not changed afterwards, so pointers into it stay valid while the
 * program runs.
 */
#include "market/world/new_issues.h"

namespace market {
namespace {

// A convertible goes in steps of 10 whatever the sale; for shares a lottery takes 500 and the
// other sales 100.
NewIssue issue(NewIssue::Sale sale, int market, Kind kind, std::string code, std::string shareCode, std::string name,
               Price price) {
  const bool lottery = sale == NewIssue::lottery;
  return {.security = {.market = market,
                       .code = std::move(code),
                       .name = std::move(name),
                       .kind = kind,
                       .previousClose = price},
          .shareCode = std::move(shareCode),
          .sale = sale,
          .step = kind == Kind::convertible ? 10
                  : lottery                 ? 500
                                            : 100,
          .most = lottery ? 10'000 : 500'000};
}

}  // namespace

const std::vector<NewIssue>& newIssues() {
  static const std::vector<NewIssue> all{
      issue(NewIssue::lottery, 0, Kind::chiNext, "301211", "301211", "松果软件", 18'60),
      issue(NewIssue::lottery, 1, Kind::mainBoard, "732216", "603216", "贝壳物流", 9'80),
      issue(NewIssue::lottery, 1, Kind::star, "787225", "688225", "陶罐电子", 32'10),
      issue(NewIssue::lottery, 0, Kind::convertible, "371226", "123226", "核桃转债", 100'00),
      issue(NewIssue::prepaid, 2, Kind::beijing, "920101", "920101", "南瓜精工", 8'50),
      issue(NewIssue::inquiry, 2, Kind::beijing, "920102", "920102", "萤火材料", 12'00),
      issue(NewIssue::prepaid, 44, Kind::equitiesExchange, "400101", "400101", "月饼农业", 5'20),
      issue(NewIssue::inquiry, 44, Kind::equitiesExchange, "400102", "400102", "冰糖仪器", 6'00)};
  return all;
}

const NewIssue* issueOf(const Security& security) {
  // Compares addresses, not codes: a copy of an issue's security gives null, so callers have to
  // pass the very one from newIssues().
  for (const NewIssue& issue : newIssues())
    if (&issue.security == &security) return &issue;
  return nullptr;
}

}  // namespace market
