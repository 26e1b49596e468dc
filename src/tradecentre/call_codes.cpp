#include "tradecentre/call_codes.h"

#include <algorithm>

#include "foundation/text/byte_text.h"

namespace tradecentre {
namespace {

struct FailureText {
  Failure failure;
  std::int32_t code;
  std::string_view text;  // "{}" stands for a function's type and number
};

constexpr FailureText kFailureTexts[] = {
    {Failure::noPeer, 10000, "通讯故障,功能提交失败。"},
    {Failure::nestedSets, 10002, "创建客户校验结果集失败，可能是接口版本不一致。"},
    {Failure::cannotDecipher, 10006, "数据解密失败。"},
    {Failure::cannotUnpack, 10006, "数据解包失败。"},
    {Failure::noRequestStructure, 10007, "创建数据字典实例({})失败，当前功能不被支持。"},
    {Failure::overflow, 10008, "参数太多或者太长,导致缓冲区溢出。"},
    {Failure::noAnswerStructure, 10009, "创建数据字典实例({})失败，当前功能不被支持。"},
    {Failure::badLength, 10010, "应答返回的数据缓冲区长度非法。"},
    {Failure::emptyLogin, 10011, "客户校验请求返回的记录集为空。"},
    {Failure::unknownNotice, 10012, "请求发生错误，但是错误通知协议因客户端版本过低而不能识别。"},
    {Failure::busy, kWrongState, "客户机网络繁忙或通讯连接已断开。"},
    {Failure::disconnected, kWrongState, "和服务器的连接已断开,请检查网络状态重新登录。"},
    {Failure::dirty, kWrongState, "客户机状态脏。"},
    {Failure::noSignature, 10015, "服务器端未返回对应证书签名，服务器版本太低或者没有开启证书支持。"},
    {Failure::badSignature, 10016, "服务器返回的密钥经过篡改或本地证书被篡改。"},
    {Failure::badDictionary, 10017, "字典校验错误"},
    {Failure::badItems, 10019, "复合数据内容错误。"},
    {Failure::noGroup, 10003, "服务器分组未配置。"},
    {Failure::noConnection, 10005, "连接失败!\r\n错误原因:通讯故障或服务已关闭。"},
    {Failure::wrongChannel, 10005, "SSL通道模式不正确,请检查服务器配置。"},
    {Failure::refusedBySite, 10013, "网络通讯繁忙,服务被拒绝。"},
    {Failure::notEmpty, kWrongState, "连接必须为空连接。"},
};

// By state, from `notConnected` on.
constexpr std::string_view kStateTexts[] = {
    "未能连接到服务器,当前请求提交失败。",
    "连接已经断开(2),当前请求提交失败,请检查网络状态或退出客户端后重新登录。",
    "连接已经断开(1),当前请求提交失败,请检查网络状态或退出客户端后重新登录。",
    "系统连接中,可能存在通讯故障,必要时请退出客户端后重新登录(1)。",
    "系统重新连接中,可能存在通讯故障,必要时请退出客户端后重新登录(2)。",
    "用户注销操作尚未完成,当前请求提交失败。",
    "系统重新连接失败,可能存在通讯故障,必要时请退出客户端后重新登录(1)。",
    "系统重新连接失败,可能存在通讯故障,必要时请退出客户端后重新登录(2)。",
    "用户已经注销了连接,当前请求提交失败。",
    "系统重新连接中,可能存在通讯故障,必要时请退出客户端后重新登录(3)。",
};

std::string gbkText(std::string_view utf8) { return std::string(TClibStr::FromUTF8(utf8).view()); }

}  // namespace

Result resultOf(Failure failure, int functionType, int functionId) {
  const FailureText& row = *std::ranges::find(kFailureTexts, failure, &FailureText::failure);
  std::string text(row.text);
  if (const std::size_t place = text.find("{}"); place != text.npos)
    text.replace(place, 2, std::to_string(functionType) + '-' + std::to_string(functionId));
  return {Result::clientError, row.code, gbkText(text)};
}

Result resultOf(ClientState state) {
  const std::size_t index = std::size_t(state) - 1;
  return {Result::clientError, kWrongState,
          gbkText(index < std::size(kStateTexts) ? kStateTexts[index] : "客户机状态未知错误,当前请求提交失败。")};
}

std::optional<Result> objectionToLogin(ClientState state) {
  constexpr std::pair<ClientState, std::string_view> kObjections[] = {
      {ClientState::loggedOn, "尚未从服务器注销,当前请求提交失败。"},
      {ClientState::loggingIn, "正在登录到服务器,当前请求提交失败。"},
      {ClientState::reconnecting, "正在重连连接到服务器,当前请求提交失败。"},
      {ClientState::loggingOff, "正在从服务器注销,当前请求提交失败。"},
      {ClientState::lostWhileConnecting, "系统重新连接中,可能存在通讯故障,必要时请退出客户端后重新登录(4)。"}};
  for (const auto& [when, text] : kObjections)
    if (when == state) return Result{Result::clientError, kWrongState, gbkText(text)};
  return std::nullopt;
}

Result interfaceError(std::int32_t code) {
  return {Result::interfaceError, code, gbkText("应答返回的接口处理异常:" + std::to_string(code) + "。")};
}

}  // namespace tradecentre
