// Money between an account and its banks.
#include <algorithm>

#include "market/broker/books/credit.h"
#include "market/broker/functions/common_fields.h"
#include "market/broker/functions/handlers.h"

namespace market::broker {
namespace {

// Answers both a number that the account doesn't have and a pair of bank and currency that fits
// none of its links.
const Refusal noSuchLink{.text = "没有对应的银行账户"};

// The pointer leads into account.banks, not to a copy, so callers change the real balance through
// it. It holds only as long as that vector neither grows nor shrinks.
BankLink* linkNumbered(Account& account, std::string_view number) {
  const auto found = std::ranges::find(account.banks, number, &BankLink::number);
  return found == account.banks.end() ? nullptr : &*found;
}

// A bank account number decides alone: if it is unknown, the answer is null, even if bank and
// currency would fit a link. Without a number the first link with both the bank's code and the
// currency is taken, and a missing currency counts as 0.
BankLink* askedLink(const Call& call) {
  const Request& request = call.request;
  if (request.has(field::bankAccount)) return linkNumbered(call.account, request.bytes(field::bankAccount));
  const auto found = std::ranges::find_if(call.account.banks, [&](const BankLink& link) {
    return link.code == request.bytes(field::bank) && int(link.currency) == request.number(field::currency).value_or(0);
  });
  return found == call.account.banks.end() ? nullptr : &*found;
}

// The first failed check decides the message: currency, then funds password, then bank password. A
// request without a currency takes the link's own and passes. Needed is a set of bits, so a
// password is compared only if its bit is set, and a link that needs none passes whatever the
// request holds.
Objection checkBankRequest(const Call& call, const BankLink& link, BankLink::Passwords needed) {
  if (call.request.number(field::currency).value_or(int(link.currency)) != int(link.currency))
    return Refusal{.text = "币种与银行账户不符"};
  if (needed & BankLink::funds && call.request.text(field::fundsPassword) != call.customer.fundsPassword)
    return Refusal{.text = "资金密码错误"};
  if (needed & BankLink::bank && call.request.text(field::bankPassword) != link.password)
    return Refusal{.text = "银行密码错误"};
  return {};
}

// A missing or unreadable sum becomes 0, which checkSum then refuses as invalid.
Money askedSum(const Call& call) { return readDecimal(call.request.bytes(field::sum), 2).value_or(0); }

// Refusing zero and negative sums first matters, since a negative one would turn the direction of
// a transfer round. A sum equal to most passes. Source is the start of the message, so "可取资金"
// becomes "可取资金不足".
Objection checkSum(Money sum, Money most, std::string_view source) {
  if (sum <= 0) return Refusal{Refusal::shares, "转账金额无效"};
  return sum > most ? Objection({Refusal::means, std::string(source) + "不足"}) : std::nullopt;
}

// The link must be an element of call.account.banks itself: its index comes from the distance
// between addresses, which means nothing for a copy. listTransfers finds the bank again by this
// index.
int noteTransfer(const Call& call, const BankLink& link, std::string_view title, Money sum) {
  const auto index = std::size_t(&link - call.account.banks.data());
  return call.account.transfers
      .emplace_back(BankTransfer{call.broker.newSerial(), call.broker.now(), index, title, sum})
      .serial;
}

// Checks nothing, so callers must have compared currencies and balance. The sum has to be passed
// by value: sweepBanks passes the source's own balance, which the first line brings to zero before
// the destination is credited. Each side gets its own entry and serial, both with a positive sum;
// the title tells the direction.
void moveMoney(const Call& call, BankLink& source, BankLink& destination, Money sum) {
  source.balance -= sum;
  destination.balance += sum;
  noteTransfer(call, source, "调拨转出", sum);
  noteTransfer(call, destination, "调拨转入", sum);
}

Row linkRow(const BankLink& link) {
  return {{field::bank, link.code},
          {field::bankName, link.name},
          {field::bankAccount, link.number},
          {field::currency, digits(link.currency)}};
}

}  // namespace

Result listBanks(const Call& call) {
  std::vector<Row> rows;
  // The cell isMain is made before the row is added, so rows.empty() is true for the first link
  // alone, which gets 1; the others get 0. The three password cells hold the same bits that
  // checkBankRequest later demands.
  for (const BankLink& link : call.account.banks)
    rows.push_back(joined(linkRow(link), {{field::isMain, digits(rows.empty())},
                                          {field::account, call.account.number},
                                          {field::passwordsIn, digits(link.in)},
                                          {field::passwordsOut, digits(link.out)},
                                          {field::passwordsBalance, digits(link.enquiry)}}));
  return rows;
}

// All checks come before the first change, so a refused transfer leaves both balances and the list
// of transfers as they were.
Result transferWithBank(const Call& call) {
  BankLink* link = askedLink(call);
  if (!link) return noSuchLink;
  const auto direction = call.request.number(field::direction);
  // A missing direction is unequal to both numbers and is refused too. 0 brings money in from the
  // bank, 1 sends it out.
  if (direction != 0 && direction != 1) return Refusal{.text = "转账方向无效"};
  const bool in = direction == 0;
  if (Objection objection = checkBankRequest(call, *link, in ? link->in : link->out)) return *objection;
  // The side that pays sets the limit: the bank's balance on the way in, the withdrawable money in
  // the link's currency on the way out.
  const Money sum = askedSum(call),
              most = in ? link->balance : withdrawable(call.world(), call.account, link->currency);
  if (Objection objection = checkSum(sum, most, in ? "银行余额" : "可取资金")) return *objection;

  // The two changes must mirror each other. For 500 in, the link loses 500 and the account is paid
  // 500; for 500 out, the link gains 500 and the account is paid -500.
  link->balance -= in ? sum : -sum;
  call.account.pay({.when = call.broker.now(),
                    .title = in ? "银行转入" : "银行转出",
                    .currency = link->currency,
                    .change = in ? sum : -sum});
  const int serial = noteTransfer(call, *link, in ? "银行转证券" : "证券转银行", sum);
  return oneRow({{field::serial, digits(serial)}, {field::message, "转账成功"}});
}

// The bank answers at once: no client has to poll.
Result askBank(const Call& call) {
  const BankLink* link = askedLink(call);
  if (!link) return noSuchLink;
  // The enquiry takes a serial number but notes no transfer, so it doesn't appear in
  // listTransfers.
  if (Objection objection = checkBankRequest(call, *link, link->enquiry)) return *objection;
  return oneRow({{field::serial, digits(call.broker.newSerial())},
                 {field::bankBalance, moneyText(link->balance)},
                 {field::fetchedBalance, moneyText(link->balance)},
                 {field::variant, "0"}});
}

// The first account of the request, which the client's question names, collects all money in its currency.
Result sweepBanks(const Call& call) {
  BankLink* collector = linkNumbered(call.account, call.request.bytes(field::source));
  if (!collector) return noSuchLink;
  // Kept because the total is reported as the difference between the collector's balance after and
  // before the loop.
  const Money before = collector->balance;
  for (BankLink& link : call.account.banks)
    if (&link != collector && link.currency == collector->currency && link.balance > 0)
      moveMoney(call, link, *collector, link.balance);
  // Only positive balances are moved, so an unchanged balance means that no link had anything to
  // give.
  if (collector->balance == before) return Refusal{.text = "没有可归集的资金"};
  return said("资金归集成功,金额" + moneyText(collector->balance - before));
}

Result moveBetweenBanks(const Call& call) {
  BankLink* source = linkNumbered(call.account, call.request.bytes(field::source));
  BankLink* destination = linkNumbered(call.account, call.request.bytes(field::destination));
  if (!source || !destination) return noSuchLink;
  // Both pointers come from the same vector, so equal addresses mean the same link.
  if (source == destination) return Refusal{.text = "转入账号与转出账号相同"};
  if (source->currency != destination->currency) return Refusal{.text = "转入账号与转出账号的币种不同"};
  const Money sum = askedSum(call);
  if (Objection objection = checkSum(sum, source->balance, "转出账号余额")) return *objection;
  moveMoney(call, *source, *destination, sum);
  return said("资金调拨成功,金额" + moneyText(sum));
}

Result listTransfers(const Call& call) {
  const std::string_view bank = call.request.bytes(field::bank);
  std::vector<Row> rows;
  for (const BankTransfer& transfer : call.account.transfers) {
    // The stored index is used unchecked, so links must keep their places in account.banks as long
    // as transfers refer to them.
    const BankLink& link = call.account.banks[transfer.link];
    // An empty bank code lists the transfers of all banks.
    if (!isInAskedDays(call, transfer.when.date) || (!bank.empty() && bank != link.code)) continue;
    rows.push_back(joined(linkRow(link), {{field::date, digits(transfer.when.date)},
                                          {field::time, timeText(transfer.when.second)},
                                          {field::business, std::string(transfer.title)},
                                          {field::sum, moneyText(transfer.amount)},
                                          {field::state, "成功"},
                                          {field::serial, digits(transfer.serial)}}));
  }
  return rows;
}

}  // namespace market::broker
