// Small system calls under the names by which plug-ins know them; the rooms use std::atomic, std::thread and
// std::filesystem.
#pragma once

#include <dlfcn.h>
#include <pthread.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <string>

#include "foundation/system/find_calls.h"
#include "foundation/system/lock.h"
#include "foundation/text/ascii.h"

inline void EnterCriticalSection(CRITICAL_SECTION* lock) { lock->lock(); }
inline void LeaveCriticalSection(CRITICAL_SECTION* lock) { lock->unlock(); }

// The first two give the old value, the others the new one. All of them wrap.
inline std::int32_t InterlockedExchange(std::int32_t* number, std::int32_t value) {
  return std::atomic_ref(*number).exchange(value);
}
inline std::int32_t InterlockedExchangeAdd(std::int32_t* number, std::int32_t n) {
  return std::atomic_ref(*number).fetch_add(n);
}
inline std::int32_t InterlockedIncrement(std::int32_t* number) { return ++std::atomic_ref(*number); }
inline std::int32_t InterlockedDecrement(std::int32_t* number) { return --std::atomic_ref(*number); }

// The new thread, or 0 when the system has none left.
inline pthread_t clibCreateThread(void* (*routine)(void*), void* argument) {
  pthread_t thread = 0;
  return pthread_create(&thread, nullptr, routine, argument) == 0 ? thread : 0;
}
// Waits for the thread's end and takes its result.
inline bool clibJoinThread(pthread_t thread, void** result = nullptr) {
  return thread != 0 && pthread_join(thread, result) == 0;
}

inline bool CreateDirectory(const std::string& path) { return mkdir(path.c_str(), 0755) == 0; }
inline bool RemoveDirectory(const std::string& path) { return rmdir(path.c_str()) == 0; }
inline bool DeleteFile(const std::string& path) { return unlink(path.c_str()) == 0; }

// 0 when there is no such file; else 16 for a folder or 128, and 1 more when it can't be written.
inline unsigned GetFileAttributes(const std::string& path) {
  struct stat state {};
  if (lstat(path.c_str(), &state) != 0) return 0;
  return (S_ISDIR(state.st_mode) ? 16u : 128u) + (access(path.c_str(), W_OK) == 0 ? 0u : 1u);
}
// The length of an open file, -1 when it has none.
inline std::int64_t _filelength(int file) {
  struct stat state {};
  return fstat(file, &state) == 0 && S_ISREG(state.st_mode) ? state.st_size : -1;
}

// Null, and a line on the standard output, when the library can't be loaded. Whoever calls this has checked the file:
// loading runs its code.
inline void* LoadLibrary(const std::string& path) {
  void* const library = dlopen(path.c_str(), RTLD_NOW);
  if (!library) std::printf("\r\ndlopen failed: %s %s\r\n", path.c_str(), dlerror());
  return library;
}
inline bool FreeLibrary(void* library) { return library && dlclose(library) == 0; }
inline void* GetProcAddress(void* library, const char* name) { return library ? dlsym(library, name) : nullptr; }

// ASCII letters only, in place.
inline char* _strupr(char* text) {
  for (char* letter = text; letter && *letter; ++letter) *letter = ascii::toUpper(*letter);
  return text;
}
inline char* _strlwr(char* text) {
  for (char* letter = text; letter && *letter; ++letter) *letter = ascii::toLower(*letter);
  return text;
}

inline void* clibMalloc(std::size_t size, const char*, int) { return std::malloc(size); }
inline void* clibRealloc(void* block, std::size_t size, const char*) { return std::realloc(block, size); }
inline void clibFree(void* block, const char*, int) { std::free(block); }

// These have nothing to do here; a lock is ready as soon as it exists.
inline void InitializeCriticalSection(CRITICAL_SECTION*) {}
inline int DeleteCriticalSection(CRITICAL_SECTION*) { return 0; }
inline int SetFileAttributes(const std::string&, unsigned) { return 0; }
inline int CoInitializeEx(void*, unsigned) { return 0; }
inline void CoUninitialize() {}
inline int LCMapString(unsigned, unsigned, const char*, int, char*, int) { return 0; }
