#include "ui/charts/indicators/security_facts.h"

#include <algorithm>
#include <cassert>
#include <cstring>
#include <ctime>

#include "formula/functions/frame/series.h"
#include "foundation/text/byte_text.h"
#include "marketdata/wire_text.h"
#include "securities/index_codes.h"
#include "securities/market_numbers.h"
#include "securities/price_cage.h"
#include "securities/server_clock.h"
#include "ui/charts/kline/model/breed.h"

namespace {

constexpr float kSharesInUnit = 10000;  // of a quote's share capital
constexpr int kCapitalOfDate = 103;     // beside `formula::data::capital`, without room for the date

// Little-endian fields at fixed offsets. Those that aren't written aren't known
// (formula/functions/frame/host_records.h).
class FactRecord {
 public:
  explicit FactRecord(std::size_t size) : m_bytes(size, '\xFF') {}

  void f32(std::size_t offset, float value) { put(offset, value); }
  // Of a company, or a limit: a quote has 0 for what it doesn't know.
  void figure(std::size_t offset, float value) {
    if (value != 0) put(offset, value);
  }
  void i32(std::size_t offset, std::int64_t value) { put(offset, std::uint32_t(value)); }
  void i16(std::size_t offset, std::int64_t value) { put(offset, std::uint16_t(value)); }
  void u8(std::size_t offset, int value) { put(offset, std::uint8_t(value)); }
  void text(std::size_t offset, std::size_t width, const QString& text) {
    const TClibStr gbk = TClibStr::FromUTF8(text.toStdString());
    gbk.view().copy(m_bytes.data() + offset, marketdata::wholeGbk(gbk, width));
  }
  // The first `count` levels of one side of the book, as far as there are any.
  template <class Number>
  void levels(std::size_t offset, const std::vector<Number>& values, std::size_t count) {
    for (std::size_t i = 0; i < std::min(count, values.size()); ++i) put(offset + i * sizeof(Number), values[i]);
  }
  // Previous close, open, high, low, last.
  void dayPrices(std::size_t offset, const EVyrSinHqInfo& quote) {
    levels(offset, std::vector{quote.closeP, quote.openP, quote.maxP, quote.minP, quote.nowP}, 5);
  }
  // Volume, that of the last trade, amount, sold at the bid, bought at the ask.
  void dayVolumes(std::size_t offset, const EVyrSinHqInfo& quote) {
    i32(offset, std::clamp<std::int64_t>(quote.volume, 0, std::numeric_limits<std::int32_t>::max()));
    i32(offset + 4, quote.nowVol);
    f32(offset + 8, quote.amount);
    i32(offset + 12, quote.inside);
    i32(offset + 16, quote.outside);
  }

  std::string take() { return std::move(m_bytes); }

 private:
  template <class Number>
  void put(std::size_t offset, Number value) {
    assert(offset + sizeof value <= m_bytes.size());
    std::memcpy(m_bytes.data() + offset, &value, sizeof value);
  }

