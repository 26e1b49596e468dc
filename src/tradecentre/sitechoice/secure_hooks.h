// What a provider of secure channels may ask of the trading centres' model: the servers of a group, and HTTP requests
// to the fastest of them. The built-in provider (net/skep/ssl_provider.h) asks nothing.
//
// A connection belongs to one thread at a time, and requests wait for their answers. Null means the hooks' own one.
#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "foundation/system/directories.h"
#include "net/http_access.h"
#include "tradecentre/client_model.h"

struct CSSLConnect {
  CSiteAccess access;
  std::optional<std::uint32_t> group;  // while it is bound
  TEXTOPTIONS textOptions;
  FLAGOPTIONS flagOptions;
};

// Shown to a provider's hook when the connection stands and the request is about to go.
struct CSSLRequestHookCtx {
  std::string& request;      // head and body; may be replaced
  std::string terminalText;  // terminal_information.h
  std::string error{};       // for a hook that gives false
};

class CTcSecureHooks {
 public:
  explicit CTcSecureHooks(CTcCliModel& model) : model_(model) {}  // it outlives the hooks

  std::size_t GetGroupServerCount(std::uint32_t group) const;
  std::optional<tradecentre::ServerRecord> GetGroupServerAddress(std::uint32_t group, int index) const;
  std::string GetSharedDir() const { return clibGetSharedDir(); }
  std::string GetDevGuid() const { return model_.machine().deviceGuid; }

  using Hook = std::function<void(std::intptr_t, std::intptr_t, std::intptr_t, std::intptr_t)>;
  static void InvokeHook(const Hook& hook, std::intptr_t a, std::intptr_t b, std::intptr_t c, std::intptr_t d) {
    if (hook) hook(a, b, c, d);
  }

  std::unique_ptr<CSSLConnect> NewSSLConnect() const { return std::make_unique<CSSLConnect>(); }
  void SetSSLKeepAlive(CSSLConnect* connection, bool on);  // a change closes it
  void ResetSSLConnect(CSSLConnect* connection);
  void BindSSLConnect(CSSLConnect* connection, std::uint32_t group, TEXTOPTIONS text, FLAGOPTIONS flags);
  void BindSSLConnectForClient(CSSLConnect* connection, std::uint32_t group, const CTcClient& client);
  void CloseSSLConnect(CSSLConnect* connection) { orOwn(connection).access.CloseSocket(); }

  struct Request {
    std::string method = "GET", path = "/", headers{}, body{};
    std::size_t capacity = 1 << 20;  // the answer's body has to be shorter
    std::function<bool(CSSLConnect&, CSSLRequestHookCtx&)> hook{};
  };
  struct Answer {
    std::string error{};  // UTF-8; empty when it succeeded
    int status = 0;
    std::string reason{}, body{};
  };
  // A time-out of 0 is none.
  Answer SSLRequest(CSSLConnect* connection, const Request& request, std::chrono::seconds timeout);
  // The group's default server, which is searched for when it is unknown or was chosen over ten minutes ago.
  std::optional<tradecentre::ServerRecord> PreSSLRequest(std::uint32_t group, net::Deadline deadline);

 private:
  CSSLConnect& orOwn(CSSLConnect* connection) { return connection ? *connection : own_; }
  std::string terminalText(const CSiteAccess& access);

  CTcCliModel& model_;
  CSSLConnect own_;
};
