// Whether a product suits the customer. A notice is one row for each of its buttons; the first row has its text:
//
//   unused{T}link text{T}link address{T}content{T}number of buttons{T}their names{T}title{T}
//
// The client reports the chosen button with that row's title.
#include "market/broker/books/order_checks.h"
#include "market/broker/functions/common_fields.h"
#include "market/broker/functions/handlers.h"

namespace market::broker {
namespace {

// What the client does after the button.
enum class RiskFlag { none = 0, order = 1, decline = 2 };

struct Button {
  std::string name;
  RiskFlag flag;
};

// The text is built once and goes into the row of each button, so rows differ in flag and title
// only. The two buttons 同意 and 不同意 give "...{T}2{T}同意,不同意{T}风险揭示书{T}", with titles "风险揭示书:同意" and
// "风险揭示书:不同意". The remark of the request is echoed.
Result noticeOf(const Call& call, const std::string& title, const std::string& content,
                const std::vector<Button>& buttons) {
  std::string names;
  for (const Button& button : buttons) names += (names.empty() ? "" : ",") + button.name;
  const std::string text =
      "{T}{T}{T}" + content + "{T}" + digits(buttons.size()) + "{T}" + names + "{T}" + title + "{T}";
  std::vector<Row> rows;
  for (const Button& button : buttons)
    rows.push_back({{field::riskFlag, digits(button.flag)},
                    {field::message, text},
                    {field::remark, call.request.text(field::remark)},
                    {field::title, title + ":" + button.name}});
  return rows;
}

}  // namespace

Result checkSuitability(const Call& call) {
  const Request& request = call.request;
  // The product code wins when both fields are there. A code that finds nothing isn't refused
  // here: it falls through to the row with flag none.
  const auto found =
      tradableUnder(call.world(), request.bytes(request.has(field::productCode) ? field::productCode : field::code));
  // A title means that the customer has already chosen. Without this test the same notice would
  // come back after each choice.
  const bool reportsChoice = request.has(field::title);
  // A request without a flag also gets its notices, as an empty optional is unequal to any number.
  if (!found.empty() && !reportsChoice && request.number(field::flag) != flags::collateral) {
    const Security& security = *found.front();
    const std::string name = security.name + "(" + security.code + ")";
    if (needsRiskNotice(security))
      return noticeOf(call, "风险揭示书",
                      name +
                          "的风险等级为R4(中高风险),股价可能大幅波动,您可能损失全部本金。\\r\\n"
                          "请确认您已充分了解上述风险,并自愿承担由此产生的后果。",
                      {{"同意", RiskFlag::order}, {"不同意", RiskFlag::decline}});
    // Tested second, so a security to which both tests apply gets the risk notice. Its one button
    // declines, which leaves no way on to the order.
    if (isUnsuitable(security))
      return noticeOf(call, "适当性不匹配",
                      name + "的风险等级为R5(高风险),高于您的风险承受能力。\\r\\n根据适当性管理规定,您不能买入该证券。",
                      {{"关闭", RiskFlag::decline}});
  }
  return oneRow({{field::riskFlag, digits(RiskFlag::none)}, {field::remark, request.text(field::remark)}});
}

Result changeSetting(const Call& call) {
  constexpr int signAgreement = 8, setPriorities = 13;
  const auto variant = call.request.number(field::variant);
  // A missing or unreadable variant is an empty optional, equals neither constant and ends in the
  // refusal.
  if (variant == setPriorities) return changePriorities(call);
  if (variant == signAgreement) return said("协议已签署");
  return Refusal{.text = "不支持的设置类别"};
}

}  // namespace market::broker
