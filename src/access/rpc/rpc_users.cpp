#include "access/rpc/rpc_users.h"

#include <algorithm>

#include "access/engine/request_log.h"
#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"
#include "foundation/system/signed_library.h"
#include "foundation/text/gbk_steps.h"
#include "foundation/text/numbers.h"

using namespace vyr::ulmex;
using vyr::Values;

namespace {

constexpr std::size_t kShortUserText = 15, kLongUserText = 127;

template <class Value>
struct UserKey {
  std::string_view name;
  Value RpcUserRecord::*member;
  bool maySet = false;
};
constexpr UserKey<std::string> kUserTexts[] = {
    {"VUserData", &RpcUserRecord::data, true}, {"UOrg", &RpcUserRecord::organisationName, true},
    {"UID", &RpcUserRecord::user, true},       {"UName", &RpcUserRecord::userName, true},
    {"Device", &RpcUserRecord::device},        {"BuildName", &RpcUserRecord::buildName}};
constexpr UserKey<std::uint32_t> kUserNumbers[] = {{"APSocketID", &RpcUserRecord::socket, true},
                                                   {"CodePage", &RpcUserRecord::codePage, true},
                                                   {"ZoneID", &RpcUserRecord::zone, true},
                                                   {"EntryPoint", &RpcUserRecord::entryPoint, true},
                                                   {"UOrgID", &RpcUserRecord::organisation, true},
                                                   {"RoleID", &RpcUserRecord::role, true},
                                                   {"AccessCode", &RpcUserRecord::accessCode, true},
                                                   {"VUserID", &RpcUserRecord::number},
                                                   {"Flags", &RpcUserRecord::flags},
                                                   {"Data1", &RpcUserRecord::data1},
                                                   {"Data2", &RpcUserRecord::data2},
                                                   {"ClientType", &RpcUserRecord::clientType},
                                                   {"ClientVer", &RpcUserRecord::version},
                                                   {"ServerID", &RpcUserRecord::server},
                                                   {"SessionID", &RpcUserRecord::session}};

std::string userText(std::string_view text, std::size_t limit = kLongUserText) {
  return std::string(foundation::leftGbk(text.substr(0, text.find('\0')), limit));
}

RpcUsers::User userAt(const std::map<std::uint32_t, RpcUsers::User>& users, std::uint32_t key) {
  const auto found = users.find(key);
  return found == users.end() ? nullptr : found->second;
}

}  // namespace

// --- a user ---

bool CTARpcUserInfo::Set(std::string_view key, const Values& arguments) {
  if (key == "UserManage") return registry_.NotifyRelationModule(vyr::textAt(arguments, 0).c_str(), this), true;
  const std::lock_guard guard(lock_);
  for (const auto& [name, member, maySet] : kUserTexts)
    if (key == name && maySet) return record_.*member = userText(vyr::textAt(arguments, 0)), true;
  for (const auto& [name, member, maySet] : kUserNumbers)
    if (key == name && maySet) return record_.*member = std::uint32_t(vyr::numberAt(arguments, 0)), true;
  UlmexLog(3, "CTARpcUserInfo::_set NOT FOUND %s", std::string(key).c_str());
  return false;
}

Values CTARpcUserInfo::Get(std::string_view key) const {
  const RpcUserRecord user = record();
  for (const auto& each : kUserTexts)
    if (key == each.name) return {user.*each.member};
  for (const auto& each : kUserNumbers)
    if (key == each.name) return {user.*each.member};
  if (key == "EthernetIp") return {clibIPToText(user.localAddress)};
  if (key == "InternetIp") return {clibIPToText(user.internetAddress)};
  if (key == "MAC") return {clibMacToText(user.hardwareAddress)};
  if (key == "ObjClsName") return {std::string("CTARpcUserInfo")};
  UlmexLog(3, "CTARpcUserInfo::_get NOT FOUND %s", std::string(key).c_str());
  return {};
}

RpcUserRecord CTARpcUserInfo::record() const {
  const std::lock_guard guard(lock_);
  return record_;
}

IEngine& CTARpcUserInfo::GetEngine() const { return registry_.GetUsersEngine(); }

std::string CTARpcUserInfo::SerializeUserW() const {
  const RpcUserRecord user = record();
  foundation::ByteWriter out;
  const auto text = [&](const std::string& value) { out.append(value + '\0'); };
  const auto array = [&](const auto& bytes) { out.append(std::string(bytes.begin(), bytes.end())); };
  text(user.device);
  array(user.localAddress.bytes);
  array(user.hardwareAddress.bytes);
  text(user.buildName);
  out.u16(std::uint16_t(user.clientType));
  out.u32(user.version);
  out.u16(std::uint16_t(user.entryPoint));
  out.u8(std::uint8_t(user.zone));
  out.u32(user.organisation);
  text(user.organisationName);
  text(user.user);
  out.u32(user.role);
  text(user.userName);
  out.u32(user.accessCode);
  array(user.internetAddress.bytes);
  for (const std::uint32_t number : {user.server, user.session, user.socket}) out.u32(number);
  return out.take();
}

