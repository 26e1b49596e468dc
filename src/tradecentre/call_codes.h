// The numbers of the conversation with a trading centre: what is asked, in which state, and how it can end.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace tradecentre {

// Function codes of packets. Servers choose among those of the three calls (server_information.h).
namespace code {
constexpr std::uint16_t load = 3000, heartbeat = 3001, serverInformation = 3002, keys = 3005, dictionaryInfo = 3007,
                        entryPointLoad = 3010, rawCall = 3012, dictionaryChunk = 3014;
constexpr std::uint16_t systemNotice = 3008, branchNotice = 3009;
constexpr std::uint16_t login = 3006, reservedLogin = 3017, prefixedLogin = 3020;
constexpr std::uint16_t simpleCall = 3013, prefixedSimpleCall = 3019;
constexpr std::uint16_t functionCall = 4000, reservedFunctionCall = 3018, prefixedFunctionCall = 3021;
constexpr std::uint16_t errorNotice = 4200, dataPush = 4300, jobPush = 4302, statusPush = 4305;
}  // namespace code

// Functions of type 0 that the client itself calls or watches. The record of an answer has the next number.
namespace function {
constexpr std::uint16_t combinedLogin = 98, login = 100, changePassword = 106, sessionInfo = 112, logout = 116,
                        subAccounts = 148, banks = 908, shareholders = 1122;
}  // namespace function

namespace field {
constexpr std::uint16_t orderMethod = 110, account = 120, fundsAccount = 121, name = 122, shareholder = 123,
                        accountType = 125, password = 134, newPassword = 136, secondSecret = 138, message = 149,
                        brokerCode = 220, brokerName = 221, loginAccount = 800;
constexpr std::uint16_t clientVersion = 1203, clientKind = 1206, position = 1207, branch = 1212, isReconnect = 1214,
                        serverStatus = 1215, clientFlag = 1216, messageRights = 1218, singleRequest = 1226,
                        counterKind = 1234, terminal = 1235, uidType = 1236, uid = 1237, uidPassword = 1238,
                        uidSecondSecret = 1239, sessionText = 1248, versionStamp = 1251, mobileTerminal = 1292,
                        sessionValues = 1303;
}  // namespace field

// Travels with a request and comes back with its answer. Up to 14 they are the steps of a login, in their order.
enum class Cookie : std::uint32_t {
  none = 0,
  serverInformation = 1,
  keys = 2,
  beforeLogin = 3,
  login = 7,
  dictionaryInfo = 9,
  dictionaryChunk = 10,
  sessionInfo = 11,
  shareholders = 12,
  banks = 13,
  afterLogin = 14,
  rawCall = 16,
  simpleCall = 17,
  functionCall = 18,
  pushed = 20,
  logout = 21,
  connect = 22,
  load = 23,
  systemNotice = 27,
  branchNotice = 28,
  heartbeat = 29,
};

enum class ClientState {
  loggedOn = 0,
  notConnected = 1,
  broken = 2,
  closed = 3,  // by this side
  loggingIn = 4,
  reconnecting = 5,  // also: a new connection that hasn't logged in
  loggingOff = 6,
  loginFailed = 7,
  reconnectFailed = 8,
  loggedOff = 9,
  lostWhileConnecting = 10,
};

// How a job ended.
struct Result {
  enum Kind : std::int32_t {
    success = 0,
    errorNotice = 4,      // the server refused the request
    interfaceError = 5,   // its call to the broker's counter failed, perhaps after the counter had acted
    refusedByRecord = 6,  // the counter said no
    clientError = 7,
  };
  std::int32_t kind = success;
  std::int32_t code = 0;
  std::string text{};  // GBK

  bool failed() const { return kind != success; }
  bool isBrokersAnswer() const { return kind == success || kind == errorNotice || kind == refusedByRecord; }
};

// What the client itself finds wrong.
enum class Failure {
  noPeer,
  nestedSets,
  cannotDecipher,
  cannotUnpack,
  noRequestStructure,
  overflow,
  noAnswerStructure,
  badLength,
  emptyLogin,
  unknownNotice,
  busy,
  disconnected,
  dirty,
  noSignature,
  badSignature,
  badDictionary,
  badItems,
  noGroup,
  noConnection,
  wrongChannel,
  refusedBySite,
  notEmpty,
};
// The code of a call made in the wrong state; such a failure leaves the client unchanged.
constexpr std::int32_t kWrongState = 10014;

// The two about structures name a function's type and number.
Result resultOf(Failure failure, int functionType = 0, int functionId = 0);
// Why a client in this state takes no call.
Result resultOf(ClientState state);
// Why a client in this state begins no login of its own; nothing when it may.
std::optional<Result> objectionToLogin(ClientState state);
Result interfaceError(std::int32_t code);

// A decoded answer, and what it answers.
struct Packet {
  Cookie cookie = Cookie::none;
  std::uint16_t requestCode = 0, code = 0;
  std::string_view body{};
};

}  // namespace tradecentre
