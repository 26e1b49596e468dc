// "HQRightCtrl": refuses quote requests for markets and lists that the user may not see, by the member "HQRightCtrl"
// of the system's settings:
//
//   "TargetRight": {"0": {"Right": "A", "Relation": 1}, "1": ...}
//   "RightToSetCode": [{"Right", "Target", "SetCodes", "DoMains", "Range", "UnCodes", "TipInfo"}, ...]
//
// A rule covers the markets "SetCodes" and the lists "DoMains" of one target. It refuses when its right contains that
// of the target (relation 0) or doesn't (1), and when the user's country is known and isn't "Range". The codes in
// "UnCodes" always pass. The first refusal of each target is also shown to the user.
//
// Set "SetHQRight" (number) gives the targets of level 2 that right, with relation 0.
#pragma once

#include <array>
#include <map>

#include "sessions/core.h"

class CHQRightCtrl final : public CDataServiceBase {
 public:
  CHQRightCtrl(const std::shared_ptr<vyr::mobile::IMBClient>& client, vyr::mobile::IAppCore& core);

  std::int32_t Set(std::string_view key, const vyr::Values& arguments = {}) override;
  void OnRegistered() override;
  vyr::mobile::HookResult OnBeforeSubmit(vyr::mobile::ISession& session,
                                         const vyr::mobile::SessionMessage& message) override;

 private:
  struct TargetRight {
    std::string right;
    int relation = 0;
    bool enabled = false, warned = false;
  };
  struct Rule {
    std::string right, range, tip, exemptCodes;
  };
  struct Subject {
    const Rule* rule;
    std::string code, name;
  };
  static constexpr int kTargets = 5;

  void readRules(const std::shared_ptr<clibJsonValue>& rules);
  std::optional<Subject> subjectOf(const vyr::ulmex::IJob& job, int target, bool enabled) const;

  bool isConfigured_ = false;
  std::map<std::pair<int, int>, Rule> byMarket_, byDomain_;  // the target comes first
  std::weak_ptr<vyr::mobile::IDataService> region_;
  std::mutex targetsLock_;
  std::array<TargetRight, kTargets> targets_;
};
