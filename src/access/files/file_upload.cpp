#include "access/files/file_upload.h"

#include <algorithm>

#include "access/client/cluster_client.h"
#include "access/client/peer.h"
#include "access/engine/access_engine.h"
#include "access/engine/request_log.h"
#include "foundation/bytes/byte_reader.h"

using namespace vyr::ulmex;
using vyr::numberAt;
using vyr::Values;

namespace {

constexpr std::uint32_t kSmallBlock = 2046;
constexpr std::int64_t kRequestOverhead = 512;
constexpr std::string_view kUploadFailed = "UpLoad File Failed";

std::string callOption(std::string_view name) { return std::string(name) + '\0'; }
unsigned resultOf(std::string_view body) { return foundation::ByteReader(body).u8(); }
std::string uploadFailure(unsigned result) { return "UpLoad File Failed! " + std::to_string(result); }

}  // namespace

CTAJob_TFSUpLoadEx::CTAJob_TFSUpLoadEx(JobKind kind) : RemoteFileJob(kind, "VYRDFS.UpLoadHead") {
  requestFlags_ |= skep_flag::noCipher;
}

CTAJob_TFSUpLoad::CTAJob_TFSUpLoad() : CTAJob_TFSUpLoadEx(JobKind::tfsUpload) {
  requestFlags_ = skep_flag::noCipher;
  retryCount_ = rateControl_ = 1;
  blockSize_ = kSmallBlock;
}

bool CTAJob_TFSUpLoadEx::Set(std::string_view key, const Values& arguments) {
  const auto number = std::uint32_t(numberAt(arguments, 0));
  if (key == "TFSParam") cover_ = std::uint8_t(numberAt(arguments, 2)) != 0;
  if (key == "TFSParamCover") return cover_ = std::uint8_t(number) != 0, true;
  if (isSequential()) return RemoteFileJob::Set(key, arguments);
  if (key == "TFSParamFlag") return flag_ = std::uint16_t(number), true;
  if (key == "RetryCount") return retryCount_ = number, true;
  if (key == "RateControl") return rateControl_ = std::max(number, 1u), true;
  return RemoteFileJob::Set(key, arguments);
}

Values CTAJob_TFSUpLoadEx::Get(std::string_view key) const {
  if (key == "TFSFullSize") return {std::int64_t(size_)};
  if (key == "TFSCurrSize") return {std::int64_t(handedOver_)};
  if (key == "TFSServerPath") return {serverPath_.empty() ? remotePath() : serverPath_};
  return RemoteFileJob::Get(key);
}

void CTAJob_TFSUpLoadEx::BuildRequest() {
  const std::string_view unreadable = isSequential() ? kUploadFailed : "Can Not Open File";
  if (!file_.open(localPath(), LocalFile::Access::read)) return Fail(kFileError, unreadable);
  size_ = file_.size();
  const std::int64_t room =
      std::min<std::int64_t>(numberAt(ownEngine()->Get("ReqBufSize"), 0), kLargestBody + 1) - kRequestOverhead;
  if (room < std::max(blockSize_, 1u)) return Fail(kFileError, "ReqBufSize is illegal");
  if (blockSize_ == 0) blockSize_ = std::uint32_t(room);
  if (size_ > UINT32_MAX) return Fail(kFileError, "File is too big");
  const auto digest = file_.digest();
  if (!digest) return Fail(kFileError, unreadable);

  foundation::ByteWriter out;
  out.u16(3503);
  out.u8(cover_);
  writeRemotePath(out);
  out.append(*digest);
  out.u64(size_);
  out.u32(blockCount());
  out.u16(flag_);
  out.zeros(32);
  RenewTime();
  sendCall(out.take());
}

void CTAJob_TFSUpLoadEx::ParseAnswer(CTAPeer& peer, SkepReport& report) {
  const std::optional<AnswerParts> parts = ReadPacket(peer, report);
  if (!parts) return;
  RenewTime();
  const bool isLast = fragment_ >= kLastMark;
  if (parts->body.empty() && !isLast) return TellProgress();
  switch (step_) {
    case Step::head: takeHeadAnswer(parts->body); break;
    case Step::blocks: takeBlockAnswer(report.transaction->serial, parts->body); break;
    case Step::end:
      if (const unsigned result = resultOf(parts->body)) Fail(kFileError, uploadFailure(result));
      if (isLast) CompleteOK();
      break;
  }
  while (!IsCompleted() && hasBlocksToSend() && inFlight_.size() < rateControl_) SendNextBlock(peer);
  if (!IsCompleted() && step_ == Step::blocks && inFlight_.empty()) sendEnd(peer);
  TellProgress();
}

