// The dictionaries of a client, and their copies in the entry point's and the branch's cache file.
#include "tradecentre/client.h"

namespace {

constexpr std::uint8_t kFirstBranchDictionary = 6, kCachedFunctionTypes = 4;

// One that was damaged on the disk has no digest, so the server sends it again.
std::shared_ptr<CTcDict> cachedDictionary(std::string_view block) {
  const std::shared_ptr<CTcDict> dictionary = CTcDict::import(block);
  return dictionary ? dictionary : std::make_shared<CTcDict>();
}

}  // namespace

std::shared_ptr<CTcDict> CTcClient::GetFuncTypeDict(std::size_t type) const {
  return type < m_apDicts.size() ? m_apDicts[type] : nullptr;
}

bool CTcClient::SetEntryDict(std::size_t type, std::string_view block) {
  auto dictionary = type < entryDicts_.size() ? CTcDict::import(block) : nullptr;
  if (!dictionary) return false;
  entryDicts_[type] = std::move(dictionary);
  model_.OpenEntryCache(identity_.qsid, GetEntryPointId()).SetItem(std::uint8_t(type), block);
  return true;
}

bool CTcClient::SetFuncTypeDict(std::size_t type, std::string_view block) {
  auto dictionary = type < m_apDicts.size() ? CTcDict::import(block) : nullptr;
  if (!dictionary) return false;
  m_apDicts[type] = std::move(dictionary);
  if (type < kCachedFunctionTypes) openBranchCache().SetItem(std::uint8_t(kFirstBranchDictionary + type), block);
  return true;
}

void CTcClient::ReloadEntryDicts() {
  CTcCacheStorage file = model_.OpenEntryCache(identity_.qsid, GetEntryPointId());
  file.KeepOnlyIn(codePages_);
  for (std::uint8_t type = 0; type < entryDicts_.size(); ++type)
    entryDicts_[type] = cachedDictionary(file.GetItem(type));
}

void CTcClient::loadFuncTypeDicts(const CTcCacheStorage& file) {
  for (std::uint8_t type = 0; type < m_apDicts.size(); ++type)
    m_apDicts[type] = cachedDictionary(type < kCachedFunctionTypes ? file.GetItem(kFirstBranchDictionary + type) : "");
}
