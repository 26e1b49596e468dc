// Counters that show how busy the core is. Holders change the counts from any thread; once a second the
// resource manager's daemon works out what was added since its last look.
#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <mutex>
#include <string>
#include <utility>

struct INDICATOR {
  explicit INDICATOR(std::string indicatorName) : name(std::move(indicatorName)) {}
  virtual ~INDICATOR() = default;
  virtual void advance(int64_t now) = 0;  // milliseconds since 1970

  const std::string name;
};

// How many are inside at once, and how many ever were.
struct INDIC_LV : INDICATOR {
  using INDICATOR::INDICATOR;
  void enter();
  void leave() { --current; }
  void advance(int64_t now) override;

  std::atomic<uint32_t> current = 0, peak = 0, total = 0, delta = 0, mostDelta = 0;

 private:
  uint32_t lastTotal_ = 0;
};

// How much went by.
struct INDIC_FLOW : INDICATOR {
  using INDICATOR::INDICATOR;
  void add(uint32_t amount) { total += amount, cycle += amount; }
  void advance(int64_t now) override;

  std::atomic<uint32_t> total = 0, cycle = 0, delta = 0, mostDelta = 0;

 private:
  uint32_t lastTotal_ = 0;
};

// Work that goes in and comes out; stalled while more comes in and nothing out.
struct INDIC_PROGRESS : INDICATOR {
  using INDICATOR::INDICATOR;
  void advance(int64_t now) override;

  std::atomic<uint32_t> input = 0, output = 0;
  std::atomic<bool> stalled = false;
  std::atomic<int64_t> changeTime = 0;

 private:
  uint32_t lastInput_ = 0, lastOutput_ = 0;
};

// Three flows that belong together, and the average of the running sums that were sampled with them.
struct INDIC_GROUP : INDICATOR {
  static constexpr size_t kMostSamples = 30;

  using INDICATOR::INDICATOR;
  void advance(int64_t now) override;

  std::array<INDIC_FLOW, 3> flows = {INDIC_FLOW(name + ":0"), INDIC_FLOW(name + ":1"), INDIC_FLOW(name + ":2")};
  std::mutex lock;  // guards what follows
  std::array<int64_t, kMostSamples> samples = {};
  size_t sampleCount = 0;
  int64_t average = 0;
};
