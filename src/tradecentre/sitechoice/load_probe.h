// Asking trading centres how busy they are, and the two site finders that do so.
//
//   query 3000, or 3010 of a branch     answer; from 12 on in 89 bytes or more, at 89 in 93 or more
//    0  u16  entry point; 0 in 3000      0  u32  load, u32 capacity
//    2  [38]                             8  u32  3000: bit 0 refused, bit 1 long connection; 3010: delay, -1 refused
//   40  u32  tunnel mode                50  [32] text
//   44  u32  1 from a finder            82  u32  channel mode, u8 session cipher, u8, u8
//                                       89  u32  3000: delay, -1 refused; 3010: bit 0 long connection
//
// Over HTTP the answer is a table in JSON whose first row has "max" and "now".
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "net/site_score.h"
#include "tradecentre/client_model.h"

namespace tradecentre {

struct CentreLoad {
  std::uint32_t load = 0, capacity = 0;
  std::optional<std::int32_t> delay{};  // of its counter
  bool isRefusing = false, isLongConnection = false;
  std::string text{};
  std::uint32_t channelMode = kOwnCipher;
  bool hasSessionCipher = true;
};

// Of a branch when an entry point is given.
std::string loadQuery(std::optional<std::uint16_t> entryPoint, std::uint32_t tunnelMode, bool fromFinder);
std::optional<CentreLoad> readLoad(std::string_view body, bool ofBranch);

// Searches among these servers through the model's proxies, and logs how it went.
std::optional<ServerRecord> findFastest(CSiteFinder& finder, const CTcCliModel& model,
                                        const std::vector<ServerRecord>& servers);

}  // namespace tradecentre

class CTcSiteFinder final : public net::ScoringFinder<CSiteFinder> {
 public:
  explicit CTcSiteFinder(std::optional<std::uint16_t> entryPoint = {}) : entryPoint_(entryPoint) {}

 private:
  bool ProbeSite(SiteProbe& probe, SiteResult& result) override;

  const std::optional<std::uint16_t> entryPoint_;
};

class CTWebSiteFinder final : public net::ScoringFinder<CWebSiteFinder> {
 private:
  bool CheckAnswer(const std::string& head, const std::string& body, SiteResult& result) override;
};
