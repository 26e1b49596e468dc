#include "foundation/threads/indicators.h"

#include <algorithm>

namespace {

uint32_t riseOf(uint32_t now, uint32_t before) { return now > before ? now - before : 0; }

void raise(std::atomic<uint32_t>& highest, uint32_t value) {
  uint32_t known = highest;
  while (value > known && !highest.compare_exchange_weak(known, value)) {
  }
}

}  // namespace

void INDIC_LV::enter() {
  ++total;
  raise(peak, ++current);
}

void INDIC_LV::advance(int64_t) {
  const uint32_t now = total;
  delta = riseOf(now, lastTotal_);
  raise(mostDelta, delta);
  lastTotal_ = now;
}

void INDIC_FLOW::advance(int64_t) {
  const uint32_t now = total;
  delta = riseOf(now, lastTotal_);
  raise(mostDelta, delta);
  lastTotal_ = now;
  cycle = 0;
}

void INDIC_PROGRESS::advance(int64_t now) {
  const uint32_t in = input, out = output;
  if (in > lastInput_ || out > lastOutput_) {
    const bool stalledNow = out <= lastOutput_;
    if (stalled != stalledNow) {
      stalled = stalledNow;
      changeTime = now;
    }
  }
  lastInput_ = in;
  lastOutput_ = out;
}

void INDIC_GROUP::advance(int64_t now) {
  for (INDIC_FLOW& flow : flows) flow.advance(now);
  const std::lock_guard guard(lock);
  average = sampleCount == 0 ? 0 : samples[std::min(sampleCount, kMostSamples) - 1] / int64_t(sampleCount);
}
