// The handshake between a client and a server: the touch says who the client is and brings the server's public
// key, the key exchange brings a session key that nobody else can read.
//
//   touch 9901                                          answer
//    0  [16] device                                      0  [16] the client's address as the server sees it
//   16  [16] local address                              16  [20] not read
//   32  [6]  hardware address                           36  u32  the server's time
//   38  [16] build name                                 40  u16 n, and n bytes; from encryption level 2 on:
//   54  u16  client type, u32 version                        u8 x 7 session parameters
//   60  u16  entry point, u8 persistent flag                 u16 + public key
//   63  [17] transport key for this connection,              u16 + signature of the key
//            16 characters; or empty: the usual one          if more follows: u8 kind, text "host,port" of a server
//   80  u8   encryption level                                that knows the client's address better, u16 port
//   81  u8   wished key type
//
//   exchange 9902                                       answer
//    0  u8 0, u16 L, and L bytes:                        0  u8 not read, u16 n, and n bytes:
//         u8 key type                                         u16 + session key under the client's public key
//         u16 + public key under the transport key
//         u16 + its SHA-512 under the server's key
//       u16 16, [16] the client's address
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string_view>

#include "access/engine/job_life.h"

struct CTAIdentity;

namespace vyr::ulmex {

// From now on the connection has a transport key of its own, when the identity wishes so.
std::shared_ptr<SkepTransaction> touchRequest(CTAPeer& peer, const CTAIdentity& identity);
// Gives the connection the server's key, if it may be trusted, and its address. Otherwise the error.
std::optional<JobError> takeTouchAnswer(CTAClient& client, const std::shared_ptr<CTAPeer>& peer, std::string_view body,
                                        std::uint32_t& serverNow);

// Gives the connection a key pair, which may take a second, and then the job this command. The key exchange names
// the internet address, so the command also waits for a look-up that is under way.
constexpr std::int32_t kKeysReady = 1201;
constexpr std::int32_t kNoKeyPair = 10016;  // why it can't go on without one
bool prepareKeys(const std::shared_ptr<CTAOriginJob>& job, const std::shared_ptr<CTAPeer>& peer);
// Null, with the error, when the connection lacks a key.
std::shared_ptr<SkepTransaction> exchangeRequest(CTAPeer& peer, JobError& error);
std::optional<JobError> takeExchangeAnswer(CTAPeer& peer, std::string_view body);

}  // namespace vyr::ulmex

// The two as jobs of their own. Get: "ServerNow".
class CTAJob_InetTouch final : public CTABinaryJob {
 public:
  CTAJob_InetTouch() : CTABinaryJob(vyr::ulmex::JobKind::inetTouch) {}
  vyr::Values Get(std::string_view key) const override;

 private:
  void BuildRequest() override;
  std::optional<vyr::ulmex::JobError> JudgeAnswer() override;

  std::uint32_t serverNow_ = 0;
};

// Succeeds at once for a client without a session cipher.
class CTAJob_InetSSLShake final : public CTABinaryJob {
 public:
  CTAJob_InetSSLShake() : CTABinaryJob(vyr::ulmex::JobKind::inetSslShake) {}

 private:
  void BuildRequest() override;
  void OnOtherCommand(std::int32_t command) override;
  std::optional<vyr::ulmex::JobError> JudgeAnswer() override;
};
