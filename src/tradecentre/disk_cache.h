// What a trading centre sent at the last login, kept so that it needn't send it again. Each file is one block of tagged
// items (ix/tagged_items.h); one that is damaged counts as empty.
//
//   file                            items
//   HOST-<host>(<port>)-2.TCS       0-2 tables, 4-5 values, 6-8 texts, 9 the server's key, 10 its data
//   <broker>-ENTRY-<entry>-2.TCS    0-1 dictionaries of the calls before a login
//   <broker>-BRANCH-<branch>-2.TCS  0-1 values, 2-4 texts, 5 configuration (INI, GBK), 6-9 dictionaries
//
// In all of them, 224 and 225 are the code pages that texts and dictionaries were stored in.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

#include "ix/tagged_items.h"

namespace tradecentre {

struct CodePages {
  std::uint32_t text = 936, dictionary = 936;
  bool operator==(const CodePages&) const = default;
};

// The cache's folder below a work folder, both ending in "/". An empty one means the program's cache folder.
std::string cacheFolderBelow(const std::string& workFolder);
// The configuration of a branch as its last login left it in the usual folder; empty when there is none.
std::string readBranchConfigs(std::uint32_t broker, std::uint32_t branch);

}  // namespace tradecentre

// One open file. Its opener has it alone, and the changes are written when this object goes.
class CTcCacheStorage {
 public:
  struct File {
    std::string path;  // empty: it stays in memory
    std::recursive_mutex lock;
    bool isLoaded = false, isDirty = false;
    CPolymer items;
  };
  explicit CTcCacheStorage(std::shared_ptr<File> file);
  ~CTcCacheStorage();

  bool HasItem(std::uint8_t tag) const { return file_->items.HasItem(tag); }
  // Empty for a missing item. Valid until the next change.
  std::string_view GetItem(std::uint8_t tag) const { return file_->items.GetItem(tag).value_or(""); }
  std::string_view GetString(std::uint8_t tag) const { return file_->items.GetString(tag); }
  std::uint32_t GetDword(std::uint8_t tag, std::uint32_t otherwise = 0) const;

  void SetItem(std::uint8_t tag, std::string_view bytes);
  void SetString(std::uint8_t tag, std::string_view text) { SetItem(tag, std::string(text) + '\0'); }
  void SetDword(std::uint8_t tag, std::uint32_t value);
  void Clear();

  tradecentre::CodePages GetCodePages() const;
  void SetCodePages(tradecentre::CodePages pages);
  // Empties a file that was stored in other code pages.
  void KeepOnlyIn(tradecentre::CodePages pages);

 private:
  const std::shared_ptr<File> file_;
  const std::lock_guard<std::recursive_mutex> held_;
};

namespace tradecentre {

// Any thread may call. A thread has one file open at a time.
class DiskCache {
 public:
  // Without a folder nothing is read or written.
  explicit DiskCache(std::optional<std::string> folder) : folder_(std::move(folder)) {}

  CTcCacheStorage OpenHostCache(std::string_view host, std::uint16_t port);
  CTcCacheStorage OpenEntryCache(std::uint32_t broker, std::uint16_t entryPoint);
  CTcCacheStorage OpenBranchCache(std::uint32_t broker, std::uint32_t branch);

  // Keeps a server's update as PATCH-<host>(<port>).ZIP. It is never unpacked: nothing proves who made it.
  bool KeepPatchArchive(std::string_view host, std::uint16_t port, std::string_view archive) const;

 private:
  CTcCacheStorage OpenCacheStorage(const std::string& name);

  const std::optional<std::string> folder_;
  std::mutex lock_;  // guards the table; taken alone
  std::map<std::string, std::shared_ptr<CTcCacheStorage::File>> files_;
};

}  // namespace tradecentre
