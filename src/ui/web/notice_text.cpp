/*
 * Decodes the bytes of a notice and writes the text into a document, as HTML or as plain text.
 * insertNoticeText() makes that choice for any cursor, so that showText() and lists of several
 * messages treat a text alike.
 */
#include "ui/web/notice_text.h"

#include <QRegularExpression>

#include "foundation/text/encoding.h"
#include "platform/canvas.h"
#include "ui/theme/colour_set.h"

namespace {

class ClosedDocument : public QTextDocument {
 public:
  using QTextDocument::QTextDocument;

 protected:
  // Never a null value: Qt would then look for a file of that name itself.
  QVariant loadResource(int type, const QUrl&) override {
    if (type != ImageResource) return QStringLiteral(" ");
    QImage nothing(1, 1, QImage::Format_ARGB32);
    nothing.fill(Qt::transparent);
    return nothing;
  }
};

}  // namespace

QString textOfNoticeBytes(const QByteArray& bytes) {
  return QString::fromStdString(foundation::readAsUtf8(bytes.toStdString()));
}

void insertNoticeText(QTextCursor& cursor, const QString& text) {
  // A tag needs a letter right after "<" or "</" and a ">" before any other angle bracket. So
  // "x<5, y>3" stays plain text, while "a<br>b" is read as HTML.
  static const QRegularExpression tag(QStringLiteral(R"(</?[A-Za-z][A-Za-z0-9]*(\s[^<>]*)?/?>)"));
  if (text.contains(tag))
    cursor.insertHtml(text);
  else
    cursor.insertText(text);
}

NoticeText::NoticeText() {
  setDocument(new ClosedDocument(this));
  document()->setDocumentMargin(12);
  setFont(systemFont(13));
  // A click on a link is left without effect on the view, which would otherwise load the target in
  // place of the notice.
  setOpenLinks(false);
  setFrameShape(QFrame::NoFrame);
  setContextMenuPolicy(Qt::NoContextMenu);
  changeScheme();
}

void NoticeText::showText(const QString& text) {
  document()->clear();
  QTextCursor cursor(document());
  insertNoticeText(cursor, text);
  moveCursor(QTextCursor::Start);
}

void NoticeText::changeScheme() {
  QPalette colours;  // unset colours follow the application's palette
  colours.setColor(QPalette::Base, VyrColorSet::sharedInstance().GetColor("SCGrid", "BackColor"));
  setPalette(colours);
}
