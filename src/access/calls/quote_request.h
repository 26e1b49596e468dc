// Requests of the quote servers: a packed record goes out, the record of the answer comes back.
//
//   request 9908 (9918 before a touch)   option: u16 request number, u8 target, and for the bridge u8 1
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "access/engine/job_life.h"

// Set and Get: "ReqNo", "Target", "UseBridge". Set: "NoTouch". The record is the job's body, before and after.
class CTAJob_Redirect final : public CTABinaryJob {
 public:
  CTAJob_Redirect() : CTABinaryJob(vyr::ulmex::JobKind::redirect) { requestFlags_ = skep_flag::noCipher; }
  bool Set(std::string_view key, const vyr::Values& arguments = {}) override;
  vyr::Values Get(std::string_view key) const override;

 private:
  void BuildRequest() override;
  std::string GetJobIdText() const override;

  std::uint16_t requestNumber_ = 0;
  std::uint8_t target_ = 0;
  bool useBridge_ = false, beforeTouch_ = false;
};

// Tells the server which program this is: 9909, [16] build name, u16 client type, u32 version.
class CTAJob_Version final : public CTABinaryJob {
 public:
  CTAJob_Version() : CTABinaryJob(vyr::ulmex::JobKind::version) {}

 private:
  void BuildRequest() override;
};

// A request with any command; the bodies of all packets of its answer are joined.
// Set: "CmdNo", "FragList" (remember the length of each packet). Get: "CmdNo", "FragCount", "FragDataLen" all lengths.
class CTAJob_RAW final : public CTABinaryJob {
 public:
  CTAJob_RAW() : CTABinaryJob(vyr::ulmex::JobKind::raw) { requestFlags_ = skep_flag::noCipher | skep_flag::composite; }
  bool Set(std::string_view key, const vyr::Values& arguments = {}) override;
  vyr::Values Get(std::string_view key) const override;

 private:
  void BuildRequest() override;
  void TakePart(const vyr::ulmex::AnswerParts& parts, bool isFirst) override;

  std::uint16_t command_ = 0;
  bool keepsLengths_ = false;
  std::vector<std::int64_t> lengths_;
};
