// "ExchangeRateSvc": renminbi per Hong Kong dollar.
//
// When the quote session has logged in, and at most every half hour, it asks for the quotes of the dollar in both
// currencies, or for the one instrument that the settings name. The rates last in datacache.json.
//
//   Get "GetHK2RMBRate"  -> the rate as a decimal text
#pragma once

#include "marketdata/security_key.h"
#include "sessions/core.h"

class CExchangeRateSvc final : public CDataServiceBase {
 public:
  CExchangeRateSvc(const std::shared_ptr<vyr::mobile::IMBClient>& client, vyr::mobile::IAppCore& core);

  float GetHK2RMBRate() const;
  vyr::Values Get(std::string_view key, const vyr::Values& = {}) override;

  void OnRegistered() override { HearAllSessions(); }
  void OnSessionNotify(vyr::mobile::ISession& session) override;

 private:
  void OnJobSuccess(const vyr::ulmex::IJob& job, std::uint64_t) override;
  bool OnJobError(const vyr::ulmex::IJob&, std::uint64_t) override { return true; }
  std::vector<marketdata::SecurityKey> instruments();

  struct Rates {
    float yuanPerDollar = 0, hongKongPerDollar = 0, yuanPerHongKong = 0;
  };

  const std::shared_ptr<vyr::mobile::ILocalCfg> file_;
  mutable std::mutex ratesLock_;  // guards all below
  Rates rates_;
  int dollarAnswers_ = 0;  // since the cross rate was computed
  std::int64_t askedAt_ = 0;
};
