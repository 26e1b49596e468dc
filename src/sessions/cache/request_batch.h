// Batches: the requests that a screen sends together, and how long they wait for their answers.
//
// A batch numbers at most eleven requests, and stays open while they follow each other within 200 ms or within a
// second of its start. The network counts as weak from an average wait above the limit until one is 50 ms below it.
// The owner guards it with its lock.
#pragma once

#include <chrono>
#include <cstdint>
#include <map>

namespace vyr::mobile {

class RequestBatches {
 public:
  using Time = std::chrono::steady_clock::time_point;

  explicit RequestBatches(std::chrono::milliseconds averageLimit) : averageLimit_(averageLimit) {}

  // The number of the batch that a request joins.
  std::uint32_t join(Time now);

  void sent(std::uint32_t batch) { ++open_[batch].sent; }
  void withdrawn(std::uint32_t batch);  // it wasn't sent after all
  void answered(std::uint32_t batch, std::chrono::steady_clock::duration wait);

  bool isWeak = true;  // until the quote session has logged in

 private:
  struct Waits {
    int sent = 0, answered = 0;
    std::chrono::steady_clock::duration total{};
  };

  const std::chrono::milliseconds averageLimit_;
  std::uint32_t number_ = 1;
  int calls_ = 0;
  Time start_{}, lastCall_{};
  std::map<std::uint32_t, Waits> open_;  // those with requests under way
};

}  // namespace vyr::mobile
