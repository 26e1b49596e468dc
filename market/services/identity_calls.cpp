#include "crypto/cipher/blowfish.h"
#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"
#include "foundation/config/json/json_parser.h"
#include "foundation/text/base64.h"
#include "foundation/text/gbk.h"
#include "market/services/handlers.h"
#include "market/shipped_files.h"

namespace market {
namespace {

constexpr std::string_view wrongPassword = "客户号或密码错误";

// A sealed value: base64 of Blowfish over {u16 length, value, zeros}. What isn't one is taken as it is.
std::string opened(const std::string& value) {
  std::string bytes = clibBase64Decode(value);
  const std::string key = shippedKey("SecureFieldKey") + '\0';
  if (bytes.empty() || !CBlowfish(key).Decrypt(bytes)) return value;
  foundation::ByteReader in(bytes);
  const std::string_view text = in.bytes(in.u16());
  return in.ok() && in.left() < 8 ? std::string(text) : value;
}

}  // namespace

CallRecord::Answer checkUser(CallContext& context, const CallRecord& request) {
  const std::string account = request.value("InputZH");
  Identity::User user = {"guest", request.value("Token")};
  if (account != "guest") user = context.identity.userOf(request.value("Token"));
  if (user.id.empty()) return {.code = -1, .text = "登录已失效,请重新登录"};
  context.session.user = user.id;
  return {.keys = {"VYRID", "ZH", "YYB", "QSID", "Token", "OID", "RightEx"},
          .rows = {{user.id, account, "1", "999", user.token, "1", context.identity.rights}}};
}

CallRecord::Answer applyToken(CallContext& context, const CallRecord& request) {
  return {.keys = {"Token"}, .rows = {{context.identity.tokenFor(request.value("MachineID"))}}};
}

CallRecord::Answer tradeLogin(CallContext& context, const CallRecord& request) {
  constexpr std::uint16_t customerField = 120, passwordField = 134, passField = 1248;
  const std::string customer = request.value(customerField);
  const std::string pass = request.value(passField);
  const std::string password = pass.empty() ? opened(request.value(passwordField)) : pass;
  if (!context.identity.isRight(customer, password)) return {.code = -1, .text = std::string(wrongPassword)};
  return {.keys = {"120", "1248"}, .rows = {{customer, context.identity.passFor(customer)}}};
}

std::string checkAccount(CallContext& context, std::string_view body) {
  const JsonHandle account = clibJsonParseText(body);
  const auto member = [&](std::string_view key) {
    return clibJsonGetType(account) == JT_OBJECT ? std::string(clibJsonGetString(clibJsonGetChild(account, key)).view())
                                                 : std::string();
  };
  const bool right = context.identity.isRight(member("AID"), member("PSWD"));
  const std::string text =
      right ? "[[0, '']]" : "[[-1, '" + std::string(clibUtf8ToMultiByte(wrongPassword).view()) + "']]";
  foundation::ByteWriter out;
  out.u32(std::uint32_t(text.size()));
  out.append(text);
  return out.take();
}

}  // namespace market
