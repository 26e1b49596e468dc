#include "sessions/services/user_region.h"

#include "foundation/text/gbk_steps.h"

namespace {

struct RegionPart {
  std::string_view name, key;
  std::size_t longest;
};
constexpr RegionPart kRegionParts[] = {
    {"Country", "country", 7}, {"Region", "region", 23}, {"City", "city", 63}, {"ISP", "isp", 63}};

}  // namespace

void CCacheUserInfo::OnSessionNotify(vyr::mobile::ISession&) {
  const auto file = core().GetDataCacheCfg();
  decltype(region_) read;
  for (const RegionPart& part : kRegionParts)
    read[part.name] = foundation::leftGbk(file->GetString("Region", part.key), part.longest);
  const std::lock_guard held(regionLock_);
  region_ = std::move(read);
}

vyr::Values CCacheUserInfo::Get(std::string_view key, const vyr::Values&) {
  const std::lock_guard held(regionLock_);
  const auto part = region_.find(key);
  return part == region_.end() ? vyr::Values{} : vyr::Values{part->second};
}
