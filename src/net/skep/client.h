// One logical user of a client model, over at most one connection at a time.
#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <mutex>

#include "net/skep/transaction.h"

class CSkepCliModel;

class CSkepClient : public CSkepCaller {
 public:
  explicit CSkepClient(std::shared_ptr<CSkepCliModel> model = {}, uint32_t number = 0);

  // Set before the client is used. The number chooses the thread of the client's connections and jobs.
  void SetCliModel(std::shared_ptr<CSkepCliModel> model) { model_ = std::move(model); }
  void SetClientNumber(uint32_t number) { number_ = number; }
  const std::shared_ptr<CSkepCliModel>& GetCliModel() const { return model_; }
  uint32_t GetClientNumber() const { return number_; }

  // Attaches the peer to the client; the former one is released, not closed. Null only detaches.
  virtual void AttachPeer(std::shared_ptr<CSkepPeer> peer);
  void DetachPeer() { AttachPeer(nullptr); }
  std::shared_ptr<CSkepPeer> GetPeerRef() const;

  // The model's heartbeat, given on by the connected peer.
  virtual void OnHeartBeatTimer(std::chrono::steady_clock::time_point /*now*/) {}

 private:
  std::shared_ptr<CSkepCliModel> model_;
  uint32_t number_;

  mutable std::mutex peerLock_;  // guards only the pointer: no peer is touched under it
  std::shared_ptr<CSkepPeer> peer_;
};
