// The jobs of a trading centre's client. Each owns a `CTcJob` (tradecentre/job.h), which knows what to say: it sends
// that job's requests on the engine's connection, hands it the answers, and ends with it.
//
//   CTAJob_TC50_Login           all steps of a login, or those of "TransRang"
//   CTAJob_TC50_RawCall         bytes under the function's own code
//   CTAJob_TC50_SimpCall        a function that needs keys, but no login
//   CTAJob_TC50_FuncCall        a function; its first page
//   CTAJob_TC50_MultiPageCall   the same with all pages
//
// Those with MOBIX in their names take the request and give the answer as "Body", in the line form (ix/mobile_text.h).
// A function that the broker refuses is a good answer with a negative return code; in the line form it is an error.
#pragma once

#include "access/engine/job_life.h"
#include "access/trade_job.h"
#include "tradecentre/job.h"

class CTAJob_TC50 final : public CTAOriginJob, public vyr::ulmex::ITradeJob {
 public:
  explicit CTAJob_TC50(vyr::ulmex::JobKind kind);

  // Set: "FuncID", "FuncType"; "ParamByte", "ParamDword", "ParamInt", "ParamLong" field, number; "ParamFloat" field,
  //   the number as a text, decimals; "ParamString", "ParamBytes" field, text, secure; "JobLong" 0, number;
  //   of logins "TransRang" first step, last step.
  // Get: "JobLong", "ResultSetRowNum".
  bool Set(std::string_view key, const vyr::Values& arguments = {}) override;
  vyr::Values Get(std::string_view key) const override;

  CTcParameterSet& ParamSet() override { return job_.GetParamSet(); }
  const CIXCommon* ResultSet() const override { return record_; }
  vyr::ulmex::Delivery delivery() const override { return delivery_; }

  // For the model of the trading centres' clients: ends a login at the last step of its range.
  static void OnModelEvent(CTcJob& job, tradecentre::JobEvent event);

 private:
  void BuildRequest() override;
  void ParseAnswer(CTAPeer& peer, SkepReport& report) override;
  void OnOtherCommand(std::int32_t command) override;
  void OnEnd() override;
  std::string GetJobIdText() const override;

  bool setParameter(std::string_view key, const vyr::Values& arguments);
  void goOn();
  void finish();
  bool takeLineForm();
  void giveLineForm();

  CTcJob job_;
  const bool speaksLineForm_;
  std::int64_t jobLong_ = 0;
  int requestsSent_ = 0;
  vyr::ulmex::Delivery delivery_ = vyr::ulmex::Delivery::notSent;
  const CIXCommon* record_ = nullptr;  // of `job_`, from the end on
  std::int32_t rowCount_ = 0;
};
