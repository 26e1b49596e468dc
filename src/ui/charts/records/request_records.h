// Records of servers and of their traffic, for a screen that handles its requests without the session bridge.
// For plug-ins and editions; nothing here uses it.
#pragma once

#include <QByteArray>
#include <QVariantMap>
#include <cstdint>

#include "settings/configuration_records.h"

using TradeSiteHq = TradeSite;

// Encodes a site without its measured times, under the keys "TradeSitenport", "TradeSiteip" and so on.
QVariantMap encodeWithCoder(const TradeSiteHq& site);
TradeSiteHq siteWithCoder(const QVariantMap& archive);

struct TagReqHeader {
  std::int8_t info = 12, priority = 0;
  std::int32_t mainID = 1, assisID = 1;
  std::int32_t packetLen = 10, rawLen = 10;
};

// A request in a queue.
struct AsyncSendData {
  std::int16_t nobjIndex = 0, nreqIndex = 0;  // of the sender, and of the request
  QByteArray senddata{};
  bool bsended = false;
};

struct HqResultData {
  std::int32_t receiveLen = 0;
  std::int32_t resultStat = 0;  // above 0: there is an answer
  QByteArray resultData{};
};

struct AsyncReceiver {
  virtual bool OnReceiveData(int /*function*/, const QVariant& /*parser*/) { return true; }
  virtual void OnReceiveData(int /*function*/, int /*request*/, const HqResultData& /*result*/) {}

 protected:
  ~AsyncReceiver() = default;
};
