// `CTcCliModel`: what all clients of trading centres share: settings, the disk cache, the facts of the machine, and who
// is told what happens.
//
// It knows the conversation, and has neither threads nor sockets. Its owner makes the connections, sends the requests
// that jobs write, and hands them the answers (job.h). The owner is access/trading, or sitechoice/direct_model.h.
#pragma once

#include <array>
#include <atomic>
#include <chrono>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

#include "tradecentre/disk_cache.h"
#include "tradecentre/server_groups.h"
#include "tradecentre/terminal_information.h"

class CIXCommon;
class CSkepCliModel;
class CTcClient;
class CTcJob;

namespace tradecentre {

struct Event {
  enum Code {
    stateChanged = 0,     // old state, new state
    peerClosed = 1,       // class and code of the error
    connectionLost = 2,   // state before, closed by this side
    reconnected = 3,      // failures before
    reconnectFailed = 4,  // failures, whether they are too many
    reconnectBegins = 5,  // its kind
    loginRead = 6,
    dataPush = 7,       // text
    serverNotice = 8,   // flag; text
    hostTexts = 9,      // two values; three texts
    branchTexts = 10,   // the same
    loginMessage = 11,  // text
    serverStatus = 20,  // nine values; text
  };
  Code code;
  std::vector<std::int64_t> numbers{};
  std::vector<std::string> texts{};
};

enum class JobEvent {
  firstRun = 0,
  completed = 1,
  progress = 2,
  pushed = 3,
  rerun = 4,
  beforeLogin = 5,
  afterLogin = 6
};

struct RecordHookValues {
  bool isRequest = false;
  std::uint32_t serial = 0;
  std::array<std::uint32_t, 5> sessionValues{};
  std::uint32_t extra = 0;  // from the prefix of an answer
};

}  // namespace tradecentre

class CTcCliModel : public tradecentre::DiskCache, public tradecentre::ServerGroups {
 public:
  // `transport` has the key pairs, certificates and proxies; it outlives the model, as the model its clients. Without
  // a work folder the cache stays in memory.
  CTcCliModel(CSkepCliModel& transport, tradecentre::MachineFacts machine,
              const std::optional<std::string>& workFolder);

  // Set before the first client is made, like the callbacks.
  struct Settings {
    std::uint16_t clientType = 14, build = 0;  // for clients without their own
    float version = 5.12f;
    std::uint8_t cliType = 12, cliFlag = 0;
    bool usesSessionCipher = true;
    bool checksServerKey = false;  // its signature
    bool sendsTerminalText = true;
    bool loginHooks = false;     // jobs tell of `beforeLogin` and `afterLogin`
    bool reportsReruns = false;  // ... and of `rerun` when they start after a hold
    bool callsLogout = false;    // a logout tells the centre
    std::chrono::seconds heartbeatSpan{20};
    // Only the server knows what these mean.
    bool serverInfoOption = true, serverInfoFlag31 = false;
    std::uint32_t serverInfoBits = 1, serverInfoValue = 332;
    std::string serverInfoText;
  } settings;
  // A login also fetches the shareholder codes and the banks.
  std::atomic<bool> m_bInitQueryOn = true;

  // They are called with the client's lock held, and may use that client and job: hold the job, or end it.
  std::function<void(CTcJob&, tradecentre::JobEvent)> jobCallback;
  std::function<void(CTcClient&, const tradecentre::Event&)> eventCallback;
  // Sees the record of each call before it is finished, and that of its answer.
  std::function<void(CTcJob&, CIXCommon&, const tradecentre::RecordHookValues&)> requestHook;

  // How servers were chosen, in UTF-8. On any thread.
  std::function<void(std::string_view)> logCallback;
  void Log(std::string_view text) const {
    if (logCallback) logCallback(text);
  }

  std::shared_ptr<CTcClient> CreateClient(std::uint32_t options = 0);
  // Never 0.
  std::uint32_t NextRequestSerial() { return next(requestSerial_); }
  std::uint32_t NextJobSerial() { return next(jobSerial_); }

  CSkepCliModel& transport() const { return transport_; }
  // The first call reads or makes the identifier files.
  const tradecentre::MachineFacts& machine();
  // Whoever installed the broker's certificate wants it held against the server.
  bool ChecksServerKey(std::uint32_t broker) const;
  // Whether the certificate of the broker's number has signed the key; where there is none, that of this name, which
  // the server itself has told.
  bool VerifyWithSiteRootCert(std::uint32_t broker, std::string_view name, std::string_view key,
                              std::string_view signature) const;

 private:
  static std::uint32_t next(std::atomic<std::uint32_t>& counter);

  CSkepCliModel& transport_;
  tradecentre::MachineFacts machine_;
  std::once_flag identified_;
  std::atomic<std::uint32_t> requestSerial_ = 0, jobSerial_ = 0;
};
