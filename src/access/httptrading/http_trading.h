// The client of trading servers that speak HTTP: "CT_5XH". Every request is a POST whose body is a block of 20 bytes
// and, for the last two, a text under 3DES, filled up with zeros to whole blocks of 24.
//
//   /Session.dll?CMD=sslbalance                                  I|0|now=12&max=300
//   /Trade.dll?FUNCTYPE=0&FUNCID=0   the heartbeat               I|0|ok
//   /Session.dll?CMD=ssltouch                                    I|0|type=1024&pkey=KEY&spki=1
//   /Session.dll?CMD=sslshake        skey=KEY, first key         I|0|Key=KEY
//   /Trade.dll?                      FUNCTYPE=..&data, session   0 and the answer, or E|code|text
//
//   block of a request   0 1 0 1 0, u32 serial, u64 session, u8 the separator that stands for "|", u16 0
//   block of an answer   u8 0, else all is an error text; at 3: 1 when the text is enciphered; serial and session
//
// The protocol has no proof of who the server is.
#pragma once

#include <mutex>

#include "access/client/cluster_client.h"
#include "access/engine/job_life.h"

class CTAClient5XH final : public CTAClient {
 public:
  CTAClient5XH();

  // Set and Get, beside the keys of every client: "SessionID", "BranchID", "HttpReqIP", "HttpReqMAC", "Separator".
  bool Set(std::string_view key, const vyr::Values& arguments = {}) override;
  vyr::Values Get(std::string_view key) const override;

  struct Terms {
    std::uint64_t session = 0;
    std::int64_t branch = 1;
    std::string address, hardwareAddress;
    char separator = '|';
  };
  Terms terms() const;
  // `text` is enciphered already. Null when the message is too long.
  std::shared_ptr<SkepTransaction> NewPost(CTAPeer& peer, std::string_view path, std::string_view text = {}) const;

  void AttachPeer(std::shared_ptr<CSkepPeer> peer) override;
  void ForgetConnection() override { Set("SessionID", {0}); }
  std::shared_ptr<SkepTransaction> LoaderRequestBuilderAS(CTAPeer& peer) override;
  std::optional<HostLoad> LoaderAnswerParser(std::string_view body) override;
  std::shared_ptr<SkepTransaction> HeartBeatRequestBuilder(CTAPeer& peer) override;
  // A refusal reaches the client's user as a failed "CTAJob_5xhKeepAlive".
  void HeartBeatAnswerParser(std::string_view body) override;
  std::shared_ptr<SkepTransaction> CloseRequestBuilder(CTAPeer&) override { return nullptr; }

 private:
  mutable std::mutex termsLock_;  // guards them; nothing is called under it
  Terms terms_;
};

// What the three jobs share: they run on such a client only, and read a block with a text.
class CTAJob_5xhBase : public CTABinaryJob {
 public:
  using CTABinaryJob::CTABinaryJob;

 protected:
  virtual void BuildPost() = 0;
  CTAClient5XH& httpClient() const { return static_cast<CTAClient5XH&>(*ownClient()); }
  void post(std::string_view path, std::string_view text = {});
  void postEnciphered(std::string_view path, std::string text);

 private:
  void BuildRequest() final;
};

// Fetches the server's public key.
class CTAJob_5xhSSLTouch final : public CTAJob_5xhBase {
 public:
  CTAJob_5xhSSLTouch() : CTAJob_5xhBase(vyr::ulmex::JobKind::httpTouch) {}

 private:
  void BuildPost() override;
  std::optional<vyr::ulmex::JobError> JudgeAnswer() override;
};

// Sends the client's public key under it, and gets the session key.
class CTAJob_5xhSSLShake final : public CTAJob_5xhBase {
 public:
  CTAJob_5xhSSLShake() : CTAJob_5xhBase(vyr::ulmex::JobKind::httpShake) {}

 private:
  void BuildPost() override;
  void OnOtherCommand(std::int32_t command) override;
  std::optional<vyr::ulmex::JobError> JudgeAnswer() override;
};

// One function; it is sent once. Set: "FuncID", "FuncType", "Body". Get: these, and "SessionID".
class CTAJob_5xHttp final : public CTAJob_5xhBase {
 public:
  CTAJob_5xHttp() : CTAJob_5xhBase(vyr::ulmex::JobKind::httpCall) {}
  bool Set(std::string_view key, const vyr::Values& arguments = {}) override;
  vyr::Values Get(std::string_view key) const override;

 private:
  void BuildPost() override;
  std::optional<vyr::ulmex::JobError> JudgeAnswer() override;

  std::uint16_t functionType_ = 0, functionId_ = 0;
  std::uint64_t session_ = 0;
};
