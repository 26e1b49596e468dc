// Named calls: a name finds its handler, the handler reads the body and gives that of the answer.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "market/services/cloud_store.h"
#include "market/services/file_store.h"
#include "market/services/identity.h"
#include "market/services/session.h"
#include "market/world/world.h"

namespace market {

struct CallContext {
  World& world;
  Identity& identity;
  Session& session;
  CloudStore& cloud;
  FileStore& files;
  std::uint32_t now = 0;  // seconds since 1970
  // What the user's other connections are to be told: JSON in GBK.
  std::vector<std::string> changes{};
};

// Nothing for a name that the market doesn't know.
std::optional<std::string> answerCall(CallContext& context, std::string_view name, std::string_view body);

// Whether the bodies of this call hold passwords.
bool holdsSecrets(std::string_view name);

}  // namespace market