bool CTARpcUserInfo::SerializeUserR(std::string_view bytes) {
  const std::lock_guard guard(lock_);
  RpcUserRecord user = record_;
  foundation::ByteReader in(bytes);
  const auto array = [&](auto& target) { std::ranges::copy(in.bytes(target.size()), target.begin()); };
  user.device = userText(in.zeroText(), kShortUserText);
  array(user.localAddress.bytes);
  array(user.hardwareAddress.bytes);
  user.buildName = userText(in.zeroText(), kShortUserText);
  user.clientType = in.u16();
  user.version = in.u32();
  user.entryPoint = in.u16();
  user.zone = in.u8();
  user.organisation = in.u32();
  user.organisationName = userText(in.zeroText());
  user.user = userText(in.zeroText());
  user.role = in.u32();
  user.userName = userText(in.zeroText());
  user.accessCode = in.u32();
  array(user.internetAddress.bytes);
  user.server = in.u32();
  user.session = in.u32();
  if (in.ok()) record_ = std::move(user);
  return in.ok();
}

void CTARpcUserInfo::SSManager(std::uint32_t set, std::uint32_t keep, std::uint32_t data1, std::uint32_t data2) {
  const std::lock_guard guard(lock_);
  record_.flags = set | (keep & record_.flags);
  record_.data1 = data1;
  record_.data2 = data2;
}

// --- all of them ---

namespace vyr::ulmex {

RpcUsers::User RpcUsers::CreateRpcUser(const Terminal& terminal) {
  RpcUserRecord user;
  user.data = userText(terminal.data);
  user.device = userText(terminal.device, kShortUserText);
  user.buildName = userText(terminal.buildName, kShortUserText);
  user.localAddress = clibParseIP(terminal.localAddress);
  user.internetAddress = clibParseIP(terminal.internetAddress);
  user.hardwareAddress = clibParseMac(terminal.hardwareAddress);
  user.clientType = terminal.clientType;
  user.version = clibParseVersionDword(terminal.version);
  user.server = terminal.server;

  const std::lock_guard guard(usersLock_);
  if (users_.contains(terminal.session))
    return UlmexLog(2, "CreateRpcUser(), APSessionID Exist, %u", terminal.session), nullptr;
  while (terminal.session == 0 && (nextNumber_ == 0 || users_.contains(nextNumber_))) ++nextNumber_;
  user.number = user.session = user.socket = terminal.session ? terminal.session : nextNumber_;
  return users_[user.number] = std::make_shared<CTARpcUserInfo>(*this, user);
}

void RpcUsers::RemoveRpcUser(std::uint32_t number) {
  const User user = FindRpcUser(number);
  if (!user) return UlmexLog(5, "RemoveRpcUser() , not found! VUID=%u", number);
  NotifyRelationModule("CreateUser", user.get());
  const std::lock_guard guard(usersLock_);
  users_.erase(number);
}

void RpcUsers::ClearRpcUser() {
  const std::lock_guard guard(usersLock_);
  users_.clear();
  calls_.clear();
}

RpcUsers::User RpcUsers::FindRpcUser(std::uint32_t number) const {
  const std::lock_guard guard(usersLock_);
  return userAt(users_, number);
}

void RpcUsers::NewTransID(std::uint32_t serial, std::uint32_t number) {
  const std::lock_guard guard(usersLock_);
  if (const User user = userAt(users_, number)) calls_.emplace(serial, user);
}

void RpcUsers::RemoveTransID(std::uint32_t serial) {
  const std::lock_guard guard(usersLock_);
  calls_.erase(serial);
}

RpcUsers::User RpcUsers::FindTransUser(std::uint32_t serial) const {
  const std::lock_guard guard(usersLock_);
  return userAt(calls_, serial);
}

bool RpcUsers::LoadRelationModule(const std::string& name) {
  const foundation::SignedExport found = foundation::loadSignedLibrary(name, "ClientNotify");
  if (found.address)
    SetClientNotify(reinterpret_cast<ClientNotify*>(found.address));
  else
    UlmexLog(0, "RelationModule LoadLibrary Failed, %s %s", name.c_str(), found.refusal);
  return found.address != nullptr;
}

void RpcUsers::SetClientNotify(std::function<ClientNotify> notify) {
  const std::lock_guard guard(usersLock_);
  clientNotify_.swap(notify);
}

void RpcUsers::NotifyRelationModule(const char* event, void* object) const {
  std::unique_lock guard(usersLock_);
  const std::function<ClientNotify> notify = clientNotify_;
  guard.unlock();
  try {
    if (notify) notify(&engine_, 0, event, object);
  } catch (...) {  // foreign code must not end the engine's thread
    UlmexLog(1, "RelationModule CallBack, %s: it threw", event);
  }
}

}  // namespace vyr::ulmex
