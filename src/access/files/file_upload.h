// Puts a file into the servers' store: a head, the blocks, an end, each a call with an answer of its own.
//
//   VYRDFS.UpLoadHead   u16 3503, u8 cover, [256] path, [32] MD5 text, u64 size, u32 blocks, u16 flag, [32] 0
//              answer   u8 result, u64 upload; from 13 bytes on u32 longest block; from 397 on [256] the server's path
//   VYRDFS.UpLoadBody   u16 3504, u64 upload, u32 index, u32 n, [n]   ->   u8 result, 0: stored
//   VYRDFS.UpLoadOver   u64 upload                                    ->   u8 result
#pragma once

#include <cstdint>
#include <deque>
#include <map>

#include "access/files/file_transfer.h"
#include "access/files/local_file.h"

// Several blocks are under way at a time, and one that is refused is sent again.
class CTAJob_TFSUpLoadEx : public RemoteFileJob {
 public:
  CTAJob_TFSUpLoadEx() : CTAJob_TFSUpLoadEx(vyr::ulmex::JobKind::tfsUploadEx) {}

  // Set: "TFSParam" remote path, local path, cover; "TFSParamCover", "TFSParamFlag"; "RetryCount" refusals in a row
  //   that end it; "RateControl" blocks under way.
  // Get: "TFSFullSize", "TFSCurrSize" bytes handed to requests, "TFSServerPath".
  bool Set(std::string_view key, const vyr::Values& arguments = {}) override;
  vyr::Values Get(std::string_view key) const override;

 protected:
  explicit CTAJob_TFSUpLoadEx(vyr::ulmex::JobKind kind);

  std::uint32_t retryCount_ = 3, rateControl_ = 13;
  std::uint32_t blockSize_ = 0;  // 0: as large as the engine and the server allow

 private:
  enum class Step { head, blocks, end };

  void BuildRequest() override;
  void ParseAnswer(CTAPeer& peer, SkepReport& report) override;
  void OnEnd() override;
  void takeHeadAnswer(std::string_view body);
  void takeBlockAnswer(std::uint32_t serial, std::string_view body);
  void SendNextBlock(CTAPeer& peer);
  void sendEnd(CTAPeer& peer);

  bool isSequential() const { return kind() == vyr::ulmex::JobKind::tfsUpload; }
  std::uint32_t blockCount() const { return std::uint32_t((size_ + blockSize_ - 1) / blockSize_); }
  std::uint32_t blockLength(std::uint32_t index) const;
  bool hasBlocksToSend() const { return nextBlock_ < blockCount() || !refused_.empty(); }

  bool cover_ = false;
  std::uint16_t flag_ = 0;
  vyr::ulmex::LocalFile file_;
  Step step_ = Step::head;
  std::uint64_t size_ = 0, handedOver_ = 0, upload_ = 0;
  std::string serverPath_;
  std::uint32_t nextBlock_ = 0, failures_ = 0;
  std::deque<std::uint32_t> refused_;                // to be sent again, after all others
  std::map<std::uint32_t, std::uint32_t> inFlight_;  // block by the serial of its request
};

// Small blocks, one after the other, each sent once.
class CTAJob_TFSUpLoad final : public CTAJob_TFSUpLoadEx {
 public:
  CTAJob_TFSUpLoad();
};
