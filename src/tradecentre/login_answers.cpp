// The answers of a login's steps. The first two are enciphered with the transport's fixed key.
//
//   3002 server information   server_information.h
//   3005 keys                 u16 length, [516] the session key, u32 length, items: 15 and 18 (or 36) the dictionaries
//   3007 dictionaries         u32 branch value B, u32 A, u32 length, items: 11-13 texts, 16 configuration, 21 branch
//                             name, 17-20 (or 35-38) dictionaries; with 39 those are fetched in chunks
//   3014 dictionary chunk     digest, u32 total length, u32 offset, u32 length, bytes; length 0: nothing (more)
//
// What an answer leaves out, the client has already.
#include "foundation/bytes/byte_reader.h"
#include "foundation/text/numbers.h"
#include "tradecentre/client.h"
#include "tradecentre/job.h"

using namespace tradecentre;
using foundation::ByteReader;

namespace {

constexpr std::uint32_t kLargestDictionary = 16 << 20;
constexpr std::uint8_t kLastFetchedType = 2;

std::optional<CPolymer> readItems(ByteReader& in) {
  const std::string_view block = in.bytes(in.u32());
  CPolymer items;
  return in.ok() && (block.empty() || items.Attach(block)) ? std::optional(items) : std::nullopt;
}

// What the client keeps of a record that a login asked for, or that came inside its answer.
void keepLoginRecord(CTcClient& client, CIXCommon& record) {
  switch (clibAtol(record.GetStructID()) - 1) {
    case function::login: return client.RecordLoginInfo(record, false);
    case function::sessionInfo: return void(record.MoveToLine(1) && record.SaveCacheFieldsNow());
    case function::subAccounts: return client.RecordSubUids(record);
    case function::banks: return client.RecordAnswer(record, "Yhxxs");
    case function::shareholders: return client.RecordAnswer(record, "Gddms");
    default: return client.RecordAnswer(record, "MoreInfos_" + std::to_string(clibAtol(record.GetStructID())));
  }
}

}  // namespace

// Bytes after the last whole block are plain.
std::optional<std::string> CTcJob::deciphered(std::string_view body) {
  std::string blocks(body.substr(0, body.size() / 8 * 8));
  if (!peer_->transport().Type2Decrypt(blocks)) return fail(Failure::cannotDecipher), std::nullopt;
  return blocks.append(body.substr(blocks.size()));
}

void CTcJob::OnServerInfoAnswer(const Packet& answer) {
  const std::optional<std::string> body = deciphered(answer.body);
  if (auto refusal = body ? peer_->OnAnswerData(*client_, *body) : std::nullopt) fail(std::move(*refusal));
}

void CTcJob::OnKeyAnswer(const Packet& answer) {
  const std::optional<std::string> body = deciphered(answer.body);
  if (!body) return;
  ByteReader in(*body);
  const std::uint16_t keyLength = in.u16();
  const std::string_view key = in.part(516).bytes(keyLength);
  const std::optional<CPolymer> items = readItems(in);
  if (!items) return void(fail(Failure::badItems));
  // Without a session key the password would go out in a packet that anybody can read.
  if (client_->model().settings.usesSessionCipher && (key.empty() || !peer_->transport().SetSessionKey(key)))
    return void(fail(Failure::cannotDecipher));

  const std::uint8_t tags[] = {15, std::uint8_t(peer_->server().has(ServerInformation::longDictionaryTags) ? 36 : 18)};
  for (const std::size_t type : {0, 1})
    if (const auto block = items->GetItem(tags[type]); block && !client_->SetEntryDict(type, *block))
      return void(fail(Failure::badDictionary));
}

void CTcJob::OnLoginAnswer(const Packet& answer) {
  std::optional<CallAnswer> call = readCallAnswer(answer);
  if (!call) return;
  client_->AddProtocolFlags(std::uint8_t(call->status >> 1));
  if (!appendPage(call->record) || !isAccepted(call->record)) return;
  if (call->record.GetTotalReturn() < 1 || call->record.GetDataLineCount() < 1) return void(fail(Failure::emptyLogin));
  client_->OnLoginAnswer(call->record, call->serverStartTime);
}

void CTcJob::OnDictionaryInfoAnswer(const Packet& answer) {
  ByteReader in(answer.body);
  const std::uint32_t valueB = in.u32(), valueA = in.u32();
  const std::optional<CPolymer> items = readItems(in);
  if (!items) return void(fail(Failure::badItems));

  const ServerInformation& server = peer_->server();
  if (const auto configs = items->GetItem(16)) client_->SetBranchConfigs(*configs);
  client_->SetBranchName(items->HasItem(21) ? items->GetString(21) : server.shortName);
  const auto text = [&](std::uint8_t tag) { return std::string(items->GetString(tag)); };
  client_->SetBranchMessage(
      valueA, valueB, items->HasItem(11) ? std::optional(std::array{text(11), text(12), text(13)}) : std::nullopt);
  client_->Tell({Event::loginMessage, {}, {client_->login().message}});

  if (items->HasItem(39)) return void(download_ = Download());
  const std::uint8_t firstTag = server.has(ServerInformation::longDictionaryTags) ? 35 : 17;
  for (std::uint8_t type = 0; type < 4; ++type)
    if (const auto block = items->GetItem(firstTag + type); block && !client_->SetFuncTypeDict(type, *block))
      return void(fail(Failure::badDictionary));
  LoadClientCheckSets();
}

void CTcJob::OnDictionaryAnswer(const Packet& answer) {
  ByteReader in(answer.body);
  const std::string_view digest = in.bytes(16);
  const std::uint32_t total = in.u32(), offset = in.u32();
  const std::string_view chunk = in.bytes(in.u32());
  if (!in.ok()) return void(fail(Failure::badLength));

  Download& download = *download_;
  if (!chunk.empty()) {
    if (offset == 0) download = {.type = download.type, .digest = std::string(digest), .total = total};
    if (digest != download.digest || total != download.total || offset != download.bytes.size() ||
        total > kLargestDictionary)
      return void(fail(Failure::badDictionary));
    download.bytes += chunk;
    if (download.bytes.size() < total) return;
  }
  if (!download.bytes.empty() && !(MD5DigestEqual(MD5OfBuffer(download.bytes), download.digest) &&
                                   client_->SetFuncTypeDict(download.type, download.bytes)))
    return void(fail(Failure::badDictionary));

  if (download.type < kLastFetchedType) return void(download = {.type = std::uint8_t(download.type + 1)});
  download_.reset();
  LoadClientCheckSets();
}

void CTcJob::OnLoginQueryAnswer(const Packet& answer) {
  std::optional<CallAnswer> call = readCallAnswer(answer);
  if (call && isAccepted(call->record)) keepLoginRecord(*client_, call->record);
}

// Each row of a combined login's answer holds a record, which can be read only with the branch's dictionary.
void CTcJob::LoadClientCheckSets() {
  CIXCommon* rows = resultSet_.GetIXCommon();
  const bool isCombined = rows && clibAtol(rows->GetStructID()) != function::login + 1;
  dictionary_ = client_->GetFuncTypeDict(0);
  for (bool more = isCombined && rows->MoveToLine(1); more; more = rows->MoveNext()) {
    CIXCommon nested(&dictionary_->dictionary, &dictionary_->cacheFields);
    if (!rows->GetItemIXCommonValueFromID(0, 0, false, nested)) return void(fail(Failure::nestedSets));
    if (!isAccepted(nested)) return;
    keepLoginRecord(*client_, nested);
  }
  client_->Tell({Event::loginRead});
}
