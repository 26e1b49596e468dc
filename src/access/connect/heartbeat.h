// The jobs that send heartbeats and close a connection, and those that report its end and unsolicited packets.
#pragma once

#include <chrono>
#include <memory>

#include "access/engine/job_life.h"

namespace vyr::ulmex {
struct HeartbeatSettings;

// What a connection has to do at a tick of the clock.
struct HeartbeatNeeds {
  bool heartbeat = false;
  bool isDead = false;  // nothing was received for two heartbeats
};
HeartbeatNeeds heartbeatNeeds(const HeartbeatSettings& settings, std::chrono::steady_clock::duration sinceHeartbeat,
                              std::chrono::steady_clock::duration sinceSent,
                              std::chrono::steady_clock::duration sinceReceived, bool hasQueue);

}  // namespace vyr::ulmex

// Made by a connection for itself; nobody else hears of it.
class CTAJob_HeartBeat final : public CTAOriginJob {
 public:
  // The connection's next heartbeat waits for the end of this one, however it comes.
  explicit CTAJob_HeartBeat(std::shared_ptr<CTAPeer> peer);

 private:
  void BuildRequest() override;
  void ParseAnswer(CTAPeer& peer, SkepReport& report) override;
  void OnEnd() override;

  const std::shared_ptr<CTAPeer> beating_;
};

// Tells the server when a session is open, then ends the connection. Without one it succeeds too.
class CTAJob_Close final : public CTAOriginJob {
 public:
  CTAJob_Close() : CTAOriginJob(vyr::ulmex::JobKind::close) {}

 private:
  bool NeedsConnection() const override { return false; }
  void BuildRequest() override;
  void ParseAnswer(CTAPeer& peer, SkepReport& report) override;
  void OnEnd() override;
};

// Closes the connection without telling the server.
class CTAJob_CloseEx final : public CTAOriginJob {
 public:
  CTAJob_CloseEx() : CTAOriginJob(vyr::ulmex::JobKind::closeEx) {}

 private:
  bool NeedsConnection() const override { return false; }
  void BuildRequest() override;
};

// What happened on a connection without a request: the job is complete when it is made.
class CTAEventJob : public CTAOriginJob {
 public:
  using CTAOriginJob::CTAOriginJob;
  virtual void TakeEvent(CTAPeer& peer, SkepReport& report) = 0;
};

// The connection has ended. The client is idle when anybody hears of it.
class CTAJob_Closed final : public CTAEventJob {
 public:
  CTAJob_Closed() : CTAEventJob(vyr::ulmex::JobKind::closed) {}
  void TakeEvent(CTAPeer& peer, SkepReport& report) override;
};

// A packet that nobody asked for: option and body are its own.
class CTAJob_Pushing : public CTAEventJob {
 public:
  explicit CTAJob_Pushing(vyr::ulmex::JobKind kind = vyr::ulmex::JobKind::pushing) : CTAEventJob(kind) {}
  void TakeEvent(CTAPeer& peer, SkepReport& report) override;
  vyr::Values Get(std::string_view key) const override;  // also "LastCmdNo"

 protected:
  virtual void ReadBody() {}

 private:
  std::uint16_t command_ = 0;
};
