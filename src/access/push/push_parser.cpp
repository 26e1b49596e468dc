#include "access/push/push_parser.h"

#include <algorithm>

#include "access/client/cluster_client.h"
#include "access/rpc/rpc_client.h"
#include "foundation/address/ip_address.h"
#include "foundation/bytes/byte_reader.h"

using namespace vyr::ulmex;
using foundation::ByteReader;
using vyr::Values;

namespace {

constexpr std::uint32_t kHighestLevel = 31;

ByteReader section(ByteReader& in) { return in.part(in.u16()); }

void readRecipient(ByteReader& in, PushRoute& route) {
  route.organisation = in.u32();
  route.user = in.zeroText();
}

void readPurpose(ByteReader& in, PushRoute& route) {
  route.description = in.zeroText();
  route.level = in.u32();
}

// False when no fields follow.
bool readRoute(JobKind kind, ByteReader& in, PushRoute& route) {
  ByteReader part = section(in);
  if (kind == JobKind::pushingByRoam) {
    route.node = part.u32();
    route.session = part.u32();
    readRecipient(part, route);
    readPurpose(part, route);
    return part.ok() && route.level <= kHighestLevel;
  }
  if (kind == JobKind::pushingByChain) {
    ByteReader flag = section(part);
    if (flag.u8() != 0 || !flag.ok()) return readRecipient(part, route), false;
    readPurpose(part, route);
    return part.ok() && route.level <= kHighestLevel;
  }
  route.accessPoint = part.zeroText();
  ByteReader recipient = section(part);
  if (recipient.left() > 0 && recipient.u8() != 0)
    readRecipient(recipient, route);
  else
    route.userRecord = recipient.rest();
  readPurpose(part, route);
  return part.ok() && recipient.ok();
}

void readFields(ByteReader& in, Push& push) {
  switch (push.type) {
    case 102: {
      push.from = in.zeroText();
      IPADDR address;
      std::ranges::copy(in.bytes(address.bytes.size()), address.bytes.begin());
      if (in.ok()) push.address = clibIPToText(address);
      push.kickValue = in.u64();
      break;
    }
    case 103: push.message = in.zeroText(); break;
    case 104:
      push.recordType = in.u8();
      push.recordNumber = in.u16();
      push.recordOrganisation = in.u32();
      push.record = in.rest();
      break;
    case 107:
      push.server = in.u32();
      push.serverKind = in.u16();
      push.message = in.zeroText();
      break;
    default: break;
  }
}

Values numberValue(std::uint64_t value) { return {std::int64_t(value)}; }

}  // namespace

namespace vyr::ulmex {

std::shared_ptr<CTAEventJob> makePushingJob(const CTAFamily& family, const SkepMsg& packet) {
  constexpr std::int32_t kPush = 2;
  const bool isKnown = family.family() == HeaderFamily::internet && packet.answerKind == kPush;
  switch (isKnown ? packet.answerCode : 0) {
    case 200: return std::make_shared<CTAJob_PushingX7>(JobKind::pushingByRoute);
    case 201: return std::make_shared<CTAJob_PushingX7>(JobKind::pushingByRoam);
    case 202: return std::make_shared<CTAJob_PushingX7>(JobKind::pushingByChain);
    default: return std::make_shared<CTAJob_Pushing>();
  }
}

Push readPush(JobKind kind, std::string_view packetBody, bool hasRoute) {
  ByteReader in(packetBody);
  Push push;
  const std::uint32_t link = kind == JobKind::pushingByChain ? in.u32() : 0;
  const std::uint32_t type = in.u32(), option = in.u32();
  if (!in.ok()) return push;
  push.type = type;
  push.option = option;
  push.route.link = link;
  if (hasRoute && !readRoute(kind, in, push.route)) return push;
  push.body = packetBody.substr(in.position());
  readFields(in, push);
  push.isWhole = in.ok();
  return push;
}

}  // namespace vyr::ulmex

void CTAJob_PushingX7::ReadBody() {
  constexpr std::uint16_t kFirstWithRoute = 99;
  push_ = readPush(kind(), body_, ownClient()->identity()->clientType >= kFirstWithRoute);
  if (const auto rpc = std::dynamic_pointer_cast<CTAClientRPC>(ownClient())) rpcUser_ = rpc->RoutePush(push_);
}

bool CTAJob_PushingX7::Set(std::string_view key, const Values& arguments) {
  if (key == "PushType") return push_.type = std::uint32_t(vyr::numberAt(arguments, 0)), true;
  if (key == "PushTQL") return push_.body = vyr::textAt(arguments, 0), true;
  if (key == "PushCmdDesc") return push_.route.description = vyr::textAt(arguments, 0), true;
  return CTAJob_Pushing::Set(key, arguments);
}

Values CTAJob_PushingX7::Get(std::string_view key) const {
  if (key == "PushType") return numberValue(push_.type);
  if (key == "VUserID") return numberValue(rpcUser_);
  if (key == "PushOption") return numberValue(push_.option);
  if (key == "PushBody" || key == "PushTQL" || key == "PushTJS") return {push_.body};
  if (key == "PushMsg") return {push_.message};
  if (key == "PushKickOut") return {push_.from, push_.address, std::int64_t(push_.kickValue)};
  if (key == "PushIX")
    return {std::int64_t(push_.recordType), std::int64_t(push_.recordNumber), std::int64_t(push_.recordOrganisation),
            push_.record};
  if (key == "PushFallDown") return {std::int64_t(push_.server), std::int64_t(push_.serverKind), push_.message};
  if (key == "PushOrgID") return numberValue(push_.route.organisation);
  if (key == "PushUID") return {push_.route.user};
  if (key == "PushCmdDesc" || key == "PushDesc") return {push_.route.description};
  if (key == "PushAP") return {push_.route.accessPoint};
  if (key == "APNode") return numberValue(push_.route.node);
  if (key == "APSession") return numberValue(push_.route.session);
  if (key == "PushLinkAsyncID") return numberValue(push_.route.link);
  return CTAJob_Pushing::Get(key);
}
