#include "access/files/file_download.h"

#include <cstdio>

#include "access/engine/request_log.h"
#include "crypto/hex.h"
#include "foundation/bytes/byte_reader.h"
#include "foundation/system/files.h"
#include "foundation/text/fields.h"

using namespace vyr::ulmex;
using foundation::ByteReader;
using vyr::Values;

namespace {

constexpr std::size_t kDigestText = 32;
// Why a resumable download failed, beside the server's own results.
constexpr unsigned kEmptyFile = 0, kWrongSum = 213, kNotWritten = 250, kWrongBlock = 254;

std::string downloadFailure(unsigned reason) { return "DownLoad File Failed, " + std::to_string(reason); }

// What both headers hold after their result.
RemoteFile readFileHeader(ByteReader& in) {
  return {.digest = std::string(in.text(kDigestText)), .size = in.u64(), .blocks = in.u16()};
}

}  // namespace

// --- from the beginning ---

CTAJob_TFSDownLoad::CTAJob_TFSDownLoad() : RemoteFileJob(JobKind::tfsDownload, "VYRDFS.DownLoad") {
  requestFlags_ |= skep_flag::noCipher;
}

Values CTAJob_TFSDownLoad::Get(std::string_view key) const {
  if (key == "TFSFullSize") return {std::int64_t(remote_.size)};
  if (key == "TFSCurrSize") return {std::int64_t(received_)};
  return RemoteFileJob::Get(key);
}

void CTAJob_TFSDownLoad::BuildRequest() {
  if (localPath().empty() || !file_.emplace(localPath()).write({}))
    return Fail(kFileError, "DownLoad Failed. OpenFile " + localPath());
  foundation::ByteWriter out;
  out.u16(3502);
  writeRemotePath(out);
  out.zeros(kDigestText);
  sendCall(out.take());
}

void CTAJob_TFSDownLoad::TakePart(const AnswerParts& parts, bool isFirst) {
  RenewTime();
  if (parts.body.empty() || isWhole_) return Fail(kFileError, "Data is Error");
  isFirst ? takeHeader(parts.body) : takeBlock(parts.body);
}

void CTAJob_TFSDownLoad::takeHeader(std::string_view body) {
  ByteReader in(body);
  if (in.u8() != 0) return Fail(kFileError, "DownLoad File Failed, Result");
  remote_ = readFileHeader(in);
  if (!in.ok()) return Fail(kFileError, "Data is Error");
  if (remote_.size == 0 || remote_.blocks == 0) Fail(kFileError, "DownLoad File Failed, FileSize");
}

void CTAJob_TFSDownLoad::takeBlock(std::string_view body) {
  ByteReader in(body);
  const std::uint32_t index = in.u32();
  const std::string_view bytes = in.bytes(in.u32());
  if (bytes.empty() || bytes.size() > remote_.size - received_ || !file_->write(bytes))
    return Fail(kFileError, "DownLoad File Failed");
  MD5Update(digest_, bytes);
  received_ += bytes.size();
  if (index != remote_.blocks - 1) return;
  isWhole_ =
      crypto::upperHex(MD5Final(digest_)) == remote_.digest && file_->commit() == foundation::ReplaceResult::done;
  if (!isWhole_) Fail(kFileError, "DownLoad File Failed");
}

std::optional<JobError> CTAJob_TFSDownLoad::JudgeAnswer() {
  return isWhole_ ? std::nullopt : std::optional(engineError(kFileError, "DownLoad File Failed"));
}

void CTAJob_TFSDownLoad::OnEnd() {
  file_.reset();
  RemoteFileJob::OnEnd();
}

// --- resumable ---

CTAJob_TFSDownLoadEx::CTAJob_TFSDownLoadEx() : RemoteFileJob(JobKind::tfsDownloadEx, "VYRDFS.DownLoadEX") {
  requestFlags_ |= skep_flag::noCipher;
}

Values CTAJob_TFSDownLoadEx::Get(std::string_view key) const {
  if (key == "TFSFullSize") return {std::int64_t(record_.file.size)};
  if (key == "TFSCurrSize") return {std::int64_t(record_.received)};
  return RemoteFileJob::Get(key);
}

void CTAJob_TFSDownLoadEx::BuildRequest() {
  const bool isNew = !clibFileExists(localPath());
  if (!file_.open(localPath(), LocalFile::Access::write))
    return Fail(kFileError, "DownLoad Failed. OpenFile " + localPath());
  isNewFile_ = isNew;
  record_ = readResumeRecord(localPath());
  if (file_.size() < record_.received) record_ = {};

  foundation::ByteWriter out;
  out.u16(3506);
  writeRemotePath(out);
  out.append(record_.file.digest);
  out.zeros(kDigestText - record_.file.digest.size());
  out.u32(record_.nextBlock);
  out.u32(record_.file.blocks);
  sendCall(out.take());
}

void CTAJob_TFSDownLoadEx::TakePart(const AnswerParts& parts, bool isFirst) {
  RenewTime();
  if (parts.body.empty()) return Fail(kFileError, "Data Error");
  isFirst ? takeHeader(parts.body) : takeBlock(parts.body);
}

// The local file's content is discarded only when the server has something to replace it with.
void CTAJob_TFSDownLoadEx::takeHeader(std::string_view body) {
  ByteReader in(body);
  const unsigned result = in.u8();
  RemoteFile remote = readFileHeader(in);
  remote.blockSize = in.u16();
  in.skip(2);
  if (result != 0 || !in.ok()) return Fail(kFileError, downloadFailure(result));
  if (remote.size == 0 || remote.blocks == 0) return Fail(kFileError, downloadFailure(kEmptyFile));
  if (remote != record_.file) {
    record_ = {.file = remote};
    removeResumeRecord(localPath());
  }
  if (!file_.cutTo(record_.received)) Fail(kFileError, downloadFailure(kNotWritten));
}

void CTAJob_TFSDownLoadEx::takeBlock(std::string_view body) {
  ByteReader in(body);
  const std::uint32_t index = in.u32();
  const std::string_view bytes = in.bytes(in.u32());
  const std::uint64_t offset = std::uint64_t(index) * record_.file.blockSize;
  if (bytes.empty() || index != record_.nextBlock || index >= record_.file.blocks ||
      offset + bytes.size() > record_.file.size)
    return Fail(kFileError, downloadFailure(kWrongBlock));
  if (!file_.write(offset, bytes)) return Fail(kFileError, downloadFailure(kNotWritten));
  isNewFile_ = false;
  record_.received += bytes.size();
  isDirty_ = ++record_.nextBlock < record_.file.blocks;
  if (!isDirty_) verify();
}

void CTAJob_TFSDownLoadEx::verify() {
  const auto digest = file_.digest();
  isWhole_ = digest && equalsIgnoringCase(*digest, record_.file.digest);
  file_.close();
  removeResumeRecord(localPath());
  if (isWhole_) return;
  std::remove(localPath().c_str());
  Fail(kFileError, downloadFailure(kWrongSum));
}

std::optional<JobError> CTAJob_TFSDownLoadEx::JudgeAnswer() {
  return isWhole_ ? std::nullopt : std::optional(engineError(kFileError, downloadFailure(kWrongBlock)));
}

void CTAJob_TFSDownLoadEx::OnEnd() {
  file_.close();
  if (isNewFile_) std::remove(localPath().c_str());
  if (isDirty_ && !writeResumeRecord(localPath(), record_)) UlmexLog(1, "The place of a download can't be kept");
  RemoteFileJob::OnEnd();
}
