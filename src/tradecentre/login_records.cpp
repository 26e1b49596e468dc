// What a client keeps of the answers of a login: the summary that later calls send back, the branch's data with their
// cache file, and the document that describes it all.
#include <algorithm>

#include "foundation/text/fields.h"
#include "foundation/text/numbers.h"
#include "ix/record.h"
#include "tradecentre/client.h"
#include "tradecentre/peer.h"

using namespace tradecentre;
using Section = CXMLProfileSection;

namespace {

enum BranchTag : std::uint8_t { kValueATag, kValueBTag, kFirstTextTag, kConfigsTag = 5 };
constexpr std::size_t kNameLength = 63, kValueLength = 259;
constexpr unsigned kAppended = Section::kCreate | unsigned(CXMLCore::kAlwaysNew);

std::string valueOfField(const CIXCommon& row, std::uint16_t id, std::size_t length = kValueLength) {
  return std::string(foundation::leftGbk(row.GetItemValueFromID(id).value_or(TClibStr()), length));
}

bool isLoginRecord(const CIXCommon& answer) { return clibAtol(answer.GetStructID()) == function::login + 1; }

// "branch,account,name,third text"
std::string summaryLine(const CIXCommon& answer) {
  return isLoginRecord(answer) ? std::string(answer.GetErrmsg().value_or(TClibStr()).view())
                               : answer.GetCookies().value_or("");
}

void takeSummaryLine(std::string_view line, LoginSummary& login) {
  const auto part = [&](int number) {
    return std::string(foundation::leftGbk(clibGetField(line, number, ','), kNameLength));
  };
  login.branch = std::uint32_t(clibAtol(part(1)));
  login.uid = part(2);
  login.name = part(3);
  login.thirdText = part(4);
  login.uidType = LoginSummary::kNoType;
}

// The fields of the present row that have no key of their own.
void recordOtherFields(Section section, const CIXCommon& row) {
  constexpr std::uint16_t kNamed[] = {field::account,    field::name,   field::message,     field::brokerCode,
                                      field::brokerName, field::branch, field::serverStatus};
  for (std::size_t column = 0; column < row.GetFieldNum(); ++column)
    if (const std::uint16_t id = row.GetFieldIDAt(column); std::ranges::count(kNamed, id) == 0)
      section.SetString('F' + std::to_string(id), valueOfField(row, id));
}

void recordBits(Section section, std::initializer_list<std::string_view> keys, unsigned bits) {
  for (const std::string_view key : keys) section.SetBool(key, std::exchange(bits, bits >> 1) & 1);
}

void recordFieldInfo(Section fields, const ix::FieldInfo& info) {
  Section section = fields.Child("Field", kAppended);
  section.SetWord("ID", info.fieldId);
  section.SetInt("Type", info.dataType);
  section.SetInt("Align", info.displayFlag);
  section.SetInt("Width", info.extendedType);
  section.SetString("Name", info.name);
  section.SetInt("Hiden", info.showFlag);
}

Section freshSection(CXMLProfile& document, std::string_view path) {
  return Section::ByPath(document, path, Section::kFresh);
}

}  // namespace

// --- the login ---

void CTcClient::ParseLoginSummary(const CIXCommon& answer) {
  if (const std::string line = summaryLine(answer); !line.empty()) takeSummaryLine(line, login_);
}

void CTcClient::OnLoginAnswer(CIXCommon& answer, std::uint32_t serverStartTime) {
  login_.serverStartTime = serverStartTime;
  takeSummaryLine(summaryLine(answer), login_);
  if (isLoginRecord(answer)) {
    RecordLoginInfo(answer, true);
    login_.message = valueOfField(answer, field::message, 4095);
    RecordSubUids(answer);
  } else {
    login_.message = answer.GetErrmsg().value_or(TClibStr()).view();
  }
  LoadBranchCache();
}

