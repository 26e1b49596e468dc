// The requests that carry a record: simple calls, the login, function calls. A packet ends before byte 4096.
//
//   extension   login: u32 server start time, u16 entry point   simple: u16 entry point   function: u8 0
//               then u8 function type, u16 function, u32 branch, [6] hardware address, u32 address, u32 serial,
//               u16 the dictionary's tail value, [3]
//   body        with a prefix: u8 kind 2, or 3 with a reserve, u8 its length
//               with a reserve: [32]
//               with a prefix: [8] numbers of the job, u32 serial
//               u32 length, the record with its closing zero byte
//
// A raw call has no extension, and its body is u32 length and the bytes.
#include "foundation/text/numbers.h"
#include "tradecentre/client.h"
#include "tradecentre/job.h"

using namespace tradecentre;
using foundation::ByteWriter;

namespace {

constexpr std::size_t kRoomBehindHeader = 4095 - 12;
constexpr std::string_view kBuildStamp = "5,Jan 12 2021,10:05:33,std.macosx.x64.shared";

std::string callPrefix(const CallForm& form, const CTcJob& job, std::uint32_t serial) {
  constexpr std::uint8_t kReserve = 32, kPrefix = 14;
  ByteWriter out;
  if (form.hasPrefix) {
    out.u8(form.hasReserve ? 3 : 2);
    out.u8(form.hasReserve ? kPrefix + kReserve : kPrefix);
  }
  if (form.hasReserve) out.zeros(kReserve);
  if (form.hasPrefix) {
    out.u32(job.tag);
    out.u32(job.serial);
    out.u32(serial);
  }
  return out.take();
}

// --- the fields that the client adds. They replace a caller's own of the same numbers ---

void addTerminalText(CIXCommon& record, const CTcClient& client) {
  if (client.model().settings.sendsTerminalText) record.SetItemValue(field::terminal, client.GetMachineInfo());
}

void AddCommonFields(CIXCommon& record, const CTcClient& client, std::uint8_t type, std::uint16_t id) {
  const ClientIdentity& identity = client.identity();
  const std::string& stamp = identity.texts[ClientIdentity::versionStamp];
  record.SetItemFlagValue(field::clientKind, client.GetCliType());
  record.SetItemValue(field::clientVersion, clibFormatVersion(client.GetClientVer(), client.GetClientBuild()));
  record.SetItemValue(field::versionStamp, stamp.empty() ? kBuildStamp : stamp);
  if (type == 0 && id == function::changePassword) record.SetItemValue(field::sessionText, client.login().sessionText);

  const bool logsIn = type == 0 ? id == function::combinedLogin || id == function::login || id == function::sessionInfo
                                : type == 1 && (id == 800 || id == 804);
  if (!logsIn) return;
  addTerminalText(record, client);
  if (!identity.mobileMachineInfo.empty()) record.SetItemValue(field::mobileTerminal, identity.mobileMachineInfo);
}

void addUid(CIXCommon& record, const CTcClient& client) {
  record.SetItemFlagValue(field::uidType, client.identity().uidType);
  record.SetItemValue(field::uid, client.identity().uid);
  record.SetItemValue(field::uidPassword, client.GetPassword(), true);
  record.SetItemValue(field::uidSecondSecret, client.GetSecondSecret(), true);
}

void addCustomer(CIXCommon& record, const CTcClient& client, std::uint8_t type, std::string_view account) {
  record.SetItemValue(field::account, account);
  record.SetItemValue(field::password, client.GetPassword(), true);
  record.SetItemFlagValue(field::accountType, type);
  record.SetItemValue(field::shareholder, account);
  record.SetItemValue(field::secondSecret, client.GetSecondSecret(), true);
}

void addSession(CIXCommon& record, const CTcClient& client) {
  const auto& values = client.GetSessionValues();
  record.SetItemValue(field::sessionText, client.login().sessionText);
  record.SetItemFlagValue(field::isReconnect, client.GetState() == ClientState::reconnecting);
  const TClibStr echo(STRPLH(), "%u,%08X,%u,%u,%08X", values[0], values[1], values[2], values[3], values[4]);
  record.SetItemValue(field::sessionValues, values[1] != 0 ? echo.view() : "");
  record.SetItemFlagValue(field::clientFlag, client.model().settings.cliFlag);
}

void AddSimpCallFields(CIXCommon& record, const CTcClient& client) {
  record.SetItemValue(field::clientVersion, clibFormatVersion(client.GetClientVer(), 0));
  addTerminalText(record, client);
  addUid(record, client);
  addSession(record, client);
}

void AddLoginFields(CIXCommon& record, const CTcClient& client, std::uint16_t id) {
  if (id == function::combinedLogin) addUid(record, client);
  if (id == function::login) addCustomer(record, client, client.identity().uidType, client.identity().uid);
  addSession(record, client);
}

void AddSessionInfoFields(CIXCommon& record, const CTcClient& client) {
  const LoginSummary& login = client.login();
  if (login.uidType == LoginSummary::kNoType)
    addCustomer(record, client, client.identity().uidType, client.identity().uid);
  else
    addCustomer(record, client, login.uidType, login.uid);
  record.SetItemValue(field::fundsAccount, "");
}

void AddAccountFields(CIXCommon& record, const CTcClient& client) {
  record.SetItemValue(field::loginAccount, client.login().uid);
  record.SetItemValue(field::account, client.login().uid);
  record.SetItemValue(field::password, client.GetPassword(), true);
  record.SetCacheAndCookiesItems();
}

void addStandardFields(CIXCommon& record, const CTcClient& client, CallKind kind, std::uint8_t type, std::uint16_t id) {
  AddCommonFields(record, client, type, id);
  if (kind == CallKind::simple)
    AddSimpCallFields(record, client);
  else if (kind == CallKind::login || (type == 0 && (id == function::combinedLogin || id == function::login)))
    AddLoginFields(record, client, id);
  else if (type == 0 && id == function::sessionInfo)
    AddSessionInfoFields(record, client);
  else
    AddAccountFields(record, client);
}

}  // namespace

