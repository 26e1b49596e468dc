#include "sessions/usage/recent_browsing.h"

namespace vyr::mobile {

std::vector<RecentBrowsing::Visits> RecentBrowsing::takeNews(const JsonHandle& list) {
  constexpr int kPortion = 200;
  std::vector<Visits> portions(1);
  for (int i = 0; i < clibJsonGetCount(list); ++i) {
    const JsonHandle entry = clibJsonGetItem(list, i);
    const auto text = [&](int place) { return std::string(clibJsonGetString(clibJsonGetItem(entry, place)).view()); };
    const std::string security =
        std::to_string(clibJsonGetInt(clibJsonGetItem(entry, 0))) + '#' + text(1) + '#' + text(2);
    const auto seconds = std::uint32_t(clibJsonGetInt(clibJsonGetItem(entry, 4)));
    const auto [known, isNew] = reported_.try_emplace(security, 0);
    if (!isNew && seconds <= known->second) continue;
    std::string time = text(3);
    std::erase(time, ':');
    portions.back().push_back({security, time + "00", seconds - known->second});
    known->second = seconds;
    if (i != 0 && i % kPortion == 0) portions.emplace_back();
  }
  if (portions.back().empty()) portions.pop_back();
  return portions;
}

}  // namespace vyr::mobile
