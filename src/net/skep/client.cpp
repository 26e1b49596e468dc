#include "net/skep/client.h"

#include <utility>

#include "net/skep/peer.h"

CSkepClient::CSkepClient(std::shared_ptr<CSkepCliModel> model, uint32_t number)
    : model_(std::move(model)), number_(number) {}

void CSkepClient::AttachPeer(std::shared_ptr<CSkepPeer> peer) {
  const auto self = std::static_pointer_cast<CSkepClient>(shared_from_this());
  std::shared_ptr<CSkepPeer> former;
  {
    const std::lock_guard guard(peerLock_);
    former = std::exchange(peer_, peer);
  }
  if (former && former != peer) former->LeaveClient(self);
  if (!peer) return;
  peer->JoinClient(self);
  // Another thread may have attached a different peer meanwhile, before this one had joined: undo the join then.
  if (GetPeerRef() != peer) peer->LeaveClient(self);
}

std::shared_ptr<CSkepPeer> CSkepClient::GetPeerRef() const {
  const std::lock_guard guard(peerLock_);
  return peer_;
}
