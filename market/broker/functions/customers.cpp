// Who a customer is: login, shareholder codes, passwords, and the lists that it stores here.
#include "market/broker/functions/common_fields.h"
#include "market/broker/functions/handlers.h"

namespace market::broker {
namespace {

// A customer number stands for all its accounts, as long as the request names none of them.
std::vector<const Account*> askedAccounts(const Call& call) {
  // The test is on the login number: anything but the customer's own number, such as that of one
  // account, yields just the account that the call has settled on.
  if (call.request.has(field::account) || call.request.text(field::customer) != call.customer.number)
    return {&call.account};
  std::vector<const Account*> all;
  for (const Account& account : call.customer.accounts) all.push_back(&account);
  return all;
}

// Appends to the caller's rows, so that listHolders can gather several accounts in one answer.
void addHolderRows(std::vector<Row>& rows, const Account& account) {
  for (const Holder& holder : account.holders)
    rows.push_back({{field::holder, holder.code},
                    {field::holderName, account.customer->name},
                    {field::category, digits(holder.category)},
                    {field::account, account.number},
                    {field::seat, kSeat},
                    {field::isCredit, digits(account.credit.has_value())},
                    {field::isMain, "1"},
                    {field::marketName, std::string(nameOf(holder.category))}});
}

// Both bounds are allowed, and the length is counted in bytes.
Objection checkNewPassword(const std::string& password) {
  constexpr std::size_t shortest = 6, longest = 63;
  if (password.size() >= shortest && password.size() <= longest) return {};
  return Refusal{.text = "新密码应为6至63位"};
}

}  // namespace

Result logIn(const Call& call) {
  constexpr int byFundsAccount = 8, byCustomerNumber = 9;
  const std::vector<const Account*> accounts = askedAccounts(call);
  // Decided by the number of accounts, not by the number used: a customer with a single account is
  // answered as a funds account, with 8 and the account's number, even after a login by customer
  // number.
  const bool asCustomer = accounts.size() > 1;
  // Made once, before the loop, so all rows carry the same token.
  const std::string token = call.broker.newToken(call.customer);
  std::vector<Row> rows;
  for (const Account* account : accounts)
    rows.push_back({{field::customer, asCustomer ? call.customer.number : account->number},
                    {field::account, account->number},
                    {field::name, call.customer.name},
                    {field::category, digits(asCustomer ? byCustomerNumber : byFundsAccount)},
                    {field::orderMethod, "0"},
                    {field::branch, "1"},
                    {field::token, token},
                    {field::isCredit, digits(account->credit.has_value())}});
  return rows;
}

// Gives out a new token with each check and repeats the customer field as the client sent it.
Result checkSession(const Call& call) {
  return oneRow(
      {{field::customer, call.request.text(field::customer)}, {field::token, call.broker.newToken(call.customer)}});
}

Result listHolders(const Call& call) {
  std::vector<Row> rows;
  const Request& request = call.request;
  // Before a transfer of collateral a client asks for the codes of the ordinary account.
  // It names no funds account then, and the customer's first one need not be the credit account.
  const auto found =
      std::ranges::find_if(call.customer.accounts, [](const Account& each) { return bool(each.credit); });
  // The asked account stays if it is a credit account or the customer has none; otherwise the
  // customer's first credit account takes its place.
  Account& credit = call.account.credit || found == call.customer.accounts.end() ? call.account : *found;
  if (request.has(field::ordinaryAccount) || request.has(field::ordinaryCustomer) ||
      (credit.credit && request.number(field::variant) == 1)) {
    // The check reads call.account, so it gets a Call with the credit account in that place. It
    // also refuses an account without credit, which the next line relies on when it follows credit
    // to the ordinary account.
    if (Objection objection = checkOrdinaryAccount({call.broker, call.customer, credit, request})) return *objection;
    addHolderRows(rows, *credit.credit->ordinary);
    return rows;
  }
  for (const Account* account : askedAccounts(call)) addHolderRows(rows, *account);
  return rows;
}

Result changePassword(const Call& call) {
  if (call.request.has(field::data) && call.request.text(field::data) != call.customer.password)
    return Refusal{.text = "原密码错误"};
  const std::string password = call.request.text(field::newPassword);
  // Refusals come before the first change, so a failed request leaves password and tokens alone.
  if (Objection objection = checkNewPassword(password)) return *objection;
  call.customer.password = password;
  // Drops the tokens given out under the old password. The new one must be made afterwards, or it
  // would be dropped with them.
  call.customer.tokens.clear();
  return oneRow({{field::message, "交易密码修改成功"}, {field::token, call.broker.newToken(call.customer)}});
}

// The old funds password is required here, and the tokens stay as they are, unlike in
// changePassword.
Result changeFundsPassword(const Call& call) {
  if (call.request.text(field::fundsPassword) != call.customer.fundsPassword) return Refusal{.text = "原资金密码错误"};
  const std::string password = call.request.text(field::newFundsPassword);
  if (Objection objection = checkNewPassword(password)) return *objection;
  call.customer.fundsPassword = password;
  return said("资金密码修改成功");
}

Result storeList(const Call& call) {
  if (!call.request.has(field::listName) || !call.request.has(field::data))
    return Refusal{.text = "没有收到自选股内容"};
  // Replaces an earlier list of the same name. The content is kept as received, without a look
  // inside.
  call.customer.lists[call.request.text(field::listName)] = call.request.text(field::data);
  return said("自选股上传成功");
}

Result fetchList(const Call& call) {
  // Uses find, because the index operator would create an empty list for an unknown name.
  const auto list = call.customer.lists.find(call.request.text(field::listName));
  if (list == call.customer.lists.end()) return Refusal{.text = "尚未上传过自选股"};
  return oneRow({{field::listName, list->first}, {field::data, list->second}, {field::variant, "1"}});  // compressed
}

}  // namespace market::broker
