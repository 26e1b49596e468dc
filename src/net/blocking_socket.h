// Connections for services that simply wait for their answers, such as downloads. For plug-ins and editions; nothing
// here uses it.
//
//   CPlexSockModel model;
//   model.Startup();
//   CPlexSock socket(model);
//   if (socket.Connect("example.com", 80) == 0) socket.Send(request.data(), request.size());
//
// A call gives 0 or a count, or one of these, or minus another error of the socket.
#pragma once

#include <atomic>
#include <condition_variable>
#include <cstddef>
#include <cstdint>
#include <mutex>
#include <string>
#include <unordered_set>

namespace plex_error {
constexpr int failed = -17000;
constexpr int shutDown = -17006;
constexpr int timeout = -17010;
constexpr int notStarted = -17014;
}  // namespace plex_error

class CPlexSock;

// Knows every connection of a service, so that the service can end them all. Outlives them.
class CPlexSockModel {
 public:
  CPlexSockModel() = default;
  ~CPlexSockModel() { Cleanup(); }
  CPlexSockModel(const CPlexSockModel&) = delete;
  CPlexSockModel& operator=(const CPlexSockModel&) = delete;

  bool Startup();
  // Shuts every connection down and returns when no call is waiting in one any more.
  void Cleanup();
  bool IsStarted() const;

 private:
  friend class CPlexSock;
  bool enter(CPlexSock& socket);
  void leave(CPlexSock& socket);

  mutable std::mutex lock_;
  std::condition_variable left_;
  bool started_ = false;
  std::unordered_multiset<CPlexSock*> waiting_;  // once for each call that is inside
};

// One connection. One thread may send while another receives; any thread may shut it down.
class CPlexSock {
 public:
  explicit CPlexSock(CPlexSockModel& model) : model_(model) {}
  ~CPlexSock() { Close(); }
  CPlexSock(const CPlexSock&) = delete;
  CPlexSock& operator=(const CPlexSock&) = delete;

  bool IsOpen() const { return socket_ != -1; }
  // Seconds; 5 each at first. -1 lets a receive wait without limit.
  void SetConnectTimeout(int seconds) { connectTimeout_ = seconds; }
  void SetSendTimeout(int seconds) { sendTimeout_ = seconds; }
  void SetRecvTimeout(int seconds) { receiveTimeout_ = seconds; }

  // Closes the former connection first. 0 when the new one stands.
  int Connect(const std::string& host, uint16_t port);
  // The length when everything was sent.
  int Send(const void* data, size_t length);
  // Waits for `wanted` bytes and takes what came with them, up to `capacity`. Fewer when the other side closed.
  int Recv(void* buffer, size_t wanted, size_t capacity);
  // Ends the call that waits here, and every later one until the next `Connect`.
  void Shutdown();
  void Close();

 private:
  template <class Call>
  int run(Call call);
  int result(uint32_t error) const;

  CPlexSockModel& model_;
  std::atomic<int> socket_ = -1;
  std::atomic<bool> shutDown_ = false;
  std::atomic<int> connectTimeout_ = 5, sendTimeout_ = 5, receiveTimeout_ = 5;
};
