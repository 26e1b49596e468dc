// What servers send unasked: a type, and fields that depend on it. Family 11, message type 2.
//
//   command 200, 201   u32 type, u32 option, route, fields
//   command 202        u32 link, u32 type, u32 option, route, fields
//
// Only clients of type 99 and above get a route, a section (u16 length, and as many bytes):
//
//   200 by route   text access point; section {u8 flag, with it: u32 organisation, text user; else a user's record};
//                  text description, u32 level
//   201 by roam    u32 node, u32 session, u32 organisation, text user, text description, u32 level
//   202 by chain   section {u8 flag}; with the flag: u32 organisation, text user, and no fields follow;
//                  else: text description, u32 level
//
//   type           fields
//   102 kicked out text from where, [16] address, u64 value
//   103 message    text
//   104 record     u8 type, u16 number, u32 organisation, and the record
//   107 fallen     u32 server, u16 kind, text name
//   others         read by whoever knows them, from the body
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "access/connect/heartbeat.h"
#include "net/skep/transaction.h"

namespace vyr::ulmex {

// A class of its own for the three commands, "CTAJob_Pushing" for every other one.
std::shared_ptr<CTAEventJob> makePushingJob(const CTAFamily& family, const SkepMsg& packet);

// Who sent a push, and to whom.
struct PushRoute {
  std::string accessPoint, user, description;
  std::string userRecord;  // 200 without the flag
  std::uint32_t node = 0, session = 0, organisation = 0, level = 0;
  std::uint32_t link = 0;  // 202
};

struct Push {
  std::uint32_t type = 0, option = 0;
  PushRoute route = {};
  std::string body = {};  // everything after the route
  bool isWhole = false;   // the route and all fields were there

  std::string from = {}, address = {};  // 102
  std::uint64_t kickValue = 0;
  std::string message = {};                                                // 103, and the name of 107
  std::uint32_t recordType = 0, recordNumber = 0, recordOrganisation = 0;  // 104
  std::string record = {};
  std::uint32_t server = 0, serverKind = 0;  // 107
};

// A field that is missing ends the reading there: what came before it stays.
Push readPush(JobKind kind, std::string_view packetBody, bool hasRoute);

}  // namespace vyr::ulmex

// Get: "PushType", "PushOption", "PushBody" ("PushTQL", "PushTJS"), "PushMsg"; "PushKickOut" from, address, value;
//   "PushIX" type, number, organisation, record; "PushFallDown" server, kind, name; "PushOrgID", "PushUID",
//   "PushCmdDesc" ("PushDesc"), "PushAP", "APNode", "APSession", "PushLinkAsyncID"; on an RPC client "VUserID".
// Set: "PushType", "PushTQL", "PushCmdDesc".
class CTAJob_PushingX7 final : public CTAJob_Pushing {
 public:
  using CTAJob_Pushing::CTAJob_Pushing;
  bool Set(std::string_view key, const vyr::Values& arguments = {}) override;
  vyr::Values Get(std::string_view key) const override;

 private:
  void ReadBody() override;

  vyr::ulmex::Push push_;
  std::uint32_t rpcUser_ = 0;
};
