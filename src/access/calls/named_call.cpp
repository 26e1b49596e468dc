/*
 * Sends a call under its name with JSON options and gathers the answer. Set fills the name and the
 * options, BuildRequest checks both sizes before anything is sent, and TakePart replaces the
 * request in body_ by the joined answer. Routes that answers bring are saved with the client under
 * the name and applied when a later job sets that name.
 */
#include "access/calls/named_call.h"

#include "access/client/cluster_client.h"
#include "access/client/peer.h"
#include "crypto/secret_text.h"
#include "foundation/config/json/json_parser.h"

using namespace vyr::ulmex;
using vyr::textAt;
using vyr::Values;

namespace vyr::ulmex {

std::optional<std::string> namedCallOption(std::string_view name, const JsonHandle& options) {
  // The limit includes both zero bytes, so name and JSON together may have 252. The name "abc"
  // without options takes 5 bytes.
  constexpr std::size_t kLongest = 254;
  std::string option(name);
  option += '\0';
  if (clibJsonGetCount(options) > 0) option += clibJsonToText(options).view();
  option += '\0';
  if (option.size() > kLongest) return std::nullopt;
  return option;
}

}  // namespace vyr::ulmex

CTAJob_InetTQL::CTAJob_InetTQL(JobKind kind, std::string name)
    : CTABinaryJob(kind), name_(std::move(name)), options_(clibJsonNewChild(nullptr, "", JT_OBJECT)) {
  requestFlags_ = skep_flag::composite;
}

bool CTAJob_InetTQL::Set(std::string_view key, const Values& arguments) {
  if (key == "Name") {
    name_ = textAt(arguments, 0);
    // The name has to be stored first, as the route is looked up by it. Replacing all options
    // afterwards also drops what the route put there.
    ownClient()->ApplyRouteInfo(name_, options_);
    return true;
  }
  if (key == "OptionRIJS") {
    const std::string member = textAt(arguments, 0), text = textAt(arguments, 1);
    if (!member.empty())
      clibJsonSetChild(options_, member, clibJsonNewString(TClibStr(std::string_view(text))));
    else if (const JsonHandle whole = clibJsonParseText(text))
      options_ = whole;
    return true;
  }
  return CTABinaryJob::Set(key, arguments);
}

Values CTAJob_InetTQL::Get(std::string_view key) const {
  if (key == "Name") return {name_};
  if (key == "OptionRIJS") return {std::string(clibJsonToText(options_).view())};
  return CTABinaryJob::Get(key);
}

void CTAJob_InetTQL::BuildRequest() {
  const std::optional<std::string> option = namedCallOption(name_, options_);
  if (!option) return Fail(10018, "参数太大。");
  if (body_.size() > kLargestBody) return Fail(10019, "选项参数太大。");
  SendRequest(
      {.command = kNamedCall, .option = *option, .body = body_, .cipherLevel = ownClient()->identity()->encryptLv});
}

void CTAJob_InetTQL::TakePart(const AnswerParts& parts, bool isFirst) {
  // The request and the answer share body_, so the first packet must empty it. Packets "ab" and
  // "cd" then give "abcd". The option is kept from the first packet only, while a route may come
  // with any of them.
  if (isFirst) {
    option_ = parts.option;
    crypto::wipe(body_);  // the request may have been a login
    body_.clear();
  }
  if (!parts.option.empty()) ownClient()->SaveRouteInfo(name_, parts.option);
  body_ += parts.body;
}

void CTAJob_InetTQL::OnEnd() {
  // The server that the route led to doesn't know us any more.
  if (error().code >= -7431 && error().code <= -7429) ownClient()->SaveRouteInfo(name_, {});
}
