// Fetches a file of the servers' store and checks its MD5. One request is answered by a header and a packet a block.
//
//   VYRDFS.DownLoad     u16 3502, [256] path, [32] 0
//   VYRDFS.DownLoadEX   u16 3506, [256] path, [32] MD5 text of the part that is here, u32 next block, u32 blocks
//   header              u8 result, [32] MD5 text, u64 size, u16 blocks; DownLoadEX also: u16 block size, [2]
//   block               u32 index, u32 n, [n]
//
// Get: "TFSFullSize", "TFSCurrSize".
#pragma once

#include <optional>

#include "access/files/file_transfer.h"
#include "access/files/local_file.h"
#include "access/files/resume_record.h"
#include "crypto/digest/md5.h"
#include "foundation/system/replace_file.h"

// From the beginning. The local file is replaced when the whole has come and is right, and else stays as it was.
class CTAJob_TFSDownLoad final : public RemoteFileJob {
 public:
  CTAJob_TFSDownLoad();
  vyr::Values Get(std::string_view key) const override;

 private:
  void BuildRequest() override;
  void TakePart(const vyr::ulmex::AnswerParts& parts, bool isFirst) override;
  std::optional<vyr::ulmex::JobError> JudgeAnswer() override;
  void OnEnd() override;
  void takeHeader(std::string_view body);
  void takeBlock(std::string_view body);

  vyr::ulmex::RemoteFile remote_;
  std::optional<foundation::FileReplacement> file_;
  MD5Context digest_;
  std::uint64_t received_ = 0;
  bool isWhole_ = false;
};

// Writes into the local file itself. When it ends early, the next job for that path goes on where it stopped
// (resume_record.h), unless the remote file is another one by then. A file whose sum is wrong is deleted.
class CTAJob_TFSDownLoadEx final : public RemoteFileJob {
 public:
  CTAJob_TFSDownLoadEx();
  vyr::Values Get(std::string_view key) const override;

 private:
  void BuildRequest() override;
  void TakePart(const vyr::ulmex::AnswerParts& parts, bool isFirst) override;
  std::optional<vyr::ulmex::JobError> JudgeAnswer() override;
  void OnEnd() override;
  void takeHeader(std::string_view body);
  void takeBlock(std::string_view body);
  void verify();

  vyr::ulmex::ResumeRecord record_;
  vyr::ulmex::LocalFile file_;
  bool isNewFile_ = false;  // made by this job and still empty
  bool isDirty_ = false;    // the record has to be written
  bool isWhole_ = false;
};