void CTcJob::SubmitRawCall() {
  const std::string_view bytes = parameters_.GetRawBody();
  if (parameters_.IsOverflow() || bytes.size() > kRoomBehindHeader - 4) return void(fail(Failure::overflow));
  ByteWriter out;
  out.u32(std::uint32_t(bytes.size()));
  out.append(bytes);
  if (bytes.empty()) out.zeros(1);
  send({Cookie::rawCall, functionId, {}, out.bytes(), true});
}

void CTcJob::SubmitLogin() {
  const bool isCombined = peer_->server().has(ServerInformation::combinedLogin);
  const std::uint16_t wished = client_->identity().loginFunction;
  functionType = 0;
  functionId = wished ? wished : isCombined ? function::combinedLogin : function::login;
  submitCall(CallKind::login, Cookie::login, functionType, functionId);
  parameters_.Clear();  // the queries that follow have fields of their own
}

void CTcJob::submitCall(CallKind kind, Cookie cookie, std::uint8_t type, std::uint16_t id) {
  if (!mayAsk(cookie)) return;
  sent_ = {kind, type, id, client_->model().NextRequestSerial()};
  // All pages of an answer are read with one dictionary.
  if (!dictionary_ || cookie != Cookie::functionCall)
    dictionary_ = kind != CallKind::function && type < 2 ? client_->GetEntryDict(type) : client_->GetFuncTypeDict(type);
  if (!dictionary_) return void(fail(resultOf(Failure::noRequestStructure, type, id)));

  const CallForm form = peer_->server().formOf(kind);
  const std::string extension = callExtension();
  ByteWriter body;
  body.append(callPrefix(form, *this, sent_.serial));
  const std::optional<std::string> record = callRecord(cookie, kRoomBehindHeader - extension.size() - body.size() - 4);
  if (!record) return;
  body.u32(std::uint32_t(record->size()));
  body.append(*record);
  send({cookie, form.code, extension, body.bytes(), true});
}

std::string CTcJob::callExtension() const {
  ByteWriter out;
  if (sent_.kind == CallKind::login) out.u32(client_->login().serverStartTime);
  if (sent_.kind == CallKind::function)
    out.u8(0);
  else
    out.u16(client_->GetEntryPointId());
  out.u8(sent_.type);
  out.u16(sent_.id);
  out.u32(client_->login().branch);
  writeOrigin(out, false);
  out.u32(sent_.serial);
  out.u16(dictionary_->dictionary.GetSecondTail());
  out.zeros(3);
  return out.take();
}

std::optional<std::string> CTcJob::callRecord(Cookie cookie, std::size_t room) {
  const bool isFunction = sent_.kind == CallKind::function;
  CIXCommon record(&dictionary_->dictionary, isFunction ? &dictionary_->cacheFields : nullptr);
  if (!record.CreateStructToNodeWrite(sent_.id, room))
    return fail(resultOf(Failure::noRequestStructure, sent_.type, sent_.id)), std::nullopt;

  const CTcParameterSet& common = client_->GetCommonParams();
  if (parameters_.IsOverflow() || common.IsOverflow()) return fail(Failure::overflow), std::nullopt;
  if (sent_.kind == CallKind::login) common.ApplyTo(record);
  parameters_.ApplyTo(record);
  // Some orders, such as conversions, name a method of their own.
  if (isFunction && parameters_.GetString(field::orderMethod).value_or("").empty())
    record.SetItemValue(field::orderMethod, client_->login().orderMethod);
  sent_.namesPage = isFunction && record.FindField(field::position);
  // The result set of a login has the login's rows, not those of its queries.
  if (sent_.namesPage)
    record.SetItemValue(field::position, cookie == Cookie::functionCall ? resultSet_.GetNextPos() : "P");
  addStandardFields(record, *client_, sent_.kind, sent_.type, sent_.id);
  if (!callHook(record, true)) return std::nullopt;

  const std::string_view attachment = parameters_.GetAttachment();
  if (!record.AddEOL() || !record.SetAttachAndEOR(attachment)) return fail(Failure::overflow), std::nullopt;
  return record.GetBuffer() + '\0';
}

bool CTcJob::callHook(CIXCommon& record, bool isRequest, std::uint32_t extra) {
  if (const auto& hook = client_->model().requestHook)
    hook(*this, record, {isRequest, sent_.serial, client_->GetSessionValues(), extra});
  return !IsCompleted();
}
