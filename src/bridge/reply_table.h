// Who waits for which answer: job numbers and their receivers.
//
// A receiver is taken out before it is called, so that it may do anything, also quit its own session. Main thread only.
#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "platform/base/callback.h"

class ReplyTable {
 public:
  std::uint64_t nextJobNumber() { return ++m_lastNumber; }

  void expect(std::uint64_t jobNumber, int sessionType, SessionCallParam receiver);
  // Empty when nobody waits for that job.
  SessionCallParam take(std::uint64_t jobNumber);
  // All who wait for answers of a session, in the order of their requests.
  std::vector<SessionCallParam> takeAll(int sessionType);

  std::size_t size() const { return m_waiting.size(); }

 private:
  struct Waiting {
    int sessionType;
    SessionCallParam receiver;
  };
  std::uint64_t m_lastNumber = 0;
  std::unordered_map<std::uint64_t, Waiting> m_waiting;
};
