/*
 * Turns textual options into changes of a session. `Set` looks the key up in a table and runs its
 * setter under the session's lock; a setter writes fields, fires events into the state machine, or
 * leaves calls to others for `decide` to make after unlocking. A key without a setter is stored as
 * text, and `Get` returns it from there. `Get` knows just a few of the table's keys, so
 * "Separator", for one, can be set but not read back.
 */
#include <ctime>

#include "foundation/text/numbers.h"
#include "sessions/link/server_session.h"
#include "sessions/link/session_manager.h"

using namespace vyr::mobile;
using vyr::numberAt;
using vyr::textAt;
using vyr::Values;

namespace {

// The order of the client's "IdentityInfo", and where each value of "ClientInfo" stands there.
constexpr std::size_t kIdentityOfClientInfo[] = {0, 1, 2, 3, 8, 9, 10, 11, 6};

}  // namespace

// Called with the lock held; what calls out is left to `later`. A choice of servers wakes a session that waits, also
// when it stays the same: whoever confirms it wants a connection.
const std::map<std::string_view, CVYRSession::Setter>& CVYRSession::setters() {
  using Session = CVYRSession;
  static const std::map<std::string_view, Setter> table = {
      {"ConnOption", [](Session& s, const Values& v) { s.connectionOptions_ = std::int32_t(numberAt(v, 0)); }},
      {"HostID",
       [](Session& s, const Values& v) {
         // The number is the fallback for a missing text, so the text "12" and the number 12 both
         // give "12".
         const std::string host = textAt(v, 0, std::to_string(numberAt(v, 0)));
         const bool isOther = host != s.hostText_;
         s.hostText_ = host;
         s.progress_.hostId = std::int32_t(clibAtol(host));
         s.progress_.balance = false;
         s.connectSettings_.fixedHost = true;
         // In the state `connected` this event closes the connection, so naming the same host
         // again must not fire it there.
         if (isOther || s.state() == State::waiting) s.Fire(Event::newSettings);
       }},
      {"UseBalance",
       [](Session& s, const Values& v) {
         // Copied before the lines below overwrite it, as the comparison needs the old choice.
         const ConnectProgress before = s.progress_;
         const bool wasFixed = std::exchange(s.connectSettings_.fixedHost, false);
         s.progress_.balance = numberAt(v, 0) == 1;
         s.progress_.hostId = 0;
         // After "HostID", a "UseBalance" of 0 leaves `balance` false as it was, yet it counts as
         // a change because the host was fixed.
         const bool isOther = wasFixed || before.balance != s.progress_.balance || before.hostId != 0;
         if (isOther || s.state() == State::waiting) s.Fire(Event::newSettings);
       }},
      {"TODisCon", [](Session& s, const Values&) { s.Fire(Event::idle); }},
      {"DisConnect", [](Session& s, const Values&) { s.Fire(Event::newSettings); }},
      {"ChangeNet",
       [](Session& s, const Values& v) {
         // A session that is connected keeps its connection; one that waits starts connecting.
         if (numberAt(v, 0) != 0 && !s.connected_) s.Fire(Event::newSettings);
       }},
      {"LazyTimeOut",
       [](Session& s, const Values& v) {
         s.idleLimit_ = std::int32_t(numberAt(v, 0));
         // Zero means 60 seconds here, not the initial 600.
         if (s.idleLimit_ == 0) s.idleLimit_ = 60;
       }},
      {"MaxReConTimes",
       [](Session& s, const Values& v) { s.connectSettings_.mostAttempts = std::int32_t(numberAt(v, 0)); }},
      {"ClientInfo",
       [](Session& s, const Values& v) {
         // The fifth value goes to place 8 and the ninth to place 6. Values after the ninth are
         // ignored, and a shorter list leaves the other places as they were.
         for (std::size_t i = 0; i < std::min(v.size(), std::size(kIdentityOfClientInfo)); ++i)
           s.identity_[kIdentityOfClientInfo[i]] = v[i];
         // Client and identity are captured by value: the call runs without the lock, when
         // `client_` may already be another one.
         if (s.client_)
           s.later([client = s.client_, identity = s.identity_] { client->Set("IdentityInfo", identity); });
       }},
      {"SessionName", [](Session& s, const Values& v) { s.name_ = textAt(v, 0); }},
      {"OpenJobName", [](Session& s, const Values& v) { s.openJobName_ = textAt(v, 0); }},
      {"ClassName", [](Session& s, const Values& v) { s.clientKind_ = textAt(v, 0); }},
      {"ClusterID",
       [](Session& s, const Values& v) {
         // Only the wish is noted here. `Get` reads `clusterId_`, so it does not show the new
         // cluster through this line alone.
         s.wantedClusterId_ = textAt(v, 0);
         // The background session gets the same arguments. The test of `isBackground` stops it
         // from passing them on in turn.
         if (s.connectSettings_.backgroundBalance && !s.connectSettings_.isBackground)
           s.later([&s, v] {
             if (const auto session = s.background()) session->Set("ClusterID", v);
           });
         // While a connection is being opened, no switch is started from here.
         if (!s.opening_) s.later([&s] { s.switchCluster(); });
       }},
      {"Separator", [](Session& s, const Values& v) { s.separator_ = textAt(v, 0); }},
      {"TimingReConn", [](Session& s, const Values& v) { s.timedReconnect_ = numberAt(v, 0) != 0; }},
      {"TimingTime", [](Session& s, const Values& v) { s.reconnectPause_ = std::int32_t(numberAt(v, 0)); }},
      {"PushQueueTag", [](Session& s, const Values& v) { s.hasOwnQueue_ = numberAt(v, 0) != 0; }},
      {"UseJobCache", [](Session& s, const Values& v) { s.keepsJobs_ = numberAt(v, 0) != 0; }},
      {"JobTimeOut", [](Session& s, const Values& v) { s.jobTimeOut_ = std::int32_t(numberAt(v, 0)); }},
      {"MaxTimeOutTimes", [](Session& s, const Values& v) { s.mostTimeOuts_ = std::int32_t(numberAt(v, 0)); }},
      {"UseBGBalance",
       [](Session& s, const Values& v) {
         s.connectSettings_.backgroundBalance = numberAt(v, 0) != 0;
         if (!s.connectSettings_.backgroundBalance) return;
         // Replaces an earlier "MaxReConTimes", so a different limit has to be set after this
         // option. Switching the option off does not bring the former limit back.
         s.connectSettings_.mostAttempts = 2;
         s.later([&s] { s.startBackground(); });
       }},
      {"SetBestHost",
       [](Session& s, const Values&) {
         // Cluster and host are read now, under the lock, because `progress_` may have changed by
         // the time the action runs.
         s.later([&s, cluster = std::int32_t(clibAtol(s.clusterId_)), host = s.progress_.hostId] {
           s.manager_.SetBestHost(cluster, host);
         });
       }},
      {"ShortLink", [](Session& s, const Values&) { s.connectSettings_.isShortLink = true; }},
      {"LastExecTime", [](Session& s, const Values&) { s.lastActivity_ = s.manager_.clock(); }},
      {"DelIMsgNotify", [](Session& s, const Values&) { s.notifier_.reset(); }},
      {"LoginStateNoChangeHost",
       [](Session& s, const Values& v) { s.connectSettings_.keepsHostAfterLogin = numberAt(v, 0) != 0; }},
  };
  return table;
}

void CVYRSession::Set(std::string_view key, const Values& arguments) {
  decide([&] {
    if (const auto setter = setters().find(key); setter != setters().end())
      setter->second(*this, arguments);
    else
      texts_[std::string(key)] = textAt(arguments, 0, std::to_string(numberAt(arguments, 0)));
  });
}

std::optional<std::string> CVYRSession::Get(std::string_view key) const {
  const std::lock_guard held(lock_);
  if (key == "ConnOption") return std::to_string(connectionOptions_);
  if (key == "HostID") return hostText_;
  if (key == "LazyTimeOut") return std::to_string(idleLimit_);
  if (key == "MaxReConTimes") return std::to_string(connectSettings_.mostAttempts);
  // The local clock plus the known difference: 1000 with a difference of 5 gives 1005. While the
  // difference is 0 this is the local time.
  if (key == "ServerNow") return std::to_string(std::time(nullptr) + serverTimeDifference_);
  if (key == "ClusterID") return clusterId_;
  const auto text = texts_.find(key);
  return text == texts_.end() ? std::nullopt : std::optional(text->second);
}
