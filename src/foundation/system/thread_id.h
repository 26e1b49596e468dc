// The identity of the calling thread, as records and reports carry it.
#pragma once

#include <pthread.h>

#include <cstdint>

inline std::uint64_t GetCurrentThreadId() { return static_cast<std::uint64_t>(pthread_self()); }
