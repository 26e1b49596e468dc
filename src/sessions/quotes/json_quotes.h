// "HQDataService": five functions of the quote servers for callers that speak JSON. The answer is the local one
// "Local:HQDataService", whose body is the record as a JSON object in GBK, with a zero byte after it.
//
//   Set "RedirectData"  function, JSON    -1 when it can't be translated; function 0: the member "req"
//   Execute             the caller's job data     sends what was set last
//   Set, Get "Target"
//   Get "CalcDZT"       code, name, previous close as text, market, decimals  -> upper and lower limit as texts
#pragma once

#include "foundation/config/json/json_value.h"
#include "sessions/core.h"

// 4611 sections and 4612 text of a company, 4630 notices, 4631 part of a file, 4632 a block.
namespace CHQJsonTranslator {

// Nothing for another function.
std::optional<std::string> JsonToRequest(const JsonHandle& request, int function);
// Null for another function, and for an answer that is shorter than it says.
JsonHandle AnswerToJson(int function, std::string_view answer);

}  // namespace CHQJsonTranslator

class CHQDataService final : public CDataServiceBase {
 public:
  CHQDataService(const std::shared_ptr<vyr::mobile::IMBClient>& client, vyr::mobile::IAppCore& core)
      : CDataServiceBase(client, core, "HQDataService", 0) {}

  std::int32_t Set(std::string_view key, const vyr::Values& arguments = {}) override;
  vyr::Values Get(std::string_view key, const vyr::Values& arguments = {}) override;
  std::int32_t Execute(std::int32_t caller, std::string_view, std::int32_t) override;  // 1: nothing was sent

 private:
  void OnJobSuccess(const vyr::ulmex::IJob& job, std::uint64_t caller) override;
  bool OnJobError(const vyr::ulmex::IJob& job, std::uint64_t caller) override;

  // Of the callers' thread.
  int target_ = 0;
  std::string request_;
};
