// What the synchronisation of the watch lists and that of all other data have in common.
#pragma once

#include <cstddef>
#include <cstdint>

#include "sessions/service_jobs.h"

namespace cloud {

using vyr::mobile::gbkOf;

// Payloads of this length and more don't travel in a request.
inline constexpr std::size_t kTooLongPayload = 6145;
// Lists of this length and more are packed.
inline constexpr std::size_t kPackedFrom = 1024;

// Brokers whose servers have rules of their own.
inline constexpr int kBrokerWithGroupIds = 1, kBrokerWithVersions = 15, kBrokerWithMachines = 16,
                     kBrokerWithoutVersions = 55;

// Kinds of `IAppInfo::ShowMessage`.
inline constexpr std::int32_t kDataChanged = 100, kTextForUser = 101;

// Why a call wasn't sent.
inline vyr::ulmex::JobError notSentError() { return vyr::mobile::localError("自选股服务异常,请退出重试"); }

}  // namespace cloud
