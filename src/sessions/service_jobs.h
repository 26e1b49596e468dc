// What services do with jobs: read quote requests, make requests of their own, and answer in place of a server.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "marketdata/security_key.h"
#include "sessions/session.h"

namespace vyr::mobile {

class IAppCore;

using JobPtr = std::shared_ptr<ulmex::IJob>;

inline constexpr std::string_view kQuoteSessionName = "HQSession";
bool isQuoteSession(const ISession& session);

// Errors that services give in place of a server.
inline constexpr std::int32_t kServiceError = 101;
inline constexpr std::int32_t kWithdrawn = 20001;

// In the core's memory file: 1 while answers are slow.
inline constexpr std::string_view kNetworkSection = "Network", kWeakNetwork = "WeakNetwork";

// A number of the system's settings; `usual` when it is missing or not above 0.
int positiveSetting(IAppCore& core, std::string_view section, std::string_view key, int usual);

std::string gbkOf(std::string_view utf8);
std::string keyText(const marketdata::SecurityKey& security);  // "600000,1"

// Of a quote request; 0 for jobs of other kinds.
int functionOf(const ulmex::IJob& job);
int targetOf(const ulmex::IJob& job);

// Where the quotes of a market come from. Server type 1 is level 2 of the mainland, 3 that of other markets.
inline constexpr int kLevel2Target = 4;
constexpr int targetOfServer(int serverType, int market) {
  return serverType == 1 ? kLevel2Target : serverType == 3 ? 3 : market > 1 ? 1 : 0;
}

// Null when the session makes no jobs any more, or the request is empty. The function stands at its start.
JobPtr makeQuoteJob(ISession& session, std::string request, int target);
JobPtr makeNamedJob(ISession& session, std::string_view name, std::string body);

// The text of the jobs that the quote maintenance sends for itself.
inline constexpr std::string_view kSelfSent = R"({"SelfSend":"1"})";
// Sets "CacheFlag" in the job's text: its answer didn't come fresh from the server.
void markAsFromCache(ulmex::IJob& job);

// The error of a local answer: type and code are -1.
ulmex::JobError localError(std::string_view utf8);
// The local answer "Local:NAME" with these bytes as they are. Without a session it does nothing.
void postLocalBody(const std::shared_ptr<ISession>& session, std::string_view name, std::uint64_t jobData,
                   std::string body);

// These complete a job that was taken from the session. Call them without a lock: the hooks run inside.
void answerJob(const SessionMessage& taken, std::string body);
void failJob(const SessionMessage& taken, ulmex::JobError error);

}  // namespace vyr::mobile
