#include "access/client/cluster_client.h"

#include <functional>
#include <utility>

#include "access/client/peer.h"
#include "access/engine/access_engine.h"
#include "access/engine/request_log.h"
#include "foundation/text/gbk_steps.h"
#include "foundation/text/numbers.h"
#include "net/site_finder.h"
#include "tradecentre/server_information.h"

using namespace vyr::ulmex;
using vyr::numberAt;
using vyr::textAt;
using vyr::Values;

namespace {

std::string cut(const Values& arguments, std::size_t index, std::size_t limit = CTAIdentity::kLongText) {
  return std::string(foundation::leftGbk(textAt(arguments, index), limit));
}

Values number(std::int64_t value) { return {value}; }
Values text(std::string value) { return {std::move(value)}; }

// The parts of an identity, in the order of "IdentityInfo"; the password comes after them.
struct IdentityKey {
  std::string_view name;
  void (*set)(CTAIdentity&, const Values&, std::size_t index);
  Values (*get)(const CTAIdentity&);
};

constexpr IdentityKey kIdentityKeys[] = {
    {"Device", [](CTAIdentity& id, const Values& v, std::size_t i) { id.device = cut(v, i, CTAIdentity::kShortText); },
     [](const CTAIdentity& id) { return text(id.device); }},
    {"BuildName",
     [](CTAIdentity& id, const Values& v, std::size_t i) { id.buildName = cut(v, i, CTAIdentity::kShortText); },
     [](const CTAIdentity& id) { return text(id.buildName); }},
    {"ClientType",
     [](CTAIdentity& id, const Values& v, std::size_t i) { id.clientType = std::uint16_t(numberAt(v, i)); },
     [](const CTAIdentity& id) { return number(id.clientType); }},
    // As a text in "IdentityInfo", as a number by its own name.
    {"ClientVer",
     [](CTAIdentity& id, const Values& v, std::size_t i) {
       const std::string version = textAt(v, i);
       id.clientVer = version.empty() ? std::uint32_t(numberAt(v, i)) : clibParseVersionDword(version);
     },
     [](const CTAIdentity& id) { return number(id.clientVer); }},
    {"EntryPointID",
     [](CTAIdentity& id, const Values& v, std::size_t i) { id.entryPointId = std::uint16_t(numberAt(v, i)); },
     [](const CTAIdentity& id) { return number(id.entryPointId); }},
    {"PersistentFlag",
     [](CTAIdentity& id, const Values& v, std::size_t i) { id.persistentFlag = std::uint8_t(numberAt(v, i)); },
     [](const CTAIdentity& id) { return number(id.persistentFlag); }},
    {"EncryptLv", [](CTAIdentity& id, const Values& v, std::size_t i) { id.encryptLv = std::uint8_t(numberAt(v, i)); },
     [](const CTAIdentity& id) { return number(id.encryptLv); }},
    {"WeakAlgoRirm", [](CTAIdentity& id, const Values& v, std::size_t i) { id.weakAlgoRirm = numberAt(v, i) != 0; },
     [](const CTAIdentity& id) { return number(id.weakAlgoRirm); }},
    {"IdealPKIType",
     [](CTAIdentity& id, const Values& v, std::size_t i) { id.idealPkiType = std::uint8_t(numberAt(v, i)); },
     [](const CTAIdentity& id) { return number(id.idealPkiType); }},
    {"OEMName", [](CTAIdentity& id, const Values& v, std::size_t i) { id.oemName = cut(v, i); },
     [](const CTAIdentity& id) { return text(id.oemName); }},
    {"LoginID", [](CTAIdentity& id, const Values& v, std::size_t i) { id.loginId = cut(v, i); },
     [](const CTAIdentity& id) { return text(id.loginId); }},
    {"UniqueName", [](CTAIdentity& id, const Values& v, std::size_t i) { id.uniqueName = cut(v, i); },
     [](const CTAIdentity& id) { return text(id.uniqueName); }},
};
constexpr std::size_t kIdentityInfoKeys = 11;  // without the last

std::string addressText(const SkepInetAddr& address) {
  return address.isSet() ? clibIPToText(address.address) + "," + std::to_string(address.port) : "";
}

SkepInetAddr parseAddress(const std::string& text) {
  const std::size_t comma = text.find(',');
  const std::int64_t port = comma == text.npos ? 0 : clibAtol(std::string_view(text).substr(comma + 1));
  return {clibParseIP(text.substr(0, comma)), std::uint16_t(port)};
}

}  // namespace

CTAClient::~CTAClient() {
  if (const auto peer = GetPeerRef()) peer->Abort(skepError(skep_error::closedByUser));
}

void CTAClient::BindEngine(const std::shared_ptr<CTAEngine>& engine, std::uint32_t number) {
  SetCliModel(engine);
  SetClientNumber(number);
  const std::lock_guard guard(lock_);
  jobTimeout_ = std::uint32_t(engine->engineSettings().jobTimeout.count());
}

std::shared_ptr<CTAEngine> CTAClient::engine() const { return std::static_pointer_cast<CTAEngine>(GetCliModel()); }

