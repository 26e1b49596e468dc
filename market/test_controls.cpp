#include "market/test_controls.h"

#include <algorithm>
#include <utility>

#include "foundation/text/ascii.h"

namespace market {
namespace {

using RoleWord = std::pair<std::string_view, Role>;
constexpr RoleWord roles[] = {
    {"quotes", Role::quotes}, {"services", Role::services}, {"trading", Role::trading}, {"web", Role::web}};

enum class Rest { nothing, number, partAndNumber, numberAndText, part };
struct FaultWord {
  std::string_view word;
  Fault::Kind kind;
  Rest rest;
};
constexpr FaultWord faultWords[] = {{"delay", Fault::delay, Rest::number},
                                    {"silence", Fault::silence, Rest::nothing},
                                    {"deaf", Fault::deaf, Rest::nothing},
                                    {"cut", Fault::cut, Rest::number},
                                    {"reset", Fault::reset, Rest::number},
                                    {"length", Fault::length, Rest::partAndNumber},
                                    {"code", Fault::code, Rest::numberAndText},
                                    {"other", Fault::other, Rest::part},
                                    {"fragments", Fault::fragments, Rest::number},
                                    {"plain", Fault::plain, Rest::nothing},
                                    {"packed", Fault::packed, Rest::nothing},
                                    {"twice", Fault::twice, Rest::nothing},
                                    {"late", Fault::late, Rest::nothing},
                                    {"garbage", Fault::garbage, Rest::nothing},
                                    {"option", Fault::option, Rest::number},
                                    {"shorten", Fault::shorten, Rest::partAndNumber},
                                    {"lengthen", Fault::lengthen, Rest::partAndNumber}};

constexpr std::string_view lengthParts[] = {"wire", "plain", "count", "items", "text"};
constexpr std::string_view otherParts[] = {"", "security", "serial", "function"};
constexpr std::string_view longerParts[] = {"body", "record"}, shorterParts[] = {"body", "record", "rows", "rows+"};

bool isKnownPart(const Fault& fault) {
  const auto isOneOf = [&](const auto& parts) { return std::ranges::count(parts, fault.part) > 0; };
  switch (fault.kind) {
    case Fault::length: return isOneOf(lengthParts);
    case Fault::other: return isOneOf(otherParts);
    case Fault::shorten: return isOneOf(shorterParts);
    case Fault::lengthen: return isOneOf(longerParts);
    default: return true;
  }
}

// A record's first line is its summary.
void keepRows(std::string& record, const Fault& fault) {
  constexpr std::string_view lineEnd = "\r\n";
  std::vector<std::size_t> ends;
  for (std::size_t at = 0; (at = record.find(lineEnd, at)) != record.npos;) ends.push_back(at += lineEnd.size());
  if (ends.empty()) return;
  const std::size_t rows = ends.size() - 1, kept = std::min(fault.bytesOf(rows), rows);
  record.resize(std::min(ends[kept] + (fault.part == "rows+"), record.size()));
}

}  // namespace

std::string Seen::line() const {
  std::string text = "connection=" + std::to_string(connection) +
                     " role=" + std::string(roles[std::size_t(role)].first) + " command=" + std::to_string(command);
  if (function) text += " function=" + std::to_string(function);
  if (!call.empty()) text += " call=" + call;
  return text + " bytes=" + std::to_string(body.size());
}

bool Match::fits(const Seen& request) const {
  const auto same = [](const auto& wanted, const auto& value) { return !wanted || *wanted == value; };
  if (request.command == kPushCommand && !command) return false;
  return same(role, request.role) && same(command, request.command) && same(function, request.function) &&
         same(call, request.call) && same(connection, request.connection);
}

std::size_t Fault::bytesOf(std::size_t size) const {
  const std::int64_t bytes = inPercent ? std::int64_t(size) * number / 100 : number;
  return std::size_t(bytes >= 0 ? bytes : std::max<std::int64_t>(std::int64_t(size) + bytes, 0));
}

void Fault::resize(std::string_view name, std::string& bytes) const {
  constexpr std::size_t longest = 62'000;  // fits into a packet
  if (name == "record" && part.starts_with("rows")) return keepRows(bytes, *this);
  if (name != part || bytes.empty()) return;
  const std::size_t size = bytes.size();
  if (kind == shorten) bytes.resize(std::min(bytesOf(size), size));
  if (kind == lengthen)
    while (bytes.size() < std::min(size + bytesOf(size), longest)) bytes += bytes[bytes.size() - size];
}

FaultId Faults::add(Match match, Fault fault) {
  all_.push_back({++last_, std::move(match), std::move(fault)});
  return last_;
}

void Faults::clear(FaultId id) {
  std::erase_if(all_, [id](const Entry& entry) { return entry.id == id; });
}

int Faults::hits(FaultId id) const {
  const auto entry = std::ranges::find(all_, id, &Entry::id);
  return entry == all_.end() ? 0 : entry->hits;
}

std::optional<Fault> Faults::take(const Seen& request) {
  std::optional<Fault> found;
  for (Entry& entry : all_) {
    if (!entry.match.fits(request)) continue;
    const int number = ++entry.seen - entry.match.from;
    if (found || number < 0 || (entry.match.times != 0 && number >= entry.match.times)) continue;
    found = entry.fault;
    ++entry.hits;
  }
  if (found && found->kind == Fault::other && found->part.empty())
    found->part = request.isQuoteRequest() ? "security" : "function";
  return found;
}

std::optional<Match> readMatch(std::string_view text) {
  Match match;
  while (!text.empty()) {
    const std::string word = takeWord(text);
    const std::size_t equals = word.find('=');
    if (equals == std::string::npos) return std::nullopt;
    const std::string name = word.substr(0, equals), value = word.substr(equals + 1);
    const std::optional<int> number = wholeNumber(value);
    if (name == "call") {
      match.call = value;
    } else if (name == "role") {
      const auto role = std::ranges::find(roles, value, &RoleWord::first);
      if (role == std::end(roles)) return std::nullopt;
      match.role = role->second;
    } else if (!number) {
      return std::nullopt;
    } else if (name == "command") {
      match.command = number;
    } else if (name == "function") {
      match.function = number;
    } else if (name == "connection") {
      match.connection = number;
    } else if (name == "from") {
      match.from = *number;
    } else if (name == "times") {
      match.times = *number;
    } else {
      return std::nullopt;
    }
  }
  return match;
}

std::optional<Fault> readFault(std::string_view text) {
  const std::string word = takeWord(text);
  const auto known = std::ranges::find(faultWords, word, &FaultWord::word);
  if (known == std::end(faultWords)) return std::nullopt;
  Fault fault{.kind = known->kind};
  if (known->rest == Rest::part || known->rest == Rest::partAndNumber) fault.part = takeWord(text);
  const bool isBareReset = fault.kind == Fault::reset && text.empty();
  if (known->rest != Rest::nothing && known->rest != Rest::part && !isBareReset) {
    std::string digits = takeWord(text);
    fault.inPercent = digits.ends_with('%');
    if (fault.inPercent) digits.pop_back();
    const std::optional<int> number = wholeNumber(digits);
    if (!number) return std::nullopt;
    fault.number = *number;
  }
  if (known->rest == Rest::numberAndText) fault.part = std::exchange(text, {});
  return text.empty() && isKnownPart(fault) ? std::optional(fault) : std::nullopt;
}

std::string takeWord(std::string_view& text) {
  const std::size_t begin = std::min(text.find_first_not_of(' '), text.size());
  const std::size_t end = std::min(text.find(' ', begin), text.size());
  const std::string word(text.substr(begin, end - begin));
  text.remove_prefix(std::min(text.find_first_not_of(' ', end), text.size()));
  return word;
}

std::optional<int> wholeNumber(std::string_view text) {
  if (text.starts_with('+')) text.remove_prefix(1);
  return ascii::number<int>(text);
}

}  // namespace market
