// `CTcPeer`: one connection to a trading centre as this room sees it: what the server said about itself, and the
// transport that carries its packets. Used under the lock of its client.
//
//   request header    0  u8   0-3: 14; 4 zlib; 5-7 cipher      6  u16  body length as it is sent
//                     1  u32  serial                           8  u16  plain body length
//                     5  u8   length of the extension         10  u16  function code; then extension and body
//
//   answer header     4  u8   4 zlib; 5-7 cipher              10  u16  code
//                     5  u32  serial                          12  u16  body length as it is sent, u16 plain length
//
// The transport encodes the body and fills in the lengths.
#pragma once

#include <memory>
#include <optional>
#include <string_view>

#include "tradecentre/call_codes.h"
#include "tradecentre/server_information.h"

class CTcClient;

namespace tradecentre {

constexpr std::size_t kRequestHeaderSize = 12;
std::string requestHeader(std::uint32_t serial, std::uint16_t code, std::uint8_t extensionLength,
                          net::BodyCoding coding, std::uint16_t sentLength = 0, std::uint16_t plainLength = 0);

struct AnswerHeader {
  static constexpr std::size_t kSize = 16;
  net::BodyCoding coding;
  std::uint32_t serial;
  std::uint16_t code, sentLength, plainLength;

  static AnswerHeader of(std::string_view packet);  // what hasn't come yet is 0
};

// Nothing when it is the answer that was asked for. Otherwise the centre's error notice, whose flags the client takes.
std::optional<Result> refusalOf(const Packet& answer, CTcClient& client);

}  // namespace tradecentre

class CTcPeer {
 public:
  explicit CTcPeer(std::shared_ptr<CSkepPeer> transport) : transport_(std::move(transport)) {}
  virtual ~CTcPeer() = default;

  CSkepPeer& transport() const { return *transport_; }
  const tradecentre::ServerInformation& server() const { return server_; }

  struct Request {
    tradecentre::Cookie cookie;
    std::uint16_t code;
    std::string_view extension = {}, body = {};
    bool isEnciphered = false;  // with the session key; without one it is never sent
  };
  std::shared_ptr<SkepTransaction> NewTransaction(const Request& request) const;

  // What the answer to a load query said.
  void SetChannelFlags(bool hasSessionCipher) { hasSessionCipher_ = hasSessionCipher; }
  void SetSiteText(std::string text) { siteText_ = std::move(text); }
  const std::string& GetSiteText() const { return siteText_; }

  // Forgets the keys, and remembers what this host said last time.
  void LoadServerInfoCache(CTcClient& client);
  // Takes the deciphered answer to the request for server information. Nothing of one that is refused is kept.
  virtual std::optional<tradecentre::Result> OnAnswerData(CTcClient& client, std::string_view body);

 protected:
  const std::shared_ptr<CSkepPeer> transport_;

 private:
  tradecentre::ServerInformation server_;
  bool hasSessionCipher_ = true;
  std::string siteText_;
};
