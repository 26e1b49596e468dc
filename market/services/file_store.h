// Whole files under a name, with "|" for "/". They live as long as the market.
//
//   VYRDFS.Delete       u16 3505, [256] name, u8 cache only                 u8 0
//   VYRDFS.DownLoad     u16 3502, [256] name, [32] 0                        header, then a packet for each block
//   VYRDFS.DownLoadEX   u16 3506, [256] name, [32] MD5, u32 next, u32 all   the same; from `next` on if the MD5 fits
//   VYRDFS.UpLoadHead   u16 3503, u8 cover, [256] name, [32] MD5, u64 size, u32 blocks, u16 flag, [32] 0
//                                                                           u8 0, u64 upload, u32 longest block
//   VYRDFS.UpLoadBody   u16 3504, u64 upload, u32 index, u32 n, [n]         u8 0
//   VYRDFS.UpLoadOver   u64 upload                                          u8 0 when size and MD5 fit
//
//   header   u8 0, [32] MD5, u64 size, u16 blocks, u16 block size, u16 0        block   u32 index, u32 n, [n]
//
// Whatever fails is answered with the byte 1.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace market {

class FileStore {
 public:
  static constexpr std::uint64_t largestFile = 8 << 20;

  // The packets of the answer; nothing for a call that isn't one of these.
  std::optional<std::vector<std::string>> answer(std::string_view call, std::string_view body);

  void put(const std::string& name, std::string content) { files_[name] = std::move(content); }
  const std::string* find(const std::string& name) const;

  // What clients are told to fetch: a row each of `packageKeys`.
  static constexpr std::string_view packageKeys[] = {"PKGType",   "PKGName", "PKGFileName", "PKGMD5",
                                                     "UnZipPath", "PKGSize", "UpType",      "LastestVersion",
                                                     "URLType",   "UNZip",   "VersionST"};
  std::vector<std::vector<std::string>> packages;

  int blocksToRefuse = 0;  // of the uploaded ones that come next

 private:
  struct Upload {
    std::string name, digest;
    std::uint64_t size = 0, received = 0;
    std::map<std::uint32_t, std::string> blocks{};
  };

  bool remove(std::string_view body);
  std::vector<std::string> download(std::string_view body, bool resumes) const;
  std::string beginUpload(std::string_view body);
  bool takeBlock(std::string_view body);
  bool endUpload(std::string_view body);

  std::map<std::string, std::string> files_;
  std::map<std::uint64_t, Upload> uploads_;
  std::uint64_t lastUpload_ = 0;
};

}  // namespace market
