/*
 * Keeps each receiver under its job number until `take` or `takeAll` removes the entry and hands
 * the receiver over, so none is given out twice.
 */
#include "bridge/reply_table.h"

#include <map>

void ReplyTable::expect(std::uint64_t jobNumber, int sessionType, SessionCallParam receiver) {
  if (receiver) m_waiting.insert_or_assign(jobNumber, Waiting{sessionType, std::move(receiver)});
}

SessionCallParam ReplyTable::take(std::uint64_t jobNumber) {
  const auto entry = m_waiting.extract(jobNumber);
  return entry ? entry.mapped().receiver : SessionCallParam();
}

std::vector<SessionCallParam> ReplyTable::takeAll(int sessionType) {
  // The hash map has no order; sorting by job number restores the order of the requests, as
  // `nextJobNumber` counts upwards.
  std::map<std::uint64_t, SessionCallParam> found;
  std::erase_if(m_waiting, [&](auto& entry) {
    if (entry.second.sessionType != sessionType) return false;
    found.emplace(entry.first, std::move(entry.second.receiver));
    return true;
  });
  std::vector<SessionCallParam> receivers;
  for (auto& [number, receiver] : found) receivers.push_back(std::move(receiver));
  return receivers;
}
