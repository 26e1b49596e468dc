// What travels over a packet connection: requests, and the reports that tell their callers how they went.
//
// A caller takes a request from the peer (`AllocRequest`), writes its packet, hands it over (`SendTransaction`)
// and hears of its end in `OnTransaction`. Each report is a value of its own that nobody else touches.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <utility>

#include "foundation/text/byte_text.h"

class CSkepPeer;

enum class SkepKind : uint32_t {
  connect = 3,
  accept = 4,
  request = 6,
  unsolicited = 8,  // a packet that no request waited for
  closed = 9,       // the end of an established connection
};

// How a request may be sent and answered.
namespace skep_flag {
constexpr uint16_t composite = 0x01;  // reported when it was sent, and again with each part of its answer
constexpr uint16_t oneWay = 0x02;     // no answer: it ends when it was sent
constexpr uint16_t compress = 0x04;
constexpr uint16_t noCipher = 0x08;
constexpr uint16_t urgent = 0x10;  // goes before the others, whatever the queue depth
}  // namespace skep_flag

enum class SkepResult : uint32_t {
  delivered = 1,         // connected, sent or answered
  lostAfterReport = 2,   // the connection broke when the request had been reported before
  lostAfterSending = 3,  // the connection broke when sending had begun: the server may have the request
  notSent = 4,           // nothing of it was sent
  cancelled = 5,
  timedOut = 6,
};

struct SkepError {
  enum Class : uint32_t { none = 0, system = 1, skep = 2 };  // system: sock_error, or the system's error number
  Class errorClass = none;
  uint32_t code = 0;
  TClibStr text = {};  // when empty, the usual text of the code

  bool operator==(const SkepError&) const = default;
};

// Codes of class `skep`. The texts stand in the message texts.
namespace skep_error {
constexpr uint32_t proxyRequest = 1;   // a request to the proxy can't be made
constexpr uint32_t partialAnswer = 1;  // a part of an answer came for a request that takes only whole ones
constexpr uint32_t alreadyOpen = 2;
constexpr uint32_t proxyType = 3;
constexpr uint32_t proxyWantsUser = 4;
constexpr uint32_t stopped = 5;  // the client model is stopped
constexpr uint32_t closedByUser = 6;
constexpr uint32_t proxyRefused = 9;
constexpr uint32_t proxyCantConnect = 10;
constexpr uint32_t proxyMethod = 11;
constexpr uint32_t badPacket = 12;
constexpr uint32_t notConnected = 13;
constexpr uint32_t notEncoded = 14;
constexpr uint32_t cancelled = 19;
constexpr uint32_t timedOut = 20;
constexpr uint32_t silent = 21;  // nothing was received for too long
constexpr uint32_t noSecureChannel = 24;
}  // namespace skep_error

inline SkepError skepError(uint32_t code, TClibStr text = {}) { return {SkepError::skep, code, std::move(text)}; }
inline SkepError systemError(uint32_t code) { return {SkepError::system, code, {}}; }

// The steps of a connection attempt; `CSkepPeer::GetStepText` names them. With the second proxy of a chain, those
// of a proxy are 23 higher.
namespace skep_step {
constexpr uint32_t connectRefused = 1, acceptRefused = 2;  // the peer is in use
constexpr uint32_t started = 3, socketMade = 4;
constexpr uint32_t acceptPrepared = 5, acceptBound = 6, accepting = 7;
constexpr uint32_t connecting = 9;
constexpr uint32_t connectingToProxy = 11;
constexpr uint32_t proxyBuilding = 12;   // + the step of the handshake
constexpr uint32_t proxyRequested = 19;  // + twice the step of the handshake; the answer has the next number
constexpr uint32_t secondProxy = 23;
constexpr uint32_t sending = 56;
}  // namespace skep_step

// One packet, header and body.
struct SkepMsg {
  std::string packet;
  size_t bodyLength = 0;  // of the plain body; set by the header hooks
  uint16_t answerCode = 0;
  int32_t answerKind = 0;
  int32_t percent = 100;  // below 100: more parts of this answer follow
};

struct SkepTransaction {
  SkepKind kind = SkepKind::request;
  uint32_t serial = 0;            // what an answer names; never 0 for a request
  uint32_t connectionSerial = 0;  // of the connection that it was made on
  uint32_t value = 0;             // the caller's own
  uint32_t step = 0;              // skep_step

  // Set by the caller before it sends the request.
  uint16_t command = 0;
  uint16_t flags = 0;    // skep_flag
  uint32_t timeout = 0;  // milliseconds; 0: that of the peer
  SkepMsg request;       // encoded in place while it is sent
};

struct SkepReport {
  std::shared_ptr<const SkepTransaction> transaction;
  SkepResult result = SkepResult::delivered;
  SkepError error = {};
  std::optional<SkepMsg> answer = {};  // still encoded: `CSkepPeer::DecodeAnswerPacket`

  bool failed() const { return result != SkepResult::delivered; }
};

// Whoever can be told how a transaction went: peers, clients and jobs. They live in shared pointers, and what is
// under way keeps its caller alive.
class CSkepCaller : public std::enable_shared_from_this<CSkepCaller> {
 public:
  CSkepCaller() = default;
  virtual ~CSkepCaller() = default;
  CSkepCaller(const CSkepCaller&) = delete;
  CSkepCaller& operator=(const CSkepCaller&) = delete;

  // On the connection's thread, in the order in which things happened; no lock is held.
  virtual void OnTransaction(CSkepPeer& /*peer*/, SkepReport& /*report*/) {}
};
