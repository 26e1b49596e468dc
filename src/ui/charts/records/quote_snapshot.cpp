/*
 * Fills the shared quote from two sources: `takeBaseQuote` merges a base-quote row into an
 * existing quote, and `snapshotOf` builds a new one from the trailer of a chart's answer. In the
 * first, `RowFields` decides for each field whether the answer carries it, and the prices are
 * rounded once the decimals are known. `postBaseQuote` and `baseQuoteOf` are the two ends of the
 * notice that spreads the result.
 */
#include "ui/charts/records/quote_snapshot.h"

#include <cmath>
#include <type_traits>

#include "platform/base/notifications.h"
#include "securities/index_codes.h"

namespace {

using marketdata::QuoteField;

constexpr char kQuoteKey[] = "QUOTE";

// Copies the fields of a row that its answer carries.
class RowFields {
 public:
  // Holds a reference to the row, so it must not outlive it; `takeBaseQuote` uses it only within
  // its own call.
  RowFields(const marketdata::QuoteRow& row, marketdata::QuoteFields fields) : m_row(row), m_fields(fields) {}

  // A field that the answer lacks leaves the target alone, so an earlier value survives a partial
  // answer. Integers are rounded, not truncated: 2.9999 becomes 3.
  template <class Number>
  void take(QuoteField field, Number& target) const {
    if (!m_fields.has(field)) return;
    if constexpr (std::is_floating_point_v<Number>)
      target = static_cast<Number>(m_row.value(field));
    else  // an integer on the wire; unsigned 32-bit values wrap into a signed member
      target = static_cast<Number>(std::llround(m_row.value(field)));
  }

  // Chosen over the general template for vectors, as it is the more specialised one. A carried
  // field cuts the list to the one best level, even if it held five; an absent one leaves all
  // levels.
  template <class Number>
  void take(QuoteField field, std::vector<Number>& levels) const {
    if (!m_fields.has(field)) return;
    levels.resize(1);
    take(field, levels.front());
  }

  // For values that must not linger from an earlier answer: the target is 0 unless this answer
  // carries the field.
  template <class Number>
  void takeOrClear(QuoteField field, Number& target) const {
    target = 0;
    take(field, target);
  }

 private:
  const marketdata::QuoteRow& m_row;
  marketdata::QuoteFields m_fields;
};

// Two fields land elsewhere than in `snapshotOf`: `lead` goes to `jjjz` here but to `lead` there,
// and `average` to `fjj` here but to `faverage` there. Code that reads them has to know which
// answer filled the quote.
void takePrices(EVyrSinHqInfo& quote, const RowFields& row) {
  row.take(QuoteField::previousClose, quote.closeP);
  row.take(QuoteField::open, quote.openP);
  row.take(QuoteField::high, quote.maxP);
  row.take(QuoteField::low, quote.minP);
  row.take(QuoteField::last, quote.nowP);
  row.take(QuoteField::lead, quote.jjjz);
  row.take(QuoteField::bid, quote.buyP);
  row.take(QuoteField::ask, quote.sellP);
  row.take(QuoteField::settlement, quote.clearPrice);
  row.take(QuoteField::upperLimit, quote.fztj);
  row.take(QuoteField::lowerLimit, quote.fdtj);
  row.take(QuoteField::interest, quote.zkts);
  row.take(QuoteField::riseSpeed, quote.fzangs);
  row.take(QuoteField::average, quote.fjj);
  row.take(QuoteField::indicativeFundValue, quote.fiopv);
  row.take(QuoteField::strike, quote.qq_xqj);
}

// After-hours volume is the exception here: it falls back to 0 when absent, while the other
// volumes keep their old values.
void takeVolumes(EVyrSinHqInfo& quote, const RowFields& row) {
  row.take(QuoteField::volume, quote.volume);
  row.take(QuoteField::volumeRatio, quote.liangbi);
  row.take(QuoteField::amount, quote.amount);
  row.take(QuoteField::soldAtBid, quote.inside);
  row.take(QuoteField::boughtAtAsk, quote.outside);
  row.take(QuoteField::previousOpenInterest, quote.preVolInstock);
  row.take(QuoteField::openInterest, quote.volInstock);
  row.take(QuoteField::bidVolume, quote.buyV);
  row.take(QuoteField::askVolume, quote.sellV);
  row.take(QuoteField::lastVolume, quote.nowVol);
  row.take(QuoteField::turnoverRate, quote.hsl);
  row.take(QuoteField::orderImbalance, quote.wb);
  row.takeOrClear(QuoteField::afterHoursVolume, quote.fphvol);
}

// Only the number of the industry comes with the row; its name and code are looked up by the
// caller.
void takeFinance(EVyrSinHqInfo& quote, const RowFields& row) {
  row.take(QuoteField::totalCapital, quote.J_zgb);
  row.take(QuoteField::floatCapital, quote.ActiveCapital);
  row.take(QuoteField::earningsPerShare, quote.J_jly);
  row.take(QuoteField::netAssetsPerShare, quote.J_jzc);
  row.take(QuoteField::totalValue, quote.J_zsz);
  row.take(QuoteField::priceEarnings, quote.J_syl);
  row.take(QuoteField::staticPriceEarnings, quote.J_syl_sta);
  row.take(QuoteField::trailingPriceEarnings, quote.J_syl_tim);
  row.take(QuoteField::priceToBook, quote.zs_sjl_ttm);
  row.take(QuoteField::industry, quote.belonghy);
  row.take(QuoteField::industryChange, quote.hyzaf);
}

// The last four are cleared when absent, so a quote that is filled again doesn't keep an old
// special status or the expiry of another answer.
void takeStatus(EVyrSinHqInfo& quote, const RowFields& row) {
  row.take(QuoteField::date, quote.hqdate);
  row.take(QuoteField::time, quote.hqtime);
  row.take(QuoteField::delayMinutes, quote.ndelaymin);
  row.take(QuoteField::notices, quote.nmsgs);
  row.take(QuoteField::flags, quote.zqflag);
  row.take(QuoteField::phase, quote.ksszt);
  row.takeOrClear(QuoteField::specialType, quote.dspectype);
  row.takeOrClear(QuoteField::specialStatus, quote.dspecstatus);
  row.takeOrClear(QuoteField::expiry, quote.qq_expiredate);
  row.takeOrClear(QuoteField::underlying, quote.qq_bddm);
}

}  // namespace

