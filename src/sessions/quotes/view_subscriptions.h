// Which views want the pushes of which securities, and the calls "FastHQ.Subscribe" that tell the server.
//
// A view names its securities in JSON: [{"CODE": "600000", "SC": 1, "LX": 0, "PushFlag": 1}, ...]. With "PushFlag" 0
// it gets the pushes that come anyway, and the server isn't asked. The owner guards it with its lock.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "marketdata/security_key.h"

namespace vyr::mobile {

struct SubscriptionRow {
  enum PushType { ofMaintained = 0, ofView = 1, withQueues = 3 };

  marketdata::SecurityKey security;
  int kind = 0;  // "LX"
  bool subscribes = true;
  PushType pushType = ofView;
};

// The bodies of as many calls as the rows need.
std::vector<std::string> subscriptionRecords(const std::vector<SubscriptionRow>& rows);

class ViewSubscriptions {
 public:
  struct Item {
    int kind = 0;
    bool asksServer = true;
  };
  using Items = std::map<marketdata::SecurityKey, Item>;
  static Items itemsOf(std::string_view json);

  // Replaces what the view wanted before.
  void want(const std::string& view, Items items);

  // Makes the wanted securities the active ones, and gives what the server has to hear of it. The server hears
  // nothing about `single`, which has a subscription of its own.
  std::vector<SubscriptionRow> reconcile(const std::optional<marketdata::SecurityKey>& single);
  // A row for each active security.
  std::vector<SubscriptionRow> allRows(bool subscribes) const;

  std::vector<std::string> viewsOf(const marketdata::SecurityKey& security) const;
  bool isSubscribed(const marketdata::SecurityKey& security) const;

 private:
  using Views = std::map<std::string, Item>;
  static std::optional<SubscriptionRow> rowFor(const marketdata::SecurityKey& security, const Views& views);

  std::map<std::string, Items> wanted_;  // by view
  std::map<marketdata::SecurityKey, Views> active_;
};

}  // namespace vyr::mobile
