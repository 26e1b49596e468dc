/*
 * These jobs finish without a request: one hands itself to the engine with a due time, the other
 * carries a text. Keys they don't know go on to the base class.
 */
#include "access/calls/local_jobs.h"

#include "access/engine/access_engine.h"

using namespace vyr::ulmex;
using vyr::Values;

bool CTAJob_Time::Set(std::string_view key, const Values& arguments) {
  if (key != "Time") return CTAOriginJob::Set(key, arguments);
  seconds_ = vyr::numberAt(arguments, 0);
  return true;
}

void CTAJob_Time::Execute() {
  // A steady clock keeps the wait right when somebody changes the system time.
  const auto due = std::chrono::steady_clock::now() + std::chrono::seconds(seconds_);
  if (!ownEngine()->AddDelayedJob(std::static_pointer_cast<CTAOriginJob>(shared_from_this()), due))
    Fail(10005, "加入时间链失败");
}

bool CTAJob_Null::Set(std::string_view key, const Values& arguments) {
  if (key != "StringData") return CTAOriginJob::Set(key, arguments);
  data_ = vyr::textAt(arguments, 0);
  return true;
}

Values CTAJob_Null::Get(std::string_view key) const {
  return key == "StringData" ? Values{data_} : CTAOriginJob::Get(key);
}
