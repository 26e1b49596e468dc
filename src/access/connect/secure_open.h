// Connects a client and makes the connection safe before anybody uses it, all in one job:
//
//   a host is chosen -> touch -> key exchange (from encryption level 2 on) -> account check (when wished) -> connected
//
// Until the last step has succeeded the connection isn't the client's: a step that fails ends it, with that step's
// error, and nothing else.
#pragma once

#include <cstdint>
#include <string>

#include "access/connect/open_job.h"

class CTAJob_OpenEx final : public CTAJob_Open {
 public:
  CTAJob_OpenEx() : CTAJob_Open(vyr::ulmex::JobKind::openEx) {}

  // Set: as `CTAJob_Open`, and "HasCheckACC" BTYPE, ATYPE, login, SID, password, RYYB, LYYB, which become the client's;
  //   "CheckAccount" with those that the client has.
  // Get: "ServerNow".
  bool Set(std::string_view key, const vyr::Values& arguments = {}) override;
  vyr::Values Get(std::string_view key) const override;

 protected:
  void OnChosen() override;
  void OnChosenAnswer(SkepReport& report) override;
  void OnOtherCommand(std::int32_t command) override;

 private:
  enum class Step { touch, keyExchange, accountCheck };

  void send(Step step, std::shared_ptr<SkepTransaction> request, std::uint16_t flags = 0);
  void onTouched();
  void onKeysExchanged();
  void finish();

  Step step_ = Step::touch;
  bool checksAccount_ = false;
  std::string accountAnswer_;
  std::uint32_t serverNow_ = 0;
};
