#include "access/engine/engine_settings.h"

#include <algorithm>

#include "foundation/config/xml/xml_profile.h"
#include "foundation/text/gbk.h"
#include "foundation/text/numbers.h"

using namespace vyr::ulmex;

namespace vyr::ulmex {
namespace {

// Texts of the server list that name hosts, users and files are needed in UTF-8.
std::string textOf(const CXMLProfileSection& engine, std::string_view element, std::string_view key) {
  return engine.GetStringVal(element, key).ToUTF8();
}

std::chrono::milliseconds millisecondsOf(const CXMLProfileSection& engine, std::string_view element,
                                         std::string_view key, std::uint32_t otherwise) {
  return std::chrono::milliseconds(engine.GetUIntVal(element, key, otherwise));
}

std::vector<EngineSettings::Certificates> readCertificates(const CXMLProfileSection& engine) {
  std::vector<EngineSettings::Certificates> certificates;
  const CXMLProfileEnumerator roots(engine.Child("CertRoot"), "Root");
  for (XMLNODE* at = roots.GetHeadPosition(); at;) {
    const CXMLProfileSection root = roots.GetNext(at);
    certificates.push_back({root.GetString("Path").ToUTF8(), root.GetString("Name").ToUTF8()});
  }
  return certificates;
}

}  // namespace

void readProxies(const CXMLProfileSection& engine, SkepPeerOptions& options) {
  // Types beyond the known ones are refused when a connection is made.
  options.proxies.hops[0] = {.type = net::ProxyType(engine.GetUIntVal("Proxy", "Type")),
                             .host = textOf(engine, "Proxy", "Server"),
                             .port = engine.GetWordVal("Proxy", "Port", 80),
                             .authorize = engine.GetBoolVal("Proxy", "Authorization"),
                             .user = textOf(engine, "Proxy", "Username"),
                             .password = textOf(engine, "Proxy", "Password"),
                             .domain = textOf(engine, "Proxy", "Domain")};
  options.proxies.hops[1] = {.type = net::ProxyType(engine.GetUIntVal("VyrProxy", "Type")),
                             .host = textOf(engine, "VyrProxy", "Server"),
                             .port = engine.GetWordVal("VyrProxy", "Port", 443)};
  options.proxies.proxyResolves = engine.GetBoolVal("Proxy", "DNS", true);
  options.proxyExclude = textOf(engine, "Proxy", "Exclude");
}

bool setProxy(std::string_view key, const vyr::Values& arguments, SkepPeerOptions& options) {
  const auto text = [&](std::size_t index) { return clibMultiByteToUtf8(vyr::textAt(arguments, index)); };
  const auto number = [&](std::size_t index) { return vyr::numberAt(arguments, index); };
  const bool hasDomain = key == "ProXYEx";
  if (key != "ProXY" && key != "VYRProXY" && !hasDomain) return false;
  net::Proxy proxy{.type = net::ProxyType(number(0)), .host = text(1), .port = std::uint16_t(number(2))};
  if (key == "VYRProXY") {
    options.proxies.hops[1] = std::move(proxy);
    return true;
  }
  proxy.authorize = number(3) != 0;
  proxy.user = text(4);
  proxy.password = text(5);
  if (hasDomain) proxy.domain = text(6);
  options.proxies.hops[0] = std::move(proxy);
  options.proxies.proxyResolves = number(hasDomain ? 7 : 6) != 0;
  options.proxyExclude = text(hasDomain ? 8 : 7);
  return true;
}

EngineSettings EngineSettings::read(const CXMLProfileSection& engine) {
  EngineSettings settings;
  settings.ioThreads = std::max(engine.GetUIntVal("CoreThread", "ThreadNum", 2), 1u);
  settings.jobTimeout = millisecondsOf(engine, "CoreTimeout", "JobTimeout", 15'000);
  settings.maxQueueDepth = std::int32_t(engine.GetUIntVal("Core", "MaxQueueDepth", std::uint32_t(-1)));
  settings.channelCheck = std::chrono::seconds(engine.GetUIntVal("Channel", "CheckConnect", 10));

  SkepPeerOptions& options = settings.peerOptions;
  options.resetOnClose = engine.GetBoolVal("TCP", "Linger");
  options.reuseAddress = engine.GetBoolVal("TCP", "ReuseAddr");
  options.noDelay = engine.GetBoolVal("TCP", "Nodelay", true);
  options.window = int(engine.GetUIntVal("TCP", "SlidWindowSize"));
  options.sendSegment = engine.GetUIntVal("Packet", "ReqSegmentSize", 4096);
  options.receiveSegment = engine.GetUIntVal("Packet", "AckSegmentSize", 0xFFFFFFFF);
  options.compressionMode = engine.GetUIntVal("Compress", "Mode");
  options.compressionMinimum = engine.GetUIntVal("Compress", "MinSize", 1024);
  options.connectTimeout = millisecondsOf(engine, "Timeout", "Create", 10'000);
  options.balanceTimeout = millisecondsOf(engine, "Timeout", "Balance", 8'000);
  options.transactionTimeout = millisecondsOf(engine, "Timeout", "Transaction", 10'000);
  readProxies(engine, options);

  settings.heartbeat = {.span = std::chrono::seconds(std::max(engine.GetUIntVal("HeartBeat", "TimeSpan", 20), 1u)),
                        .onIdle = engine.GetBoolVal("HeartBeat", "OnIdle"),
                        .noQueue = engine.GetBoolVal("HeartBeat", "JustNoQueue"),
                        .keepSilent = engine.GetBoolVal("HeartBeat", "InetDebug")};
  settings.balance = {.nearest = engine.GetBoolVal("Balance", "UseMT"),
                      .firstWins = engine.GetBoolVal("Balance", "JustNet"),
                      .timeLimit = millisecondsOf(engine, "Balance", "TimeLimit", 8'000),
                      .reachLimit = engine.GetUIntVal("Balance", "ReachLimit"),
                      .byEntryPoint = engine.GetBoolVal("Balance", "ByEPID"),
                      .sslBalance = engine.GetBoolVal("Balance", "SSLBalance", true)};
  settings.log = {.on = engine.GetUIntVal("Log", "On") != 0,
                  .level = int(engine.GetUIntVal("Log", "Level", 3)),
                  .maxSize = engine.GetUIntVal("Log", "MaxSize", 0x40000000),
                  .path = textOf(engine, "Log", "Path")};
  settings.centres = {engine.GetBoolVal("PELNO", "Enable", true), textOf(engine, "PELNO", "WorkPath")};
  settings.certificates = readCertificates(engine);
  settings.localKeyPath = engine.GetStringVal("LocalKey", "Path", "Quenlora/ULMex-10100010").ToUTF8();
  return settings;
}

}  // namespace vyr::ulmex
