// The questions of logging in and out. Unlike those of the trading screens, they stay open when trading locks.
#pragma once

#include "ui/trading/trade_alerts.h"

// Its first button agrees.
inline Alert loginQuestion(const AlertText& text, QWidget* window = nullptr) {
  Alert question = tradeAlert(text, window);
  question.buttons << "取消";
  return question;
}
