#include "tradecentre/disk_cache.h"

#include <algorithm>

#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"
#include "foundation/system/directories.h"
#include "foundation/system/files.h"
#include "foundation/system/replace_file.h"
#include "foundation/text/ascii.h"
#include "foundation/text/byte_text.h"

using tradecentre::CodePages;

namespace {

constexpr std::uint8_t kTextPageTag = 224, kDictionaryPageTag = 225;
constexpr std::uint64_t kLargestCacheFile = 128 << 20;
constexpr std::size_t kLongestNamePart = 200;

bool writeCacheFile(const std::string& path, std::string_view content) {
  return clibCreateDirectories(path.substr(0, path.rfind('/') + 1), 0700) &&
         foundation::replaceFile(path, content) == foundation::ReplaceResult::done;
}

std::string hostPart(std::string_view host, std::uint16_t port) {
  std::string part(host.substr(0, kLongestNamePart));
  const auto isOdd = [](char c) { return !ascii::isAlphanumeric(c) && c != '.' && c != '-'; };
  std::ranges::replace_if(part, isOdd, '_');
  return part + '(' + std::to_string(port) + ')';
}

std::string branchFileName(std::uint32_t broker, std::uint32_t branch) {
  return TClibStr(STRPLH(), "%d-BRANCH-%08d-2.TCS", int(broker), int(branch)).c_str();
}

}  // namespace

// --- one file ---

CTcCacheStorage::CTcCacheStorage(std::shared_ptr<File> file) : file_(std::move(file)), held_(file_->lock) {
  if (file_->path.empty()) return;
  if (std::exchange(file_->isLoaded, true)) {
    // The cache folder may be emptied at any time, and the screens read the branch file from there.
    file_->isDirty |= !clibFileExists(file_->path);
    return;
  }
  const std::optional<std::string> content = foundation::readFile(file_->path, kLargestCacheFile);
  file_->isDirty = !content || !file_->items.Attach(*content);
}

// A file that can't be written is tried again at the next close; the items stay in memory.
CTcCacheStorage::~CTcCacheStorage() {
  if (file_->isDirty && !file_->path.empty()) file_->isDirty = !writeCacheFile(file_->path, file_->items.GetBlock());
}

std::uint32_t CTcCacheStorage::GetDword(std::uint8_t tag, std::uint32_t otherwise) const {
  foundation::ByteReader in(GetItem(tag));
  const std::uint32_t value = in.u32();
  return in.atEnd() ? value : otherwise;
}

void CTcCacheStorage::SetItem(std::uint8_t tag, std::string_view bytes) {
  if (file_->items.GetItem(tag) != bytes) file_->isDirty |= file_->items.SetItem(tag, bytes);
}

void CTcCacheStorage::SetDword(std::uint8_t tag, std::uint32_t value) {
  foundation::ByteWriter out;
  out.u32(value);
  SetItem(tag, out.bytes());
}

void CTcCacheStorage::Clear() {
  file_->items = CPolymer();
  file_->isDirty = true;
}

CodePages CTcCacheStorage::GetCodePages() const {
  const CodePages usual;
  return {GetDword(kTextPageTag, usual.text), GetDword(kDictionaryPageTag, usual.dictionary)};
}

void CTcCacheStorage::SetCodePages(CodePages pages) {
  if (pages == GetCodePages()) return;
  SetDword(kTextPageTag, pages.text);
  SetDword(kDictionaryPageTag, pages.dictionary);
}

void CTcCacheStorage::KeepOnlyIn(CodePages pages) {
  if (pages != GetCodePages()) Clear();
  SetCodePages(pages);
}

// --- all of them ---

namespace tradecentre {

std::string cacheFolderBelow(const std::string& workFolder) {
  return (workFolder.empty() ? foundation::appDirectories().cache() + "/" : workFolder) + "PeLno_Cache/";
}

std::string readBranchConfigs(std::uint32_t broker, std::uint32_t branch) {
  constexpr std::uint8_t kConfigs = 5;
  const auto content = foundation::readFile(cacheFolderBelow({}) + branchFileName(broker, branch), kLargestCacheFile);
  CPolymer items;
  return content && items.Attach(*content) ? std::string(items.GetString(kConfigs)) : std::string();
}

CTcCacheStorage DiskCache::OpenCacheStorage(const std::string& name) {
  auto file = std::make_shared<CTcCacheStorage::File>();
  if (folder_) file->path = *folder_ + name;
  {
    const std::lock_guard guard(lock_);
    file = files_.try_emplace(name, file).first->second;
  }
  return CTcCacheStorage(std::move(file));
}

CTcCacheStorage DiskCache::OpenHostCache(std::string_view host, std::uint16_t port) {
  return OpenCacheStorage("HOST-" + hostPart(host, port) + "-2.TCS");
}

CTcCacheStorage DiskCache::OpenEntryCache(std::uint32_t broker, std::uint16_t entryPoint) {
  return OpenCacheStorage(TClibStr(STRPLH(), "%d-ENTRY-%04d-2.TCS", int(broker), entryPoint).c_str());
}

CTcCacheStorage DiskCache::OpenBranchCache(std::uint32_t broker, std::uint32_t branch) {
  return OpenCacheStorage(branchFileName(broker, branch));
}

bool DiskCache::KeepPatchArchive(std::string_view host, std::uint16_t port, std::string_view archive) const {
  return folder_ && writeCacheFile(*folder_ + "PATCH-" + hostPart(host, port) + ".ZIP", archive);
}

}  // namespace tradecentre
