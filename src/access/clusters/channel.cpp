#include "access/clusters/channel.h"

#include "access/client/internet_client.h"
#include "access/engine/access_engine.h"
#include "foundation/config/xml/xml_profile.h"
#include "foundation/text/numbers.h"

using namespace vyr::ulmex;

void CTAChannel::Startup() {
  for (const auto& client : clients_) client->Start();
}

void CTAChannel::Shutdown() {
  for (const auto& client : clients_) client->Close();
}

void CTAChannel::OnHeartBeatTimer(std::chrono::steady_clock::time_point now, std::chrono::seconds span) {
  if (now - lastCheck_ < span) return;
  lastCheck_ = now;
  for (const auto& client : clients_) client->IsReady();
}

std::shared_ptr<CTAClient> CTAChannel::SelectClient() {
  const std::size_t first = balance_ == Balance::roundRobin ? turn_++ : 0;
  std::shared_ptr<CTAClient> best;
  for (std::size_t i = 0; i < clients_.size(); ++i) {
    const std::shared_ptr<CTAClient>& client = clients_[(first + i) % clients_.size()];
    if (!client->IsReady()) continue;
    if (balance_ == Balance::roundRobin) return client;
    if (!best || client->GetLoad() < best->GetLoad()) best = client;
  }
  return best;
}

namespace vyr::ulmex {
namespace {

std::string attributeOf(const CXMLProfileSection& element, std::string_view key) {
  return std::string(element.GetString(key).view());
}

void configure(CTAClientMC& client, const CXMLProfileSection& element) {
  constexpr const char* kTexts[][2] = {
      {"Device", "Device"},       {"BuildName", "BuildName"}, {"ClientVer", "ClientVer"},
      {"OEMName", "OEMName"},     {"LoginID", "LoginID"},     {"AID", "LoginID"},
      {"LoginPass", "LoginPass"}, {"PSWD", "LoginPass"},      {"UID", "UID"}};
  constexpr const char* kNumbers[] = {"ClientType", "EntryPointID", "PersistentFlag", "EncryptLv", "IdealPKIType"};
  client.Set("ClientType", {std::int64_t(40)});
  client.Set("ClientVer", {std::string("1.1.009")});
  client.Set("OEMName", {std::string("vyr")});
  for (const auto& [attribute, key] : kTexts)
    if (element.Find(attribute)) client.Set(key, {attributeOf(element, attribute)});
  for (const char* key : kNumbers)
    if (const auto text = element.Find(key)) client.Set(key, {clibStrToLong(*text)});
  if (const auto weak = element.Find("WeakAlgoRirm")) client.Set("WeakAlgoRirm", {std::int64_t(*weak == "YES")});
  client.setAccount({.brokerType = attributeOf(element, "BTYPE"),
                     .accountType = attributeOf(element, "ATYPE"),
                     .session = attributeOf(element, "SID"),
                     .region = attributeOf(element, "RYYB"),
                     .branch = attributeOf(element, "LYYB")});
}

void configureRpc(IClient& client, const CXMLProfileSection& element) {
  constexpr const char* kTexts[][2] = {{"Device", "Device"},    {"BuildName", "BuildName"}, {"ClientVer", "ClientVer"},
                                       {"Username", "LoginID"}, {"Password", "LoginPass"},  {"Domain", "Domain"}};
  client.Set("ClientType", {120});
  client.Set("ClientVer", {std::string("1.1.009")});
  for (const auto& [attribute, key] : kTexts)
    if (element.Find(attribute)) client.Set(key, {attributeOf(element, attribute)});
  for (const char* key : {"ServerID", "FromExtern", "Partition", "MSFlag"})
    if (const auto text = element.Find(key)) client.Set(key, {clibStrToLong(*text)});
}

std::unique_ptr<CTAChannel> rpcChannel(const CXMLProfileSection& element, CTAEngine& engine) {
  using enum CTAChannel::Balance;
  auto channel = std::make_unique<CTAChannel>(element.GetInt("BalanceMode") == 1 ? leastLoad : roundRobin);
  const auto cluster = engine.clusters().findOrFirst(element.GetInt("ClusterID"));
  if (!cluster) return channel;
  for (const CTAHost& host : cluster->hosts) {
    const auto alone = std::make_shared<const CTACluster>(CTACluster{.hosts = {host}});
    for (std::int32_t i = 0; i < host.connections; ++i) {
      const auto client = std::static_pointer_cast<CTAClient>(engine.CreateClient("CT_RPC", cluster->id));
      configureRpc(*client, element);
      client->SetCluster(alone);
      channel->add(client);
    }
  }
  return channel;
}

}  // namespace

Channels readChannels(const CXMLProfileSection& list, CTAEngine& engine) {
  Channels channels;
  const CXMLProfileEnumerator rpcElements(list.Child("RPCGroup"), "Host");
  for (XMLNODE* at = rpcElements.GetHeadPosition(); at;) {
    const CXMLProfileSection element = rpcElements.GetNext(at);
    const std::string name = attributeOf(element, "UniqueName");
    if (!name.empty() && !channels.contains(name)) channels.emplace(name, rpcChannel(element, engine));
  }
  const CXMLProfileEnumerator elements(list.Child("INetGroup"), "Host");
  for (XMLNODE* at = elements.GetHeadPosition(); at;) {
    const CXMLProfileSection element = elements.GetNext(at);
    const std::string name = attributeOf(element, "UniqueName");
    if (name.empty() || channels.contains(name)) continue;
    auto channel = std::make_unique<CTAChannel>();
    const auto made = engine.CreateClient("CT_INET", element.GetInt("ClusterID"));
    if (const auto client = std::dynamic_pointer_cast<CTAClientMC>(made)) {
      configure(*client, element);
      channel->add(client);
    }
    channels.emplace(name, std::move(channel));
  }
  return channels;
}

}  // namespace vyr::ulmex
