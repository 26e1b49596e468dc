// What tests see of the requests, and the faults with which the market answers on demand.
#pragma once

#include <chrono>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "market/options.h"

namespace market {

// A request as it arrived.
struct Seen {
  int connection = 0;  // numbered from 1 on
  Role role = Role::quotes;
  std::uint32_t serial = 0;
  int command = 0;
  int function = 0;      // of a quote request or a trading function
  std::string call{};    // of a named call
  std::string option{};  // the bytes between header and body
  std::string body{};    // decoded; "***" when it holds a secret, and in a trading record for each secret value
  std::map<int, std::string> fields{};  // of a trading function: those that aren't empty, in UTF-8, secrets as "***"
  std::size_t number = 0;               // in the order of arrival, from 1 on

  bool isQuoteRequest() const { return function != 0 && (role == Role::quotes || role == Role::services); }
  std::string line() const;
};

// An order in the broker's books.
struct BookedOrder {
  int number = 0;
  std::string account{}, holder{}, code{};  // a repayment has only the first
  std::string business{};                   // 买入, 融券卖出 ...
  bool buys = false, hasLimit = false;
  std::string price{}, quantity{};  // shares, or the money of a repayment
  int contract = 0;                 // the credit contract that it names
};

// Pushes of quotes can be spoilt like answers, by a match that names this command; their type is the function.
constexpr int kPushCommand = 200;

// Which requests are meant: what is set has to fit.
struct Match {
  std::optional<Role> role{};
  std::optional<int> command{}, function{};
  std::optional<std::string> call{};
  std::optional<int> connection{};
  int from = 1;   // the first that counts
  int times = 0;  // how many from then on; 0: all

  bool fits(const Seen& request) const;  // without `from` and `times`
};

struct Fault {
  enum Kind {
    delay,      // answers `number` real milliseconds later
    silence,    // doesn't answer
    deaf,       // neither answers nor reads any more
    cut,        // sends `number` bytes of the answer and closes
    reset,      // the same with a TCP reset
    length,     // `part` is wrong by `number`: "wire" or "plain" in the header, "count" of records or rows,
                // "items" or "text" in the answer of a trading centre
    code,       // refuses with the code `number` and `part` as text, and does nothing
    other,      // answers with another `part`: "security", "serial" or "function"; without one, a quote
                // request with another security and all else with another function
    fragments,  // `number` bytes in a write
    plain,
    packed,    // never, always compressed
    twice,     // sends the answer two times
    late,      // sends the answer after the next one
    garbage,   // a body of noise
    option,    // an option block of `number` bytes in front of the body; not from a trading centre
    shorten,   // a sound packet with `number` bytes of `part`: "body", or the "record" of a trading function; or with
               // `number` of the record's "rows", or with these "rows+" the first byte of the next one
    lengthen,  // the same with `number` bytes more, which repeat it from its start
  };

  Kind kind = silence;
  int number = 0;
  std::string part{};
  bool inPercent = false;

  // `number` as bytes of so many: "20", "50%", and "-1" for all but one.
  std::size_t bytesOf(std::size_t size) const;
  // Shortens or lengthens the bytes, where they are the part that is meant.
  void resize(std::string_view name, std::string& bytes) const;
};

using FaultId = int;

class Faults {
 public:
  FaultId add(Match match, Fault fault);
  void clear(FaultId id);
  void clear() { all_.clear(); }
  int hits(FaultId id) const;  // the answers that it has spoilt; 0 once it is cleared

  // The fault for this request, if it has one. Every request is asked for once.
  std::optional<Fault> take(const Seen& request);

 private:
  struct Entry {
    FaultId id;
    Match match;
    Fault fault;
    int seen = 0, hits = 0;
  };
  std::vector<Entry> all_;
  FaultId last_ = 0;
};

// The texts of commands: "function=4650 times=1" and "delay 200". Nothing for what can't be read.
std::optional<Match> readMatch(std::string_view text);
std::optional<Fault> readFault(std::string_view text);

// The first word of a text, taken off its front with the blanks after it.
std::string takeWord(std::string_view& text);
std::optional<int> wholeNumber(std::string_view text);

}  // namespace market
