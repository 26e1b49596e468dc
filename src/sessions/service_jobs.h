// What services do with jobs: read quote requests, make requests of their own, and answer in place of a server.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "marketdata/security_key.h"
#include "sessions/session.h"

namespace vyr::mobile {

using JobPtr = std::shared_ptr<ulmex::IJob>;

inline constexpr std::string_view kQuoteSessionName = "HQSession";
bool isQuoteSession(const ISession& session);

// Errors that services give in place of a server.
inline constexpr std::int32_t kServiceError = 101;
inline constexpr std::int32_t kWithdrawn = 20001;

std::string gbkOf(std::string_view utf8);
std::string keyText(const marketdata::SecurityKey& security);  // "600000,1"

// Of a quote request; 0 for jobs of other kinds.
int functionOf(const ulmex::IJob& job);
int targetOf(const ulmex::IJob& job);

// Null when the session makes no jobs any more, or the request is empty. The function stands at its start.
JobPtr makeQuoteJob(ISession& session, std::string request, int target);
JobPtr makeNamedJob(ISession& session, std::string_view name, std::string body);

// These complete a job that was taken from the session. Call them without a lock: the hooks run inside.
void answerJob(const SessionMessage& taken, std::string body);
void failJob(const SessionMessage& taken, ulmex::JobError error);

}  // namespace vyr::mobile
