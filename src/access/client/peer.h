// One connection to a server: it frames requests and answers with the headers of its client's family, turns pushes and
// its own end into jobs, and keeps itself awake.
#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <optional>
#include <set>
#include <string_view>

#include "access/client/packet_headers.h"
#include "net/skep/peer.h"

class CTAClient;
class CTAEngine;

namespace vyr::ulmex {
struct Request;
}  // namespace vyr::ulmex

class CTAPeer final : public CSkepPeer {
 public:
  CTAPeer(const CTAFamily& family, std::int32_t cluster) : family_(family), cluster_(cluster) {}

  const CTAFamily& family() const { return family_; }
  // The client whose present connection this is; null when it has another one, or none.
  std::shared_ptr<CTAClient> currentClient() const;

  // A request that only needs to be sent. Null when it is too long for a packet, or has to be enciphered and there is
  // no key.
  std::shared_ptr<SkepTransaction> AllocTransaction(const vyr::ulmex::Request& request);

  // False for an answer in the clear to a request under the session key, once the server or another one of its cluster
  // has used such a key itself, on any connection: anybody on the line could have written it.
  bool KeepsItsCipher(const SkepTransaction& request, const SkepMsg& answer);

  // --- CSkepPeer ---
  bool EncodeRequestPacket(SkepTransaction& transaction) override;
  bool DecodeAnswerPacket(SkepMsg& answer) override;
  std::size_t MeasurePacket(std::string_view received) const override { return family_.GetPacketLength(received); }
  std::optional<SkepRoute> RouteAnswerPacket(std::string_view packet) const override;
  void OnTransaction(CSkepPeer& peer, SkepReport& report) override;  // a push, or the end
  void OnHeartBeatTimer(Time now) override;

 private:
  std::optional<std::uint8_t> chooseCipher(std::uint8_t level) const;
  void sendHeartbeat(const std::shared_ptr<CTAClient>& client);

  const CTAFamily family_;
  const std::int32_t cluster_;
  mutable std::set<std::uint32_t> unansweredPosts_;  // serials, over HTTP; under the connection's lock
};
