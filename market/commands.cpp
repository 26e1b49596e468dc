/*
 * Carries out text commands that steer a running test server: its clock, market, connections,
 * stored files and broker. `runCommand` takes the first word, looks it up in `commands` and hands
 * the rest to that entry's function, which reads its arguments from the front with `takeWord`. The
 * reply begins with "ok", followed by what was asked for, or with "error" and a reason. The
 * functions keep no state of their own; what they change is in the Server, which is advanced by 0
 * seconds after each command that was found.
 */
#include "market/commands.h"

#include <algorithm>
#include <cmath>

#include "crypto/digest/md5.h"
#include "crypto/hex.h"
#include "foundation/bytes/byte_writer.h"
#include "foundation/system/files.h"
#include "foundation/text/ascii.h"
#include "foundation/text/gbk.h"
#include "market/broker/broker_commands.h"
#include "market/world/calendar.h"

namespace market {
namespace {

// Functions end with "return action, done;": the comma operator runs the action, drops its value
// and returns this text.
const std::string done = "ok";

std::string error(std::string_view text) { return "error " + std::string(text); }

std::optional<double> numberOf(std::string_view text) {
  const auto number = ascii::number<double>(text);
  // Infinity and NaN may count as numbers. NaN would also pass range checks such as "< 0 || >
  // 10000", because its comparisons are false.
  return number && std::isfinite(*number) ? number : std::nullopt;
}

// "1|600000" names the market. An unreadable market becomes -1.
const Security* securityOf(Server& server, const std::string& name) {
  const std::size_t bar = name.find('|');
  if (bar != std::string::npos)
    return server.world().find(wholeNumber(name.substr(0, bar)).value_or(-1), name.substr(bar + 1));
  // Without a market the first that knows the code wins. If both 1 and 0 have it, the one in 0 can
  // only be reached with the bar.
  for (const int market : {1, 0, 2, 31, 44})
    if (const Security* security = server.world().find(market, name)) return security;
  return nullptr;
}

std::optional<Role> portOf(const Server& server, std::string_view text) {
  const int port = wholeNumber(text).value_or(0);
  const Ports& ports = server.ports();
  // The order has to be that of the values of Role, because the place found here is cast to it.
  const int all[] = {ports.quotes, ports.services, ports.trading, ports.web};
  const auto found = std::find(std::begin(all), std::end(all), port);
  return found == std::end(all) ? std::nullopt : std::optional(Role(found - std::begin(all)));
}

// --- faults and requests ---

std::string addFault(Server& server, std::string_view text) {
  // What is matched comes as name=value, the fault follows.
  std::string_view rest = text;
  // Moves past each leading word with "=" and stays in front of the first without. In "user=a code
  // 5" it ends up before "code", so the condition goes to `readMatch` and the rest to `readFault`.
  // An empty word ends the loop too.
  std::size_t matched = 0;
  while (takeWord(rest).find('=') != std::string::npos) matched = text.size() - rest.size();
  const auto match = readMatch(text.substr(0, matched));
  const auto fault = readFault(text.substr(matched));
  if (!match || !fault) return error("no such fault: " + std::string(text));
  // The reply carries the number of the fault, which `clear` takes to remove just this one.
  return "ok " + std::to_string(server.faults().add(*match, *fault));
}

std::string clearFaults(Server& server, std::string_view text) {
  // No text clears all faults. Text that isn't a number is an error, so a mistyped number doesn't
  // clear everything.
  if (text.empty()) return server.faults().clear(), done;
  const auto id = wholeNumber(text);
  return id ? (server.faults().clear(*id), done) : error("no such fault");
}

std::string showSeen(Server& server, std::string_view text) {
  const auto match = readMatch(text);
  if (!match) return error("no such match");
  std::string lines = done;
  // One line for each fitting entry after the "ok"; if none fits, the reply is the bare "ok".
  for (const Seen& seen : server.seen())
    if (match->fits(seen)) lines += "\n" + seen.line();
  return lines;
}

// --- clock ---

std::string advance(Server& server, std::string_view text) {
  const auto seconds = wholeNumber(text);
  // At most one day at a time. A value beyond the range is refused, not cut down to it.
  if (!seconds || *seconds < 0 || *seconds > 86'400) return error("seconds from 0 to 86400");
  return server.advance(*seconds), done;
}

std::string setSpeed(Server& server, std::string_view text) {
  const auto speed = numberOf(text);
  // 0 is allowed as a speed, a negative one isn't: time can't run backwards.
  if (!speed || *speed < 0 || *speed > 10'000) return error("a speed from 0 to 10000");
  return server.clock().setSpeed(*speed, std::chrono::steady_clock::now()), done;
}

std::string showTime(Server& server, std::string_view) {
  return "ok " + std::to_string(server.clock().date()) + " " + std::to_string(clockDigits(server.clock().second()));
}

// --- the market ---

std::string showQuote(Server& server, std::string_view text) {
  const Security* security = securityOf(server, std::string(text));
  if (!security) return error("no such security");
  World& world = server.world();
  const PriceRange limits = dayLimits(*security);
  std::string line = done;
  // The reply has a fixed order: previous close, last price, highest and lowest of the day, and
  // then whether the day has begun, as 0 or 1.
  for (const Price price : {security->previousClose, world.tape(*security).last, limits.highest, limits.lowest}) {
    char digits[32];
    // `to_chars` writes no NUL, so the pointer it returns marks the end of the digits.
    line.append(" ").append(digits, std::to_chars(digits, std::end(digits), security->money(price)).ptr);
  }
  return line + " " + std::to_string(world.dayOf(*security).begun(world.second()));
}

std::string movePrice(Server& server, std::string_view text) {
  // Has to run before the next line: `takeWord` removes the code, and what is left is the price.
  const Security* security = securityOf(server, takeWord(text));
  const auto price = numberOf(text);
  if (!security || isIndex(security->kind) || !price) return error("no such security or price");
  // `money(1)` is the worth of one price unit, so the division turns money into units. Were it
  // 0.01, 12.34 would become about 1234, and `toTick` makes a valid price of that.
  const Price wanted = toTick(*security, *price / security->money(1));
  // Tested on the price after `toTick`, the one that would be set, and before the trading post is
  // touched.
  if (!dayLimits(*security).holds(wanted)) return error("the price is beyond the day's limits");
  return server.world().post(*security).movePrice(wanted), done;
}

std::string makeTrade(Server& server, std::string_view text) {
  const Security* security = securityOf(server, takeWord(text));
  const auto price = numberOf(takeWord(text));
  const auto shares = wholeNumber(takeWord(text));
  // The side is all the text that is left, so anything after "buy" or "sell" makes the command an
  // error.
  const bool buy = text == "buy";
  // The null test comes first, as `isIndex` reads the security. Indices are refused because they
  // aren't traded themselves.
  if (!security || isIndex(security->kind) || !price || !shares || *shares <= 0 || (!buy && text != "sell"))
    return error("trade CODE PRICE SHARES buy|sell");
  const Order order{.id = 0, .price = toTick(*security, *price / security->money(1)), .shares = *shares};
  TradingPost& post = server.world().post(*security);
  // The opposite side goes in first, so that the order of the named side arrives second and finds
  // a partner with the same price and shares. Swapped, "buy" would produce a trade begun by the
  // seller.
  post.place(buy ? Side::sell : Side::buy, order);
  post.place(buy ? Side::buy : Side::sell, order);
  return done;
}

// Serves both "suspend" and "resume"; the entries of the table supply the last argument.
std::string suspend(Server& server, std::string_view text, bool suspended) {
  const Security* security = securityOf(server, std::string(text));
  if (!security || isIndex(security->kind)) return error("no such security");
  return server.world().post(*security).suspend(suspended), done;
}

// --- pushes and connections ---

std::string kick(Server& server, std::string_view text) {
  constexpr std::uint32_t kickOut = 102;
  const std::string user = takeWord(text);
  // A user the broker knows is also kicked there. The push goes out either way, so other names can
  // be used as well.
  if (const broker::Customer* customer = server.broker().customer(user)) server.kick(*customer, std::string(text));
  foundation::ByteWriter fields;
  fields.append(clibUtf8ToMultiByte(text).view());
  // One NUL ends the text, and 24 zero bytes fill the fields after it.
  fields.zeros(1 + 16 + 8);
  return server.push(kickOut, fields.bytes(), user, true), done;
}

std::string push(Server& server, std::string_view text) {
  constexpr int message = 103, change = 105, goingDown = 107;
  const auto type = wholeNumber(takeWord(text));
  if (!type || *type <= 0) return error("push TYPE");
  // The centre gets the first say: if it can make a packet of this type, that is sent and the
  // plain layout below isn't used.
  if (const auto packet = broker::centrePush(*type, text)) return server.pushFromCentre(*packet), done;
  foundation::ByteWriter fields;
  if (*type == goingDown) fields.zeros(6);
  // Type 107 has six bytes before its text, 103 and 105 none, others two. A type 104 with "abc",
  // if it gets this far, is two zeros, the three letters and a NUL, 6 bytes in all.
  if (*type != message && *type != change && *type != goingDown) fields.zeros(2);
  fields.append(clibUtf8ToMultiByte(text).view());
  fields.u8(0);
  return server.push(std::uint32_t(*type), fields.bytes()), done;
}

std::string changePort(Server& server, std::string_view text, bool refused, bool full) {
  const auto role = portOf(server, text);
  if (!role) return error("no such port");
  // Both states are set each time, so "refuse", "full" and "accept" replace one another. Setting
  // one alone would leave a port that is "accept"ed still full.
  server.setFull(*role, full);
  return server.refuse(*role, refused), done;
}

std::string changeSession(Server& server, std::string_view text) {
  // Works on a copy that is stored after the last word. An error halfway, as in "key=1 digest=x",
  // leaves the session settings as they were.
  SessionParams params = server.keys().params;
  while (!text.empty()) {
    const std::string word = takeWord(text);
    // Without "=" this is the last character, so the value after it is empty and the word is
    // refused: "key" gives 2, and nothing begins at 3.
    const std::size_t equals = std::min(word.find('='), word.size() - 1);
    const auto value = wholeNumber(word.substr(equals + 1));
    const std::string name = word.substr(0, equals);
    // The limit holds for all three settings and keeps the numbers within a uint8.
    if (!value || *value < 0 || *value > 10) return error("session key=INDEX algorithm=N digest=0|1");
    if (name == "key")
      params.keyIndex = std::uint8_t(*value);
    else if (name == "algorithm")
      params.algorithm = std::uint8_t(*value);
    else if (name == "digest")
      params.plainDigest = *value != 0;
    else
      return error("no such setting: " + name);
  }
  return server.keys().params = params, done;
}

std::string changeSignature(Server& server, std::string_view text) {
  // The reply to "on" contains what `sign` returns in lower-case hex, for the caller to use.
  if (text == "on") return "ok " + crypto::lowerHex(server.keys().sign());
  return text == "off" ? (server.keys().signNoMore(), done) : error("signature on|off");
}

std::string changeAddressServer(Server& server, std::string_view text) {
  if (text != "on" && text != "off") return error("address-server on|off");
  // "on" gives the local address and the web port after a comma, "off" an empty text. The words
  // are tested before, or a typing error would count as "off".
  return server.keys().addressServer = text == "on" ? "127.0.0.1," + std::to_string(server.ports().web) : "", done;
}

std::string revoke(Server& server, std::string_view text) {
  return text == "token" ? (server.identity().revokeTokens(), done) : error("revoke token");
}

// --- what users keep ---

std::string setConflicts(Server& server, std::string_view text) {
  if (text != "on" && text != "off") return error("conflict on|off");
  return server.cloud().refusesConflicts = text == "on", done;
}

std::string addFile(Server& server, std::string_view text) {
  const std::string name = takeWord(text);
  // The path is all that follows the name, so it may contain spaces. A file that can't be read
  // within `largestFile` stores nothing.
  auto content = foundation::readFile(std::string(text), FileStore::largestFile);
  if (!content) return error("file NAME PATH");
  return server.files().put(name, std::move(*content)), done;
}

std::string addPackage(Server& server, std::string_view text) {
  const std::string module = takeWord(text), path = takeWord(text);
  // Digest and size come from the stored content, so "file" has to precede "package". It is found
  // by the last part of the path: "dir/pack.zip" needs a file named "pack.zip". Without "/" npos +
  // 1 is 0, and the whole path is the name.
  const std::string* content = server.files().find(path.substr(path.rfind('/') + 1));
  if (!content) return error("package MODULE FILE|ADDRESS [KEY=VALUE ...], after that file");
  std::map<std::string, std::string, std::less<>> values = {{"PKGType", "1"},
                                                            {"PKGName", module},
                                                            {"PKGFileName", path},
                                                            {"PKGMD5", MD5HexOfString(*content)},
                                                            {"PKGSize", std::to_string(content->size())},
                                                            {"UpType", "1"},
                                                            {"URLType", path.starts_with("http://") ? "2" : "0"}};
  // Runs after the defaults are filled in, so that a pair such as "PKGSize=1" replaces the real
  // value, for instance to announce a wrong size.
  for (std::string word; !(word = takeWord(text)).empty();)
    values[word.substr(0, word.find('='))] = word.substr(word.find('=') + 1);
  auto& row = server.files().packages.emplace_back();
  // The keys decide the order of the columns. A key without a value gives an empty column, and a
  // pair with an unknown key has no effect.
  for (const std::string_view key : FileStore::packageKeys) row.push_back(values[std::string(key)]);
  return done;
}

std::string refuseBlocks(Server& server, std::string_view text) {
  const auto count = wholeNumber(text);
  // An empty optional is less than any number, so this one comparison refuses both unreadable text
  // and negative counts.
  return count >= 0 ? (server.files().blocksToRefuse = *count, done) : error("refuse-blocks COUNT");
}

// --- the broker ---

template <broker::CommandError (*change)(broker::Broker&, std::string_view)>
std::string changeBooks(Server& server, std::string_view text) {
  // The broker's function is a template argument, not a parameter, so that each instance has the
  // plain signature `Entry::run` needs. A value in `failure` is the error text.
  const broker::CommandError failure = change(server.broker(), text);
  return failure ? error(*failure) : done;
}

std::string showOrders(Server& server, std::string_view text) {
  std::string lines = done;
  // The text is the last number already seen: "orders 5" begins with 6, and without a number the
  // list begins with 1. A caller can thus ask for new orders only.
  for (int number = wholeNumber(text).value_or(0); number < server.broker().lastOrderNumber();) {
    const broker::TradeOrder& order = *server.broker().order(++number);
    lines += "\n" + std::to_string(number) + ' ' + order.account->number + ' ' + std::string(businessName(order)) + ' ';
    // An order without a security is a repayment, which has an amount of money in place of code,
    // shares and price.
    lines += order.security ? order.security->code + ' ' + std::to_string(order.shares) + ' ' +
                                  broker::priceText(*order.security, order.price)
                            : broker::moneyText(order.repayment);
  }
  return lines;
}

std::string setPageSize(Server& server, std::string_view text) {
  const auto rows = wholeNumber(text);
  // As an empty optional is less than 0, unreadable text is refused too, and the cast never meets
  // a negative number.
  return rows >= 0 ? (server.centre().controls.pageSize = std::size_t(*rows), done) : error("page ROWS");
}

std::string changeDictionary(Server& server, std::string_view text) {
  // "changed" is an event and acts at once; the other two words choose how dictionaries are
  // delivered from now on.
  if (text == "changed") return server.centre().changeDictionaries(), done;
  if (text != "download" && text != "inline") return error("dictionary changed|download|inline");
  return server.centre().controls.download = text == "download", done;
}

struct Entry {
  std::string_view word;
  // A plain function pointer, so the lambdas in the table can't capture anything; all they need
  // comes through the two parameters.
  std::string (*run)(Server&, std::string_view);
};
constexpr Entry commands[] = {
    {"fault", addFault},
    {"clear", clearFaults},
    {"seen", showSeen},
    {"advance", advance},
    {"speed", setSpeed},
    {"time", showTime},
    {"next-day", [](Server& server, std::string_view) { return server.skipNight(), done; }},
    {"quote", showQuote},
    {"price", movePrice},
    {"trade", makeTrade},
    {"suspend", [](Server& server, std::string_view code) { return suspend(server, code, true); }},
    {"resume", [](Server& server, std::string_view code) { return suspend(server, code, false); }},
    {"quiet", [](Server& server, std::string_view) { return server.world().quiet(), done; }},
    {"kick", kick},
    {"push", push},
    {"refuse", [](Server& server, std::string_view port) { return changePort(server, port, true, false); }},
    {"full", [](Server& server, std::string_view port) { return changePort(server, port, false, true); }},
    {"accept", [](Server& server, std::string_view port) { return changePort(server, port, false, false); }},
    {"session", changeSession},
    {"signature", changeSignature},
    {"address-server", changeAddressServer},
    {"revoke", revoke},
    {"rights", [](Server& server, std::string_view text) { return server.identity().rights = text, done; }},
    {"conflict", setConflicts},
    {"file", addFile},
    {"package", addPackage},
    {"refuse-blocks", refuseBlocks},
    {"fill", changeBooks<broker::fillOrder>},
    {"reject", changeBooks<broker::rejectOrder>},
    {"account", changeBooks<broker::changeAccount>},
    {"order-timeout",
     [](Server& server, std::string_view) { return server.centre().controls.orderTimeout = true, done; }},
    {"orders", showOrders},
    {"page", setPageSize},
    {"dictionary", changeDictionary},
    {"notice", [](Server& server, std::string_view text) { return server.centre().controls.notice = text, done; }}};

}  // namespace

std::string runCommand(Server& server, std::string_view command) {
  // Removes the word from `command`, leaving the arguments. The loop after it trims spaces and
  // carriage returns at the end, without which comparisons such as text == "on" would fail for a
  // line ending in CR LF.
  const std::string word = takeWord(command);
  while (command.ends_with(' ') || command.ends_with('\r')) command.remove_suffix(1);
  const auto entry = std::ranges::find(commands, word, &Entry::word);
  if (entry == std::end(commands)) return error("no such command: " + word);
  // Kept in a variable because the server has to be advanced after the change but before the reply
  // is returned.
  const std::string result = entry->run(server, command);
  server.advance(0);  // subscribers hear of what it has changed, also while the clock stands
  return result;
}

}  // namespace market
