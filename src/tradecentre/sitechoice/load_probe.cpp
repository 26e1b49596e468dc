#include "tradecentre/sitechoice/load_probe.h"

#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"
#include "foundation/bytes/compressed.h"
#include "foundation/text/numbers.h"
#include "ix/record.h"
#include "net/skep/client_model.h"
#include "tradecentre/peer.h"

using namespace tradecentre;

namespace {

constexpr const char* kProbeDone = "处理成功!";

// The plain body of the next answer; 0 or the error.
std::uint32_t RecvFrom(SiteProbe& probe, std::uint16_t command, std::string& body) {
  std::string packet;
  const auto receive = [&](std::size_t size) {
    return probe.connection.receive(packet, size, probe.receiveTimeout, probe.deadline);
  };
  if (const std::uint32_t error = receive(AnswerHeader::kSize)) return error;
  const AnswerHeader header = AnswerHeader::of(packet);
  if (const std::uint32_t error = receive(AnswerHeader::kSize + header.sentLength)) return error;
  std::optional<std::string> plain = packet.substr(AnswerHeader::kSize, header.sentLength);
  if (header.coding.compression) plain = foundation::uncompressed(*plain, header.plainLength);
  if (!plain || header.coding.cipher || header.code != command) return direct_error::answerTooLong;
  body = std::move(*plain);
  return 0;
}

}  // namespace

namespace tradecentre {

std::string loadQuery(std::optional<std::uint16_t> entryPoint, std::uint32_t tunnelMode, bool fromFinder) {
  foundation::ByteWriter out;
  out.u16(entryPoint.value_or(0));
  out.zeros(38);
  out.u32(tunnelMode);
  out.u32(fromFinder);
  return out.take();
}

std::optional<CentreLoad> readLoad(std::string_view body, bool ofBranch) {
  constexpr std::size_t kWithChannel = 89, kWithDelay = 93;
  foundation::ByteReader in(body);
  CentreLoad answer{.load = in.u32(), .capacity = in.u32()};
  std::int32_t flags = in.i32();
  if (!in.ok()) return std::nullopt;
  if (body.size() >= kWithChannel) {
    in.seek(50);
    answer.text = in.text(32);
    answer.channelMode = in.u32();
    answer.hasSessionCipher = in.u8() != 0;
    in.skip(2);
  }
  if (ofBranch) {
    answer.delay = flags;
    answer.isLongConnection = body.size() >= kWithDelay && in.u8() & 1;
  } else {
    if (body.size() >= kWithDelay) answer.delay = in.i32();
    answer.isLongConnection = flags & 2;
  }
  answer.isRefusing = answer.delay == -1 || (!ofBranch && flags & 1);
  return answer;
}

std::optional<ServerRecord> findFastest(CSiteFinder& finder, const CTcCliModel& model,
                                        const std::vector<ServerRecord>& servers) {
  finder.proxies = model.transport().GetPeerOptions().proxies;
  for (const ServerRecord& server : servers)
    finder.AddSite(server.address, server.port, server.weights, int(server.tunnelMode));
  std::string report;
  const int found = finder.FindNearSite(report);
  model.Log(report + "最快主站查找完成,站点序号为(" + std::to_string(found) + ")...\r\n" + finder.DumpSiteTable());
  return found < 0 ? std::nullopt : std::optional(servers[std::size_t(found)]);
}

}  // namespace tradecentre

bool CTcSiteFinder::ProbeSite(SiteProbe& probe, SiteResult& result) {
  const auto fail = [&](std::uint32_t error, const char* text) {
    result.error = error;
    result.status = text;
    return false;
  };
  const std::uint16_t command = entryPoint_ ? code::entryPointLoad : code::load;
  std::string body = loadQuery(entryPoint_, std::uint32_t(probe.site.kind), true);
  const auto length = std::uint16_t(body.size());
  if (const auto error = probe.connection.send(requestHeader(0, command, 0, {}, length, length) + body, probe.deadline))
    return fail(error, "发送负载请求数据失败!");
  const std::uint32_t error = RecvFrom(probe, command, body);
  const std::optional<CentreLoad> load = error ? std::nullopt : readLoad(body, entryPoint_.has_value());
  if (!load) return fail(error ? error : direct_error::answerTooLong, "接收负载应答数据失败!");

  result.status = kProbeDone;
  result.current = int(load->load);
  result.most = int(load->capacity);
  result.serverDelay = load->delay.value_or(0);
  result.frontException = load->delay == -1;
  result.backException = load->isRefusing && !result.frontException;
  return true;
}

bool CTWebSiteFinder::CheckAnswer(const std::string&, const std::string& body, SiteResult& result) {
  result.status = kProbeDone;
  result.most = 100;
  result.current = 0;
  for (const bool rowObjects : {true, false}) {
    CIXCommon table;
    if (!table.LoadFromJSONMIX(rowObjects, "0", body) || !table.MoveToLine(1)) continue;
    const auto most = table.GetItemValueByKey("max"), now = table.GetItemValueByKey("now");
    if (!most || !now) continue;
    result.most = int(std::max(std::uint32_t(clibAtol(*most)), 2u));
    result.current = int(clibAtol(*now));
    break;
  }
  return true;
}
