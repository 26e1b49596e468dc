#include "tradecentre/client.h"

#include "foundation/bytes/byte_reader.h"
#include "foundation/text/gbk.h"
#include "foundation/text/gbk_steps.h"
#include "foundation/text/numbers.h"
#include "net/skep/client_model.h"
#include "tradecentre/job.h"
#include "tradecentre/peer.h"

using namespace tradecentre;
using foundation::leftGbk;

namespace {

enum SecretSlot : unsigned { kSecondSecretSlot, kPasswordSlot, kChannelTextSlot = 3 };
constexpr std::size_t kShortName = 31, kLongName = 63, kLongestTerminalText = 1023;

// u8, [4], i64, u32, u16, u32, u32, u32, u16, u16, [12] text
std::optional<Event> readServerStatus(std::string_view body) {
  foundation::ByteReader in(body);
  const std::uint8_t kind = in.u8();
  in.skip(4);
  Event event{Event::serverStatus,
              {kind, in.i64(), in.u32(), in.u16(), in.u32(), in.u32(), in.u32(), in.u16(), in.u16()}};
  event.texts.emplace_back(in.text(std::min<std::size_t>(in.left(), 12)));
  return in.ok() ? std::optional(event) : std::nullopt;
}

// u32 0, [8], u32 length, tagged items: 0 a text
std::optional<Event> readDataPush(std::string_view body) {
  foundation::ByteReader in(body);
  const bool isKnown = in.u32() == 0;
  in.skip(8);
  CPolymer items;
  if (!isKnown || !items.Attach(in.bytes(in.u32()))) return std::nullopt;
  return Event{Event::dataPush, {}, {std::string(items.GetString(0))}};
}

}  // namespace

CTcClient::CTcClient(CTcCliModel& model, std::uint32_t options)
    : model_(model), clientConfig_("ClientConfig", foundation::kGbkPage, CXMLProfile::Mode::writing) {
  identity_.options = options;
  identity_.pid = TClibStr::FromUTF8("标准版").view();
  for (auto& dictionary : entryDicts_) dictionary = std::make_shared<CTcDict>();
  for (auto& dictionary : m_apDicts) dictionary = std::make_shared<CTcDict>();
}

void CTcClient::Tell(const Event& event) {
  if (model_.eventCallback) model_.eventCallback(*this, event);
}

// --- who it is ---

bool CTcClient::SetClientLong(std::uint32_t slot, std::string_view text) {
  if (slot == 0 || slot >= identity_.texts.size()) return false;
  identity_.texts[slot] = leftGbk(text, slot == ClientIdentity::terminal ? kLongestTerminalText : kLongName);
  return true;
}

void CTcClient::SetQsid(std::uint32_t number, std::string_view text) {
  identity_.qsid = number;
  identity_.qsidText = leftGbk(text, kShortName);
}

void CTcClient::SetPid(std::string_view text) { identity_.pid = leftGbk(text, kShortName); }

void CTcClient::SetClientType(std::uint16_t type, std::string_view version) {
  identity_.clientType = type;
  identity_.build = 0;
  identity_.version = clibParseVersion(version, &identity_.build);
}

void CTcClient::SetLoginIdentity(std::uint8_t uidType, std::string_view uid, std::string_view password,
                                 std::string_view secondSecret) {
  identity_.uidType = uidType;
  identity_.uid = leftGbk(uid, kLongName);
  secrets_.SetData(kPasswordSlot, password);
  secrets_.SetData(kSecondSecretSlot, secondSecret);
}

void CTcClient::SetPassword(std::string_view password) { secrets_.SetData(kPasswordSlot, password); }
crypto::WipedText CTcClient::GetPassword() const { return secrets_.GetData(kPasswordSlot); }
crypto::WipedText CTcClient::GetSecondSecret() const { return secrets_.GetData(kSecondSecretSlot); }

void CTcClient::SetChannelText(std::string_view text) { secrets_.SetData(kChannelTextSlot, text); }
TEXTOPTIONS CTcClient::GetChannelText() const { return {.text = std::string(secrets_.GetData(kChannelTextSlot))}; }

void CTcClient::ReseedSecrets() {
  for (unsigned slot = 0; slot < CSandBox::kSlots; ++slot) secrets_.SetData(slot, secrets_.GetData(slot));
}

std::uint16_t CTcClient::GetClientType() const {
  return identity_.clientType ? identity_.clientType : model_.settings.clientType;
}

std::uint16_t CTcClient::GetClientVer() const {
  return identity_.clientType ? identity_.version : clibVersionFromFloat(model_.settings.version);
}

std::uint16_t CTcClient::GetClientBuild() const {
  return identity_.clientType ? identity_.build : model_.settings.build;
}

std::uint8_t CTcClient::GetCliType() const { return identity_.cliType ? identity_.cliType : model_.settings.cliType; }

ConnectionFacts CTcClient::connectionFacts() const {
  return ConnectionFacts::of(peer_ ? &peer_->transport() : nullptr, model_.transport().GetPeerOptions().proxies);
}

std::string CTcClient::GetMachineInfo() const {
  if (const std::string& given = identity_.texts[ClientIdentity::terminal]; !given.empty()) return given;
  const std::string text = machineInfoText(model_.machine(), connectionFacts(), identity_.machineItems);
  return std::string(leftGbk(text, kLongestTerminalText));
}

void CTcClient::SetMobileMachineInfo(std::string_view form) {
  identity_.mobileMachineInfo = filledMachineInfo(form, model_.machine(), connectionFacts(), identity_.machineItems);
}

// --- connection and state ---

void CTcClient::AttachPeer(std::shared_ptr<CTcPeer> peer) {
  peer_ = std::move(peer);
  if (peer_) sessionStart_ = std::chrono::steady_clock::now();
}

void CTcClient::OnPeerClosed(bool byThisSide) {
  if (!peer_) return;
  const State before = state_;
  AttachPeer(nullptr);
  if (before == State::loggingIn || before == State::reconnecting || before == State::loggingOff)
    SetState(State::lostWhileConnecting);
  else if (before != State::loggedOff)
    SetState(byThisSide ? State::closed : State::broken);
  Tell({Event::connectionLost, {int(before), byThisSide}});
}

void CTcClient::SetState(State state) {
  const State before = std::exchange(state_, state);
  if (before != state) Tell({Event::stateChanged, {int(before), int(state)}});
}

void CTcClient::OnPush(std::uint16_t packetCode, std::string_view body) {
  std::optional<Event> event;
  if (packetCode == code::statusPush) event = readServerStatus(body);
  if (packetCode == code::dataPush) event = readDataPush(body);
  if (event) Tell(*event);
  if (packetCode == code::jobPush) CTcJob::TellPushed(*this, body);
}

void CTcClient::TakeServerInformation(const ServerInformation& server) {
  codePages_ = server.host.codePages;
  serverEntryPoint_ = server.entryPoint;
  sessionValues_ = server.sessionValues;
  if (server.has(ServerInformation::protocolFlag4))
    AddProtocolFlags(server.has(ServerInformation::protocolFlag1) ? 5 : 4);
  ReloadEntryDicts();
}
