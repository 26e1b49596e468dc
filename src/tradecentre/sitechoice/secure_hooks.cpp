#include "tradecentre/sitechoice/secure_hooks.h"

#include <algorithm>

#include "foundation/text/gbk.h"
#include "net/skep/client_model.h"
#include "tradecentre/client.h"
#include "tradecentre/sitechoice/load_probe.h"

using namespace tradecentre;

std::size_t CTcSecureHooks::GetGroupServerCount(std::uint32_t group) const {
  return model_.GetServerGroup(group).value_or(ServerGroup()).servers.size();
}

std::optional<ServerRecord> CTcSecureHooks::GetGroupServerAddress(std::uint32_t group, int index) const {
  const std::vector<ServerRecord> servers = model_.GetServerGroup(group).value_or(ServerGroup()).servers;
  return std::size_t(index) < servers.size() ? std::optional(servers[std::size_t(index)]) : std::nullopt;
}

void CTcSecureHooks::SetSSLKeepAlive(CSSLConnect* connection, bool on) {
  if (std::exchange(orOwn(connection).access.keepAlive, on) != on) CloseSSLConnect(connection);
}

void CTcSecureHooks::ResetSSLConnect(CSSLConnect* connection) {
  BindSSLConnect(connection, 0, {}, {});
  orOwn(connection).group.reset();
}

void CTcSecureHooks::BindSSLConnect(CSSLConnect* connection, std::uint32_t group, TEXTOPTIONS text, FLAGOPTIONS flags) {
  CSSLConnect& bound = orOwn(connection);
  bound.access.CloseSocket();
  bound.group = group;
  bound.textOptions = std::move(text);
  bound.flagOptions = flags;
}

void CTcSecureHooks::BindSSLConnectForClient(CSSLConnect* connection, std::uint32_t group, const CTcClient& client) {
  const auto held = client.Lock();
  BindSSLConnect(connection, group, client.GetChannelText(), client.channelFlags);
}

std::optional<ServerRecord> CTcSecureHooks::PreSSLRequest(std::uint32_t id, net::Deadline deadline) {
  constexpr std::chrono::minutes kChoiceLasts{10};
  const std::optional<ServerGroup> group = model_.GetGroupServers(nullptr, id);
  if (!group) return std::nullopt;
  if (group->defaultSite == ServerGroup::kNoSite || std::chrono::steady_clock::now() - group->chosenAt > kChoiceLasts) {
    CTWebSiteFinder finder;
    finder.path = "/ng/apis/SiteInfo";
    finder.deadline = deadline;
    const std::string counts =
        "Optional=" + std::to_string(GetGroupServerCount(id)) + ",Filted=" + std::to_string(group->servers.size());
    model_.Log("FindNearSite Launching,GrpId=" + std::to_string(id) + ',' + counts + "...\r\n");
    const std::optional<ServerRecord> fastest = findFastest(finder, model_, group->servers);
    const auto selected =
        fastest ? std::ranges::find(group->servers, fastest->siteId, &ServerRecord::siteId) - group->servers.begin()
                : -1;
    model_.Log("FindNearSite Completed," + counts + ",Selected=" + std::to_string(selected) + ".\r\n");
    if (fastest) return model_.SetGroupDefaultSite(id, fastest->siteId), fastest;
  }
  const auto usual = group->defaultPosition();
  for (std::size_t i = usual.value_or(0); i < (usual ? *usual + 1 : group->servers.size()); ++i)
    if (!group->servers[i].address.empty()) return group->servers[i];
  return std::nullopt;
}

std::string CTcSecureHooks::terminalText(const CSiteAccess& access) {
  ConnectionFacts facts = ConnectionFacts::of(nullptr, access.proxies);
  const SockAddrs& ends = access.addresses();
  facts.endpoint = clibIPToText(ends.local) + ',' + std::to_string(ends.localPort) + '-' + clibIPToText(ends.peer) +
                   ',' + std::to_string(ends.peerPort);
  facts.localAddress = ends.local;
  facts.internetAddress = "0.0.0.0";
  facts.internetPort = "0";
  return machineInfoText(model_.machine(), facts, {});
}

CTcSecureHooks::Answer CTcSecureHooks::SSLRequest(CSSLConnect* given, const Request& request,
                                                  std::chrono::seconds timeout) {
  CSSLConnect& connection = orOwn(given);
  CSiteAccess& access = connection.access;
  access.deadline = timeout.count() > 0 ? net::deadlineIn(timeout) : net::kNoDeadline;
  if (!access.IsOpen()) {
    const auto server = connection.group ? PreSSLRequest(*connection.group, access.deadline) : std::nullopt;
    if (!server) {
      const std::string error = clibMultiByteToUtf8(resultOf(Failure::noConnection).text);
      model_.Log("PreSSLRequest Failed," + error);
      return {error};
    }
    access.host = server->address;
    access.port = server->port;
    access.kind = int(server->tunnelMode);
    access.proxies = model_.transport().GetPeerOptions().proxies;
  }
  access.method = request.method;
  access.path = request.path;
  CSiteAccess::Request sent{.headers = request.headers, .body = request.body};
  if (request.hook) {
    sent.rewrite = [&](std::string& bytes) -> std::string {
      CSSLRequestHookCtx context{bytes, terminalText(access)};
      if (request.hook(connection, context)) return {};
      return context.error.empty() ? "Invalid Request Ptr or Size" : context.error;
    };
  }

  CSiteAccess::Answer answer = access.DoHttpRequest(sent);
  if (!answer.error.empty()) return {answer.error};
  CHTTPHeaders first;
  first.Parse(false, answer.head);
  if (answer.body.size() < request.capacity && first.status != 0)
    return {{}, first.status, first.reason, std::move(answer.body)};
  access.CloseSocket();
  return {first.status != 0 ? "Bad response pointer or size" : "Parser response headers failed"};
}