void CTcClient::RecordLoginInfo(CIXCommon& answer, bool refreshesSummary) {
  SetSessionText(answer);
  login_.orderMethod = valueOfField(answer, field::orderMethod, 15);
  if (refreshesSummary) {
    const std::string type = valueOfField(answer, field::accountType);
    login_.branch = std::uint32_t(clibAtol(valueOfField(answer, field::branch)));
    login_.uid = valueOfField(answer, field::account, kNameLength);
    login_.uidType = type.empty() ? LoginSummary::kNoType : std::uint8_t(clibAtol(type));
    login_.name = valueOfField(answer, field::name, kNameLength);
  }

  Section asked = freshSection(clientConfig_, "LoginInfo");
  asked.SetTime("CreateTime", creationTime_);
  asked.SetUInt("Qsid", identity_.qsid);
  asked.SetWord("Branch", identity_.entryPoint);
  asked.SetString("UID", identity_.uid);
  asked.SetInt("UIDType", identity_.uidType);
  if (peer_) recordConnection(*peer_, answer);

  Section summary = freshSection(clientConfig_, "Summary");
  summary.SetUInt("Branch", login_.branch);
  summary.SetString("UID", login_.uid);
  summary.SetInt("UIDType", login_.uidType);
  summary.SetString("Name", login_.name);
  summary.SetString("YMT", login_.thirdText);
  summary.SetString("BranchName", "");
  summary.SetString("QXDM", valueOfField(answer, field::brokerCode, 15));
  summary.SetString("QXMC", valueOfField(answer, field::brokerName, 15));
  summary.SetString("XXQX", valueOfField(answer, field::messageRights, 1023));
  summary.SetString("GTLB", valueOfField(answer, field::counterKind, 15));
  for (const char* key : {"L2USER", "L2PASS"}) summary.SetString(key, "");

  Section account = freshSection(clientConfig_, "UID");
  account.SetString("Branch", valueOfField(answer, field::branch));
  account.SetString("UID", valueOfField(answer, field::account));
  account.SetString("UName", valueOfField(answer, field::name));
  recordOtherFields(account, answer);
}

// The connection is always a direct one, and its owner has chosen the host: there is nothing to say of its quality.
void CTcClient::recordConnection(const CTcPeer& peer, const CIXCommon& answer) {
  const CSkepPeer& transport = peer.transport();
  const ServerInformation& server = peer.server();
  const SkepTarget target = transport.GetTarget();
  Section connection = freshSection(clientConfig_, "ConnectInfo");
  connection.SetTime("CreateTime", std::time(nullptr));
  connection.SetString("InetIp", clibIPToText(transport.GetBestInetAddr().address));
  connection.SetString("LocalIp", clibIPToText(transport.GetLocalAddr()));
  connection.SetString("LocalMac", clibMacToText(transport.GetLocalHardwareAddr()));
  connection.SetString("DestName", target.name);
  connection.SetString("DestHost", target.host);
  connection.SetWord("DestPort", target.port);
  connection.SetString("OemQstag", server.shortName);
  connection.SetString("ServDesc", server.name);
  const bool isForwarded = !peer.GetSiteText().empty();
  connection.SetString("TCPTunnelInfo", isForwarded ? "(VYRGW,VYRSSL)" : "DIRECT(VYRSSL)");
  connection.SetString("SSLSecurityInfo",
                       std::string(isForwarded ? "TRANS|" : "") + (transport.HasSessionKey() ? "VYRSSL" : "CLEAR"));

  const net::Proxy firstHop = transport.GetPeerOptions().proxies.hops[0];
  Section proxy = freshSection(clientConfig_, "ProxyInfo");
  proxy.SetInt("Type", int(firstHop.type));
  proxy.SetString("Server", firstHop.host);
  proxy.SetWord("Port", firstHop.port);
  proxy.SetBool("Authorization", firstHop.authorize);

  Section quality = freshSection(clientConfig_, "Qos");
  auto value = qos_.begin();
  for (const char* key : {"BestSite", "NetworkDelay", "BackEndDelay", "ConnectNum", "MaxConnectNum", "QosWeight"})
    quality.SetUInt(key, *value++);
  quality.SetUInt("ConnectUsed", std::uint32_t(transport.GetUserValue()));
  quality.SetUInt("SSLUsed", transport.ChannelControl());

  Section status = freshSection(clientConfig_, "ServerStatus");
  status.SetTime("StartupTime", login_.serverStartTime);
  status.SetString("Status", valueOfField(answer, field::serverStatus, 255));
  recordBits(status, {"VipHost", "ScntrSupported", "ScntrErrCtlOn"}, server.flags);
  recordBits(freshSection(clientConfig_, "ServerOption"), {"IsHasScntr", "IsHasIcntr", "IsHasCcntr", "Is4XStyle"},
             server.options >> 4);
  recordBits(freshSection(clientConfig_, "SecurityMode"), {"T0", "T1", "T2", "T3", "T4", "T5", "T6", "T7"},
             server.features >> 1);
}

