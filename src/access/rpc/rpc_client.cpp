#include "access/rpc/rpc_client.h"

#include <charconv>

#include "access/client/peer.h"
#include "access/engine/access_engine.h"
#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"
#include "foundation/text/gbk_steps.h"

using namespace vyr::ulmex;
using foundation::ByteWriter;
using vyr::numberAt;
using vyr::textAt;
using vyr::Values;

namespace {

constexpr std::uint16_t kRpcHeartbeat = 4560, kRpcTouch = 4561, kRpcSessionKey = 4562, kRpcLogin = 4563,
                        kRpcCall = 4565;
constexpr std::uint32_t kKickOutPush = 102, kUserPush = 601, kSessionPush = 605;
constexpr std::int32_t kNoUser = 10003;
constexpr std::size_t kLongestCallName = 127, kLongestCallOption = 254;

void writeShortText(ByteWriter& out, std::string_view text) {
  (void)out.text(foundation::leftGbk(text, CTAIdentity::kShortText), CTAIdentity::kShortText + 1);
}

std::shared_ptr<SkepTransaction> handshakeRequest(JobKind step, CTAPeer& peer, const CTAClient& client) {
  const auto identity = client.identity();
  ByteWriter out;
  const auto array = [&](const auto& bytes) { out.append(std::string(bytes.begin(), bytes.end())); };
  Request request;
  if (step == JobKind::rpcTouch) {
    request.command = kRpcTouch;
    writeShortText(out, identity->device);
    array(peer.GetLocalAddr().bytes);
    array(peer.GetLocalHardwareAddr().bytes);
    writeShortText(out, identity->buildName);
    out.u16(identity->clientType);
    out.u32(identity->clientVer);
  } else if (step == JobKind::rpcSessionKey) {
    request.command = kRpcSessionKey;
    array(peer.GetBestInetAddr().address.bytes);
  } else {
    request = {.command = kRpcLogin, .cipherLevel = identity->encryptLv};
    out.u32(std::uint32_t(numberAt(client.Get("ServerID"), 0)));
    writeShortText(out, identity->loginId);
    writeShortText(out, client.password());
  }
  out.u8(0);
  std::string body = out.take();
  request.body = body;
  auto transaction = peer.AllocTransaction(request);
  crypto::wipe(body);
  return transaction;
}

std::optional<JobError> takeHandshakeAnswer(JobKind step, CTAPeer& peer, std::string_view body) {
  if (step == JobKind::rpcLogin) return std::nullopt;
  SkepInetAddr seen;
  if (body.size() < seen.address.bytes.size()) return engineError(kUnreadableAnswer, "数据解包错误。");
  std::copy_n(body.begin(), seen.address.bytes.size(), seen.address.bytes.begin());
  if (!peer.GetInetAddr().isSet()) peer.SetInetAddr(seen);
  return std::nullopt;
}

// The user's number, when the origin is one of this server. Missing digits count as zeros.
std::optional<std::uint32_t> userOfOrigin(std::string origin, std::uint32_t server) {
  origin.resize(12, '0');
  std::uint64_t both = 0;
  const char* const end = origin.data() + origin.size();
  if (std::from_chars(origin.data(), end, both, 16).ptr != end || both >> 32 != server) return std::nullopt;
  return std::uint32_t(both);
}

std::uint8_t callTypeOf(std::string_view text) {
  return text == "CT_TQL" ? 3 : text == "CT_TJS" ? 4 : text == "CT_IX" ? 5 : 0;
}

}  // namespace

// --- the client ---

bool CTAClientRPC::Set(std::string_view key, const Values& arguments) {
  {
    const std::lock_guard guard(serverLock_);
    const std::int64_t number = numberAt(arguments, 0);
    if (key == "ServerID") return server_.id = std::uint32_t(number), true;
    if (key == "Domain") return server_.domain = textAt(arguments, 0), true;
    if (key == "FromExtern") return server_.fromExtern = std::uint8_t(number), true;
    if (key == "Partition") return server_.partition = std::uint8_t(number), true;
    if (key == "MSFlag") return server_.msFlag = std::uint8_t(number), true;
  }
  return CTAClient::Set(key, arguments);
}

