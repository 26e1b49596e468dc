// Finds the best of many servers: all are probed at once, and the first good answers are compared.
//
// A derived class says what a probe is and what makes a server good. The search ends when enough probes succeeded
// and a short settling time has passed, or at its time limit; probes that still run then are cut off. When
// `FindNearSite` returns, nothing calls the finder any more, and it may be destroyed at once.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <thread>
#include <vector>

#include "foundation/address/hardware_address.h"
#include "net/direct_connection.h"

struct Site {
  static constexpr int kSsl = 3;  // can't be probed

  std::string host;
  uint16_t port = 0;
  uint32_t flags = 0;  // weights, for the derived class; the second byte is a delay allowance
  int kind = 0;
};

// What is known of a site after a search.
struct SiteResult {
  bool finished = false;  // the probe ended in time, and with success
  uint32_t error = 0;
  std::string status = {};  // why it failed, or what the probe has to say

  // Set by the probe. A site with an exception, or with a -1 among the three numbers, isn't chosen.
  bool frontException = false, backException = false;
  int serverDelay = 0;
  int most = -1, current = -1;  // the server's largest and present load
  int weight = 100;

  int delay = 9999;  // milliseconds that the probe took
  uint32_t metric = 9999;
  // Milliseconds since the search began; -1 for what didn't happen.
  int threadStart = -1, connectStart = -1, connectEnd = -1, probeEnd = -1;
};

// What a probe works with. It runs on a thread of its own.
struct SiteProbe {
  const Site& site;
  DirectConnection& connection;  // stands
  IPADDR localAddress;
  HardwareAddress localHardwareAddress;
  std::chrono::milliseconds receiveTimeout;
  net::Deadline deadline;
};

class CSiteFinder : public CDirectIo {
 public:
  static constexpr size_t kMostSites = 512;
  static constexpr uint32_t kUnusable = 0xFFFFFFFF;

  CSiteFinder() = default;
  virtual ~CSiteFinder() = default;
  CSiteFinder(const CSiteFinder&) = delete;
  CSiteFinder& operator=(const CSiteFinder&) = delete;

  std::chrono::milliseconds settleTime{300};
  std::chrono::milliseconds findTimeout{8000};
  std::string abortText;  // when not empty, a search ends at once with this text

  bool AddSite(const std::string& host, uint16_t port, uint32_t flags = 0, int kind = 0);  // false when full
  const std::vector<Site>& sites() const { return sites_; }

  // The index of the best site, or -1. `log` tells how the search went.
  int FindNearSite(std::string& log);
  const std::vector<SiteResult>& results() const { return results_; }
  // Sites and results as a table for the log.
  std::string DumpSiteTable() const;

 protected:
  // How many good answers end the search.
  virtual int GetWantAckNum() const = 0;
  // Asks the server and fills `result`; true when it answered well. Called on several threads at once, with a result
  // of its own each time; it returns soon after its connection fails.
  virtual bool ProbeSite(SiteProbe& probe, SiteResult& result) = 0;
  // The rank of a site that answered: smaller is better.
  virtual uint32_t GetSiteMetric(const Site& site, const SiteResult& result) const = 0;

 private:
  struct Search;
  static std::vector<std::thread> startProbing(const std::shared_ptr<Search>& search);
  static void probeSites(const std::shared_ptr<Search>& search);
  static void probeSite(Search& search, size_t index, DirectConnection& connection, SiteResult& result);
  int choose();

  std::vector<Site> sites_;
  std::vector<SiteResult> results_;
};

// Probes with an HTTP request.
class CWebSiteFinder : public CSiteFinder {
 public:
  std::string path = "/";
  std::string method = "GET";
  std::string hostHeader;  // empty: the site's host and port

 protected:
  bool ProbeSite(SiteProbe& probe, SiteResult& result) override;
  // Judges an answer, head and body.
  virtual bool CheckAnswer(const std::string& head, const std::string& body, SiteResult& result) = 0;
};
