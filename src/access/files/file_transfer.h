// The servers' file store: what its jobs share, and deleting. All are named calls with binary bodies. A remote path is
// sent in a field of 256 bytes, with "|" for every "/" and "\".
//
//   VYRDFS.Delete   u16 3505, [256] path, u8 only from the cache   ->   u8 result, 0: deleted
//
// Transfers may take any time: their time-out counts from the last packet. They tell their progress (job_progress.h).
#pragma once

#include <string>
#include <string_view>

#include "access/calls/named_call.h"
#include "foundation/bytes/byte_writer.h"

class RemoteFileJob : public CTAJob_InetTQL {
 public:
  // "TFSParam" remote path, local path; "TFSParamRemotePath", "TFSParamLocalPath". Paths are GBK;
  // "LocalPathInUtf8" is for folders with characters that GBK lacks.
  bool Set(std::string_view key, const vyr::Values& arguments = {}) override;

 protected:
  static constexpr std::int32_t kFileError = 10003;

  using CTAJob_InetTQL::CTAJob_InetTQL;

  const std::string& remotePath() const { return remotePath_; }
  const std::string& localPath() const { return localPath_; }  // UTF-8
  void writeRemotePath(foundation::ByteWriter& out) const;
  // Sends the job's own call. The body isn't kept.
  void sendCall(std::string body);

 private:
  std::string remotePath_, localPath_;
};

class CTAJob_TFSDelete final : public RemoteFileJob {
 public:
  CTAJob_TFSDelete();

  // "TFSParam" remote path, only from the cache; "TFSParamOnlyCache".
  bool Set(std::string_view key, const vyr::Values& arguments = {}) override;

 private:
  void BuildRequest() override;
  std::optional<vyr::ulmex::JobError> JudgeAnswer() override;

  bool onlyCache_ = false;
};