Values CTAClientRPC::Get(std::string_view key) const {
  return key == "ServerID" ? Values{server().id} : CTAClient::Get(key);
}

CTAClientRPC::Server CTAClientRPC::server() const {
  const std::lock_guard guard(serverLock_);
  return server_;
}

void CTAClientRPC::SetCluster(std::shared_ptr<const CTACluster> cluster) {
  CTAClient::SetCluster(cluster);
  const std::lock_guard guard(serverLock_);
  cluster_.swap(cluster);
}

std::shared_ptr<const CTACluster> CTAClientRPC::GetCluster() const {
  const std::lock_guard guard(serverLock_);
  return cluster_;
}

std::shared_ptr<SkepTransaction> CTAClientRPC::HeartBeatRequestBuilder(CTAPeer& peer) {
  return peer.AllocTransaction({.command = kRpcHeartbeat, .body = {"\0", 1}});
}

void CTAClientRPC::open() {
  const auto job = engine()->NewJob(JobKind::openRpcEx, std::static_pointer_cast<CTAClient>(shared_from_this()));
  job->Set("UseBalance", {1});
  job->Execute();
}

std::uint32_t CTAClientRPC::RoutePush(const Push& push) {
  const std::shared_ptr<RpcUsers> users = engine();
  const auto userAtOrigin = [&](const std::string& origin) {
    const auto number = userOfOrigin(origin, server().id);
    return number ? users->FindRpcUser(*number) : nullptr;
  };
  if (const auto user = userAtOrigin(push.route.accessPoint)) user->SerializeUserR(push.route.userRecord);
  if (!push.isWhole) return 0;

  const auto user = push.type == kKickOutPush ? userAtOrigin(push.from) : users->FindTransUser(push.route.link);
  if (!user) return 0;
  if (push.type == kKickOutPush) users->NotifyRelationModule("KickOut", user.get());
  if (push.type == kSessionPush) {
    foundation::ByteReader in(push.body);
    const std::uint32_t set = in.u32(), keep = in.u32(), data1 = in.u32(), data2 = in.u32();
    if (!in.ok()) return 0;
    user->SSManager(set, keep, data1, data2);
    users->NotifyRelationModule("SSManage", user.get());
  }
  if (push.type != kUserPush) return 0;
  user->SerializeUserR(push.body);
  users->NotifyRelationModule("UserManage", user.get());
  return user->record().number;
}

// --- the handshake ---

void CTAJob_RPCStep::BuildRequest() {
  auto request = handshakeRequest(kind(), *ownPeer(), *ownClient());
  if (!request) return Fail(kNoTransaction, "事务内存不足。");
  SendTransaction(*ownPeer(), std::move(request));
}

std::optional<JobError> CTAJob_RPCStep::JudgeAnswer() {
  if (kind() == JobKind::rpcTouch) ownClient()->SetSessionOpen(true);
  return takeHandshakeAnswer(kind(), *ownPeer(), body_);
}

void CTAJob_OpenRPCEx::ask(JobKind step) {
  step_ = step;
  auto request = handshakeRequest(step, *chosenPeer(), *ownClient());
  if (!request) return Fail(kNoTransaction, "事务内存不足。");
  SendTransaction(*chosenPeer(), std::move(request));
}

void CTAJob_OpenRPCEx::OnChosenAnswer(SkepReport& report) {
  CTAPeer& peer = *chosenPeer();
  JobError error;
  if (!DecodeAnswer(peer, report, error)) return Fail(error);
  if (const auto refusal = takeHandshakeAnswer(step_, peer, peer.family().GetAnswerParts(report.answer->packet).body))
    return Fail(*refusal);
  if (step_ != JobKind::rpcLogin) return ask(step_ == JobKind::rpcTouch ? JobKind::rpcSessionKey : JobKind::rpcLogin);
  if (TakeConnection()) ownClient()->SetSessionOpen(true);
}

