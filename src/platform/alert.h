// Questions to the user. Texts are shown as they are, never as markup.
//
//   showAlert({.text = "确定要删除吗？", .buttons = {"删除", "取消"}}, this, &GroupPage::OnAnswer);
//   void GroupPage::OnAnswer(int button);
//
// An alert that opens while the user types something else isn't answered by what he types: until he pauses for half a
// second in front of it, or for longer behind a text, it heeds no key, and what he types is lost. Only the next key
// after the press that the alert answers is meant for it sooner: Escape at once, since it agrees to nothing, any other
// as soon as the alert could be seen. Not so when the user is in another program by then: what he types there may end
// in the alert.
#pragma once

#include <QColor>
#include <QPointer>
#include <QString>
#include <QStringList>
#include <QWidget>
#include <optional>

#include "platform/base/alert_text.h"
#include "platform/base/callback.h"

struct Alert {
  QString title{};
  QString text{};
  AlertText detail{};
  QStringList buttons{QStringLiteral("确定")};  // the first one is the default
  // The button that also answers for Escape, for closing the alert, and when its window goes; otherwise the last one.
  std::optional<int> harmless{};
  // Shown below the texts, with the focus: a field to fill in. It stays the caller's, who reads it with the answer.
  QPointer<QWidget> field{};
  QColor accent{};             // of the first button and of the facts that stand out, in place of the scheme's
  QPointer<QWidget> window{};  // the alert lies above it; otherwise above the active one
  QString closedBy{};          // the name of a notice that closes it
  // The press that the alert answers (`lastPress()`, when it comes later than that). By default the last one, unless
  // the user is typing a text.
  std::optional<int> press{};
  // It tells what went wrong: not even the next key closes it before a pause.
  bool mustBeRead = false;
};

// A notice, as an alert or another window opens that the user hasn't called: what he was typing is cut in two, and he
// will begin it anew.
inline constexpr QLatin1String kAlertOpens("ALERT_OPENS");
// Another one, for each text that an alert swallows: the whole order that it belongs to has to be typed anew.
inline constexpr QLatin1String kTypingLost("TYPING_LOST");

// Shows the alert and returns. The answer is the number of the button, from 0.
void openAlert(const Alert& alert, Callback<int> answer);
template <class T, class Operation, class... Bound>
void showAlert(const Alert& alert, T receiver, Operation operation, Bound... bound) {
  openAlert(alert, Callback<int>(std::move(receiver), std::move(operation), std::move(bound)...));
}
inline void showAlert(const Alert& alert) { openAlert(alert, {}); }

// Waits for the answer. Only where the code can't go on without it: the caller may be gone afterwards.
int runAlert(const Alert& alert);
