/*
 * Joins the engine's connection handling to the trading centre's own client. Binding to an engine
 * creates that centre client if the engine has a model for it; without one, the other methods fall
 * back to the base client or do nothing. Settings are offered to the centre client first and to
 * the base client after it, and some end up in both. An attached peer is wrapped so that the
 * callback on server information can end a login. Load queries are built and parsed here without
 * the centre client, and what their answers tell of the protocol is applied when a peer is
 * attached.
 */
#include "access/trading/trading_client.h"

#include "access/client/peer.h"
#include "access/engine/access_engine.h"
#include "access/engine/job_life.h"
#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"
#include "foundation/text/numbers.h"
#include "tradecentre/client.h"
#include "tradecentre/job.h"

using namespace vyr::ulmex;
using tradecentre::ClientIdentity;
using vyr::numberAt;
using vyr::textAt;
using vyr::Values;

namespace {

constexpr std::uint8_t kTradingHeaderOption = 14;

}  // namespace

// The engine's connection as the trading centre's client sees it.
class CTAClient5X::CTcPeerEx final : public CTcPeer {
 public:
  CTcPeerEx(CTAClient5X& owner, std::shared_ptr<CSkepPeer> connection)
      : CTcPeer(std::move(connection)), owner_(owner) {}

  // An empty result lets the login go on. The base class must take in the answer first, because
  // server() is read afterwards and a refusal there has to end the login before the callback runs.
  // No callback counts as consent; one that gives false ends the login with the noPeer failure.
  std::optional<tradecentre::Result> OnAnswerData(CTcClient& client, std::string_view body) override {
    if (auto refusal = CTcPeer::OnAnswerData(client, body)) return refusal;
    const std::shared_ptr<CTAEngine> engine = owner_.engine();
    if (server().asksForAddress)
      engine->LookUpInternetAddress(std::static_pointer_cast<CTAPeer>(transport_), server().addressServer);
    if (!owner_.afterServerInfo_ || owner_.afterServerInfo_(*engine, owner_)) return std::nullopt;
    return tradecentre::resultOf(tradecentre::Failure::noPeer);
  }

 private:
  CTAClient5X& owner_;  // kept by the job that asks
};

CTAClient5X::CTAClient5X() : CTAClient("CTAClient5X", CTAFamily(HeaderFamily::trading, kTradingHeaderOption)) {}

void CTAClient5X::BindEngine(const std::shared_ptr<CTAEngine>& engine, std::uint32_t number) {
  CTAClient::BindEngine(engine, number);
  if (CTcCliModel* model = engine->GetTcCliModel()) centre_ = model->CreateClient();
}

// --- settings ---

bool CTAClient5X::setCentreValue(std::string_view key, const Values& arguments) {
  // The caller has checked that centre_ exists. True ends the setting here, false passes the key
  // on to the base client.
  const auto held = centre_->Lock();
  const std::uint32_t number = std::uint32_t(numberAt(arguments, 0));
  if (key == "BranchID" || key == "EntryPointID") return centre_->SetEntryPointId(std::uint16_t(number)), true;
  if (key == "PID") return centre_->SetPid(textAt(arguments, 0)), true;
  if (key == "IDGRP") return centre_->SetIdGroup(number), true;
  if (key == "InitQueryOn") return centre_->model().m_bInitQueryOn = number != 0, true;
  if (key == "ClientType") return centre_->SetClientType(std::uint16_t(number), textAt(arguments, 1)), true;
  if (key == "CliType") return centre_->SetCliType(std::uint8_t(number)), true;
  if (key == "FuncID_KHJY") return centre_->SetLoginFunction(std::uint8_t(number)), true;
  if (key == "MobileMachineInfo") return centre_->SetMobileMachineInfo(textAt(arguments, 0)), true;
  if (key == "Options") return centre_->SetOptions(number), true;
  // The number has already been cut to 32 bits without sign, so -1 is read back as 4294967295.
  if (key == "TradeVer") return tradeVersion_ = number, true;
  if (key == "ClientLong") {
    // Slot 0 also takes a number as the options. A value is either a number or a text, so {0, 5}
    // sets the options to 5 and passes an empty text on for the slot.
    if (number == 0) centre_->SetOptions(std::uint32_t(numberAt(arguments, 1)));
    centre_->SetClientLong(number, textAt(arguments, 1));
    return true;
  }
  // Both clients keep these two.
  if (key == "QSID") centre_->SetQsid(number, textAt(arguments, 1));
  if (key == "MachineInfoItem") centre_->SetMachineInfoItem(textAt(arguments, 0));
  // Also reached after "QSID" and "MachineInfoItem" were stored above, so that the base client
  // gets them too.
  return false;
}

// Runs after the base client has accepted the key, and copies what that client now holds, not the
// raw arguments.
void CTAClient5X::copyToCentre(std::string_view key) {
  constexpr std::pair<std::string_view, ClientIdentity::Text> kTexts[] = {{"VyrPName", ClientIdentity::productName},
                                                                          {"VyrUName", ClientIdentity::userName},
                                                                          {"VyrUToken", ClientIdentity::userToken}};
  // The texts below are read with the base class's Get by name; the override would ask for this
  // lock a second time.
  const auto held = centre_->Lock();
  if (key == "IdentityInfo")
    centre_->SetClientType(identity()->clientType, clibFormatVersionDword(identity()->clientVer));
  for (const auto& [name, slot] : kTexts)
    if (key == name) centre_->SetClientLong(slot, textAt(CTAClient::Get(key), 0));
}