void CTAJob_TFSUpLoadEx::takeHeadAnswer(std::string_view body) {
  constexpr std::size_t kWithLimit = 13, kWithPath = 397;
  foundation::ByteReader in(body);
  const unsigned result = in.u8();
  upload_ = in.u64();
  if (!in.ok() && !isSequential()) return Fail(kUnreadableAnswer, uploadFailure(result));
  if (!in.ok() || result != 0) return Fail(kFileError, kUploadFailed);
  const std::uint32_t limit = body.size() >= kWithLimit ? in.u32() : kSmallBlock;
  if (body.size() >= kWithPath) serverPath_ = in.text(256);
  if (!isSequential()) {
    if (limit == 0) return Fail(kFileError, kUploadFailed);
    blockSize_ = std::min(blockSize_, limit);
  }
  step_ = Step::blocks;
  UlmexLog(5, "CTAJob_TFSUpLoadEx, File Block=%u", blockCount());
}

void CTAJob_TFSUpLoadEx::takeBlockAnswer(std::uint32_t serial, std::string_view body) {
  const auto answered = inFlight_.extract(serial);
  if (!answered) return;  // a further packet of an answer that was taken
  const unsigned result = resultOf(body);
  failures_ = result == 0 ? 0 : failures_ + 1;
  if (result == 0) return;
  if (failures_ >= retryCount_)
    return Fail(kFileError, uploadFailure(result) + ", retry count=" + std::to_string(failures_));
  refused_.push_back(answered.mapped());
  handedOver_ -= blockLength(answered.mapped());
  UlmexLog(5, "CTAJob_TFSUpLoad<0x%p>:\tretry send block =%u", static_cast<void*>(this), answered.mapped());
}

std::uint32_t CTAJob_TFSUpLoadEx::blockLength(std::uint32_t index) const {
  return std::uint32_t(std::min<std::uint64_t>(blockSize_, size_ - std::uint64_t(index) * blockSize_));
}

void CTAJob_TFSUpLoadEx::SendNextBlock(CTAPeer& peer) {
  const bool isRepeated = nextBlock_ == blockCount();
  const std::uint32_t index = isRepeated ? refused_.front() : nextBlock_++;
  if (isRepeated) refused_.pop_front();
  const std::uint32_t length = blockLength(index);
  const auto bytes = file_.read(std::uint64_t(index) * blockSize_, length);
  if (!bytes) return Fail(kFileError, "fread failed");

  foundation::ByteWriter out;
  out.u16(3504);
  out.u64(upload_);
  out.u32(index);
  out.u32(length);
  out.append(*bytes);
  auto request =
      peer.AllocTransaction({.command = kNamedCall, .option = callOption("VYRDFS.UpLoadBody"), .body = out.bytes()});
  if (!request) return Fail(kNoTransaction, kUploadFailed);
  inFlight_[request->serial] = index;
  handedOver_ += length;
  SendTransaction(peer, std::move(request), skep_flag::noCipher);
  UlmexLog(5, "CTAJob_TFSUpLoad<0x%p>:\tSend Fragment=%u, Send Size=%u", static_cast<void*>(this), index, length);
}

void CTAJob_TFSUpLoadEx::sendEnd(CTAPeer& peer) {
  step_ = Step::end;
  file_.close();
  foundation::ByteWriter out;
  out.u64(upload_);
  auto request = peer.AllocTransaction({.command = kNamedCall,
                                        .option = callOption("VYRDFS.UpLoadOver"),
                                        .body = out.bytes(),
                                        .cipherLevel = ownClient()->identity()->encryptLv});
  if (!request) return Fail(kNoTransaction, kUploadFailed);
  SendTransaction(peer, std::move(request));
}

void CTAJob_TFSUpLoadEx::OnEnd() {
  file_.close();
  RemoteFileJob::OnEnd();
}
