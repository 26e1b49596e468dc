// The alerts of all trading screens look alike.
#pragma once

#include "platform/alert.h"
#include "settings/screen_texts.h"
#include "trading/login_notices.h"

// It stays open when trading locks.
inline Alert tradeAlert(const AlertText& text, QWidget* window = nullptr) {
  return {.text = "提示", .detail = text.translated(VyrUtil::F), .buttons = {VyrUtil::F("确定")}, .window = window};
}

// Something went wrong: quick presses of Return don't close it unread.
inline Alert tradeFault(const AlertText& text, QWidget* window = nullptr) {
  Alert fault = tradeAlert(text, window);
  fault.mustBeRead = true;
  return fault;
}

// Its first button agrees. When trading locks it closes, as if the user had declined.
inline Alert tradeQuestion(const AlertText& text, QWidget* window = nullptr) {
  Alert question = tradeAlert(text, window);
  question.buttons << "取消";
  question.closedBy = notice::kTradeLocked;
  return question;
}
