// The alerts of logging in and out all look alike.
#pragma once

#include "platform/alert.h"
#include "settings/screen_texts.h"

inline Alert loginAlert(const QString& text, QWidget* window = nullptr) {
  return {.text = "提示", .detail = VyrUtil::F(text), .buttons = {VyrUtil::F("确定")}, .window = window};
}

// Its first button agrees.
inline Alert loginQuestion(const QString& text, QWidget* window = nullptr) {
  Alert question = loginAlert(text, window);
  question.buttons << "取消";
  return question;
}