// A key that the centre takes for itself never reaches the base client. If the base client refuses
// a key, nothing is copied.
bool CTAClient5X::Set(std::string_view key, const Values& arguments) {
  if (centre_ && setCentreValue(key, arguments)) return true;
  if (!CTAClient::Set(key, arguments)) return false;
  if (centre_) copyToCentre(key);
  return true;
}

// With a centre client these keys hide those of the same name in the base client; without one, the
// base client answers them.
Values CTAClient5X::Get(std::string_view key) const {
  if (centre_) {
    const auto held = centre_->Lock();
    if (key == "ClientType") return {centre_->GetClientType()};
    if (key == "ClientVer") return {centre_->GetClientVer()};
    if (key == "ProtocolFlags") return {centre_->GetProtocolFlags()};
    if (key == "SessionID") return {0};  // no centre gives its connections a number
    if (key == "TradeVer") return {tradeVersion_.load()};
    if (key == "MobileMachineInfoFmt") return {std::string(tradecentre::kMobileMachineInfoForm)};
    if (key == "MobileMachineInfo") return {centre_->identity().mobileMachineInfo};
  }
  return CTAClient::Get(key);
}

void CTAClient5X::SetAfterUpdateServerInfo(ServerInfoCallback callback) {
  if (!centre_) return;
  const auto held = centre_->Lock();
  afterServerInfo_ = std::move(callback);
}

// --- the connection ---

void CTAClient5X::AttachPeer(std::shared_ptr<CSkepPeer> peer) {
  // The base client gets its own reference, as the pointer is moved into the wrapper below. It is
  // also told of a null peer, which the centre client is not.
  CTAClient::AttachPeer(peer);
  if (!centre_ || !peer) return;
  const auto held = centre_->Lock();
  centre_->AttachPeer(std::make_shared<CTcPeerEx>(*this, std::move(peer)));
  centre_->SetState(tradecentre::ClientState::reconnecting);
  // Learnt from a load answer, so that must have been parsed before the peer is attached. The flag
  // is never set back and holds for later connections as well.
  if (isExtendedProtocol_) centre_->SetLongConnection(true);
}

void CTAClient5X::ForgetConnection() {
  if (!centre_) return;
  const auto held = centre_->Lock();
  centre_->OnPeerClosed(false);
}

// Only pushes that arrived without error are handed to the centre client. The result is false in
// every case, even after the handover.
bool CTAClient5X::OnCompletion(const std::shared_ptr<CTAOriginJob>& job) {
  if (!centre_ || job->kind() != JobKind::pushing || job->error().failed()) return false;
  const auto held = centre_->Lock();
  centre_->OnPush(std::uint16_t(numberAt(job->Get("LastCmdNo"), 0)), job->body());
  return false;
}

std::optional<CTAClient::Probe> CTAClient5X::ProbeRequestBuilder(const IPADDR&, const HardwareAddress&) const {
  foundation::ByteWriter body;
  if (engine()->engineSettings().balance.byEntryPoint) {
    body.u16(identity()->entryPointId);
    return Probe{tradecentre::code::entryPointLoad, body.take()};
  }
  // Covers the entry point and the 38 bytes after it, so the connection type, here a fixed 1,
  // lands at offset 40 and the body is 48 bytes long.
  body.zeros(40);
  body.u32(1);
  body.zeros(4);
  return Probe{tradecentre::code::load, body.take()};
}

std::shared_ptr<SkepTransaction> CTAClient5X::LoaderRequestBuilderAS(CTAPeer& peer) {
  const bool byEntryPoint = engine()->engineSettings().balance.byEntryPoint;
  foundation::ByteWriter body;
  body.u16(byEntryPoint ? identity()->entryPointId : 0);
  body.zeros(38);
  body.u32(peer.GetConnectionType());
  body.zeros(4);
  return peer.AllocTransaction(
      {.command = byEntryPoint ? tradecentre::code::entryPointLoad : tradecentre::code::load, .body = body.bytes()});
}

std::optional<HostLoad> CTAClient5X::LoaderAnswerParser(std::string_view body) {
  constexpr std::size_t kLongAnswer = 93, kProtocolByte = 89;
  constexpr std::int32_t kBusy = 10012;
  foundation::ByteReader in(body);
  // Braced initialisers are evaluated from left to right, which makes these two reads take the
  // load and then the capacity.
  HostLoad load{.load = in.u32(), .capacity = in.u32()};
  const std::uint32_t word = in.u32();
  // One check covers all three reads: fewer than 12 bytes give no load at all.
  if (!in.ok()) return std::nullopt;
  if (engine()->engineSettings().balance.byEntryPoint) {
    load.extra = load.baseDelay = word;
    load.excluded = word == std::uint32_t(-1);
    // The length is tested first, so a short answer is never read at offset 89; it leaves the flag
    // as it was.
    if (body.size() >= kLongAnswer && body[kProtocolByte] & 1) isExtendedProtocol_ = true;
  } else {
    // The bits are independent: 2 is an extended host that accepts, 3 an extended host that
    // refuses.
    load.excluded = word & 1;
    if (word & 2) isExtendedProtocol_ = true;
  }
  // A refusing host still yields a load, marked as excluded and carrying the reason, unlike an
  // unreadable answer.
  if (load.excluded) load.refusal = engineError(kBusy, "网络通讯繁忙,服务被拒绝。");
  return load;
}

// The job lives only for this call: it is run once to build the request, which is taken out before
// the job is destroyed.
std::shared_ptr<SkepTransaction> CTAClient5X::HeartBeatRequestBuilder(CTAPeer&) {
  if (!centre_) return nullptr;
  CTcJob heartbeat(CTcJob::Type::heartbeat);
  heartbeat.Attach(*centre_);
  heartbeat.Run();
  return heartbeat.TakeRequest();
}
