// `CTcClient`: one user at a trading centre: who he is, his secrets, the state of his login, and the dictionaries that
// his calls are written with. It lives through any number of connections.
//
//   a new connection: reconnecting -> login -> loggedOn or loginFailed -> the connection ends: broken or closed
//
// Whoever uses a client holds its `Lock`; jobs take it by themselves. It comes before the locks of the transport and of
// the cache files. Texts are GBK, and setters cut them to their length.
#pragma once

#include <array>
#include <chrono>
#include <ctime>
#include <memory>
#include <mutex>
#include <optional>
#include <string>

#include "crypto/secret_text.h"
#include "foundation/config/xml/xml_profile.h"
#include "tradecentre/call_codes.h"
#include "tradecentre/client_model.h"
#include "tradecentre/dictionary.h"
#include "tradecentre/parameter_set.h"
#include "tradecentre/server_information.h"

class CTcPeer;

namespace tradecentre {

// How the client identifies itself to the server.
struct ClientIdentity {
  static constexpr std::uint32_t kKeepsOldPassword = 8;  // among the options
  enum Text { terminal = 1, productName = 2, userName = 3, userToken = 4, versionStamp = 5, textCount = 7 };

  std::uint32_t options = 0;
  std::array<std::string, textCount> texts;
  std::uint32_t qsid = 0, serverGroup = 0;
  std::string qsidText, pid;
  std::uint16_t entryPoint = 0;
  std::uint16_t clientType = 0, version = 0, build = 0;
  std::uint8_t cliType = 0;
  std::uint16_t loginFunction = 0;  // 0: as the server wishes
  std::uint8_t uidType = 8;
  std::string uid;
  std::string machineItems, mobileMachineInfo;
};

// What the last login answered; later calls send it back.
struct LoginSummary {
  static constexpr std::uint8_t kNoType = 255;

  std::uint32_t serverStartTime = 0, branch = 0;
  std::uint8_t uidType = 8;
  std::string uid, name, thirdText;
  std::string sessionText, orderMethod, message;
};

struct BranchData {
  std::uint32_t valueA = 0, valueB = 0;
  std::array<std::string, 3> texts;
  MD5Digest configDigest = {};
  std::string name;
};

}  // namespace tradecentre

class CTcClient {
 public:
  using State = tradecentre::ClientState;
  static constexpr std::size_t kFunctionTypes = 6;

  CTcClient(CTcCliModel& model, std::uint32_t options);

  [[nodiscard]] std::unique_lock<std::recursive_mutex> Lock() const { return std::unique_lock(lock_); }
  CTcCliModel& model() const { return model_; }
  void Tell(const tradecentre::Event& event);

  // --- who it is (client.cpp) ---

  const tradecentre::ClientIdentity& identity() const { return identity_; }
  void SetOptions(std::uint32_t options) { identity_.options = options; }
  bool SetClientLong(std::uint32_t slot, std::string_view text);  // 1 to 6
  void SetQsid(std::uint32_t number, std::string_view text);
  void SetPid(std::string_view text);
  void SetIdGroup(std::uint32_t group) { identity_.serverGroup = group; }
  void SetEntryPointId(std::uint16_t id) { identity_.entryPoint = id; }
  void SetClientType(std::uint16_t type, std::string_view version);  // "6.25.3"
  void SetCliType(std::uint8_t type) { identity_.cliType = type; }
  void SetLoginFunction(std::uint16_t id) { identity_.loginFunction = id; }
  void SetLoginIdentity(std::uint8_t uidType, std::string_view uid, std::string_view password,
                        std::string_view secondSecret);
  void SetPassword(std::string_view password);

  // Its own, or else the model's or the server's.
  std::uint16_t GetClientType() const;
  std::uint16_t GetClientVer() const;
  std::uint16_t GetClientBuild() const;
  std::uint8_t GetCliType() const;
  std::uint16_t GetEntryPointId() const { return identity_.entryPoint ? identity_.entryPoint : serverEntryPoint_; }

  crypto::WipedText GetPassword() const;
  crypto::WipedText GetSecondSecret() const;
  void ReseedSecrets();  // masks them anew
  // For whoever makes a secure channel.
  void SetChannelText(std::string_view text);
  TEXTOPTIONS GetChannelText() const;
  FLAGOPTIONS channelFlags;
  // Fields that every login sends.
  CTcParameterSet& GetCommonParams() { return commonParams_; }

