/*
 * Packs three kinds of requests for the base class to send. Set stores the numbers, and
 * BuildRequest puts them into the option or the body when the job runs. The raw job also replaces
 * its body by the joined answer, and can note where one packet ended and the next began.
 */
#include "access/calls/quote_request.h"

#include "access/client/cluster_client.h"
#include "access/client/peer.h"
#include "access/engine/request_log.h"
#include "foundation/bytes/byte_writer.h"

using namespace vyr::ulmex;
using vyr::numberAt;
using vyr::Values;

// Numbers are cut to the width of their field: a "ReqNo" of 65537 is stored as 1. Keys that aren't
// known here go on to the base class.
bool CTAJob_Redirect::Set(std::string_view key, const Values& arguments) {
  const std::int64_t number = numberAt(arguments, 0);
  if (key == "ReqNo") return requestNumber_ = std::uint16_t(number), true;
  if (key == "Target") return target_ = std::uint8_t(number), true;
  if (key == "UseBridge") return useBridge_ = number != 0, true;
  if (key == "NoTouch") return beforeTouch_ = number != 0, true;
  return CTABinaryJob::Set(key, arguments);
}

Values CTAJob_Redirect::Get(std::string_view key) const {
  if (key == "ReqNo") return {std::int64_t(requestNumber_)};
  if (key == "Target") return {std::int64_t(target_)};
  if (key == "UseBridge") return {std::int64_t(useBridge_)};
  return CTABinaryJob::Get(key);
}

std::string CTAJob_Redirect::GetJobIdText() const {
  return "ReqNO=" + std::to_string(requestNumber_) + ",Target=" + std::to_string(target_);
}

void CTAJob_Redirect::BuildRequest() {
  constexpr std::uint16_t kQuote = 9908, kQuoteBeforeTouch = 9918;
  foundation::ByteWriter option;
  option.u16(requestNumber_);
  option.u8(target_);
  // The byte is left out rather than sent as 0, so the option has 3 bytes without the bridge and 4
  // with it.
  if (useBridge_) option.u8(1);
  UlmexLogHex(5, body_);  // market data only
  SendRequest({.command = beforeTouch_ ? kQuoteBeforeTouch : kQuote, .option = option.bytes(), .body = body_});
}

void CTAJob_Version::BuildRequest() {
  const auto identity = ownClient()->identity();
  foundation::ByteWriter body;
  body.append(identity->buildName);
  // Zeros fill the name up to its 16 bytes: after a name of 5 bytes come 11, so that the client
  // type begins at offset 16.
  body.zeros(16 - identity->buildName.size());
  body.u16(identity->clientType);
  body.u32(identity->clientVer);
  SendRequest({.command = 9909, .body = body.bytes()});
}

bool CTAJob_RAW::Set(std::string_view key, const Values& arguments) {
  if (key == "CmdNo") return command_ = std::uint16_t(numberAt(arguments, 0)), true;
  if (key == "FragList") return keepsLengths_ = numberAt(arguments, 0) != 0, true;
  return CTABinaryJob::Set(key, arguments);
}

Values CTAJob_RAW::Get(std::string_view key) const {
  if (key == "CmdNo") return {std::int64_t(command_)};
  if (key == "FragCount") return {std::int64_t(lengths_.size())};
  // One value for each noted packet, in the order of arrival.
  if (key == "FragDataLen") return Values(lengths_.begin(), lengths_.end());
  return CTABinaryJob::Get(key);
}

void CTAJob_RAW::BuildRequest() {
  // The constructor sets noCipher, which means level 0. Only when that flag has been taken away
  // does the level of the client's identity count.
  const bool isPlain = requestFlags_ & skep_flag::noCipher;
  SendRequest({.command = command_,
               .option = option_,
               .body = body_,
               .cipherLevel = isPlain ? std::uint8_t(0) : ownClient()->identity()->encryptLv});
}

void CTAJob_RAW::TakePart(const AnswerParts& parts, bool isFirst) {
  if (isFirst) {
    option_ = parts.option;
    // body_ still holds the request when the first packet comes; without this the answer would be
    // appended to it.
    body_.clear();
  }
  // Packets with an empty body count too, with length 0. Lengths 3 and 2 tell a reader to cut the
  // joined 5 bytes after the third.
  if (keepsLengths_) lengths_.emplace_back(std::int64_t(parts.body.size()));
  body_ += parts.body;
}
