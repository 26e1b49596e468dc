#include "net/http_access.h"

#include <algorithm>

#include "foundation/text/ascii.h"
#include "foundation/text/fields.h"

namespace {

constexpr size_t kLongestHead = 65536;
constexpr std::string_view kLineEnd = "\r\n";
constexpr std::string_view kBlankLine = "\r\n\r\n";

constexpr std::string_view kUsualHeaders =
    "User-Agent: Mozilla/5.0 (Windows NT 6.1; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) "
    "Chrome/68.0.3440.106 Safari/537.36\r\n"
    "Accept: */*\r\n"
    "Accept-Language: zh-CN,zh;q=0.9\r\n"
    "Cache-Control: no-cache\r\n";

// Takes the text before the first blank off the front.
std::string_view takeWord(std::string_view& line) {
  const std::string_view word = line.substr(0, line.find(' '));
  line.remove_prefix(std::min(word.size() + 1, line.size()));
  return word;
}

}  // namespace

std::string httpHost(const std::string& host, uint16_t port) {
  return (clibIsIPv6Text(host) ? "[" + host + "]:" : host + ":") + std::to_string(port);
}

void CHTTPHeaders::Parse(bool request, std::string_view head) {
  *this = {};
  std::string_view line = head.substr(0, head.find(kLineEnd));
  if (request) {
    method = takeWord(line);
    url = takeWord(line);
    return;
  }
  takeWord(line);
  status = int(ascii::number<size_t>(takeWord(line), 10).value_or(0));
  reason = line;
}

HttpAnswer::State HttpAnswer::add(std::string_view bytes) {
  waiting_.erase(0, position_);
  position_ = 0;
  waiting_ += bytes;
  while (part_ != Part::finished && part_ != Part::damaged && step()) {
  }
  if (part_ == Part::damaged) return State::damaged;
  return part_ == Part::finished ? State::complete : State::incomplete;
}

HttpAnswer::State HttpAnswer::closed() {
  if (part_ == Part::bodyUntilClose) part_ = Part::finished;
  return part_ == Part::finished ? State::complete : State::damaged;
}

bool HttpAnswer::step() {
  std::string_view line;
  switch (part_) {
    case Part::head: {
      const size_t end = waiting_.find(kBlankLine);
      if (end == std::string::npos) {
        if (waiting_.size() > kLongestHead) part_ = Part::damaged;
        return false;
      }
      readHead(end + kBlankLine.size());
      return true;
    }
    case Part::bodyOfLength:
    case Part::chunk:
      takeBody(std::min(left_, waiting_.size() - position_));
      if (left_ > 0) return false;
      part_ = part_ == Part::chunk ? Part::chunkEnd : Part::finished;
      return true;
    case Part::bodyUntilClose: takeBody(waiting_.size() - position_); return false;
    case Part::chunkSize:
      if (!nextLine(line)) return false;
      readChunkSize(line);
      return true;
    case Part::chunkEnd:
      if (!nextLine(line)) return false;
      part_ = line.empty() ? Part::chunkSize : Part::damaged;
      return true;
    case Part::trailer:
      if (!nextLine(line)) return false;
      if (line.empty()) part_ = Part::finished;
      return true;
    case Part::finished:
    case Part::damaged: break;
  }
  return false;
}

void HttpAnswer::readHead(size_t end) {
  head_ = waiting_.substr(0, end);
  position_ = end;
  CHTTPHeaders first;
  first.Parse(false, head_);
  if (first.status >= 100 && first.status < 200) {  // an interim answer: the real one follows
    waiting_.erase(0, end);
    position_ = 0;
    return;
  }
  const std::string length = header("Content-Length");
  left_ = ascii::number<size_t>(length, 10).value_or(0);
  if (withoutBody_ || first.status == 204 || first.status == 304)
    part_ = Part::finished;
  else if (equalsIgnoringCase(header("Transfer-Encoding"), "chunked"))
    part_ = Part::chunkSize;
  else if (length.empty())
    part_ = Part::bodyUntilClose;
  else
    part_ = ascii::number<size_t>(length, 10) && left_ <= most_ ? Part::bodyOfLength : Part::damaged;
}

void HttpAnswer::readChunkSize(std::string_view line) {
  const auto size = ascii::number<size_t>(clibTrimBlanks(line.substr(0, line.find(';'))), 16);
  if (!size || *size > most_ - body_.size()) {
    part_ = Part::damaged;
    return;
  }
  left_ = *size;
  part_ = left_ > 0 ? Part::chunk : Part::trailer;
}

