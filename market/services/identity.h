// Who logs in at the service ports: guests, users known by their token, and the demo customers.
#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>

namespace market {

class Identity {
 public:
  // The user of a token. A new or missing token makes a new user; a revoked one has none: empty.
  struct User {
    std::string id{}, token{};
  };
  User userOf(std::string token);
  // The token of a machine; the same machine always gets the same.
  std::string tokenFor(std::string_view machine) const;
  // The tokens known so far no longer log in.
  void revokeTokens();

  // A customer's password, or a text that an earlier login gave in its place.
  bool isRight(std::string_view customer, std::string_view password) const;
  std::string passFor(std::string_view customer) const;

  std::string rights = "K";  // of every user, a letter each

 private:
  std::map<std::string, std::string> users_;  // by token
  std::set<std::string> revoked_;
  int lastUser_ = 1'000'000;
};

}  // namespace market
