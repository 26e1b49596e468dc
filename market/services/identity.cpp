#include "market/services/identity.h"

#include "crypto/digest/md5.h"

namespace market {
namespace {

// Of every demo customer.
constexpr std::string_view demoPassword = "123456";

}  // namespace

Identity::User Identity::userOf(std::string token) {
  if (revoked_.contains(token)) return {};
  if (token.empty()) token = MD5HexOfString("user " + std::to_string(lastUser_ + 1));
  const auto [user, isNew] = users_.try_emplace(token);
  if (isNew) user->second = std::to_string(++lastUser_);
  return {user->second, token};
}

std::string Identity::tokenFor(std::string_view machine) const {
  return MD5HexOfString("machine " + std::string(machine));
}

void Identity::revokeTokens() {
  for (const auto& [token, user] : users_) revoked_.insert(token);
}

bool Identity::isRight(std::string_view customer, std::string_view password) const {
  return !customer.empty() && (password == demoPassword || password == passFor(customer));
}

std::string Identity::passFor(std::string_view customer) const {
  return MD5HexOfString("pass " + std::string(customer));
}

}  // namespace market