void HttpAnswer::takeBody(size_t bytes) {
  if (bytes > most_ - body_.size()) {
    part_ = Part::damaged;
    return;
  }
  body_.append(waiting_, position_, bytes);
  position_ += bytes;
  left_ -= std::min(left_, bytes);
}

bool HttpAnswer::nextLine(std::string_view& line) {
  const size_t end = waiting_.find(kLineEnd, position_);
  if (end == std::string::npos) {
    if (waiting_.size() - position_ > kLongestHead) part_ = Part::damaged;
    return false;
  }
  line = std::string_view(waiting_).substr(position_, end - position_);
  position_ = end + kLineEnd.size();
  return true;
}

std::string HttpAnswer::header(std::string_view name) const {
  std::string_view lines = head_;
  for (size_t end; (end = lines.find(kLineEnd)) != lines.npos; lines.remove_prefix(end + kLineEnd.size())) {
    const std::string_view line = lines.substr(0, end);
    const size_t colon = line.find(':');
    if (colon != line.npos && equalsIgnoringCase(clibTrimBlanks(line.substr(0, colon)), name))
      return std::string(clibTrimBlanks(line.substr(colon + 1)));
  }
  return {};
}

bool HttpAnswer::keepsConnection() const {
  const bool untilClose = header("Content-Length").empty() && header("Transfer-Encoding").empty();
  return part_ == Part::finished && !untilClose && !equalsIgnoringCase(header("Connection"), "close");
}

CSiteAccess::Answer CSiteAccess::DoHttpRequest(const Request& request, const Hook& hook) {
  Answer result;
  for (const std::string_view part : {method, path, hostHeader, host})
    if (part.find_first_of("\r\n") != part.npos) return {.error = "Bad http request"};
  // Something to read on a kept connection before anything was asked: the server closed it.
  if (IsOpen() && SockWait(connection_.socket(), SockReady::read, 0) != sock_error::wouldBlock) CloseSocket();
  if (!IsOpen()) result.error = connect();
  if (result.error.empty() && hook) result.error = hook(*this);
  std::string bytes = head(request) + request.body;
  if (result.error.empty() && request.rewrite) result.error = request.rewrite(bytes);
  if (!result.error.empty()) {
    CloseSocket();
    return result;
  }
  HttpAnswer answer(request.mostBytes, method == "HEAD");
  if (const uint32_t error = connection_.send(bytes, deadline))
    result.error = "Socket Send Error: " + std::to_string(error);
  else if (const uint32_t failed = receiveHttp(connection_, answer, receiveTimeout, deadline))
    result.error =
        failed == direct_error::answerTooLong ? "Bad http response" : "Socket Recv Error: " + std::to_string(failed);
  if (!keepAlive || !result.error.empty() || !answer.keepsConnection()) CloseSocket();
  result.head = answer.head().empty() ? answer.unread() : answer.head();
  result.body = answer.body();
  return result;
}

std::string CSiteAccess::connect() {
  if (kind == kSslSite) return "ssl not support";
  if (const auto failure = ConnectTo(connection_, host, port)) return failure->text;
  addresses_ = SockGetAddrs(connection_.socket());
  return {};
}

std::string CSiteAccess::head(const Request& request) const {
  std::string headers = keepAlive ? "Connection: keep-alive\r\n" : "";
  headers += request.headers.empty() ? kUsualHeaders : std::string_view(request.headers);
  if (!request.body.empty()) headers += "Content-Length: " + std::to_string(request.body.size()) + "\r\n";
  return httpHead(method, path, hostHeader.empty() ? httpHost(host, port) : hostHeader, headers);
}

std::string httpHead(const std::string& method, const std::string& path, const std::string& host,
                     std::string_view headers) {
  std::string text = method + " " + path + " HTTP/1.1\r\nHost: " + host + "\r\n";
  text += headers.empty() ? kUsualHeaders : headers;
  return text + "\r\n";
}

uint32_t receiveHttp(DirectConnection& connection, HttpAnswer& answer, std::chrono::milliseconds wait,
                     net::Deadline deadline) {
  for (;;) {
    std::string received;
    const uint32_t error = connection.receive(received, 1, wait, deadline);
    if (error && error != sock_error::connectionLost) return error;
    const HttpAnswer::State state = error ? answer.closed() : answer.add(received);
    if (state == HttpAnswer::State::complete) return 0;
    if (state == HttpAnswer::State::damaged) return direct_error::answerTooLong;
  }
}
