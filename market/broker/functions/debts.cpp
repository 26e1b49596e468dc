// A credit account's figures and contracts.
#include <algorithm>

#include "market/broker/books/credit.h"
#include "market/broker/functions/common_fields.h"
#include "market/broker/functions/handlers.h"
#include "market/test_controls.h"

namespace market::broker {
namespace {

// Each handler here that reads account.credit returns this first if there is none; the helpers
// that follow credit without a test depend on it.
const Refusal noCredit{Refusal::rights, "该账户不是信用账户"};
const Refusal noSuchContract{.text = "指定的合约不存在"};

// Assets of 300 against debts of 200 give "150.00%". Without debts there is a text instead, as
// percentText would give 0, which reads like the worst ratio rather than the best.
std::string ratioText(const CreditFigures& figures) {
  return figures.debts() > 0 ? percentText(figures.assets, figures.debts()) + "%" : "无负债";
}

// Multiplies instead of dividing, so nothing is rounded and zero debts need no case of their own.
// With debts of 1000, assets of 1299 call for more margin (129900 < 130000), 1300 to 1499 are a
// warning, and 1500 is normal.
std::string_view riskStateOf(const CreditFigures& figures) {
  if (figures.assets * 100 < figures.debts() * 130) return "追保";
  return figures.assets * 100 < figures.debts() * 150 ? "警戒" : "正常";
}

// Needs an account with credit. A missing number is looked up as 0. The pointer leads into the
// account's contracts, so changes through it are lasting.
Contract* contractNumbered(Account& account, std::optional<int> number) {
  const auto found = std::ranges::find(account.credit->contracts, number.value_or(0), &Contract::number);
  return found == account.credit->contracts.end() ? nullptr : &*found;
}

Row contractRow(const Call& call, const Contract& contract) {
  const TradeOrder& order = *contract.order;
  const Money debt = debtOf(call.world(), contract);
  // A short sale owes its shares directly. For a margin purchase the debt is expressed in shares,
  // as its part of the full cost with fees: 1000 shares bought for 10000 with a debt of 5000 left
  // give 500.
  const std::int64_t owed =
      contract.isShort() ? contract.owedShares : scaled(order.filled, debt, order.amount + order.fees);
  // The last cell is the start of an entry for changePriorities: contract 12 gives "C12=", to be
  // followed by the new priority.
  return joined(securityRow(call.account, *order.security, order.category),
                {{field::contractKind, contract.isShort() ? "融券" : "融资"},
                 {field::contract, digits(contract.number)},
                 {field::opened, digits(order.entered.date)},
                 {field::to, digits(contract.due)},
                 {field::fillPrice, averageText(*order.security, order.amount, order.filled)},
                 {field::filled, digits(order.filled)},
                 {field::owedShares, digits(owed)},
                 {field::owedMoney, moneyText(debt)},
                 {field::interest, moneyText(contract.interest)},
                 {field::number, digits(order.number)},
                 {field::priority, digits(contract.priority)},
                 {field::data, "C" + digits(contract.number) + "="}});
}

// Those of short sales, those of margin purchases, or all.
Result contractsOf(const Call& call, std::optional<bool> shortSales) {
  if (!call.account.credit) return noCredit;
  const std::string_view code = call.request.bytes(field::code);
  std::vector<Row> rows;
  // Without a wanted kind, value_or puts in the contract's own, so the comparison holds for all of
  // them. An empty code lets contracts of all securities through.
  for (const Contract& contract : call.account.credit->contracts)
    if (shortSales.value_or(contract.isShort()) == contract.isShort() &&
        (code.empty() || code == contract.order->security->code))
      rows.push_back(contractRow(call, contract));
  return rows;
}

// Callers must have checked that the account has credit. One row serves both creditOverview and
// creditLines.
Row overviewRow(const Call& call) {
  const CreditFigures figures = creditFigures(call.world(), call.account);
  const Money line = call.account.credit->line, left = call.account.lockedProceeds();
  Money proceeds = 0;
  // Only contracts that still owe shares count, each with the whole amount of its sale less fees,
  // even if some of the shares have been returned.
  for (const Contract& contract : call.account.credit->contracts)
    if (contract.owedShares > 0) proceeds += contract.order->amount - contract.order->fees;
  // Some figures stand under more than one field: the margin debt is also the principal, the short
  // debt also the short value, and one credit line fills all three line cells. The interest field
  // here is that of short sales alone.
  const std::pair<Field, Money> sums[] = {{field::assets, figures.assets},
                                          {field::netAssets, figures.assets - figures.debts()},
                                          {field::value, figures.value},
                                          {field::available, call.account.available(Currency::yuan)},
                                          {field::proceeds, proceeds},
                                          {field::proceedsUsable, left},
                                          {field::proceedsLeft, left},
                                          {field::proceedsUsed, proceeds - left},
                                          {field::debts, figures.debts()},
                                          {field::marginDebt, figures.marginDebt},
                                          {field::principal, figures.marginDebt},
                                          {field::marginInterest, figures.marginInterest},
                                          {field::marginInterestToday, figures.marginInterestToday},
                                          {field::shortDebt, figures.shortDebt},
                                          {field::shortValue, figures.shortDebt},
                                          {field::interest, figures.shortInterest},
                                          {field::shortInterestToday, figures.shortInterestToday},
                                          {field::otherFees, 0},
                                          {field::overdueInterest, 0},
                                          {field::freeMargin, figures.freeMargin},
                                          {field::creditLine, line},
                                          {field::marginLine, line},
                                          {field::shortLine, line},
                                          {field::lineLeft, figures.lineLeft}};
  Row row{{field::ratio, ratioText(figures)}, {field::riskState, std::string(riskStateOf(figures))}};
  for (const auto& [field, sum] : sums) row.emplace_back(field, moneyText(sum));
  return row;
}

}  // namespace

Result creditOverview(const Call& call) { return call.account.credit ? oneRow(overviewRow(call)) : noCredit; }

// In this answer, the field for the remaining proceeds holds the remaining credit line for short sales.
Result creditLines(const Call& call) {
  if (!call.account.credit) return noCredit;
  Row row = overviewRow(call);
  const auto cell = [&](Field id) -> std::string& {
    // Takes the cell without testing whether it was found, so use it only for fields that
    // overviewRow puts in each row.
    return std::ranges::find(row, id, &Row::value_type::first)->second;
  };
  // Only this cell changes; proceedsUsable still shows the locked proceeds.
  cell(field::proceedsLeft) = cell(field::lineLeft);
  return oneRow(std::move(row));
}

Result creditEnquiry(const Call& call) {
  constexpr int ordinaryAccount = 5;
  if (!call.account.credit) return noCredit;
  // Variant 5 gets the number of the ordinary account with a comma behind it. Other variants get
  // an empty message, and all of them get the ratio.
  const bool asksAccount = call.request.number(field::variant) == ordinaryAccount;
  return oneRow({{field::variant, call.request.text(field::variant)},
                 {field::ratio, ratioText(creditFigures(call.world(), call.account))},
                 {field::message, asksAccount ? call.account.credit->ordinary->number + "," : ""}});
}

Result repaymentFigures(const Call& call) {
  if (!call.account.credit) return noCredit;
  const CreditFigures figures = creditFigures(call.world(), call.account);
  const std::string available = moneyText(call.account.available(Currency::yuan));
  // In this answer the field sellable holds money, not shares: the margin debt with its interest.
  // The field interest holds that of short sales.
  return oneRow({{field::available, available},
                 {field::lendingFees, moneyText(0)},
                 {field::sellable, moneyText(figures.marginDebt + figures.marginInterest)},
                 {field::interest, moneyText(figures.shortInterest)},
                 {field::overdue, moneyText(0)}});
}

// The flag of the intended repayment picks the contracts that it can settle: cash or a sale
// settles margin purchases, returned or bought shares settle short sales. A missing or different
// flag lists both kinds.
Result listContracts(const Call& call) {
  const auto flag = call.request.number(field::flag);
  if (flag == flags::sellToRepay || flag == flags::repayCash) return listMarginContracts(call);
  if (flag == flags::buyToReturn || flag == flags::returnShares) return listShortContracts(call);
  return contractsOf(call, std::nullopt);
}

Result listMarginContracts(const Call& call) { return contractsOf(call, false); }
Result listShortContracts(const Call& call) { return contractsOf(call, true); }
Result listPriorities(const Call& call) { return contractsOf(call, std::nullopt); }

Result listEligible(const Call& call) {
  const auto flag = call.request.number(field::flag);
  // Only the two flags that borrow ask for marginable securities. The others, and a missing flag,
  // list what counts as collateral.
  const bool borrowed = flag == flags::marginBuy || flag == flags::shortSale;
  const std::string_view code = call.request.bytes(field::code);
  std::vector<const Security*> found;
  for (const Security& security : call.world().securities())
    if ((borrowed ? isMarginable(security) : collateralPercent(security) > 0) &&
        (code.empty() || code == security.code))
      found.push_back(&security);
  // The lambda refers to the account itself rather than to call, so it doesn't depend on how long
  // the Call lives. Account and securities are not copied and must outlast its use.
  return listOf(std::move(found), [&account = call.account](const Security* security) {
    return joined(securityRow(account, *security, categoryOf(*security)),
                  {{field::collateralRate, decimalText(collateralPercent(*security), 2)},
                   {field::marginRate, isMarginable(*security) ? decimalText(kMarginPercent, 2) : ""},
                   {field::shortRate, isMarginable(*security) ? decimalText(kShortPercent, 2) : ""}});
  });
}

// "C12=1;C14=0": all of them, or none.
Result changePriorities(const Call& call) {
  constexpr int lowest = 999'999;
  if (!call.account.credit) return noCredit;
  // Changes are collected first and written after the last entry has passed, which is what makes
  // it all or none.
  std::vector<std::pair<Contract*, int>> changes;
  std::string_view text = call.request.bytes(field::priorities);
  // Runs at least once, so an empty text is read as one bad entry and refused, not reported as
  // saved.
  do {
    const std::string_view entry = text.substr(0, text.find(';'));
    // Removes the entry with its semicolon, or just the entry at the end. "C12=1;C14=0" loses 6
    // characters, then min(6, 5) = 5, and is empty. A semicolon at the very end does no harm.
    text.remove_prefix(std::min(entry.size() + 1, text.size()));
    const std::size_t equals = entry.find('=');
    if (!entry.starts_with('C') || equals == std::string_view::npos) return noSuchContract;
    // The entry starts with C, so equals is at least 1 and the length equals - 1 can't fall below
    // zero.
    Contract* contract = contractNumbered(call.account, wholeNumber(entry.substr(1, equals - 1)));
    // An unreadable priority becomes -1, which the range check below refuses.
    const int priority = wholeNumber(entry.substr(equals + 1)).value_or(-1);
    if (!contract) return noSuchContract;
    if (priority < 0 || priority > lowest) return Refusal{.text = "还款顺序应为0至999999的整数"};
    changes.emplace_back(contract, priority);
  } while (!text.empty());
  // If a contract is named twice, the later entry wins.
  for (const auto& [contract, priority] : changes) contract->priority = priority;
  return said("还款顺序已保存");
}

Result extendContract(const Call& call) {
  constexpr int longestTerm = 3 * 365;
  if (!call.account.credit) return noCredit;
  Contract* contract = contractNumbered(call.account, call.request.number(field::number));
  if (!contract) return noSuchContract;
  // The field shares holds days here. Without it the contract gets the full kContractDays; if it
  // is there but unreadable, it counts as 0 and is refused.
  const int days = call.request.has(field::shares) ? call.request.number(field::shares).value_or(0) : kContractDays;
  if (days < 1 || days > kContractDays) return Refusal{Refusal::shares, "展期天数应为1至180天"};
  // Counts from the present due date, not from today, so extensions add up.
  const int due = addDays(contract->due, days);
  // The limit counts from the day when the order was entered, so repeated extensions can't pass
  // it. A due date exactly 1095 days after that day is still allowed.
  if (due > addDays(contract->order->entered.date, longestTerm)) return Refusal{.text = "合约期限不能超过三年"};
  contract->due = due;
  return oneRow({{field::number, digits(contract->number)}});
}

}  // namespace market::broker
