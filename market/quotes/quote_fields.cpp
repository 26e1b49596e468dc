/*
 * Computes the figures of a security from its tape, order book, history and fixed data, and packs
 * them into the records that the answers carry. fieldOf is the centre: it turns a QuoteField into
 * one double, with the help of the small functions above it, and the quote, its extensions and the
 * push read most of their members through it, so that a figure agrees between them. Money flow and
 * finance are worked out on their own, from the trades and from the figures per share. Prices stay
 * in units of Price and volumes in shares until security.money and lotsOf convert them. A missing
 * book, an absent trade or a zero divisor mostly ends as 0, which readers take for "no figure".
 */
#include "market/quotes/quote_fields.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "market/world/calendar.h"
#include "market/world/contract_size.h"

namespace market {

using marketdata::QuoteField;

namespace {

// Single bits, so that flagsOf can combine them with "or".
constexpr int marginFlag = 2, newlyListedFlag = 2048, suspendedFlag = 4096, haltedFlag = 8192;
// Compared with the phase of the security's stage, the same number that QuoteField::phase hands
// out.
constexpr int haltedPhase = 8;

// A base of 0 gives 0 instead of infinity or NaN, which would otherwise travel into the packets. A
// rise of 0.50 on a close of 10 gives 5.
double percent(double value, double of) { return of != 0 ? value / of * 100 : 0; }
double ratio(double value, double by) { return by != 0 ? value / by : 0; }

// The last price, or the previous close if the security hasn't traded.
double worth(World& world, const Security& security) {
  // A last price of 0 means no trade yet. Values built on this, such as market value and price to
  // earnings, therefore don't drop to 0 before the first trade.
  const Tape& tape = world.tape(security);
  return security.money(tape.last ? tape.last : security.previousClose);
}

bool isSuspended(World& world, const Security& security) {
  // The kind is tested first, so the post of an index is never asked for.
  return !isIndex(security.kind) && world.post(security).isSuspended();
}

// 0 before the first trade; a security that can't trade today shows the price of yesterday.
double lastOf(World& world, const Security& security) {
  return isSuspended(world, security) ? worth(world, security) : security.money(world.tape(security).last);
}

double riseInPercent(World& world, const Security& security) {
  // Before the first trade worth is the previous close itself, so the rise is 0.
  const double close = security.money(security.previousClose);
  return percent(worth(world, security) - close, close);
}

// Since the close of an earlier day, with dividends counted in.
double riseSince(World& world, const Security& security, std::size_t days) {
  // `days` counts past days and today comes on top: 4 gives the change over five days, 19 that
  // over twenty.
  const auto past = world.history(security).days(days);
  double rise = worth(world, security) / security.money(security.previousClose);
  // Multiplies the daily factors instead of comparing two distant closes, so each day is measured
  // against its own previous close, which is where a dividend shows. Factors of 1.01 today and
  // 1.02 and 1.00 before give 1.0302, a rise of 3.02 percent. The cast prevents a division of
  // integers.
  for (const DayBar& bar : past) rise *= double(bar.close) / bar.previousClose;
  return past.empty() ? 0 : (rise - 1) * 100;
}

std::size_t daysThisYear(const World& world) {
  // Dates are written as year, month, day: 20260105 / 10'000 is 2026. The count stops at the first
  // day of another year, which needs the latest day at the front of the list.
  const auto& days = world.pastDays();
  return std::size_t(
      std::find_if(days.begin(), days.end(), [&](int day) { return day / 10'000 != world.date() / 10'000; }) -
      days.begin());
}

// Volume a minute, against that of the five days before.
double volumeRatioOf(World& world, const Security& security) {
  const TradingDay& day = world.dayOf(security);
  const std::size_t begun = day.begun(world.second());
  const auto past = world.history(security).days(5);
  double usual = 0;
  // Divides by the days really found, so a young listing isn't measured against five. Two days of
  // 240 minutes with 480,000 and 960,000 shares give 1000 + 2000 = 3000 a minute; 90,000 shares in
  // today's first 15 minutes are 6000 a minute, a ratio of 2. Without past days the loop doesn't
  // run and ratio returns 0.
  for (const DayBar& bar : past) usual += double(bar.totals.shares) / double(past.size() * day.minutes());
  return begun ? ratio(double(world.tape(security).totals.shares) / double(begun), usual) : 0;
}

double sectorRise(World& world, const Security& security) {
  // Industry 0 means none. Otherwise the sector is itself a security of market 1, its code found
  // by addition: industry 7 is "881307". A sector that isn't listed gives 0.
  const Security* sector = security.industry ? world.find(1, std::to_string(881300 + security.industry)) : nullptr;
  return sector ? riseInPercent(world, *sector) : 0;
}

std::uint32_t flagsOf(World& world, const Security& security) {
  std::uint32_t flags = 0;
  if (security.kind == Kind::mainBoard && security.totalShares >= 2'000'000'000) flags |= marginFlag;
  if (security.isFirstDay()) flags |= newlyListedFlag;
  // Suspended goes before halted, so the two flags are never set together.
  if (isSuspended(world, security))
    flags |= suspendedFlag;
  else if (world.stage(security).phase == haltedPhase)
    flags |= haltedFlag;
  return flags;
}

// One row of one side as the reader sees it, which differs from the book's own level while an
// auction crosses. The defaults make an empty row; price and shares are still unconverted, which
// is left to the caller.
struct ShownLevel {
  Price price = 0;
  std::int64_t shares = 0;
  int orders = 0;
};

// While the orders of an auction cross, both sides show the match price; the second level shows the unmatched volume,
// without a price.
ShownLevel shownLevel(const Security& security, const OrderBook& book, Side side, std::size_t index) {
  // Crossed means that the best bid is at or above the best ask, as with a bid of 10.20 against an
  // ask of 10.00. Continuous levels would mislead here, since all matched orders get one price.
  if (book.depth(Side::sell) > 0 && book.best(Side::buy) >= book.best(Side::sell)) {
    if (index > 1) return {};
    const AuctionMatch match = book.match(security.previousClose);
    if (index == 0) return {.price = match.price, .shares = match.matched};
    // The surplus is signed: 300 puts 300 shares in the second row of the buyers and 0 in that of
    // the sellers, -300 the other way round.
    return {.shares = std::max<std::int64_t>(0, side == Side::buy ? match.unmatched : -match.unmatched)};
  }
  // A row beyond the depth is empty, so callers can ask for a fixed number of rows without
  // checking the book.
  if (index >= book.depth(side)) return {};
  const OrderBook::Level& level = book.level(side, index);
  return {level.price, level.shares, int(level.orders.size())};
}

// `direction` is 1 for those that have risen, -1 for those that have fallen.
std::ptrdiff_t movingMembers(World& world, const Security& index, int direction) {
  // The factor turns a fall into a positive number: -2 percent times -1 is 2 and counts. Unchanged
  // members, among them those without a trade or a previous close, count on neither side.
  return std::ranges::count_if(world.members(index),
                               [&](const Security* member) { return riseInPercent(world, *member) * direction > 0; });
}

// Of one side of the book.
struct Waiting {
  // Sum of price times shares in units of Price, not yet money; average does the conversion.
  double value = 0;
  std::int64_t shares = 0;

  // If one unit is 0.01, 100 shares at 1000 and 300 at 1100 make a value of 430,000, divided by
  // 400 shares 1075, which is 10.75. An empty side gives 0.
  double average(const Security& security) const { return shares ? security.money(1) * value / double(shares) : 0; }
};

Waiting waiting(const OrderBook* book, Side side, std::size_t levels = std::numeric_limits<std::size_t>::max()) {
  Waiting all;
  // The pointer is tested before the depth is read, so a security without a book simply has
  // nothing waiting. The default for `levels` is so large that the depth alone sets the end.
  for (std::size_t i = 0; book && i < std::min(book->depth(side), levels); ++i) {
    const OrderBook::Level& level = book->level(side, i);
    all.value += double(level.price) * double(level.shares);
    all.shares += level.shares;
  }
  return all;
}

double netInflow(World& world, const Security& security) {
  const Tape& tape = world.tape(security);
  // An estimate: the surplus of shares bought at the ask is valued at the day's average price, not
  // at the price of each trade. For a repurchase averageOf is 0, and so is the inflow.
  return double(tape.boughtAtAsk - tape.soldAtBid) * averageOf(security, tape.totals);
}

// Of the levels that everybody sees.
double imbalanceOf(World& world, const Security& security) {
  constexpr std::size_t shown = 5;
  const OrderBook* book = world.book(security);
  // Reads the book's own levels, not the rows of shownLevel. 600 shares bid against 200 asked give
  // 400 / 800, or 50; the result runs from -100 with asks alone to 100 with bids alone, and is 0
  // without orders.
  const auto bids = double(waiting(book, Side::buy, shown).shares);
  const auto asks = double(waiting(book, Side::sell, shown).shares);
  return percent(bids - asks, bids + asks);
}

std::int64_t openInterest(World& world, const Security& security) {
  const Tape& tape = world.tape(security);
  return hasOpenInterest(security) ? previousOpenInterest(security) + openedBy(tape.boughtAtAsk - tape.soldAtBid) : 0;
}

// New bonds, new shares and listings of the day, as the two main indexes carry them.
int newIssuesOf(const Security& security) {
  // Three counts packed into one number, three decimal digits for each: 2001 stands for no bonds,
  // two new shares and one listing.
  if (security.code == "999999") return 2 * 1000 + 1;
  return security.code == "399001" ? 1 * 1'000'000 + 1 * 1000 + 1 : 0;
}

int timeOf(World& world, const Security& security) {
  // Without a change so far the time is that of the clock, but at most 9:15: at 9:10 it shows
  // 9:10, at 10:00 still 9:15.
  const int changed = world.tape(security).changed();
  return clockDigits(changed ? changed : std::min(world.second(), atTime(9, 15)));
}

int limitStatusOf(World& world, const Security& security) {
  const PriceRange limits = dayLimits(security);
  const Price last = world.tape(security).last;
  // A highest price of 0 means that the day has no limits; without this test a security before its
  // first trade could match a limit of 0.
  if (limits.highest == 0 || last == 0) return 0;
  // Compared in units of Price, before any conversion to floating point, so equality is exact.
  return last == limits.highest ? 1 : last == limits.lowest ? 2 : 0;
}

double interestOf(const World& world, const Security& security) {
  // The field has two uses: for a repurchase it holds a number of days, for other kinds the
  // accrued interest.
  if (security.kind == Kind::repurchase) return daysOfRepurchase(security, world.date());
  return accruedInterest(security) / 100.0;
}

double fundValueOf(World& world, const Security& security) {
  // Derived from the price, a thousandth above it: 2.000 gives 2.002.
  return security.kind == Kind::fund ? worth(world, security) * 1.001 : 0;
}

// Of an index the unweighted one, of a fund the value of yesterday.
double leadOf(World& world, const Security& security) {
  if (security.kind == Kind::fund) return security.money(security.previousClose);
  const Tape& tape = world.tape(security);
  // A lead of 0 means that the tape has none yet, so the previous close stands in, as in worth.
  return isIndex(security.kind) ? security.money(tape.lead ? tape.lead : security.previousClose) : 0;
}

double marketValue(World& world, const Security& security) {
  return worth(world, security) * double(security.totalShares);
}

// Of a sector that of all its members.
double turnoverOf(World& world, const Security& security) {
  double traded = 0, tradable = 0;
  // A single security becomes a list of one, so both cases share the loop. Traded and tradable
  // shares are summed before the division, which weighs members by size: 10 of 100 and 0 of 300
  // give 2.5 percent, not the mean of 5.
  for (const Security* one : security.kind == Kind::sector ? world.members(security) : std::vector{&security}) {
    traded += double(world.tape(*one).totals.shares);
    tradable += double(one->floatShares);
  }
  return percent(traded, tradable);
}

double speedOf(World& world, const Security& security) {
  // The change over the last 300 seconds; if there was no price then, the speed is 0.
  const Price before = world.tape(security).priceBefore(world.second() - 300);
  return before ? percent(worth(world, security) - security.money(before), security.money(before)) : 0;
}

// Of a repurchase, whose money doesn't hold its rates; as its minutes tell it.
double averageRate(World& world, const Security& security) {
  double rates = 0;
  std::int64_t before = 0;
  for (const TapeMinute& minute : world.tape(security).minutes(world.dayOf(security).begun(world.second()))) {
    // Minute totals run on from the start of the day, so the difference to the minute before is
    // the volume of this one. A rate of 1.50 with a total of 100, then 1.80 with 400, gives (150 +
    // 540) / 400 = 1.725. After the loop `before` is the whole volume.
    rates += security.money(minute.last) * double(minute.totals.shares - before);
    before = minute.totals.shares;
  }
  return ratio(rates, double(before));
}

double averageNow(World& world, const Security& security) {
  // Has to be caught before averageOf, which returns 0 for a repurchase.
  if (security.kind == Kind::repurchase) return averageRate(world, security);
  return isIndex(security.kind) ? leadOf(world, security) : averageOf(security, world.tape(security).totals);
}

// Of the options, which all end in March.
int nextExpiry(int today) {
  // Builds the 25th of March of this year as a number: 20260210 gives 20260325, while 20260401 is
  // past it and gives 20270325. The day itself still counts.
  const int thisYears = today / 10'000 * 10'000 + 325;
  return today <= thisYears ? thisYears : thisYears + 10'000;
}

// The latest trade is at the back; the test for an empty list must come first, since back() needs
// an element.
int sideOf(const Tape& tape) { return int(tape.trades().empty() ? TradeSide::neither : tape.trades().back().side); }

std::int64_t lastVolume(World& world, const Security& security) {
  const auto& trades = world.tape(security).trades();
  if (trades.empty()) return 0;
  // An index reports its shares as they are, other kinds in lots.
  return isIndex(security.kind) ? trades.back().shares : lotsOf(security, trades.back().shares);
}

}  // namespace

bool hasOpenInterest(const Security& security) {
  return security.kind == Kind::future || security.kind == Kind::indexFuture || security.kind == Kind::option;
}

std::int64_t previousOpenInterest(const Security& security) {
  // No stored figure but one computed from the previous close, so repeated calls agree: a close of
  // 1000 units gives 37,000. The factor is 64 bits wide so that the product is too.
  return hasOpenInterest(security) ? security.previousClose * std::int64_t{37} : 0;
}

std::int64_t minuteVolumeOf(const Security& security, const Totals& totals) {
  // For an index the volume is the amount of money divided by 100, without the fraction.
  return isIndex(security.kind) ? std::int64_t(totals.amount / 100) : lotsOf(security, totals.shares);
}

double averageOf(const Security& security, const Totals& totals) {
  if (security.kind == Kind::repurchase) return 0;
  // Amount divided by shares and contract size: 1,200,000 for one contract of size 300 is a price
  // of 4000. Without trades the divisor is 0 and so is the result.
  return ratio(totals.amount, double(totals.shares) * contractSize(security));
}

marketdata::Quote quoteOf(World& world, const Security& security) {
  const auto field = [&](QuoteField name) { return fieldOf(world, security, name); };
  const auto price = [&](QuoteField name) { return float(field(name)); };
  const auto count = [&](QuoteField name) { return std::int64_t(field(name)); };
  const Tape& tape = world.tape(security);
  const OrderBook* book = world.book(security);
  // Takes in the whole depth of the book, unlike the rows of levelsOf, which end at ten.
  const Waiting bids = waiting(book, Side::buy), asks = waiting(book, Side::sell);
  const Stage stage = world.stage(security).stage;
  const bool auction = stage == Stage::openingAuction || stage == Stage::closingAuction;
  // Open interest comes straight from its function, because the field of that name also adds the
  // new issues of the two main indexes. During an auction averageBid carries the match price
  // instead of an average, while averageAsk remains one. oddShares is what lots can't express:
  // 1250 shares with a unit of 100 leave 50.
  return {.date = world.date(),
          .time = timeOf(world, security),
          .snapshot = tape.snapshot(),
          .previousClose = price(QuoteField::previousClose),
          .open = price(QuoteField::open),
          .high = price(QuoteField::high),
          .low = price(QuoteField::low),
          .last = price(QuoteField::last),
          .lead = price(QuoteField::lead),
          .volume = count(QuoteField::volume),
          .amount = price(QuoteField::amount),
          .soldAtBid = count(QuoteField::soldAtBid),
          .boughtAtAsk = count(QuoteField::boughtAtAsk),
          .side = sideOf(tape),
          .oddShares = int(tape.totals.shares % security.unit),
          .interest = price(QuoteField::interest),
          .indicativeFundValue = price(QuoteField::indicativeFundValue),
          .previousOpenInterest = count(QuoteField::previousOpenInterest),
          .openInterest = openInterest(world, security),
          .settlement = price(QuoteField::settlement),
          .trades = int(tape.trades().size()),
          .volumeRatio = price(QuoteField::volumeRatio),
          .turnoverRate = price(QuoteField::turnoverRate),
          .average = price(QuoteField::average),
          .averageBid = float(auction && book ? security.money(book->match(security.previousClose).price)
                                              : bids.average(security)),
          .averageAsk = float(asks.average(security)),
          .allBids = std::int32_t(lotsOf(security, bids.shares)),
          .allAsks = std::int32_t(lotsOf(security, asks.shares)),
          .afterHoursVolume = float(tape.afterHoursShares)};
}

marketdata::ExtendedQuote extendedOf(World& world, const Security& security) {
  const auto field = [&](QuoteField name) { return float(fieldOf(world, security, name)); };
  // The dividend is 30 percent of the earnings per share, with losses counted as 0: 0.50 gives
  // 0.15, -0.50 gives 0.
  return {.upperLimit = field(QuoteField::upperLimit),
          .lowerLimit = field(QuoteField::lowerLimit),
          .totalCapital = field(QuoteField::totalCapital),
          .floatCapital = field(QuoteField::floatCapital),
          .earningsPerShare = field(QuoteField::earningsPerShare),
          .netAssetsPerShare = field(QuoteField::netAssetsPerShare),
          .dividendPerShare = float(std::max(security.earningsPerShare, 0.0) * 0.3),
          .totalValue = field(QuoteField::totalValue),
          .priceEarnings = field(QuoteField::priceEarnings),
          .region = security.region,
          .industry = security.industry,
          .industryChange = field(QuoteField::industryChange),
          .notices = int(field(QuoteField::notices))};
}

marketdata::MoneyFlow moneyFlowOf(World& world, const Security& security) {
  // Shares of the amount in percent: bought and sold by small, middle, large and very large orders.
  const Tape& tape = world.tape(security);
  // The mean size of a trade, the measure for the groups below. The 1 merely avoids a division by
  // zero; without trades it isn't used.
  const double middle = tape.trades().empty() ? 1 : double(tape.totals.shares) / double(tape.trades().size());
  std::array<double, 16> amounts{};
  for (const Trade& trade : tape.trades()) {
    const double size = double(trade.shares) / middle;
    // The limits are multiples of the mean. With a mean of 1000 shares, 900 is small, 2000 middle,
    // 5000 large and 8000 already very large.
    const std::size_t group = size < 1 ? 0 : size < 3 ? 1 : size < 8 ? 2 : 3;
    // Four slots to a group: bought, sold, neither, and a fourth that stays 0. A large sale lands
    // in 2 * 4 + 1 = 9. Shares are added, not money, which is why the division below is by the
    // day's shares.
    amounts[group * 4 + (trade.side == TradeSide::bought ? 0
                         : trade.side == TradeSide::sold ? 1
                                                         : 2)] += double(trade.shares);
  }
  marketdata::MoneyFlow flow;
  flow.today = {.amount = float(tape.totals.amount),
                .change = float(riseInPercent(world, security)),
                .turnoverRate = float(turnoverOf(world, security))};
  for (std::size_t i = 0; i < amounts.size(); ++i)
    flow.today.shares[i] = std::int16_t(percent(amounts[i], double(tape.totals.shares)));
  // Copy only once today is complete: amount and turnover rate start from today's values and get
  // the four days before added, while the change is replaced by the compounded one.
  flow.fiveDays = flow.today;
  flow.fiveDays.change = float(riseSince(world, security, 4));
  for (const DayBar& bar : world.history(security).days(4)) {
    flow.fiveDays.amount += float(bar.totals.amount);
    // Each day is measured against the float it had then, so a later change of capital doesn't
    // distort older days.
    flow.fiveDays.turnoverRate += float(percent(double(bar.totals.shares), double(bar.floatShares)));
  }
  return flow;
}

marketdata::Finance financeOf(const Security& security) {
  const double shares = double(security.totalShares), assets = security.netAssetsPerShare * shares;
  const double profit = security.earningsPerShare * shares;
  marketdata::Finance finance;
  // Capital is given in units of ten thousand shares: 500,000,000 shares become 50,000.
  finance.floatCapital = float(double(security.floatShares) / 10'000);
  finance.totalCapital = float(shares / 10'000);
  finance.region = security.region;
  finance.industry = security.industry;
  finance.listingDate = security.listingDate;
  finance.earningsPerShare = float(security.earningsPerShare);
  finance.netAssetsPerShare = float(security.netAssetsPerShare);
  // Kinds other than shares stop here and keep the defaults for the balance sheet and the results
  // below.
  if (!isShare(security.kind)) return finance;
  finance.reportDate = security.listingDate ? 2025'12'31 : 0;
  finance.holders = float(security.holders);
  // The balance sheet is made of fixed portions of the net assets, so its items keep their
  // proportions whatever the size of the company.
  finance.netAssets = float(assets);
  finance.totalAssets = float(assets * 1.8);
  finance.currentAssets = float(assets * 0.9);
  finance.fixedAssets = float(assets * 0.6);
  finance.intangibles = float(assets * 0.1);
  finance.currentDebts = float(assets * 0.5);
  finance.longDebts = float(assets * 0.3);
  finance.reserve = float(assets * 0.4);
  finance.undistributedProfit = float(assets * 0.3);
  // The absolute value keeps revenue positive in a year of losses.
  finance.revenue = float(std::abs(profit) * 9);
  // Chosen so that revenue less cost is the operating profit. A profit of 100 gives 900 - 780 =
  // 120, a loss of 100 gives 900 - 1020 = -120.
  finance.cost = float(std::abs(profit) * 9 - profit * 1.2);
  finance.receivables = float(std::abs(profit) * 2);
  finance.stock = float(std::abs(profit) * 1.5);
  finance.operatingProfit = finance.totalProfit = float(profit * 1.2);
  finance.investmentIncome = float(profit * 0.05);
  finance.operatingCashFlow = float(profit * 1.1);
  finance.cashFlow = float(profit * 0.2);
  finance.profitAfterTax = finance.netProfit = float(profit);
  return finance;
}

marketdata::MoreFigures moreOf(World& world, const Security& security) {
  // Stays a double, unlike the helper in extendedOf: an expiry such as 20260325 has more digits
  // than a float holds exactly, and would come out as another date.
  const auto field = [&](QuoteField name) { return fieldOf(world, security, name); };
  marketdata::MoreFigures more;
  more.lastVolume = int(field(QuoteField::lastVolume));
  more.riseSpeed = float(field(QuoteField::riseSpeed));
  more.flags = std::uint32_t(field(QuoteField::flags));
  more.specialType = std::uint32_t(field(QuoteField::specialType));
  more.specialStatus = std::uint32_t(field(QuoteField::specialStatus));
  more.netInflow = float(field(QuoteField::netInflow));
  more.netInflowRatio = float(field(QuoteField::netInflowRatio));
  more.orderImbalance = float(field(QuoteField::orderImbalance));
  more.change20Days = float(field(QuoteField::change20Days));
  more.changeThisYear = float(field(QuoteField::changeThisYear));
  more.priceToBook = float(field(QuoteField::priceToBook));
  more.staticPriceEarnings = float(field(QuoteField::staticPriceEarnings));
  more.trailingPriceEarnings = float(field(QuoteField::trailingPriceEarnings));
  more.strike = float(field(QuoteField::strike));
  more.expiry = std::uint32_t(field(QuoteField::expiry));
  more.underlying = std::uint32_t(field(QuoteField::underlying));
  return more;
}

marketdata::QuoteTrailer trailerOf(World& world, const Security& security) {
  // The qualified name calls the conversion of the marketdata library. What the quote doesn't
  // bring along, such as name and decimals, is set afterwards from the security.
  marketdata::QuoteTrailer trailer = marketdata::trailerOf(quoteOf(world, security));
  trailer.name = security.name;
  trailer.decimals = security.decimals;
  trailer.index = isIndex(security.kind);
  trailer.industry = security.industry;
  return trailer;
}

marketdata::QuotePush pushOf(World& world, const Security& security, int levels) {
  const auto price = [&](QuoteField name) { return float(fieldOf(world, security, name)); };
  const Tape& tape = world.tape(security);
  // As in quoteOf, the open interest goes around fieldOf and so leaves out the new issues. The
  // number of levels is passed on as it came; levelsOf limits it.
  return {.security = {security.market, security.code},
          .time = timeOf(world, security),
          .snapshot = tape.snapshot(),
          .previousClose = price(QuoteField::previousClose),
          .open = price(QuoteField::open),
          .high = price(QuoteField::high),
          .low = price(QuoteField::low),
          .last = price(QuoteField::last),
          .lead = price(QuoteField::lead),
          .volume = lotsOf(security, tape.totals.shares),
          .oddShares = int(tape.totals.shares % security.unit),
          .amount = price(QuoteField::amount),
          .openInterest = openInterest(world, security),
          .indicativeFundValue = price(QuoteField::indicativeFundValue),
          .side = sideOf(tape),
          .afterHoursVolume = float(tape.afterHoursShares),
          .levels = levelsOf(world, security, levels)};
}

std::vector<MmpInfo> levelsOf(World& world, const Security& security, int count) {
  const OrderBook* book = world.book(security);
  // An empty list, not rows of zeros, tells that there is no book to show.
  if (!book || security.kind == Kind::currency) return {};
  // Clamped before the cast, since a negative count would become a huge size: -3 gives no rows, 50
  // gives ten. Rows beyond the depth are there but hold zeros.
  std::vector<MmpInfo> levels(std::size_t(std::clamp(count, 0, 10)));
  for (std::size_t i = 0; i < levels.size(); ++i) {
    // Both sides go through shownLevel, so a crossed auction shows its match here just as in the
    // bid and ask fields.
    const ShownLevel bid = shownLevel(security, *book, Side::buy, i), ask = shownLevel(security, *book, Side::sell, i);
    levels[i].buyp = float(security.money(bid.price));
    levels[i].buyv = std::uint64_t(lotsOf(security, bid.shares));
    levels[i].buyseatnum = bid.orders;
    levels[i].sellp = float(security.money(ask.price));
    levels[i].sellv = std::uint64_t(lotsOf(security, ask.shares));
    levels[i].sellseatnum = ask.orders;
  }
  return levels;
}

double fieldOf(World& world, const Security& security, QuoteField field) {
  const Tape& tape = world.tape(security);
  const OrderBook* book = world.book(security);
  // Null without a book, hence the test; the price is that of the first shown row, which in a
  // crossed auction is the match price for both sides.
  const auto best = [&](Side side) { return book ? security.money(shownLevel(security, *book, side, 0).price) : 0; };
  // An index has no orders: it counts its rising and its falling members there.
  const auto bestLots = [&](Side side) {
    // Taken for whatever has no book: the bid side gets the members that have risen, the ask side
    // those that have fallen.
    if (!book) return double(movingMembers(world, security, side == Side::buy ? 1 : -1));
    return double(lotsOf(security, shownLevel(security, *book, side, 0).shares));
  };
  // The helpers don't call back into fieldOf, so a case can use them without a risk of recursion.
  // A value that no case names ends at the final 0.
  switch (field) {
    case QuoteField::previousClose: return security.money(security.previousClose);
    case QuoteField::open: return security.money(tape.open);
    case QuoteField::high: return security.money(tape.high);
    case QuoteField::low: return security.money(tape.low);
    case QuoteField::last: return lastOf(world, security);
    case QuoteField::volume: return double(lotsOf(security, tape.totals.shares));
    case QuoteField::volumeRatio: return volumeRatioOf(world, security);
    case QuoteField::amount: return tape.totals.amount;
    case QuoteField::soldAtBid: return double(lotsOf(security, tape.soldAtBid));
    case QuoteField::boughtAtAsk: return double(lotsOf(security, tape.boughtAtAsk));
    // In units of ten thousand shares, while the total value below is in money and uses the full
    // number.
    case QuoteField::totalCapital: return double(security.totalShares) / 10'000;
    case QuoteField::floatCapital: return double(security.floatShares) / 10'000;
    case QuoteField::earningsPerShare: return security.earningsPerShare;
    case QuoteField::netAssetsPerShare: return security.netAssetsPerShare;
    case QuoteField::lead: return leadOf(world, security);
    case QuoteField::totalValue: return marketValue(world, security);
    case QuoteField::priceEarnings:
    case QuoteField::trailingPriceEarnings: return ratio(worth(world, security), security.earningsPerShare);
    case QuoteField::staticPriceEarnings: return ratio(worth(world, security), security.earningsPerShare * 0.95);
    case QuoteField::bid: return best(Side::buy);
    case QuoteField::ask: return best(Side::sell);
    case QuoteField::date: return world.date();
    case QuoteField::time: return timeOf(world, security);
    case QuoteField::previousOpenInterest: return double(previousOpenInterest(security));
    // The two indexes with new issues have no open interest of their own, so for them the sum is
    // just the packed number.
    case QuoteField::openInterest: return double(openInterest(world, security)) + newIssuesOf(security);
    case QuoteField::settlement: return hasOpenInterest(security) ? averageNow(world, security) : 0;
    case QuoteField::bidVolume: return bestLots(Side::buy);
    case QuoteField::askVolume: return bestLots(Side::sell);
    case QuoteField::lastVolume: return double(lastVolume(world, security));
    case QuoteField::turnoverRate: return turnoverOf(world, security);
    case QuoteField::industry: return security.industry;
    case QuoteField::industryChange: return sectorRise(world, security);
    case QuoteField::flags: return flagsOf(world, security);
    case QuoteField::decimals: return security.decimals;
    case QuoteField::upperLimit: return security.money(dayLimits(security).highest);
    case QuoteField::lowerLimit: return security.money(dayLimits(security).lowest);
    case QuoteField::notices: return isShare(security.kind) ? 2 : 0;
    case QuoteField::interest: return interestOf(world, security);
    case QuoteField::riseSpeed: return speedOf(world, security);
    case QuoteField::average: return averageNow(world, security);
    case QuoteField::indicativeFundValue: return fundValueOf(world, security);
    case QuoteField::netInflow: return netInflow(world, security);
    case QuoteField::specialType: return security.kind == Kind::equitiesExchange ? 6 : 0;
    case QuoteField::specialStatus: return security.kind == Kind::equitiesExchange ? 1 : 0;
    case QuoteField::afterHoursVolume: return double(tape.afterHoursShares);
    // The last digit of the code picks one of three strikes: 1 gives 2.8, 2 gives 2.9, 3 gives
    // 3.0, and 4 starts again at 2.8. The code must not be empty.
    case QuoteField::strike: return security.kind == Kind::option ? 2.8 + (security.code.back() - '1') % 3 * 0.1 : 0;
    case QuoteField::expiry: return security.kind == Kind::option ? nextExpiry(world.date()) : 0;
    case QuoteField::underlying: return security.kind == Kind::option ? 1'510050 : 0;  // market, then code
    case QuoteField::priceToBook: return ratio(worth(world, security), security.netAssetsPerShare);
    // The estimated inflow as a percentage of the day's amount; 0 as long as nothing was traded.
    case QuoteField::netInflowRatio: return percent(netInflow(world, security), tape.totals.amount);
    case QuoteField::orderImbalance: return imbalanceOf(world, security);
    case QuoteField::phase: return world.stage(security).phase;
    case QuoteField::change20Days: return riseSince(world, security, 19);
    case QuoteField::changeThisYear: return riseSince(world, security, daysThisYear(world));
    case QuoteField::limitStatus: return limitStatusOf(world, security);
    case QuoteField::delayMinutes:
    case QuoteField::limitStatus2: return 0;
  }
  return 0;
}

}  // namespace market