std::shared_ptr<CTAPeer> CTAClient::peer() const { return std::static_pointer_cast<CTAPeer>(GetPeerRef()); }

// --- settings ---

bool CTAClient::setIdentityValue(std::string_view key, const Values& arguments) {
  const bool all = key == "IdentityInfo";
  const std::lock_guard guard(lock_);
  if (key == "LoginPass") return password_.set(textAt(arguments, 0)), true;
  auto changed = std::make_shared<CTAIdentity>(*identity_);
  bool known = all;
  for (std::size_t i = 0; i < std::size(kIdentityKeys); ++i) {
    if (all ? i >= kIdentityInfoKeys : key != kIdentityKeys[i].name) continue;
    kIdentityKeys[i].set(*changed, arguments, all ? i : 0);
    known = true;
  }
  if (known) identity_ = std::move(changed);
  if (all) password_.set(textAt(arguments, kIdentityInfoKeys));
  return known;
}

bool CTAClient::Set(std::string_view key, const Values& arguments) {
  if (setIdentityValue(key, arguments)) return true;
  if (key == "ClusterID") {
    if (const auto cluster = engine()->clusters().find(std::int32_t(numberAt(arguments, 0)))) SetCluster(cluster);
    return true;
  }
  if (key == "JobFilter") {
    if (const auto kind = jobKindOf(textAt(arguments, 0)); kind && !RemoveJobFilter(*kind)) AddJobFilter(*kind);
    return true;
  }
  if (key == "InternetIp") {
    if (const auto peer = this->peer()) peer->SetInetAddr(parseAddress(textAt(arguments, 0)));
    return true;
  }
  const std::lock_guard guard(lock_);
  if (key == "UID" || key == "InputUID") return userId_ = cut(arguments, 0), true;
  if (key == "InputUIDType") return inputUserIdType_ = std::uint8_t(numberAt(arguments, 0)), true;
  if (key == "JobTimeOut") return jobTimeout_ = std::uint32_t(numberAt(arguments, 0)), true;
  if (key == "MachineInfo") return machineInfo_ = textAt(arguments, 0), true;
  if (key == "MachineInfoItem") return machineInfoItems_ = textAt(arguments, 0), true;
  if (key == "QSID") return brokerId_ = numberAt(arguments, 0), broker_ = cut(arguments, 1, 31), true;
  if (key == "HaveBalance") return haveBalance_ = numberAt(arguments, 0) != 0, true;
  if (key == "VerifySignOfServ") return verifySignature_ = numberAt(arguments, 0) != 0, true;
  if (key == "VyrPName") return partnerName_ = cut(arguments, 0), true;
  if (key == "VyrUName") return partnerUser_ = cut(arguments, 0), true;
  if (key == "VyrUToken") return partnerToken_ = cut(arguments, 0), true;
  if (key == "ClientData") return clientData_ = numberAt(arguments, 0), true;
  UlmexLog(3, "CTAClient::_set NOT FOUND %s", std::string(key).c_str());
  return false;
}

// Nothing for a key that isn't about the connection.
std::optional<Values> CTAClient::connectionValue(std::string_view key) const {
  const std::shared_ptr<CTAPeer> peer = this->peer();
  const auto ask = [&](auto answer) { return peer ? answer() : Values(); };
  if (key == "CurrentConnectInfo" || key == "CurrentConnectInfoEx") {
    return ask([&] {
      const SkepTarget target = peer->GetTarget();
      Values values = {target.host, std::int64_t(target.port)};
      if (key == "CurrentConnectInfoEx") values.insert(values.end(), {std::int64_t(hostId()), target.name});
      return values;
    });
  }
  if (key == "EthernetIp") return ask([&] { return text(clibIPToText(peer->GetLocalAddr())); });
  if (key == "InternetIp") return ask([&] { return text(addressText(peer->GetBestInetAddr())); });
  if (key == "MAC") return ask([&] { return text(clibMacToText(peer->GetLocalHardwareAddr())); });
  if (key == "ServDesc") return ask([&] { return text(tradecentre::keyDescription(peer->GetSessionParams())); });
  if (key == "NetworkSecurity") {
    return ask([&] {
      const net::SessionParams params = peer->GetSessionParams();
      return Values{std::int64_t(params.publicKeyType), std::int64_t(params.keyIndex),
                    std::int64_t(params.sessionAlgorithm), std::int64_t(params.sessionParam),
                    std::int64_t(params.hashType)};
    });
  }
  return std::nullopt;
}

Values CTAClient::Get(std::string_view key) const {
  if (const auto value = connectionValue(key)) return *value;
  if (key == "MachineInfo") return text(GetMachineInfo());
  if (key == "HostID") return number(hostId());
  if (key == "LoginPass") return text(std::string(password().view()));
  if (key == "ObjClsName") return text(className_);
  if (key == "ClusterID") {
    const auto cluster = GetCluster();
    return cluster ? number(cluster->id) : Values();
  }
  for (const IdentityKey& each : kIdentityKeys)
    if (key == each.name) return each.get(*identity());
  const std::lock_guard guard(lock_);
  if (key == "UID") return text(userId_);
  if (key == "InputUIDType") return number(inputUserIdType_);
  if (key == "QSID") return {brokerId_, broker_};
  if (key == "ClientData") return number(clientData_);
  if (key == "JobTimeOut") return number(jobTimeout_);
  if (key == "VyrPName") return text(partnerName_);
  if (key == "VyrUName") return text(partnerUser_);
  if (key == "VyrUToken") return text(partnerToken_);
  UlmexLog(3, "CTAClient::_get NOT FOUND %s", std::string(key).c_str());
  return {};
}