  void SetMachineInfoItem(std::string json) { identity_.machineItems = std::move(json); }
  std::string GetMachineInfo() const;
  void SetMobileMachineInfo(std::string_view form);

  // --- connection and state (client.cpp) ---

  const std::shared_ptr<CTcPeer>& GetTcPeer() const { return peer_; }
  // Jobs of the previous connection become stale. Null only detaches.
  void AttachPeer(std::shared_ptr<CTcPeer> peer);
  void OnPeerClosed(bool byThisSide);
  State GetState() const { return state_; }
  void SetState(State state);
  // A packet that no request waited for. What can't be read is dropped.
  void OnPush(std::uint16_t code, std::string_view body);

  void TakeServerInformation(const tradecentre::ServerInformation& server);
  const std::array<std::uint32_t, 5>& GetSessionValues() const { return sessionValues_; }
  void SetLongConnection(bool on) { isLongConnection_ = on; }
  // How the server was chosen: site, delay of the line and of its counter, load, capacity, score.
  void SetQos(const std::array<std::uint32_t, 6>& values) { qos_ = values; }
  void AddProtocolFlags(std::uint8_t flags) { protocolFlags_ |= flags; }
  std::uint8_t GetProtocolFlags() const { return isLongConnection_ ? protocolFlags_ : protocolFlags_ & 0xF8; }

  // --- dictionaries (client_dictionaries.cpp). A damaged block gives false and changes nothing ---

  // For the calls before a login: types 0 and 1.
  const std::shared_ptr<CTcDict>& GetEntryDict(std::size_t type) const { return entryDicts_.at(type); }
  std::shared_ptr<CTcDict> GetFuncTypeDict(std::size_t type) const;  // null for a type that doesn't exist
  [[nodiscard]] bool SetEntryDict(std::size_t type, std::string_view block);
  [[nodiscard]] bool SetFuncTypeDict(std::size_t type, std::string_view block);

  // --- what logins answer (login_records.cpp) ---

  const tradecentre::LoginSummary& login() const { return login_; }
  const tradecentre::BranchData& branch() const { return branch_; }
  // Describes the login: LoginInfo, ConnectInfo, Summary, UID, SubUIDs, Configs, Gddms ...; never on the disk.
  CXMLProfile& GetClientConfig() { return clientConfig_; }

  void ParseLoginSummary(const CIXCommon& answer);
  void OnLoginAnswer(CIXCommon& answer, std::uint32_t serverStartTime);
  void RecordLoginInfo(CIXCommon& answer, bool refreshesSummary);
  void RecordSubUids(CIXCommon& answer);
  void RecordAnswer(CIXCommon& answer, std::string_view section);
  void RecordSessionUsed();
  void SetSessionText(CIXCommon& answer);
  void SetBranchMessage(std::uint32_t valueA, std::uint32_t valueB, std::optional<std::array<std::string, 3>> texts);
  void SetBranchConfigs(std::string_view text);
  void SetBranchName(std::string_view name);

 private:
  tradecentre::ConnectionFacts connectionFacts() const;
  CTcCacheStorage openBranchCache() const { return model_.OpenBranchCache(identity_.qsid, login_.branch); }
  void ReloadEntryDicts();
  void loadFuncTypeDicts(const CTcCacheStorage& file);
  void LoadBranchCache();
  void importBranchConfigs(std::string_view text);
  void recordConnection(const CTcPeer& peer, const CIXCommon& answer);

  CTcCliModel& model_;
  const std::time_t creationTime_ = std::time(nullptr);
  mutable std::recursive_mutex lock_;  // guards what follows

  tradecentre::ClientIdentity identity_;
  CSandBox secrets_;
  CTcParameterSet commonParams_;

  std::shared_ptr<CTcPeer> peer_;
  State state_ = State::notConnected;
  std::chrono::steady_clock::time_point sessionStart_ = {};
  tradecentre::CodePages codePages_;
  std::uint16_t serverEntryPoint_ = 0;
  std::array<std::uint32_t, 5> sessionValues_{};
  std::array<std::uint32_t, 6> qos_{};
  std::uint8_t protocolFlags_ = 0;
  bool isLongConnection_ = false;

  std::array<std::shared_ptr<CTcDict>, 2> entryDicts_;
  std::array<std::shared_ptr<CTcDict>, kFunctionTypes> m_apDicts;

  tradecentre::LoginSummary login_;
  tradecentre::BranchData branch_;
  CXMLProfile clientConfig_;
};
