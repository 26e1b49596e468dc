// `CShortLink`: a session of its own, without a login, that carries one request at a time for the quote session.
//
// It connects when it is given a request and sends a copy. The answer, or why there is none, goes into the original
// job, which is posted on its own session. Any thread may call; no lock is held while it calls out.
#pragma once

#include <functional>
#include <mutex>

#include "sessions/core.h"

class CShortLink final : public vyr::mobile::IMsgNotify, public std::enable_shared_from_this<CShortLink> {
 public:
  struct Setup {
    std::string sessionName, clusterId;
    std::string hostId;  // empty: the servers choose
    int idleSeconds = 0;
    bool touches = false;
    // Told of each connection that was made, with its host, and of each that couldn't be.
    std::function<void(std::optional<std::int32_t> hostId)> connected;
  };

  // Null when its session can't be opened.
  static std::shared_ptr<CShortLink> Open(vyr::mobile::IAppCore& core, Setup setup);
  CShortLink(std::shared_ptr<vyr::mobile::ISession> session, Setup setup)
      : session_(std::move(session)), setup_(std::move(setup)) {}

  void Connect() { session_->Connect(); }
  // False when it carries another request, or can't make the copy.
  bool Send(const vyr::mobile::SessionMessage& original);
  // Fails the request that it carries with this text, and ends the link.
  void Close(std::string_view reason);

  bool isWorking() const { return session_->GetState() == vyr::mobile::SessionState::working; }
  bool isBusy() const;
  // It couldn't connect, lost its connection or was closed.
  bool isDead() const;
  // Counts seconds without a request; gives their sum.
  int rest(int seconds);

  void Notify() override;

 private:
  struct Carried {
    vyr::mobile::SessionMessage original;
    std::shared_ptr<vyr::ulmex::IJob> copy;
    bool isSent = false;
  };

  void sendCopy();
  void CompletePending(const vyr::ulmex::IJob& copy);
  void CancelPending(std::string_view reason);

  const std::shared_ptr<vyr::mobile::ISession> session_;
  const Setup setup_;
  mutable std::mutex lock_;  // guards all below
  std::optional<Carried> carried_;
  bool hasEnded_ = false;
  int restedSeconds_ = 0;
};