std::string CTAClient::GetMachineInfo() const {
  std::string items;
  {
    const std::lock_guard guard(lock_);
    if (!machineInfo_.empty()) return machineInfo_;
    items = machineInfoItems_;
  }
  auto facts = tradecentre::ConnectionFacts::of(peer().get(), engine()->GetPeerOptions().proxies);
  facts.isProxyFixed = true;
  return tradecentre::machineInfoText(engine()->machine(), facts, items);
}

std::shared_ptr<const CTAIdentity> CTAClient::identity() const {
  const std::lock_guard guard(lock_);
  return identity_;
}

void CTAClient::setIdentity(CTAIdentity identity) {
  auto changed = std::make_shared<const CTAIdentity>(std::move(identity));
  const std::lock_guard guard(lock_);
  identity_.swap(changed);
}

crypto::WipedText CTAClient::password() const {
  const std::lock_guard guard(lock_);
  return password_.get();
}

void CTAClient::setPassword(std::string_view password) {
  const std::lock_guard guard(lock_);
  password_.set(password);
}

std::uint32_t CTAClient::jobTimeout() const {
  const std::lock_guard guard(lock_);
  return jobTimeout_;
}

bool CTAClient::HaveBalance() const {
  const std::lock_guard guard(lock_);
  return haveBalance_;
}

bool CTAClient::VerifySignOfServ() const {
  const std::lock_guard guard(lock_);
  return verifySignature_;
}

// --- cluster and connection ---

void CTAClient::SetCluster(std::shared_ptr<const CTACluster> cluster) {
  const std::lock_guard guard(lock_);
  clusterId_ = cluster->id;
}

std::shared_ptr<const CTACluster> CTAClient::GetCluster() const { return engine()->clusters().find(clusterId()); }

std::int32_t CTAClient::clusterId() const {
  const std::lock_guard guard(lock_);
  return clusterId_;
}

ConnectionState CTAClient::connectionState() const {
  const std::lock_guard guard(lock_);
  return state_;
}

std::int32_t CTAClient::hostId() const {
  const std::lock_guard guard(lock_);
  return state_ == ConnectionState::connected ? hostId_ : 0;
}

bool CTAClient::BeginConnecting() {
  const std::lock_guard guard(lock_);
  if (state_ != ConnectionState::idle) return false;
  state_ = ConnectionState::connecting;
  return true;
}

void CTAClient::ConnectingFailed() {
  const std::lock_guard guard(lock_);
  if (state_ == ConnectionState::connecting) state_ = ConnectionState::idle;
}

void CTAClient::Connected(const std::shared_ptr<CTAPeer>& peer, const CTAHost& host) {
  AttachPeer(peer);
  const std::lock_guard guard(lock_);
  state_ = ConnectionState::connected;
  hostId_ = host.id;
}

bool CTAClient::OnDisconnected(const CTAPeer& peer) {
  if (GetPeerRef().get() != &peer) return false;
  {
    const std::lock_guard guard(lock_);
    if (state_ != ConnectionState::connected) return false;
    state_ = ConnectionState::idle;
    sessionOpen_ = blocked_ = false;
  }
  routes_.clear();
  ForgetConnection();
  return true;
}

void CTAClient::SetSessionOpen(bool open) {
  const std::lock_guard guard(lock_);
  sessionOpen_ = open;
}

bool CTAClient::IsSessionOpen() const {
  const std::lock_guard guard(lock_);
  return sessionOpen_;
}

void CTAClient::SetBlocked(bool blocked) {
  const std::lock_guard guard(lock_);
  blocked_ = blocked;
}

bool CTAClient::IsBlocked() const {
  const std::lock_guard guard(lock_);
  return blocked_;
}

bool CTAClient::ProbeAnswerParser(std::string_view body, SiteResult& site) {
  const std::optional<HostLoad> load = LoaderAnswerParser(body);
  if (!load) return false;
  site.status = "查找最快完成";
  site.backException = load->excluded || load->capacity == 0;
  site.serverDelay = int(load->baseDelay);
  site.most = int(load->capacity);
  site.current = int(load->load);
  site.weight = int(load->extra);
  return true;
}

void CTAClient::ApplyRouteInfo(std::string_view call, const JsonHandle& document) {
  routes_.apply(engine()->callRoutes(), call, document, std::chrono::steady_clock::now());
}

void CTAClient::SaveRouteInfo(std::string_view call, std::string_view option) {
  routes_.save(engine()->callRoutes(), call, option, std::chrono::steady_clock::now());
}
