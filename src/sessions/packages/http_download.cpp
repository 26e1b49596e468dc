#include "sessions/packages/http_download.h"

#include <algorithm>

#include "foundation/text/numbers.h"
#include "sessions/service_jobs.h"

namespace {

constexpr int kBrokerWithPauses = 55;
constexpr std::chrono::milliseconds kPauseAfterRange(150);
constexpr std::size_t kLargestHttpBody = 256 << 20;  // a server may ignore the range

bool fitsRequestLine(std::string_view text) {
  return !text.empty() && std::ranges::none_of(text, [](unsigned char byte) { return byte <= ' ' || byte == 0x7F; });
}

}  // namespace

int CHttpDownFile::Download(const std::string& host, const std::string& path, std::uint32_t offset,
                            std::uint32_t size) {
  const std::lock_guard held(lock_);
  requests_.push_back({++lastId_, host, path, offset, size});
  if (!ended_ && !thread_.joinable()) thread_ = std::thread(&CHttpDownFile::work, this);
  changed_.notify_all();
  return lastId_;
}

void CHttpDownFile::Stop() {
  const std::lock_guard held(lock_);
  stopped_ = true;
  requests_.clear();
  for (auto& [host, site] : sites_) site.connection().cancel();
  changed_.notify_all();
}

void CHttpDownFile::Shutdown() {
  std::unique_lock held(lock_);
  ended_ = true;
  std::thread running = std::move(thread_);
  held.unlock();
  Stop();
  if (running.joinable()) running.join();
}

void CHttpDownFile::work() {
  std::unique_lock held(lock_);
  while (!ended_) {
    if (std::exchange(stopped_, false)) sites_.clear();
    if (requests_.empty()) {
      changed_.wait(held);
      continue;
    }
    const Request request = std::move(requests_.front());
    requests_.pop_front();
    CSiteAccess& site = sites_[request.host];
    held.unlock();
    const Result result = fetch(site, request);
    held.lock();
    if (brokerId_ == kBrokerWithPauses) changed_.wait_for(held, kPauseAfterRange, [this] { return stopped_; });
    if (stopped_ || ended_) continue;
    held.unlock();
    listener_(result);
    held.lock();
  }
}

CHttpDownFile::Result CHttpDownFile::fetch(CSiteAccess& site, const Request& request) {
  const auto failure = [&](int code, std::string_view text) {
    return Result{.requestId = request.id, .status = code, .body = vyr::mobile::gbkOf(text)};
  };
  if (!fitsRequestLine(request.host) || !fitsRequestLine(request.path)) return failure(-2, "连接无效!!");
  const std::size_t colon = request.host.find(':');
  site.host = request.host.substr(0, colon);
  site.port = colon == std::string::npos ? 80 : std::uint16_t(clibAtol(request.host.substr(colon + 1)));
  site.hostHeader = request.host;
  site.path = request.path;
  site.keepAlive = true;
  const std::string headers =
      "Accept: text/html,application/xhtml+xml,application/xml;q=0.9,image/webp,image/apng,*/*;q=0.8\r\n"
      "User-Agent: GeneralDownloadApplication\r\nRange: bytes=" +
      std::to_string(request.offset) + '-' + std::to_string(std::uint64_t(request.offset) + request.size - 1) + "\r\n";

  bool isConnected = false;
  CSiteAccess::Answer answer = site.DoHttpRequest({.headers = headers, .mostBytes = kLargestHttpBody},
                                                  [&](CSiteAccess&) { return isConnected = true, std::string(); });
  if (!isConnected) return failure(-2, "连接无效!!");
  if (answer.error.starts_with("Socket Send")) return failure(-1, "通信失败-->发送失败!!!");
  if (answer.head.empty()) return failure(-1, "通信失败-->接受失败!!!");

  HttpAnswer head(0, true);
  if (head.add(answer.head) == HttpAnswer::State::damaged) return failure(-2, "通信失败-->接受缓冲区溢出!!!");
  const std::int64_t promised = clibAtol(head.header("Content-Length"));
  if (head.head().empty() || promised > std::int64_t(kLargestHttpBody)) return failure(-2, "通信失败-->数据包过大!!!");
  if (head.header("Content-Length").empty())
    return failure(-2, "通信失败-->数据包格式错误!!!(包内没有Content-Length字段)");
  if (!answer.error.empty())
    return failure(-1, "通信失败-->接受失败(HeaderSize=" + std::to_string(answer.head.size()) +
                           ",DataLength=" + std::to_string(promised) +
                           ",ReceiveBufLen=" + std::to_string(answer.head.size() + answer.body.size()) + ')');
  CHTTPHeaders line;
  line.Parse(false, answer.head);
  const std::string tag = head.header("ETag"), range = head.header("Content-Range");
  const std::size_t slash = range.find('/');
  return {.requestId = request.id,
          .status = line.status,
          .tag = tag.empty() ? head.header("Last-Modified") : tag,
          .length = slash == range.npos ? std::int64_t(answer.body.size()) : clibAtol(range.substr(slash + 1)),
          .body = std::move(answer.body)};
}