// --- a call ---

bool CTAJob_RPCInvoke::Set(std::string_view key, const Values& arguments) {
  if (key == "VUserID") return user_ = std::uint32_t(numberAt(arguments, 0)), true;
  if (key == "JNIBody") return body_ = textAt(arguments, 0), true;
  if (key == "InvokeName")
    return CTAJob_InetTQL::Set("Name", {std::string(foundation::leftGbk(textAt(arguments, 0), kLongestCallName))});
  if (key != "CallType" && key != "Body") return CTAJob_InetTQL::Set(key, arguments);

  const std::uint8_t type = callTypeOf(textAt(arguments, key == "Body" ? 1 : 0));
  if (type == 0) return false;
  callType_ = type;
  return key == "CallType" || (Set("VUserID", arguments) && Set("InvokeName", {textAt(arguments, 2)}) &&
                               Set("JNIBody", {textAt(arguments, 3)}));
}

Values CTAJob_RPCInvoke::Get(std::string_view key) const {
  return key == "VUserID" ? Values{user_} : CTAJob_InetTQL::Get(key);
}

// Empty when it doesn't fit into a packet.
std::string CTAJob_RPCInvoke::MakeRPCInvokeSequence(const CTAClientRPC::Server& server,
                                                    const CTARpcUserInfo& user) const {
  ByteWriter call;
  call.u8(server.fromExtern);
  call.append(server.domain + '\0');
  call.append(TClibStr(STRPLH(), "%04X%08X", server.id, user_).view());
  for (const std::uint8_t byte : {std::uint8_t(0), callType_, server.partition, server.msFlag}) call.u8(byte);
  call.append(std::string(name()) + '\0');
  call.u32(user.record().codePage);
  call.zeros(8);
  if (clibJsonGetCount(options()) > 0) call.append(clibJsonToText(options()).view());
  call.u8(0);

  ByteWriter out;
  writeSized(out, user.SerializeUserW());
  writeSized(out, call.bytes());
  writeSized(out, body_);
  return out.size() <= kLargestBody ? out.take() : "";
}

void CTAJob_RPCInvoke::BuildRequest() {
  const auto client = std::dynamic_pointer_cast<CTAClientRPC>(ownClient());
  const RpcUsers::User user = ownEngine()->FindRpcUser(user_);
  if (!client || !user) return Fail(kNoUser, "RPC check Vritual user");
  const CTAClientRPC::Server server = client->server();
  const std::string sequence = MakeRPCInvokeSequence(server, *user);
  if (callType_ == 0 || name().empty() || sequence.empty()) return Fail(kNoUser, "MakeRPCInvokeSequence Failed");

  const RpcUserRecord record = user->record();
  ByteWriter target, option;
  target.append(server.domain + '\0' + std::string(name()) + '\0');
  target.u8(std::uint8_t(record.zone));
  target.u16(std::uint16_t(record.entryPoint));
  target.u32(record.organisation);
  writeSized(option, target.bytes());
  if (option.size() > kLongestCallOption) return Fail(10018, "参数太大。");

  auto request = ownPeer()->AllocTransaction(
      {.command = kRpcCall, .option = option.bytes(), .body = sequence, .cipherLevel = client->identity()->encryptLv});
  if (!request) return Fail(kNoTransaction, "事务内存不足。");
  serial_ = request->serial;
  ++client->callsInFlight;
  ownEngine()->NewTransID(serial_, user_);
  SendTransaction(*ownPeer(), std::move(request));
}

void CTAJob_RPCInvoke::OnEnd() {
  CTAJob_InetTQL::OnEnd();
  if (serial_ == 0) return;
  --static_cast<CTAClientRPC&>(*ownClient()).callsInFlight;
  ownEngine()->RemoveTransID(serial_);
}
