// What the market knows of one connection.
#pragma once

#include <map>
#include <string>

#include "market/wire/body_cipher.h"
#include "market/world/securities.h"
#include "marketdata/security_key.h"

namespace market {

struct Subscription {
  marketdata::SecurityKey key{};  // as the client named it
  bool queues = false;            // it wants the best queues too
  int sent = -1;                  // the snapshot that was pushed last
};

struct Session {
  BodyCipher cipher;
  std::string nextTransportKey{};  // holds from after the present answer on
  std::string user{};              // VYRID; empty before the login
  std::map<const Security*, Subscription> subscriptions{};
};

}  // namespace market