  std::string m_bytes;
};

std::string fiveLevelRecord(const EVyrSinHqInfo& quote) {
  FactRecord record(161);
  record.dayPrices(4, quote);
  record.dayVolumes(28, quote);
  record.f32(57, quote.jjjz);
  if (quote.zsflag) {
    record.f32(61, quote.lead);
    record.levels(69, quote.buyV, 1);
    record.levels(73, quote.sellV, 1);
  } else {
    record.levels(61, quote.buyP, 5);
    record.levels(81, quote.buyV, 5);
    record.levels(101, quote.sellP, 5);
    record.levels(121, quote.sellV, 5);
  }
  record.f32(149, quote.fjj);
  record.i16(153, quote.xsflag);
  return record.take();
}

std::string shortQuoteRecord(const ChartSecurity& security, const EVyrSinHqInfo& quote) {
  FactRecord record(103);
  record.dayPrices(2, quote);
  record.dayVolumes(22, quote);
  if (quote.zsflag) {
    record.f32(47, quote.lead);
    record.levels(55, quote.buyV, 1);
    record.levels(59, quote.sellV, 1);
    record.levels(63, quote.buyP, 3);
    record.levels(75, quote.sellP, 2);
    return record.take();
  }
  const bool isBond = security.category == 2 || security.category == 3;
  const bool isFund = security.category == 6 || security.category == 17;
  if (isBond || isFund) record.f32(51, isBond ? quote.lead : quote.jjjz);
  record.levels(55, quote.buyP, 3);
  record.levels(67, quote.buyV, 3);
  record.levels(79, quote.sellP, 3);
  record.levels(91, quote.sellV, 3);
  return record.take();
}

// Four sessions, of which an unused one opens and closes at the day's end; then the start and end of the day.
void putTradingHours(FactRecord& record, std::size_t offset, const securities::TradingHours& hours) {
  if (hours.sessions.empty()) return;
  const int end = hours.sessions.back().close;
  for (std::size_t i = 0; i < 4; ++i) {
    const bool isUsed = i < hours.sessions.size();
    record.i16(offset + 4 * i, isUsed ? hours.sessions[i].open : end);
    record.i16(offset + 4 * i + 2, isUsed ? hours.sessions[i].close : end);
  }
  record.i16(offset + 16, hours.sessions.front().open);
  record.i16(offset + 18, end);
}

// Warrants, options and futures have no balance sheet: its fields hold the factors of their contracts.
void putContractFactors(FactRecord& record, const ChartSecurity& security) {
  constexpr int kOptionClass = 12, kHongKongOptions = 32;
  if (security.category == 1 || security.category == 12) {
    record.f32(181, 1);
  } else if (securities::marketClass(security.market) == kOptionClass || security.market == kHongKongOptions) {
    for (const std::size_t offset : {101u, 169u, 181u}) record.f32(offset, 1);
  }
}

std::string financeRecord(const ChartSecurity& security, const EVyrSinHqInfo& quote) {
  FactRecord record(201);
  record.text(0, 8, quote.gpname);
  record.i16(9, formula::truncated(security.volumeUnit));
  putTradingHours(record, 15, security.hours);
  record.i16(35, quote.ndelaymin);
  record.u8(40, IsQhflag(security.kind));
  record.u8(41, IsHkflag(security.kind));
  record.u8(48, IsQqflag(security.kind));
  record.figure(49, quote.ActiveCapital * kSharesInUnit);
  record.i16(59, quote.belonghy);
  record.figure(61, quote.J_zgb * kSharesInUnit);
  record.u8(68, quote.zsflag);
  // The company's equity and profit; a quote has them per share.
  record.figure(121, quote.J_jzc * quote.J_zgb * kSharesInUnit);
  record.figure(165, quote.J_jly * quote.J_zgb * kSharesInUnit);
  record.figure(193, quote.J_jzc);
  putContractFactors(record, security);
  return record.take();
}

std::string profileRecord(const ChartSecurity& security, const EVyrSinHqInfo& quote) {
  FactRecord record(200);
  record.text(8, 20, quote.gpname);
  record.i16(29, security.market);
  record.i16(31, quote.xsflag);
  record.u8(33, quote.zsflag);
  record.i16(34, quote.J_hy);
  record.i16(46, quote.J_addr);
  record.i16(58, security.category);
  record.figure(60, quote.J_syl);
  record.f32(64, quote.J_jzc);
  record.f32(68, quote.J_zgb * kSharesInUnit);
  record.f32(72, quote.ActiveCapital * kSharesInUnit);
  record.f32(76, quote.J_jly);
  record.u8(80, quote.J_HalfYearFlag);
  record.text(81, 20, quote.hyname);
  record.figure(143, quote.J_zsz);
  const float price = quote.nowP > 0.00001f ? quote.nowP : quote.closeP > 0.00001f ? quote.closeP : 0;
  record.figure(147, quote.ActiveCapital * price * kSharesInUnit);
  record.i32(151, quote.hycode.size() >= 3 ? quote.hycode.right(3).toInt() : 0);
  return record.take();
}

// The highest price to buy at and the lowest to sell at. Where and while there is no cage, the limits of the day hold.
std::string priceCageRecord(const ChartSecurity& security, const EVyrSinHqInfo& quote) {
  const auto best = [](const std::vector<float>& prices) { return prices.empty() ? 0 : prices.front(); };
  const securities::CageBoard board = securities::cageBoardOf(security.market, security.code.toStdString());
  securities::ProtectivePrices cage;
  if (board.hasCage())
    cage = securities::protectivePrices(security.market, board,
                                        {.bid = best(quote.buyP),
                                         .ask = best(quote.sellP),
                                         .last = quote.nowP,
                                         .previousClose = quote.closeP,
                                         .upperLimit = quote.fztj,
                                         .lowerLimit = quote.fdtj,
                                         .phase = quote.ksszt});
  FactRecord record(12);
  record.figure(4, cage.highestBuy > 0 ? float(cage.highestBuy) : quote.fztj);
  record.figure(8, cage.lowestSell > 0 ? float(cage.lowestSell) : quote.fdtj);
  return record.take();
}

std::string clockRecord(const EVyrSinHqInfo& quote) {
  FactRecord record(96);
  record.u8(0, quote.hqdate != securities::exchangeTime(std::time(nullptr)).date);
  for (const std::size_t offset : {5u, 90u, 94u}) record.u8(offset, 1);
  record.f32(60, 6.8f);  // yuan for a dollar and for a Hong Kong dollar
  record.f32(64, 0.88f);
  record.i16(68, 4);
  record.i32(72, quote.hqdate);
  record.i32(76, quote.hqtime);
  return record.take();
}

// yyyymmdd of a question's moment.
int dateOfMoment(std::uint64_t moment) {
  const int year = int(moment & 0xFFFF), month = int(moment >> 16 & 0xFF), day = int(moment >> 24 & 0xFF);
  return (year == 0 ? 0 : std::max(year, 1990)) * 10000 + month * 100 + day;
}

}  // namespace