void CTcClient::RecordSubUids(CIXCommon& answer) {
  const Section accounts = freshSection(clientConfig_, "SubUIDs");
  // The first row of a login's record is the login's own.
  for (bool more = answer.MoveToLine(isLoginRecord(answer) ? 2 : 1); more; more = answer.MoveNext()) {
    const std::string branch = valueOfField(answer, field::branch), name = valueOfField(answer, field::name);
    Section account = accounts.Child("SubUID", kAppended);
    account.SetString("Branch", branch.empty() ? std::to_string(login_.branch) : branch);
    account.SetString("UID", valueOfField(answer, field::account));
    account.SetString("UName", name.empty() ? login_.name : name);
    recordOtherFields(account, answer);
  }
}

void CTcClient::RecordAnswer(CIXCommon& answer, std::string_view path) {
  Section section = freshSection(clientConfig_, path);
  section.SetTime("TimeStamp", std::time(nullptr));
  const Section fields = section.Child("Fields"), values = section.Child("Values");
  for (std::size_t column = 0; column < answer.GetFieldNum(); ++column)
    if (const ix::FieldInfo* info = answer.GetFieldInfoAt(column)) recordFieldInfo(fields, *info);
  for (bool more = answer.GetReturnNo() >= 0 && answer.MoveToLine(1); more; more = answer.MoveNext()) {
    Section row = values.Child("Value", kAppended);
    for (std::size_t column = 0; column < answer.GetFieldNum(); ++column) {
      const std::uint16_t id = answer.GetFieldIDAt(column);
      row.SetString('F' + std::to_string(id), valueOfField(answer, id, 2047));
    }
  }
}

void CTcClient::RecordSessionUsed() {
  const auto used = std::chrono::steady_clock::now() - sessionStart_;
  freshSection(clientConfig_, "Session").SetInt("SessionUsed", used / std::chrono::milliseconds(1));
}

void CTcClient::SetSessionText(CIXCommon& answer) {
  answer.MoveToLine(1);
  login_.sessionText = valueOfField(answer, field::sessionText, 1023);
}

// --- the branch ---

void CTcClient::LoadBranchCache() {
  CTcCacheStorage file = openBranchCache();
  file.KeepOnlyIn(codePages_);
  branch_ = {};
  branch_.valueA = file.GetDword(kValueATag);
  branch_.valueB = file.GetDword(kValueBTag);
  for (std::uint8_t i = 0; i < branch_.texts.size(); ++i) branch_.texts[i] = file.GetString(kFirstTextTag + i);
  importBranchConfigs(file.GetItem(kConfigsTag));
  loadFuncTypeDicts(file);
}

void CTcClient::importBranchConfigs(std::string_view text) {
  branch_.configDigest = MD5OfBuffer(text);
  freshSection(clientConfig_, "Configs").ImportIniText(text.substr(0, text.find('\0')), int(codePages_.text));
}

void CTcClient::SetBranchConfigs(std::string_view text) {
  importBranchConfigs(text);
  openBranchCache().SetItem(kConfigsTag, text);
}

void CTcClient::SetBranchMessage(std::uint32_t valueA, std::uint32_t valueB,
                                 std::optional<std::array<std::string, 3>> texts) {
  branch_.valueA = valueA;
  branch_.valueB = valueB;
  if (texts) {
    branch_.texts = std::move(*texts);
    CTcCacheStorage file = openBranchCache();
    file.SetDword(kValueATag, valueA);
    file.SetDword(kValueBTag, valueB);
    for (std::uint8_t i = 0; i < branch_.texts.size(); ++i) file.SetString(kFirstTextTag + i, branch_.texts[i]);
  }
  Tell({Event::branchTexts, {valueA, valueB}, {branch_.texts.begin(), branch_.texts.end()}});
}

void CTcClient::SetBranchName(std::string_view name) {
  branch_.name = foundation::leftGbk(name, kNameLength);
  Section::ByName(clientConfig_, "Summary").SetString("BRANCHNAME", branch_.name);
}
