// Asks the server whether it knows a trading account.
//
//   the call "checkacc"   {'BTYPE':n ,'ATYPE':n,'AID':'..','SID':'..','PSWD':'..','RYYB':'..','LYYB':'..'}
//   the answer            u32 length, text; it begins with [[0, ' for a known one
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "access/calls/named_call.h"

namespace vyr::ulmex {

struct AccountValues {
  std::string brokerType, accountType;  // numbers
  std::string session, region, branch;  // SID, RYYB, LYYB
};

constexpr std::string_view kAccountCheck = "checkacc";
// The body for a client's own account, with its password in it: wipe it after use. Otherwise the error.
std::optional<std::string> accountBody(CTAClient& client, JobError& error);
// Nothing when a type isn't a number. A quote in a value stays a part of the value.
std::optional<std::string> accountBody(const AccountValues& account, std::string_view login, std::string_view password);
std::optional<JobError> judgeAccount(std::string_view body);

}  // namespace vyr::ulmex

class CTAJob_CheckACC final : public CTAJob_InetTQL {
 public:
  CTAJob_CheckACC() : CTAJob_InetTQL(vyr::ulmex::JobKind::checkAccount, std::string(vyr::ulmex::kAccountCheck)) {}

 private:
  void BuildRequest() override;
  std::optional<vyr::ulmex::JobError> JudgeAnswer() override { return vyr::ulmex::judgeAccount(body()); }
};
