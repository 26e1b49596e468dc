#include "access/connect/secure_open.h"

#include "access/calls/account_check.h"
#include "access/calls/touch.h"
#include "access/client/internet_client.h"
#include "access/client/peer.h"
#include "crypto/secret_text.h"

using namespace vyr::ulmex;
using vyr::textAt;
using vyr::Values;

bool CTAJob_OpenEx::Set(std::string_view key, const Values& arguments) {
  if (key == "CheckAccount") return checksAccount_ = true;
  if (key != "HasCheckACC") return CTAJob_Open::Set(key, arguments);
  const auto client = std::dynamic_pointer_cast<CTAClientMC>(ownClient());
  if (!client) return Fail(10003, "Client is NULL"), true;
  client->setAccount({.brokerType = textAt(arguments, 0),
                      .accountType = textAt(arguments, 1),
                      .session = textAt(arguments, 3),
                      .region = textAt(arguments, 5),
                      .branch = textAt(arguments, 6)});
  client->Set("LoginID", {textAt(arguments, 2)});
  client->setPassword(textAt(arguments, 4));
  return checksAccount_ = true;
}

Values CTAJob_OpenEx::Get(std::string_view key) const {
  return key == "ServerNow" ? Values{std::int64_t(serverNow_)} : CTAJob_Open::Get(key);
}

void CTAJob_OpenEx::send(Step step, std::shared_ptr<SkepTransaction> request, std::uint16_t flags) {
  step_ = step;
  if (request)
    SendTransaction(*chosenPeer(), std::move(request), flags);
  else
    Fail(kNoTransaction, "事务内存不足。");
}

void CTAJob_OpenEx::OnChosen() { send(Step::touch, touchRequest(*chosenPeer(), *ownClient()->identity())); }

void CTAJob_OpenEx::OnChosenAnswer(SkepReport& report) {
  JobError error;
  if (!DecodeAnswer(*chosenPeer(), report, error)) return Fail(error);
  const std::string_view body = chosenPeer()->family().GetAnswerParts(report.answer->packet).body;
  std::optional<JobError> refusal;
  switch (step_) {
    case Step::touch: refusal = takeTouchAnswer(*ownClient(), chosenPeer(), body, serverNow_); break;
    case Step::keyExchange: refusal = takeExchangeAnswer(*chosenPeer(), body); break;
    case Step::accountCheck:
      accountAnswer_ += body;
      if (report.answer->percent < kLastMark) return;
      refusal = judgeAccount(accountAnswer_);
      break;
  }
  if (refusal) return Fail(*refusal);
  if (step_ == Step::touch)
    onTouched();
  else if (step_ == Step::keyExchange)
    onKeysExchanged();
  else
    finish();
}

void CTAJob_OpenEx::onTouched() {
  constexpr int kSessionCipher = 2;
  if (ownClient()->identity()->encryptLv < kSessionCipher) return onKeysExchanged();
  if (!prepareKeys(std::static_pointer_cast<CTAOriginJob>(shared_from_this()), chosenPeer()))
    Fail(kNoKeyPair, "生成密钥对失败。");
}

void CTAJob_OpenEx::OnOtherCommand(std::int32_t command) {
  if (command != kKeysReady) return CTAJob_Open::OnOtherCommand(command);
  JobError error;
  auto request = exchangeRequest(*chosenPeer(), error);
  if (!request) return Fail(error);
  send(Step::keyExchange, std::move(request));
}

void CTAJob_OpenEx::onKeysExchanged() {
  if (!checksAccount_) return finish();
  JobError error;
  std::optional<std::string> body = accountBody(*ownClient(), error);
  if (!body) return Fail(error);
  const std::optional<std::string> option = namedCallOption(kAccountCheck, {});
  auto request = chosenPeer()->AllocTransaction(
      {.command = kNamedCall, .option = *option, .body = *body, .cipherLevel = ownClient()->identity()->encryptLv});
  crypto::wipe(*body);
  send(Step::accountCheck, std::move(request), skep_flag::composite);
}

void CTAJob_OpenEx::finish() {
  if (!TakeConnection()) return;
  ownClient()->SetSessionOpen(true);
  ownClient()->SetBlocked(ownClient()->identity()->encryptLv >= 2);
}
