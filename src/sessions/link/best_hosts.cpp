#include "sessions/link/best_hosts.h"

#include <algorithm>

#include "foundation/text/numbers.h"

namespace vyr::mobile {
namespace {

constexpr const char* kSection = "BestHost";
constexpr std::int64_t kFreshSeconds = 1800;

// An unknown network is remembered, too.
Network named(const Network& network) {
  return {network.kind == 0 ? 1 : network.kind, network.name.empty() ? "Default" : network.name};
}

}  // namespace

void BestHosts::load(const std::shared_ptr<ILocalCfg>& file) {
  std::vector<Record> records;
  const int count = file ? file->GetItemCount("/", kSection) : 0;
  for (int row = 0; row < count; ++row)
    records.push_back({file->GetInt(kSection, "0", row),
                       {file->GetInt(kSection, "1", row), std::string(file->GetString(kSection, "2", row).view())},
                       file->GetInt(kSection, "3", row),
                       clibAtol(file->GetString(kSection, "4", row))});
  const std::lock_guard held(lock_);
  file_ = file;
  records_ = std::move(records);
}

BestHost BestHosts::find(std::int32_t cluster, const Network& current, bool wantAlternative, std::int64_t now) const {
  const Network network = named(current);
  const std::lock_guard held(lock_);
  const Record *fresh = nullptr, *old = nullptr, *sameKind = nullptr, *other = nullptr, *alternative = nullptr;
  const auto keepNewest = [](const Record*& kept, const Record& record) {
    if (!kept || record.time > kept->time) kept = &record;
  };
  for (const Record& record : records_) {
    if (record.cluster != cluster) continue;
    const bool isFresh = record.network == network && now - record.time < kFreshSeconds;
    if (!isFresh) keepNewest(alternative, record);
    if (record.network == network)
      (isFresh ? fresh : old) = &record;
    else
      keepNewest(record.network.kind == network.kind ? sameKind : other, record);
  }
  if (wantAlternative && alternative) return {BestHost::alternative, alternative->hostId};
  if (fresh) return {BestHost::fresh, fresh->hostId};
  if (old) return {BestHost::old, old->hostId};
  if (sameKind) return {BestHost::otherNetworkName, sameKind->hostId};
  if (other) return {BestHost::otherNetwork, other->hostId};
  return {};
}

void BestHosts::remember(std::int32_t cluster, const Network& current, std::int32_t hostId, std::int64_t now) {
  const Network network = named(current);
  std::shared_ptr<ILocalCfg> file;
  int row = 0;
  {
    const std::lock_guard held(lock_);
    auto record =
        std::ranges::find_if(records_, [&](const Record& r) { return r.cluster == cluster && r.network == network; });
    if (record == records_.end()) record = records_.insert(record, {cluster, network, 0, 0});
    record->hostId = hostId;
    record->time = now;
    row = int(record - records_.begin());
    file = file_;
  }
  if (!file) return;
  file->SetInt(kSection, "0", cluster, row);
  file->SetInt(kSection, "1", network.kind, row);
  file->SetString(kSection, "2", network.name, row);
  file->SetInt(kSection, "3", hostId, row);
  file->SetInt(kSection, "4", int(now), row, true);
}

}  // namespace vyr::mobile
