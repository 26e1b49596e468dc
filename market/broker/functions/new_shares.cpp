// Today's new issues, the account's quotas, and what it has applied for.
#include "market/broker/books/order_checks.h"
#include "market/broker/functions/common_fields.h"
#include "market/broker/functions/handlers.h"
#include "market/world/new_issues.h"

namespace market::broker {
namespace {

// Shows which new issues can be applied for today, how much the account may apply for, and what
// became of its applications. The three issue lists differ only in the kind of sale they give to
// issuesBy, which filters newIssues() and has this function make each row. Quotas are worked out
// per market from the account's holder codes, and applications are picked from the same
// account.orders that the order lists read.
Row issueRow(const Call& call, const NewIssue& issue) {
  const Security& security = issue.security;
  const bool inquiry = issue.sale == NewIssue::inquiry;
  // The previous close of a new issue holds its issue price. Outside an inquiry the price is
  // fixed, so both ends are equal: at 12.50 the bids run from 12.50 to 12.50.
  const PriceRange bids = inquiry ? inquiryRange(security) : PriceRange{security.previousClose, security.previousClose};
  // One date serves as the day of the issue and as the first and last day to apply.
  const std::string today = digits(call.world().date());
  // Clients read the proposed quantity from the field that holds the business name in other answers.
  return joined(securityRow(call.account, security, categoryOf(security)),
                {{field::issuePrice, priceText(security, security.previousClose)},
                 {field::business, digits(mostInLottery(call.account, issue))},
                 {field::lowestBid, priceText(security, bids.lowest)},
                 {field::highestBid, priceText(security, bids.highest)},
                 {field::least, digits(issue.step)},
                 {field::most, digits(issue.most)},
                 {field::unit, std::string(unitOf(security))},
                 {field::issueState, inquiry ? "询价" : "申购"},
                 {field::date, today},
                 {field::from, today},
                 {field::to, today}});
}

// An issue has to match the kind of sale and must not belong to the board that the feature id
// rules out.
Result issuesBy(const Call& call, NewIssue::Sale sale) {
  // Beijing and NEEQ share their functions: only the feature id tells them apart.
  const std::string_view feature = call.request.bytes(field::feature);
  // This is the board to leave out. An id ending in "_bjs" drops NEEQ, any other id drops Beijing,
  // and an empty one drops neither. Issues of other kinds pass in each case.
  const Kind other = feature.ends_with("_bjs") ? Kind::equitiesExchange : Kind::beijing;
  std::vector<Row> rows;
  for (const NewIssue& issue : newIssues())
    if (issue.sale == sale && (feature.empty() || issue.security.kind != other)) rows.push_back(issueRow(call, issue));
  return rows;
}

}  // namespace

Result lotteryIssues(const Call& call) { return issuesBy(call, NewIssue::lottery); }
Result prepaidIssues(const Call& call) { return issuesBy(call, NewIssue::prepaid); }
Result inquiries(const Call& call) { return issuesBy(call, NewIssue::inquiry); }

Result lotteryQuotas(const Call& call) {
  std::vector<Row> rows;
  for (const Category category : {Category::shenzhen, Category::shanghai}) {
    const Holder* holder = call.account.holder(category);
    // Without a holder code in a market there is nothing to apply with, so that market gets no
    // row.
    if (!holder) continue;
    const std::int64_t quota = lotteryQuota(call.account, category);
    // The STAR board has no count of its own here: it repeats the Shanghai quota, or shows 0 if
    // the account is barred from the board. With a quota of 10,000 the Shanghai row shows 10,000
    // twice, and the Shenzhen row shows 10,000 and 0.
    const bool star = category == Category::shanghai && !call.account.barred.contains(Kind::star);
    rows.push_back({{field::marketName, std::string(nameOf(category))},
                    {field::holder, holder->code},
                    {field::quota, digits(quota)},
                    {field::starQuota, digits(star ? quota : 0)},
                    {field::date, digits(call.world().date())},
                    {field::category, digits(category)}});
  }
  return rows;
}

// The state follows from the date alone: an application from an earlier day reads as not drawn,
// one from today as waiting for the draw. Cancelled ones are left out. The security is followed
// without a test, so an order to apply must have one.
Result lotteryApplications(const Call& call) {
  std::vector<Row> rows;
  for (const TradeOrder* order : call.account.orders)
    if (order->business == Business::apply && order->end != OrderEnd::cancelled &&
        isInAskedDays(call, order->entered.date))
      rows.push_back(joined(securityRow(call.account, *order->security, order->category),
                            {{field::date, digits(order->entered.date)},
                             {field::shares, digits(order->shares)},
                             {field::number, digits(order->number)},
                             {field::state, order->entered.date < call.world().date() ? "未中签" : "等待摇号"}}));
  return rows;
}

}  // namespace market::broker
