// Jobs that send nothing.
#pragma once

#include <string>

#include "access/engine/job_life.h"

// Ends with success some seconds later. Set: "Time" seconds.
class CTAJob_Time final : public CTAOriginJob {
 public:
  CTAJob_Time() : CTAOriginJob(vyr::ulmex::JobKind::time) {}
  bool Set(std::string_view key, const vyr::Values& arguments = {}) override;
  void Execute() override;

 private:
  std::int64_t seconds_ = 0;
};

// Ends at once with the error that was set, or with an empty one. Set and Get: "StringData".
class CTAJob_Null final : public CTAOriginJob {
 public:
  explicit CTAJob_Null(vyr::ulmex::JobKind kind = vyr::ulmex::JobKind::null) : CTAOriginJob(kind) {
    setError({vyr::ulmex::kEngineError, 0, {}});
  }
  bool Set(std::string_view key, const vyr::Values& arguments = {}) override;
  vyr::Values Get(std::string_view key) const override;
  void Execute() override { Complete(); }

 private:
  std::string data_;
};
