#include "sessions/link/connect_policy.h"

namespace vyr::mobile {
namespace {

constexpr std::int64_t kRoundSeconds = 30;
constexpr std::int32_t kShortLinkSeconds = 4;

bool roundIsOver(const ConnectProgress& progress, std::int64_t now) {
  return progress.roundStart && now - *progress.roundStart > kRoundSeconds;
}

void useAnyHost(ConnectProgress& progress) {
  progress.balance = true;
  progress.hostId = 0;
}

ConnectAttempt directAttempt(const ConnectSettings& settings, ConnectProgress& progress,
                             const ConnectSituation& situation) {
  if (progress.attempts >= settings.mostAttempts || (settings.isShortLink && progress.attempts == 1)) {
    progress.attempts = 0;
    return {.giveUp = true};
  }
  if (settings.isShortLink && situation.hasLoggedIn) return {.giveUp = true, .tellOwner = true};
  ++progress.attempts;
  return {};
}

ConnectAttempt balancedAttempt(const ConnectSettings& settings, ConnectProgress& progress,
                               const ConnectSituation& situation) {
  if (progress.attempts >= settings.mostAttempts && situation.hasLoggedIn) {
    progress.attempts = 0;
    progress.roundStart.reset();
    return {.giveUp = true};
  }
  if (!situation.hasLoggedIn) progress.attempts = 0;
  if (roundIsOver(progress, situation.now)) {
    progress.roundStart.reset();
    progress.attempts = 0;
    return {.giveUp = true, .startBackground = situation.hasNetwork};
  }

  const BestHost best = situation.bestHost(progress.attempts == settings.mostAttempts);
  progress.balance = best.source == BestHost::none;
  progress.hostId = best.hostId;
  const std::int32_t remembered = progress.hostId;
  const bool isOutdated = best.source == BestHost::old || best.source == BestHost::otherNetworkName ||
                          best.source == BestHost::otherNetwork;
  if (situation.hasNetwork && progress.attempts != 0) useAnyHost(progress);
  if (!progress.lastSucceeded && !situation.hasLoggedIn) useAnyHost(progress);
  const bool startBackground = isOutdated && situation.hasNetwork && !progress.balance;
  ++progress.attempts;
  if (settings.keepsHostAfterLogin && remembered != 0) {
    progress.balance = false;
    progress.hostId = remembered;
  }
  return {.startBackground = startBackground};
}

}  // namespace

ConnectAttempt nextAttempt(const ConnectSettings& settings, ConnectProgress& progress,
                           const ConnectSituation& situation) {
  const bool balanced = settings.backgroundBalance && !settings.fixedHost && !settings.isBackground;
  ConnectAttempt attempt = (balanced ? balancedAttempt : directAttempt)(settings, progress, situation);
  if (attempt.giveUp) return attempt;

  attempt.hostId = progress.hostId;
  attempt.balance = progress.balance && progress.hostId == 0;
  if (settings.backgroundBalance && !progress.balance) attempt.balanceSeconds = progress.attempts + 1;
  if (settings.isShortLink) {
    attempt.balanceSeconds = kShortLinkSeconds;
    attempt.timeOut = kShortLinkSeconds * 1000;
  }
  if (!progress.roundStart) progress.roundStart = situation.now;
  return attempt;
}

bool noteFailure(const ConnectSettings& settings, ConnectProgress& progress, const ConnectSituation& situation) {
  progress.lastSucceeded = false;
  const bool staysWithHost = settings.fixedHost && settings.keepsFixedHost;
  if (!staysWithHost) useAnyHost(progress);

  bool giveUp = settings.backgroundBalance && roundIsOver(progress, situation.now);
  if (progress.attempts >= settings.mostAttempts || staysWithHost) {
    if (!situation.hasLoggedIn) progress.roundStart.reset();
    progress.attempts = settings.mostAttempts;
    giveUp = true;
  }
  return giveUp || settings.isShortLink;
}

void noteSuccess(ConnectProgress& progress, std::int32_t hostId) { progress = {.hostId = hostId, .balance = false}; }

}  // namespace vyr::mobile
