// A small HTTP/1.1 client over one connection, direct or through proxies. There is no TLS.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "net/direct_connection.h"

// "host:port" as a head names it.
std::string httpHost(const std::string& host, uint16_t port);

// The first line of a head.
struct CHTTPHeaders {
  std::string method, url;  // of a request
  int status = 0;           // of an answer; 0 when it isn't a number
  std::string reason;

  void Parse(bool request, std::string_view head);
};

// Puts an answer together from the pieces in which it comes: by its length, in chunks, or until the server closes.
class HttpAnswer {
 public:
  enum class State { incomplete, complete, damaged };

  // More than `mostBytes` of body are refused as damaged.
  explicit HttpAnswer(size_t mostBytes, bool withoutBody = false) : most_(mostBytes), withoutBody_(withoutBody) {}

  State add(std::string_view bytes);
  State closed();  // the server closed the connection

  const std::string& head() const { return head_; }  // with its blank line
  const std::string& body() const { return body_; }
  std::string header(std::string_view name) const;  // in any letter case; the first of that name
  bool keepsConnection() const;
  std::string_view unread() const { return std::string_view(waiting_).substr(position_); }

 private:
  enum class Part { head, bodyOfLength, bodyUntilClose, chunkSize, chunk, chunkEnd, trailer, finished, damaged };

  bool step();  // false when more has to come
  void readHead(size_t end);
  void readChunkSize(std::string_view line);
  void takeBody(size_t bytes);
  bool nextLine(std::string_view& line);

  const size_t most_;
  const bool withoutBody_;
  Part part_ = Part::head;
  std::string waiting_;  // received and not yet understood
  size_t position_ = 0;  // in `waiting_`
  size_t left_ = 0;      // of the body or the chunk
  std::string head_, body_;
};

// The head of a request without a body, ready to be sent. Empty `headers` give the usual ones.
std::string httpHead(const std::string& method, const std::string& path, const std::string& host,
                     std::string_view headers);
// Reads an answer whole; a damaged or too long one gives `answerTooLong`.
uint32_t receiveHttp(DirectConnection& connection, HttpAnswer& answer, std::chrono::milliseconds wait,
                     net::Deadline deadline);

class CSiteAccess : public CDirectIo {
 public:
  static constexpr int kSslSite = 3;

  struct Request {
    std::string headers = {};  // whole lines in place of the usual ones
    std::string body = {};
    size_t mostBytes = 16 << 20;  // of the answer's body
    // May change the bytes that are about to go; an error text ends the request.
    std::function<std::string(std::string&)> rewrite = {};
  };
  struct Answer {
    std::string error = {};            // empty when it succeeded
    std::string head = {}, body = {};  // after an error: as far as they came
  };
  // Runs on the connection before each request is sent; an error text ends the request.
  using Hook = std::function<std::string(CSiteAccess&)>;

  std::string host;
  uint16_t port = 80;
  int kind = 0;  // `kSslSite` is refused
  std::string path = "/";
  std::string method = "GET";
  std::string hostHeader;  // empty: host and port
  bool keepAlive = false;

  // The object can be used again at once, whatever the outcome. A kept connection that the server closed meanwhile
  // is made anew.
  Answer DoHttpRequest(const Request& request, const Hook& hook = {});

  bool IsOpen() const { return connection_.isOpen(); }
  void CloseSocket() { connection_.close(); }
  DirectConnection& connection() { return connection_; }
  // Of the connection, once it stood.
  const SockAddrs& addresses() const { return addresses_; }

 private:
  std::string connect();
  std::string head(const Request& request) const;

  DirectConnection connection_;
  SockAddrs addresses_;
};
