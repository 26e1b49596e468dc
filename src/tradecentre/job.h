// `CTcJob`: one piece of work at a trading centre: a login with all its steps, a call with all its pages, a heartbeat.
//
// A job sends nothing and waits for nothing. Its owner drives it, and looks after each step what it wants:
//
//   job.Attach(client);
//   job.Run();
//   while (const auto request = job.TakeRequest()) job.OnAnswerArrived(send(request));
//   job.OnJobAnswer();   // when it is complete; after `CompleteWithResult` when the owner gave up
//
// It is completed once; what comes later changes nothing. One thread at a time; each step takes the client's lock.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"
#include "net/skep/transaction.h"
#include "tradecentre/call_codes.h"
#include "tradecentre/client_model.h"
#include "tradecentre/parameter_set.h"
#include "tradecentre/peer.h"
#include "tradecentre/result_set.h"

class CTcJob {
 public:
  enum class Type {
    connect = 0,
    login = 1,
    reconnect = 2,
    logout = 3,
    systemNotice = 4,
    branchNotice = 5,
    heartbeat = 6,
    rawCall = 7,
    simpleCall = 8,
    functionCall = 9,
    pushed = 11
  };
  using Cookie = tradecentre::Cookie;
  using Packet = tradecentre::Packet;
  using Result = tradecentre::Result;

  explicit CTcJob(Type type) : type_(type) {}

  // --- before it runs ---
  std::uint8_t functionType = 0;
  std::uint16_t functionId = 0;  // a login chooses its own
  bool followsPages = false;     // a function call asks until it has all rows
  bool checksState = true;       // a function call needs a login
  // A login begins without a connection, as connect and reconnect jobs do. A reconnect uses the account of the last.
  bool connectsItself = false;
  std::uint32_t tag = 0, serial = 0;  // the caller's number and the model's, which prefixed calls carry
  // A login may go on after a step that another job has done; whoever hears of its hooks may end it at `lastStep`.
  Cookie firstStep = Cookie::none, lastStep = Cookie::none;
  // A login takes 125, 120, 134 and 138 as the client's account.
  CTcParameterSet& GetParamSet() { return parameters_; }
  // The client outlives the job. The job belongs to the connection that the client has now.
  void Attach(CTcClient& client);

  // --- running (job.cpp) ---
  // A job is made with one hold. `Run` takes one away, and the job goes on when none is left.
  void Hold();
  void Run();
  // What is to be sent next; null when there is nothing.
  std::shared_ptr<SkepTransaction> TakeRequest() { return std::exchange(request_, nullptr); }
  void OnAnswerArrived(const Packet& answer);
  // Returns true once when the job needs a connection. The owner then connects the client and calls `OnConnected`.
  bool TakeWishToConnect() { return std::exchange(wishesToConnect_, false); }
  void OnConnected();
  void ReportProgress(std::string_view utf8);

  void CompleteWithResult(Result result);
  void CompleteOK() { CompleteWithResult({}); }
  // Applies the result to the client, once: a login makes it logged on or ends its connection, and a changed
  // password is the one that it sends from now on.
  void OnJobAnswer();

  Type type() const { return type_; }
  bool IsCompleted() const { return result_.has_value(); }
  const Result& GetResult() const { return *result_; }
  // A call that the broker refuses succeeds here, with a negative return code in this set.
  CTcResultSet& GetResultSet() { return resultSet_; }
  // Appends the rows of another job. False unless both have succeeded.
  bool MergeResult(CTcJob& other);
  const std::string& GetProgressText() const { return progress_; }  // GBK

  // Tells the model's callback of an answer that nobody asked for: u8 type, u16 function + 1, [23], u32 length, record.
  static void TellPushed(CTcClient& client, std::string_view body);

 private:
  using CallKind = tradecentre::CallKind;
  using Failure = tradecentre::Failure;

  // job.cpp. Operations that give false or nothing have completed the job.
  void start();
  void tell(tradecentre::JobEvent event);
  void send(const CTcPeer::Request& request);
  bool fail(Result result);
  bool fail(Failure failure) { return fail(tradecentre::resultOf(failure)); }
  bool mayAsk(Cookie cookie);
  bool CheckAnswer(const Packet& answer);
  bool beginConnecting();
  void endConnecting();
  void Logout();
  void endLogin();
  void dropConnection();
  void takeNewPassword();

  // login_sequence.cpp
  void startLogin();
  void continueLogin();
  bool isStepDue(Cookie step) const;
  void askStep(Cookie step);
  void OnAnswer(const Packet& answer);

  // login_requests.cpp
  void RequestServerInfo();
  void NegotiateKeys();
  void RequestDictionaryInfo();
  void DownloadDictionary();
  void SendHeartbeat();
  void RequestSystemNotice();
  void RequestBranchNotice();

  // login_answers.cpp
  std::optional<std::string> deciphered(std::string_view body);
  void OnServerInfoAnswer(const Packet& answer);
  void OnKeyAnswer(const Packet& answer);
  void OnLoginAnswer(const Packet& answer);
  void OnDictionaryInfoAnswer(const Packet& answer);
  void OnDictionaryAnswer(const Packet& answer);
  void OnLoginQueryAnswer(const Packet& answer);
  void LoadClientCheckSets();

  // call_requests.cpp
  struct Call {
    CallKind kind = CallKind::function;
    std::uint8_t type = 0;
    std::uint16_t id = 0;
    std::uint32_t serial = 0;
    bool namesPage = false;  // its structure has field 1207
  };
  void SubmitRawCall();
  void SubmitLogin();
  void submitCall(CallKind kind, Cookie cookie, std::uint8_t type, std::uint16_t id);
  std::string callExtension() const;
  std::optional<std::string> callRecord(Cookie cookie, std::size_t room);
  void writeOrigin(foundation::ByteWriter& out, bool addressFirst) const;
  bool callHook(CIXCommon& record, bool isRequest, std::uint32_t extra = 0);

  // call_answers.cpp
  struct CallAnswer {
    std::uint32_t extra = 0, status = 0, serverStartTime = 0;
    CIXCommon record{};
  };
  std::optional<CallAnswer> readCallAnswer(const Packet& answer);
  std::optional<CIXCommon> openRecord(foundation::ByteReader& in, std::int32_t interfaceCode = 0);
  bool isAccepted(const CIXCommon& record);
  bool appendPage(const CIXCommon& page);
  void OnRawCallAnswer(const Packet& answer);
  void OnSimpCallAnswer(const Packet& answer);
  void OnFuncCallAnswer(const Packet& answer);

  const Type type_;
  CTcClient* client_ = nullptr;
  std::shared_ptr<CTcPeer> peer_;
  CTcParameterSet parameters_;
  CTcResultSet resultSet_;

  int holds_ = 1;  // -1 when it has been delivered
  bool hasStarted_ = false, wishesToConnect_ = false;
  Cookie step_ = Cookie::none;  // the last one of a login that is done
  std::string progress_;
  std::shared_ptr<SkepTransaction> request_;
  std::optional<Result> result_;

  Call sent_;                            // answers are read as this
  std::shared_ptr<CTcDict> dictionary_;  // ... and with this

  struct Download {
    std::uint8_t type = 0;
    std::string digest{}, bytes{};
    std::uint32_t total = 0;
  };
  std::optional<Download> download_;  // while dictionaries are fetched piece by piece
};