bool ChartSecurity::isMainlandIndex() const { return securities::isMainland(market) && securities::isIndex(kind); }

SecurityFacts::SecurityFacts(ChartSecurity security) : m_security(std::move(security)) { writeRecords(); }

void SecurityFacts::setQuote(const EVyrSinHqInfo& quote) {
  // The quote's limits are yesterday's.
  if (m_quote.hqdate > 0 && quote.hqdate > m_quote.hqdate) m_hasBaseQuote = false;
  if (m_hasBaseQuote) {
    using Quote = EVyrSinHqInfo;
    for (float Quote::*field : {&Quote::closeP, &Quote::openP, &Quote::maxP, &Quote::minP, &Quote::nowP, &Quote::amount,
                                &Quote::lead, &Quote::faverage})
      m_quote.*field = quote.*field;
    m_quote.volume = quote.volume;
    m_quote.hqdate = quote.hqdate;
    m_quote.hqtime = quote.hqtime;
  } else {
    m_quote = quote;
  }
  writeRecords();
}

void SecurityFacts::setBaseQuote(const EVyrSinHqInfo& quote) {
  if (quote.setcode != m_security.market || quote.gpcode != m_security.code) return;
  const EVyrSinHqInfo before = std::exchange(m_quote, quote);
  m_quote.lead = before.lead;
  m_quote.faverage = before.faverage;
  m_hasBaseQuote = true;
  writeRecords();
}

void SecurityFacts::writeRecords() {
  namespace data = formula::data;
  m_records = {{data::fiveLevels, fiveLevelRecord(m_quote)},
               {data::quote, shortQuoteRecord(m_security, m_quote)},
               {data::finance, financeRecord(m_security, m_quote)},
               {data::profile, profileRecord(m_security, m_quote)},
               {data::priceCage, priceCageRecord(m_security, m_quote)},
               {data::currentTime, clockRecord(m_quote)}};
}

const std::string& SecurityFacts::record(int dataType) const {
  static const std::string none;
  const auto found = m_records.find(dataType);
  return found == m_records.end() ? none : found->second;
}

int SecurityFacts::answer(const formula::DataQuestion& question, std::span<std::byte> records) const {
  if (question.setcode != m_security.market || question.code != m_security.code.toStdString()) return 0;
  if (question.dataType == formula::data::capital || question.dataType == kCapitalOfDate)
    return answerCapital(question, records);
  const std::string& bytes = record(question.dataType);
  if (bytes.empty() || bytes.size() > records.size()) return 0;
  std::memcpy(records.data(), bytes.data(), bytes.size());
  return 1;
}

// A record a bar, ending in two floats: all shares and the tradable ones.
int SecurityFacts::answerCapital(const formula::DataQuestion& question, std::span<std::byte> records) const {
  const std::size_t size = question.dataType == kCapitalOfDate ? 8 : 12;
  std::span bars(m_shares);
  const BarShares unknown;
  if (question.dataType == kCapitalOfDate && question.last == 0) {
    const auto bar = std::ranges::find(bars, dateOfMoment(question.from), &BarShares::date);
    bars = {bar == bars.end() ? &unknown : &*bar, 1};
  }
  const std::size_t count = std::min(bars.size(), records.size() / size);
  for (std::size_t i = 0; i < count; ++i) {
    const float tradable = bars[i].tradable > 0.00001f ? bars[i].tradable : m_quote.ActiveCapital;
    const float shares[] = {m_quote.J_zgb * kSharesInUnit, tradable * kSharesInUnit};
    std::memcpy(records.data() + (i + 1) * size - sizeof shares, shares, sizeof shares);
  }
  return int(count);
}
