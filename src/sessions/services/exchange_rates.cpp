#include "sessions/services/exchange_rates.h"

#include <charconv>
#include <cmath>
#include <ctime>

#include "marketdata/order_book.h"
#include "sessions/service_jobs.h"

using namespace vyr::mobile;

namespace {

constexpr std::string_view kRatesSection = "ExchangeRate";
constexpr std::string_view kDollarInYuan = "111000", kDollarInHongKong = "111010";
constexpr int kCurrencyMarket = 10, kCurrencyTarget = 1;
constexpr std::int64_t kRatesLast = 1800;  // seconds

bool isRate(float value) { return std::isfinite(value) && value >= 0.0001f; }

float crossRate(float yuanPerDollar, float hongKongPerDollar) {
  return std::trunc(yuanPerDollar / hongKongPerDollar * 10000 + 0.503f) / 10000;
}

}  // namespace

// The file is saved when answers come, on their thread: the main thread only changes its values.
CExchangeRateSvc::CExchangeRateSvc(const std::shared_ptr<IMBClient>& client, IAppCore& core)
    : CDataServiceBase(client, core, "ExchangeRateSvc", 1), file_(core.GetDataCacheCfg()) {
  const auto rateOf = [&](std::string_view key, float usual) {
    for (const float known : {file_->GetFloat(kRatesSection, key), core.GetSystemCfg()->GetFloat("Public", key)})
      if (isRate(known)) return known;
    return usual;
  };
  const float askedAt = file_->GetFloat(kRatesSection, "LastRefresh");
  askedAt_ = askedAt > 0 && askedAt < 1e12f ? std::int64_t(askedAt) : 0;
  rates_ = {rateOf("USD_RATE", 6.8f), rateOf("HKD_RATE", 7.76f), file_->GetFloat(kRatesSection, "HK2RMB")};
  if (isRate(rates_.yuanPerHongKong)) return;
  rates_.yuanPerHongKong = crossRate(rates_.yuanPerDollar, rates_.hongKongPerDollar);
  file_->SetFloat(kRatesSection, "HK2RMB", rates_.yuanPerHongKong);
}

float CExchangeRateSvc::GetHK2RMBRate() const {
  const std::lock_guard held(ratesLock_);
  return rates_.yuanPerHongKong;
}

vyr::Values CExchangeRateSvc::Get(std::string_view key, const vyr::Values&) {
  if (key != "GetHK2RMBRate") return {};
  char text[32];
  return {std::string(text, std::to_chars(text, std::end(text), GetHK2RMBRate()).ptr)};
}

std::vector<marketdata::SecurityKey> CExchangeRateSvc::instruments() {
  const auto settings = core().GetSystemCfg();
  if (settings->GetInt("Public", "UserRMBHKExchange") == 1) return {{38, "5_RMBHK"}};
  if (settings->GetInt("Public", "UserHKDCNYExchange") == 1) return {{101, "HKDCNY"}};
  return {{kCurrencyMarket, std::string(kDollarInYuan)}, {kCurrencyMarket, std::string(kDollarInHongKong)}};
}

void CExchangeRateSvc::OnSessionNotify(ISession& session) {
  if (!isQuoteSession(session)) return;
  const std::int64_t now = std::time(nullptr);
  {
    const std::lock_guard held(ratesLock_);
    if (std::abs(now - askedAt_) <= kRatesLast) return;  // a time far in the future comes from a clock that was wrong
    askedAt_ = now;
  }
  file_->SetFloat(kRatesSection, "LastRefresh", float(now));
  for (const marketdata::SecurityKey& instrument : instruments()) {
    const auto request = write(marketdata::OrderBookRequest{.security = instrument, .levels = 0});
    if (const auto job = makeQuoteJob(session, request.value_or(""), kCurrencyTarget)) SubmitJob(session, job);
  }
}

void CExchangeRateSvc::OnJobSuccess(const vyr::ulmex::IJob& job, std::uint64_t) {
  const auto book = marketdata::read<marketdata::OrderBookAnswer>(job.body());
  if (!book || !book->quote) return;
  const std::string& code = book->security.code;
  const bool isOfDollar = code == kDollarInYuan || code == kDollarInHongKong;
  if (!isOfDollar && code != "HKDCNY" && code != "5_RMBHK") return;

  std::unique_lock held(ratesLock_);
  float& rate = code == kDollarInYuan ? rates_.yuanPerDollar
                : isOfDollar          ? rates_.hongKongPerDollar
                                      : rates_.yuanPerHongKong;
  for (const float quoted : {book->quote->previousClose, book->quote->last})
    if (isRate(quoted)) rate = quoted;
  if (isOfDollar && ++dollarAnswers_ == 2) {
    dollarAnswers_ = 0;
    rates_.yuanPerHongKong = crossRate(rates_.yuanPerDollar, rates_.hongKongPerDollar);
  }
  const Rates rates = rates_;
  held.unlock();
  if (code == kDollarInYuan) file_->SetFloat(kRatesSection, "USD_RATE", rates.yuanPerDollar);
  if (code == kDollarInHongKong) file_->SetFloat(kRatesSection, "HKD_RATE", rates.hongKongPerDollar);
  file_->SetFloat(kRatesSection, "HK2RMB", rates.yuanPerHongKong, ILocalCfg::kNoIndex, true);
}
