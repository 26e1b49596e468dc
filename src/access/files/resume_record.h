// How far a download has come. It lies beside the unfinished file, under that file's name and ".cfg": 72 bytes.
//
//    0  [33] MD5 text of the remote file, and a zero     56  u32  blocks
//   40  u64  size of the file                            60  u32  next block
//   48  u64  bytes received                              64  u32  block size
#pragma once

#include <cstdint>
#include <string>

namespace vyr::ulmex {

struct RemoteFile {
  std::string digest{};
  std::uint64_t size = 0;
  std::uint32_t blocks = 0, blockSize = 0;

  bool operator==(const RemoteFile&) const = default;
};

struct ResumeRecord {
  RemoteFile file{};
  std::uint64_t received = 0;
  std::uint32_t nextBlock = 0;
};

// An empty record when there is none, or one that leaves nothing to resume.
ResumeRecord readResumeRecord(const std::string& localPath);
bool writeResumeRecord(const std::string& localPath, const ResumeRecord& record);
void removeResumeRecord(const std::string& localPath);

}  // namespace vyr::ulmex
