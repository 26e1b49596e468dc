// The quote of one security at one moment, as panels, charts, formulas and order tickets share it.
// A plain value: copies are copies. A price of 0 isn't known.
#pragma once

#include <QMetaType>
#include <QString>
#include <cstdint>
#include <optional>
#include <vector>

#include "marketdata/base_quote.h"
#include "marketdata/quote_blocks.h"
#include "securities/security_kinds.h"

struct Notice;

// The bits of `EVyrSinHqInfo::zqflag`.
enum class QuoteFlag : std::int32_t {
  margin = 0x2,
  connect = 0x4 | 0x8,  // can be traded from across the border
  recentlyListed = 0x100,
  connectSecurity = 0x200,
  connectInstitutionalSecurity = 0x400,
  newlyListed = 0x800,
  suspended = 0x1000,
  halted = 0x2000,
  hasGdr = 0x4000,
};

struct EVyrSinHqInfo {
  // Identity.
  std::int32_t setcode = -1;  // market; -1: no security
  QString gpcode{}, gpname{};
  bool zsflag = false;           // an index
  std::int16_t stocktype = 0;    // category of the formula engine; this and the next two are set by the charts
  std::int16_t bigmarket = 100;  // `securities::marketClass`; 100: not classified yet
  float stocktypeunit = 100;     // shares in one unit of volume
  std::int64_t nmsgs = 100;      // shares in a board lot
  std::int32_t xsflag = 2;       // decimals of the prices, 0 to 6
  std::int32_t dataPreMac = 0;   // the same for the charts' labels; equal to `xsflag` once filled

  // Time.
  std::int32_t hqdate = 0, hqtime = 0;  // YYYYMMDD, HHMMSS
  std::int64_t ndelaymin = 0;           // minutes by which the quote lags

  // Prices.
  float closeP = 0;  // previous close
  float openP = 0, maxP = 0, minP = 0, nowP = 0;
  float zaf = 0;                                   // change in percent; filled by the lists only
  float fzangs = 0;                                // rise speed in percent
  float fjj = 0;                                   // average price, from the base quote
  float faverage = 0;                              // average price, from a chart's answer
  float lead = 0;                                  // leading indicator of an index, from a chart's answer
  float jjjz = 0;                                  // net value of a fund
  float fiopv = 0;                                 // indicative value of a fund unit
  float clearPrice = 0;                            // settlement
  float fztj = 0, fdtj = 0;                        // limit up, limit down
  float zkts = 5;                                  // repurchase: days the money is held; bond: accrued interest
  float zad = 0, zef = 0, ghjg = 0, exchange = 0;  // no answer fills these

  // Volumes.
  std::int64_t volume = 0;
  std::uint32_t nowVol = 0;               // of the last trade
  std::uint32_t inside = 0, outside = 0;  // sold at the bid, bought at the ask
  float amount = 0;
  float hsl = 0;      // turnover rate in percent
  float liangbi = 0;  // volume ratio
  float wb = 0;       // order imbalance in percent
  float fphvol = 0;   // after hours, in shares
  std::int32_t preVolInstock = 0;
  std::uint32_t volInstock = 0;  // open interest

  // The best levels first, five at most. The base quote carries one; of an index, the numbers of rising and falling
  // members stand in place of the volumes.
  std::vector<float> buyP{}, sellP{};
  std::vector<std::uint32_t> buyV{}, sellV{};

  // Finance.
  float J_zgb = 0, ActiveCapital = 0;             // all shares and tradable ones, in 10,000
  float J_jly = 0, J_jzc = 0;                     // earnings and net assets per share
  float J_zsz = 0;                                // market value
  float J_syl = 0, J_syl_sta = 0, J_syl_tim = 0;  // price to earnings: dynamic, static, trailing
  float zs_sjl_ttm = 0;                           // price to book, trailing
  std::int8_t J_HalfYearFlag = 0;                 // report period; no answer fills this and the next two
  std::int16_t J_addr = 0, J_hy = 0;              // region, industry

  // Industry.
  std::int32_t belonghy = 0;
  float hyzaf = 0;  // its change in percent
  QString hyname{}, hycode{};

  // Status.
  std::int32_t zqflag = 0;  // `QuoteFlag`s
  std::uint32_t dspectype = 0, dspecstatus = 0;
  std::int32_t ksszt = 0;  // trading phase; 0: none

  // Options.
  float qq_xqj = 0;  // strike
  std::uint32_t qq_expiredate = 0;
  std::uint32_t qq_bddm = 0;  // the underlying: its market, then six digits of code

  // The indexes laid over the K-line chart and the trend chart.
  std::int32_t zssetcode_fxt = -1, zssetcode_zst = -1;
  QString zscode_fxt{}, zsname_fxt{}, zscode_zst{}, zsname_zst{};

  bool has(QuoteFlag flag) const { return (zqflag & static_cast<std::int32_t>(flag)) != 0; }
  // The price that colours the others: the previous close, for a new share without one the last price, else 0.
  float referencePrice() const;
  EVyrSinHqInfo deepCopy() const { return *this; }

  friend bool operator==(const EVyrSinHqInfo&, const EVyrSinHqInfo&) = default;
};
Q_DECLARE_METATYPE(EVyrSinHqInfo)

// Takes over a row of a base-quote answer that carries `fields`. What it doesn't carry stays as it is, except for
// special type and status, after-hours volume, expiry and underlying, which become 0. Previous close, open, high, low
// and last are rounded to the decimals. Market, code and name are those of the row: a caller that sent another market
// than it shows sets `setcode` afterwards. `kind` decides `zsflag`.
void takeBaseQuote(EVyrSinHqInfo& quote, const marketdata::QuoteRow& row, marketdata::QuoteFields fields,
                   securities::Kind kind);

// The quote that follows the bars, minutes or trades of an answer, which leaves it to the caller to name the security.
EVyrSinHqInfo snapshotOf(const marketdata::QuoteTrailer& trailer, int market, const QString& code, const QString& name);

// Posted with every answer (base_quote_feed.h), also when prices don't move.
// Compare it with the last one before computing anything anew.
inline constexpr char kBaseQuoteNotice[] = "MSG_BASEHQ";
void postBaseQuote(const EVyrSinHqInfo& quote);
std::optional<EVyrSinHqInfo> baseQuoteOf(const Notice& notice);
