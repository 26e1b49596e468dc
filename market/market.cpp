/*
 * Runs a Server on a thread of its own and makes it usable from other threads. Work on the
 * server's state is packed as a task, posted to the server's loop and waited for, so requests,
 * faults and the broker's books are touched on one thread. Waiting for a request splits in two: a
 * watcher stays with the server while the caller blocks on a future, which leaves the loop free to
 * go on serving.
 */
#include "market/market.h"

#include <algorithm>
#include <future>
#include <stdexcept>

#include "market/commands.h"
#include "market/server.h"
#include "market/shipped_files.h"

namespace market {
namespace {

// An order without a security is a repayment: its quantity is an amount of money, and holder, code
// and price keep their defaults.
BookedOrder bookedOrderOf(const broker::TradeOrder& order) {
  BookedOrder booked{.number = order.number,
                     .account = order.account->number,
                     .business = std::string(businessName(order)),
                     .buys = order.side() == Side::buy,
                     .quantity = order.security ? std::to_string(order.shares) : broker::moneyText(order.repayment),
                     .contract = order.contract};
  if (!order.security) return booked;
  if (const broker::Holder* holder = order.account->holder(order.category)) booked.holder = holder->code;
  booked.code = order.security->code;
  booked.hasLimit = order.price > 0 && !isMarketOrder(order.priceType);
  booked.price = broker::priceText(*order.security, order.price);
  return booked;
}

}  // namespace

// The server has to be complete before the thread starts, which the order of the members in the
// class ensures. If building it throws, no thread exists yet and the caller gets the exception.
Market::Market(Options options)
    : server_(std::make_unique<Server>(options)), thread_([this] { server_->loop().run(); }) {}

// The thread has to be joined while the server still exists, and destroying a joinable std::thread
// would terminate the program.
Market::~Market() {
  server_->loop().stop();
  thread_.join();
}

// Runs the task on the loop's thread and waits for its result.
template <class Task>
auto Market::onLoop(Task task) const {
  // The posted lambda refers to this stack frame, which get() holds until the result is there. An
  // exception from the task is rethrown by get() in the caller.
  std::packaged_task<decltype(task())()> packaged(std::move(task));
  auto result = packaged.get_future();
  server_->loop().post([&packaged] { packaged(); });
  return result.get();
}

Ports Market::ports() const { return server_->ports(); }

std::string Market::serverList() const {
  std::string list = shippedFile("syscfg/ulmex.xml");
  const Ports ports = server_->ports();
  const std::pair<std::string_view, std::uint16_t> shipped[] = {{"Port=\"7709\"", ports.quotes},
                                                                {"Port=\"7711\"", ports.services},
                                                                {"Port=\"7713\"", ports.trading},
                                                                {"Port=\"7715\"", ports.web}};
  // A new port may equal another shipped port, so replaced text isn't searched again.
  for (std::size_t at = list.find("Port=\""); at != std::string::npos; at = list.find("Port=\"", at + 1))
    for (const auto& [text, port] : shipped)
      if (list.compare(at, text.size(), text) == 0) {
        // The break matters: with quotes on 7711, the entry for 7709 becomes 7711 and would then
        // match the services' row, turn into 7713, and so on up to 7717.
        list.replace(at, text.size(), "Port=\"" + std::to_string(port) + "\"");
        break;
      }
  return list;
}

void Market::advance(std::chrono::seconds time) {
  onLoop([&] { server_->advance(int(time.count())); });
}

FaultId Market::fault(Match match, Fault fault) {
  return onLoop([&] { return server_->faults().add(std::move(match), std::move(fault)); });
}

void Market::clear(FaultId id) {
  onLoop([&] { server_->faults().clear(id); });
}

void Market::clearFaults() {
  onLoop([&] { server_->faults().clear(); });
}

int Market::hits(FaultId id) const {
  return onLoop([&] { return server_->faults().hits(id); });
}

std::vector<Seen> Market::seenAfter(std::size_t number) const {
  return onLoop([&] {
    const auto& all = server_->seen();
    // Binary search, so it relies on requests being kept in ascending order of number.
    return std::vector(std::ranges::upper_bound(all, number, {}, &Seen::number), all.end());
  });
}

std::vector<Seen> Market::seen(Match match) const {
  return onLoop([&] {
    std::vector<Seen> found;
    for (const Seen& seen : server_->seen())
      if (match.fits(seen)) found.push_back(seen);
    return found;
  });
}

Seen Market::waitFor(Match match, std::chrono::milliseconds limit) {
  struct Wait {
    Match match;
    int left;
    std::promise<Seen> found;
  };
  // Shared, because the watcher may outlive this call after a timeout, and because its copies have
  // to count down together. A `from` below 1 means the first match.
  const auto wait = std::make_shared<Wait>(Wait{match, std::max(match.from, 1), {}});
  auto found = wait->found.get_future();
  const auto watcher = [wait](const Seen& seen) {
    if (!wait->match.fits(seen) || --wait->left > 0) return false;
    wait->found.set_value(seen);
    return true;
  };
  // Looking back and registering happen in one task, so no request can slip in between. If the
  // third match is wanted and one has already come, the watcher starts with two left.
  onLoop([&] {
    const auto& seen = server_->seen();
    if (std::none_of(seen.begin(), seen.end(), watcher)) server_->watch(watcher);
  });
  if (found.wait_for(limit) == std::future_status::ready) return found.get();

  std::string text = "the market waited in vain; it saw:";
  for (const Seen& seen : this->seen()) text += "\n  " + seen.line();
  throw std::runtime_error(text);
}

// Starts behind the given number: after 2, with 4 as the last, it returns orders 3 and 4.
std::vector<BookedOrder> Market::ordersAfter(int number) const {
  return onLoop([&] {
    std::vector<BookedOrder> found;
    broker::Broker& books = server_->broker();
    while (number < books.lastOrderNumber()) found.push_back(bookedOrderOf(*books.order(++number)));
    return found;
  });
}

std::string Market::run(std::string_view command) {
  return onLoop([&] { return runCommand(*server_, command); });
}

}  // namespace market
