// `CHttpDownFile`: fetches ranges of files over HTTP, one after the other, on a thread of its own. A connection is kept
// for each host. Any thread may call, also the listener.
#pragma once

#include <condition_variable>
#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <thread>

#include "net/http_access.h"

class CHttpDownFile {
 public:
  struct Result {
    int requestId = 0;
    int status = 0;           // of HTTP; below 0 when there was no answer, and `body` says why in GBK
    std::string tag{};        // "ETag", or else "Last-Modified"
    std::int64_t length = 0;  // of the whole file
    std::string body{};
  };
  using Listener = std::function<void(const Result&)>;

  // The servers of one broker want a pause after every range.
  CHttpDownFile(Listener listener, int brokerId) : listener_(std::move(listener)), brokerId_(brokerId) {}
  ~CHttpDownFile() { Shutdown(); }

  // `host` may have a port. Gives the request's number, from 1.
  int Download(const std::string& host, const std::string& path, std::uint32_t offset, std::uint32_t size);
  // Drops the requests and closes the connections; the next `Download` begins anew.
  void Stop();
  // For good: the listener isn't running when this returns. Not for the listener itself.
  void Shutdown();

 private:
  struct Request {
    int id;
    std::string host, path;
    std::uint32_t offset, size;
  };
  void work();
  static Result fetch(CSiteAccess& site, const Request& request);

  const Listener listener_;
  const int brokerId_;
  std::mutex lock_;  // guards all below
  std::condition_variable changed_;
  std::deque<Request> requests_;
  std::map<std::string, CSiteAccess> sites_;  // only the download thread adds, uses and removes them; others may cancel
  int lastId_ = 0;
  bool stopped_ = false, ended_ = false;
  std::thread thread_;
};
