// The end users on whose behalf RPC clients call, and the relation module, which is told what happens to them.
//
//   a user on the wire   text device, [16] local address, [6] hardware address, text build name, u16 client type,
//                        u32 version, u16 entry point, u8 zone, u32 organisation, text its name, text user, u32 role,
//                        text user's name, u32 access code, [16] internet address, u32 server, u32 session;
//                        towards the server also u32 socket
//
// Texts are GBK and end with a zero byte. Any thread may call.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>

#include "access/values.h"
#include "foundation/address/hardware_address.h"

namespace vyr::ulmex {

class IEngine;

struct RpcUserRecord {
  std::string data, device, buildName, organisationName, user, userName;
  IPADDR localAddress, internetAddress;
  HardwareAddress hardwareAddress;
  std::uint32_t number = 0, server = 0, session = 0, socket = 0;
  std::uint32_t clientType = 0, version = 0, entryPoint = 0, zone = 0, organisation = 0, role = 0, accessCode = 0;
  std::uint32_t flags = 0, data1 = 0, data2 = 0, codePage = 936;
};

// Told "KickOut", "UserManage", "SSManage" and, when he is removed, "CreateUser" with a `CTARpcUserInfo`; "ShutDown"
// with the engine. A library exports it as "ClientNotify".
using ClientNotify = void(IEngine* engine, int zero, const char* event, void* object);

class RpcUsers;

}  // namespace vyr::ulmex

class CTARpcUserInfo {
 public:
  // The registry outlives the use of its users.
  CTARpcUserInfo(vyr::ulmex::RpcUsers& registry, vyr::ulmex::RpcUserRecord record)
      : registry_(registry), record_(std::move(record)) {}

  // Set: "VUserData", "UOrg", "UID", "UName", "APSocketID", "CodePage", "ZoneID", "EntryPoint", "UOrgID", "RoleID",
  //   "AccessCode"; "UserManage" an event for the relation module.
  // Get: these values, and "VUserID", "Flags", "Data1", "Data2", "ClientType", "ClientVer", "ServerID", "SessionID",
  //   "Device", "BuildName", "EthernetIp", "InternetIp", "MAC", "ObjClsName".
  bool Set(std::string_view key, const vyr::Values& arguments = {});
  vyr::Values Get(std::string_view key) const;
  vyr::ulmex::RpcUserRecord record() const;
  vyr::ulmex::IEngine& GetEngine() const;

  std::string SerializeUserW() const;
  bool SerializeUserR(std::string_view bytes);  // one that is cut short changes nothing
  void SSManager(std::uint32_t set, std::uint32_t keep, std::uint32_t data1, std::uint32_t data2);

 private:
  vyr::ulmex::RpcUsers& registry_;
  mutable std::mutex lock_;  // guards the record
  vyr::ulmex::RpcUserRecord record_;
};

namespace vyr::ulmex {

class RpcUsers {
 public:
  using User = std::shared_ptr<CTARpcUserInfo>;
  explicit RpcUsers(IEngine& engine) : engine_(engine) {}
  IEngine& GetUsersEngine() const { return engine_; }

  struct Terminal {
    std::string data{}, device{}, buildName{}, localAddress{}, internetAddress{}, hardwareAddress{};
    std::uint16_t clientType = 0;
    std::string version{};
    std::uint32_t server = 0;
    std::uint32_t session = 0;  // becomes the user's number; 0: the next free one
  };
  User CreateRpcUser(const Terminal& terminal);  // null when the number is taken
  void RemoveRpcUser(std::uint32_t number);
  void ClearRpcUser();
  User FindRpcUser(std::uint32_t number) const;

  // While a call is under way, pushes that name its serial reach its user.
  void NewTransID(std::uint32_t serial, std::uint32_t number);
  void RemoveTransID(std::uint32_t serial);
  User FindTransUser(std::uint32_t serial) const;

  // The module is a signed library of the installed program (foundation/system/signed_library.h), or a function.
  bool LoadRelationModule(const std::string& name);
  void SetClientNotify(std::function<ClientNotify> notify);
  void NotifyRelationModule(const char* event, void* object) const;

 private:
  IEngine& engine_;
  mutable std::mutex usersLock_;                 // guards what follows; nothing is called under it
  std::map<std::uint32_t, User> users_, calls_;  // by number, and by serial
  std::uint32_t nextNumber_ = 1;
  std::function<ClientNotify> clientNotify_;
};

}  // namespace vyr::ulmex
