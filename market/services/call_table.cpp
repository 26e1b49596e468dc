#include "market/services/call_table.h"

#include <algorithm>

#include "market/services/handlers.h"

namespace market {
namespace {

CallRecord::Answer agree(CallContext&, const CallRecord&) { return {}; }

// Those that the client doesn't have: it names its own as "module,digest;".
CallRecord::Answer duePackages(CallContext& context, const CallRecord& request) {
  constexpr std::size_t name = 1, digest = 3;
  const std::string installed = ';' + request.value("ModuleInfo");
  CallRecord::Answer answer;
  for (const std::string_view key : FileStore::packageKeys) answer.keys.emplace_back(key);
  for (const auto& package : context.files.packages)
    if (installed.find(';' + package[name] + ',' + package[digest] + ';') == std::string::npos)
      answer.rows.push_back(package);
  return answer;
}

// With one row each.
struct Entry {
  std::string_view name;
  CallRecord::Answer (*answer)(CallContext&, const CallRecord&);
};
constexpr Entry calls[] = {{"ACL.checkuser", checkUser},
                           {"ACL.logout", agree},
                           {"NsSvc:ChangeUserState", agree},
                           {"PUL:update_device_info", agree},
                           {"CMS.1040", agree},
                           {"SSO:applysso", applyToken},
                           {"VersionAdm2:QueryUpgradeInfo", duePackages}};

// Only for the user who has logged in on the connection.
constexpr Entry userCalls[] = {{"ZXG:QueryVer", listVersions<Shelf::lists>},
                               {"ZXG:QueryPersonalizedVer", listVersions<Shelf::personal>},
                               {"ZXG:DownSelfStock", downloadList<Shelf::lists>},
                               {"ZXG:DownPersonalized", downloadList<Shelf::personal>},
                               {"ZXG:UpSelfStock", uploadList<Shelf::lists>},
                               {"ZXG:UpPersonalized", uploadList<Shelf::personal>},
                               {"ZXG.DeleteStockGroup", deleteList},
                               {"SHARE:clouddata", storeItem},
                               {"SHARE:queryclouddetail", queryItems},
                               {"SHARE:deleteclouddata", deleteItem},
                               {"PData.SynchCloud", exchangeChanges}};

CallRecord::Answer answerForUser(CallContext& context, const Entry& call, CallRecord& request) {
  request.nextRow();
  const std::string& user = context.session.user;
  if (user.empty() || user == "guest" || request.value("VYRID") != user) return {.code = -1, .text = "请先登录"};
  return call.answer(context, request);
}

// A customer's login comes under the prefix of its broker: "X:100", "X:112", "X:login".
bool isTradeLogin(std::string_view name) {
  const std::size_t colon = name.find(':');
  const std::string_view function = colon == std::string_view::npos ? std::string_view() : name.substr(colon + 1);
  return function == "100" || function == "112" || function == "login";
}

}  // namespace

std::optional<std::string> answerCall(CallContext& context, std::string_view name, std::string_view body) {
  // Reports of use: packed texts that nobody reads.
  if (name == "UBA:client_op_info" || name == "UBA:client_login_info") return "[[0]]";
  if (name == "checkacc") return checkAccount(context, body);

  CallRecord request(name, body);
  if (name == "FastHQ.Subscribe") return request.answer(subscribe(context, request));
  if (const auto call = std::ranges::find(userCalls, name, &Entry::name); call != std::end(userCalls))
    return request.answer(answerForUser(context, *call, request));
  const auto call = std::ranges::find(calls, name, &Entry::name);
  const bool login = call == std::end(calls) && isTradeLogin(name);
  if (call == std::end(calls) && !login) return std::nullopt;
  request.nextRow();
  if (!login) return request.answer(call->answer(context, request));
  CallRecord::Answer answer = tradeLogin(context, request);
  if (!name.ends_with(":100")) {  // only this one tells who the user is
    answer.keys.clear();
    answer.rows.clear();
  }
  return request.answer(answer);
}

bool holdsSecrets(std::string_view name) { return name == "checkacc" || isTradeLogin(name); }

}  // namespace market
