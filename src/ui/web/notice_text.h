// Shows texts that servers send. It runs no script, loads no picture or style sheet, and follows no link.
#pragma once

#include <QTextBrowser>

#include "platform/element.h"

// UTF-8, else GBK.
QString textOfNoticeBytes(const QByteArray& bytes);

// A text with tags is read as HTML, any other one as it stands.
void insertNoticeText(QTextCursor& cursor, const QString& text);

class NoticeText : public Placed<QTextBrowser> {
 public:
  NoticeText();
  void showText(const QString& text);
  void changeScheme();
};
