#include "sessions/cache/request_batch.h"

namespace vyr::mobile {

using std::chrono::milliseconds;

std::uint32_t RequestBatches::join(Time now) {
  constexpr int kMostCalls = 11;
  const bool isOpen = now - start_ <= milliseconds(1000) || now - lastCall_ <= milliseconds(200);
  if (!isOpen || calls_ >= kMostCalls) {
    ++number_;
    start_ = now;
    calls_ = 0;
  }
  lastCall_ = now;
  ++calls_;
  return number_;
}

void RequestBatches::withdrawn(std::uint32_t batch) {
  Waits& waits = open_[batch];
  if (--waits.sent <= waits.answered) open_.erase(batch);
}

void RequestBatches::answered(std::uint32_t batch, std::chrono::steady_clock::duration wait) {
  Waits& waits = open_[batch];
  waits.total += wait;
  const auto average = waits.total / ++waits.answered;
  if (average > averageLimit_) isWeak = true;
  if (average <= averageLimit_ - milliseconds(50)) isWeak = false;
  if (waits.answered >= waits.sent) open_.erase(batch);
}

}  // namespace vyr::mobile
