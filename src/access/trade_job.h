// What jobs and clients of trading centres offer beyond named values. Reach it with a dynamic cast from `IJob` or
// `IClient`.
#pragma once

#include <functional>

class CIXCommon;
class CTcParameterSet;

namespace vyr::ulmex {

class IClient;
class IEngine;

// How far a request got. Error numbers don't tell: those of the connection and those of the centre overlap.
enum class Delivery {
  notSent,     // nothing was sent
  unanswered,  // the centre may have it, and may have acted on it
  answered,    // the job's result is the centre's own word, good or bad
};

class ITradeJob {
 public:
  // The fields of the request; fill them before `Execute`.
  virtual CTcParameterSet& ParamSet() = 0;
  // After the completion: the rows of all pages. Null when no record came.
  virtual const CIXCommon* ResultSet() const = 0;
  virtual Delivery delivery() const = 0;

 protected:
  ~ITradeJob() = default;
};

class ITradeClient {
 public:
  // Called on the connection's thread when a login has learnt what the server says of itself. False ends the login.
  using ServerInfoCallback = std::function<bool(IEngine&, IClient&)>;
  virtual void SetAfterUpdateServerInfo(ServerInfoCallback callback) = 0;

 protected:
  ~ITradeClient() = default;
};

}  // namespace vyr::ulmex
