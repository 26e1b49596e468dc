/*
 * Turns a trading account into the text that the server checks, and judges what comes back. The
 * job takes the account, the login and the password from its client, lets the named call send the
 * text, and wipes its copy straight after. Once the answer is complete, judgeAccount decides
 * between success and an error.
 */
#include "access/calls/account_check.h"

#include "access/client/internet_client.h"
#include "crypto/secret_text.h"
#include "foundation/bytes/byte_reader.h"
#include "foundation/text/gbk_steps.h"

using namespace vyr::ulmex;

namespace vyr::ulmex {
namespace {

// Digits only, without sign or blank, because both types go into the text without quotes.
bool isNumber(std::string_view text) { return !text.empty() && text.find_first_not_of("0123456789") == text.npos; }

// Walks by whole GBK characters, since the second byte of one may equal a backslash and must not
// be escaped. A lone quote gets a backslash: a'b becomes a\'b. The leading comma means that
// something must stand before it.
void appendQuoted(std::string& out, std::string_view name, std::string_view gbk) {
  out.append(",'").append(name).append("':'");
  for (std::size_t i = 0; i < gbk.size();) {
    const std::size_t size = foundation::gbkCharacterSize(gbk, i);
    if (size == 1 && (gbk[i] == '\'' || gbk[i] == '\\')) out += '\\';
    out += gbk.substr(i, size);
    i += size;
  }
  out += '\'';
}

}  // namespace

std::optional<std::string> accountBody(CTAClient& client, JobError& error) {
  const auto* const own = dynamic_cast<const CTAClientMC*>(&client);
  if (!own) return error = engineError(10003, "Client is NULL"), std::nullopt;
  auto body = accountBody(own->account(), client.identity()->loginId, client.password());
  if (!body) error = engineError(10014, "账号类型不是数字。");
  return body;
}

std::optional<std::string> accountBody(const AccountValues& account, std::string_view login,
                                       std::string_view password) {
  if (!isNumber(account.brokerType) || !isNumber(account.accountType)) return std::nullopt;
  std::string body;
  body.reserve(1024);  // a string that grows would leave copies of the password in freed memory
  body.append("{'BTYPE':").append(account.brokerType).append(" ,'ATYPE':").append(account.accountType);
  appendQuoted(body, "AID", login);
  appendQuoted(body, "SID", account.session);
  appendQuoted(body, "PSWD", password);
  appendQuoted(body, "RYYB", account.region);
  appendQuoted(body, "LYYB", account.branch);
  body += '}';
  return body;
}

std::optional<JobError> judgeAccount(std::string_view body) {
  constexpr std::int32_t kBadAnswer = 10014;
  if (body.empty()) return engineError(kBadAnswer, "数据包错。");
  foundation::ByteReader in(body);
  // The length must cover exactly what follows it: a body of 10 bytes has to say 6. With 5 a byte
  // would be left over, and the answer is refused.
  const std::string_view text = in.bytes(in.u32());
  if (!in.atEnd()) return engineError(kBadAnswer, "数据包格式错(长度)。");
  if (!text.starts_with("[[0, '")) return engineError(kBadAnswer, "CheckACC 失败");
  return std::nullopt;
}

}  // namespace vyr::ulmex

void CTAJob_CheckACC::BuildRequest() {
  JobError error;
  std::optional<std::string> body = accountBody(*ownClient(), error);
  if (!body) return Fail(error);
  body_ = std::move(*body);
  CTAJob_InetTQL::BuildRequest();
  // Wiping comes before clear(), which only sets the length to zero and leaves the bytes in
  // memory. It runs also when the base class refused the request.
  crypto::wipe(body_);
  body_.clear();
}