float EVyrSinHqInfo::referencePrice() const {
  // Builds a quote of just these two prices, so that the rule for the reference price stays in one
  // place, `marketdata::Quote`.
  return marketdata::Quote{.previousClose = closeP, .last = nowP}.reference();
}

void takeBaseQuote(EVyrSinHqInfo& quote, const marketdata::QuoteRow& row, marketdata::QuoteFields fields,
                   securities::Kind kind) {
  quote.setcode = row.security.market;
  quote.gpcode = QString::fromStdString(row.security.code);
  quote.gpname = QString::fromStdString(row.name);
  quote.zsflag = securities::isIndex(kind);
  // Has to come before the rounding below, which uses `xsflag`. If the answer has no decimals, the
  // earlier value applies, 2 in a fresh quote.
  if (fields.has(QuoteField::decimals)) quote.xsflag = quote.dataPreMac = row.decimals();

  const RowFields carried(row, fields);
  takePrices(quote, carried);
  takeVolumes(quote, carried);
  takeFinance(quote, carried);
  takeStatus(quote, carried);
  // Rounding through text gives the float nearest to the displayed price: with 2 decimals 10.126
  // becomes the same float as a typed 10.13, so equal displays compare equal. It covers these five
  // prices whether or not this answer carried them.
  for (float* price : {&quote.closeP, &quote.openP, &quote.maxP, &quote.minP, &quote.nowP})
    *price = QString::number(*price, 'f', quote.xsflag).toFloat();
}

EVyrSinHqInfo snapshotOf(const marketdata::QuoteTrailer& trailer, int market, const QString& code,
                         const QString& name) {
  // Computed once, so that `xsflag` and `dataPreMac` agree.
  const int decimals = marketdata::priceDecimals(trailer.decimals);
  // Members that aren't named keep their defaults: the lists of best levels are empty, and
  // `bigmarket` stays at 100, not classified.
  return {.setcode = market,
          .gpcode = code,
          .gpname = name,
          .zsflag = trailer.index,
          .xsflag = decimals,
          .dataPreMac = decimals,
          .hqdate = trailer.date,
          .hqtime = trailer.time,
          .closeP = trailer.previousClose,
          .openP = trailer.open,
          .maxP = trailer.high,
          .minP = trailer.low,
          .nowP = trailer.last,
          .faverage = trailer.average,
          .lead = trailer.lead,
          .clearPrice = trailer.settlement,
          .volume = trailer.volume,
          .amount = trailer.amount,
          .hsl = trailer.turnoverRate,
          .preVolInstock = static_cast<std::int32_t>(trailer.previousOpenInterest),
          .volInstock = static_cast<std::uint32_t>(trailer.openInterest),
          .belonghy = trailer.industry};
}

void postBaseQuote(const EVyrSinHqInfo& quote) {
  // The notice carries its own copy of the quote, so the caller may change or drop the original.
  NotificationCenter::shared().post(kBaseQuoteNotice, nullptr, {{kQuoteKey, QVariant::fromValue(quote)}});
}

std::optional<EVyrSinHqInfo> baseQuoteOf(const Notice& notice) {
  const QVariant quote = notice.userInfo.value(kQuoteKey);
  // A notice without the key, or with another type, ends here. Without this test `value` would
  // return a default quote that looks like an answer with market -1.
  if (quote.metaType() != QMetaType::fromType<EVyrSinHqInfo>()) return std::nullopt;
  return quote.value<EVyrSinHqInfo>();
}
