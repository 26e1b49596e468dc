/*
 * Keeps a short list of messages and draws them into one text view, newest first. In the shared
 * kind, notices arrive through the notification centre, as text or as an address whose content is
 * fetched first; both ways end in add(), which opens the window at once or leaves a flag until the
 * main frame is there. The modal kind is filled by ShowModal() and has a window of its own, and
 * whether m_ownWindow is set tells the two kinds apart.
 */
#include "ui/web/message_centre.h"

#include <QNetworkAccessManager>
#include <QNetworkReply>

#include "bridge/notices/popup_notice.h"
#include "platform/alert.h"
#include "platform/base/notifications.h"
#include "platform/base/timers.h"
#include "settings/screen_texts.h"
#include "ui/services/app_services.h"
#include "ui/shell/window/floating_frame.h"
#include "ui/theme/colour_set.h"
#include "ui/web/notice_text.h"
#include "ui/web/web_view.h"
#include "ui/widgets/form_parts.h"

namespace {

constexpr QSizeF kMessageWindowSize(590, 400);
constexpr int kMostMessages = 50;
constexpr double kFetchSeconds = 15;
constexpr qint64 kLongestFetchedMessage = 1 << 20;

// "\r\n" has to go before a lone '\r', or one line end would become two. Trimming comes last, so
// that an "&nbsp;" at either end goes too.
QString plainMessage(QString text) {
  return text.replace("<br>", "\n").replace("\r\n", "\n").replace(u'\r', u'\n').replace("&nbsp;", " ").trimmed();
}

}  // namespace

MessageCenter::MessageCenter(Kind kind)
    : m_ownWindow(kind == Kind::modal ? std::make_unique<VyrWindowController>() : nullptr) {
  if (kind == Kind::shared) NotificationCenter::shared().observe(this, kPopupInfo, &MessageCenter::OnPopInfo);
}

MessageCenter::~MessageCenter() {
  // The replies belong to the network manager, and findChildren() searches deep enough to reach
  // them. Once disconnected, a reply that ends during destruction can't call OnFetched() on a
  // half-destroyed object.
  for (QNetworkReply* reply : findChildren<QNetworkReply*>()) reply->disconnect(this);
}

void MessageCenter::viewDidLoad() {
  auto* list = new NoticeText;
  m_list = list;
  view()->addSubview(list);
  list->setPins({.left = 0, .top = 0, .right = 0, .bottom = m_ownWindow ? -kButtonRow : 0});
  if (m_ownWindow) {
    FormButton* done = formButton("确定", Action(this, [this] { m_ownWindow->CloseWindow(); }), ButtonRole::main);
    view()->addSubview(done);
    done->setPins({.right = -12, .bottom = -8, .width = kButtonSize.width(), .height = kButtonSize.height()});
    view()->setFocusProxy(done);
  }
  changescheme();
}

void MessageCenter::changescheme() {
  if (!isViewLoaded()) return;
  view()->setBackground(VyrColorSet::sharedInstance().GetColor("SCGrid", "BackColor"));
  send(m_list, &NoticeText::changeScheme);
  showMessages();
}

void MessageCenter::showMessages() {
  NoticeText* list = m_list.get();
  if (!list) return;
  QTextCharFormat grey;
  grey.setForeground(VyrColorSet::sharedInstance().GetColor("Default", "NoteTxtColor"));
  list->document()->clear();
  QTextCursor cursor(list->document());
  if (m_messages.isEmpty()) cursor.insertText(VyrUtil::F("暂无消息"), grey);
  for (const Message& message : std::as_const(m_messages)) {
    QTextBlockFormat apart;
    apart.setTopMargin(14);
    // A cleared document already has one block, which the first message uses; only later ones open
    // a block with the margin above it.
    if (!cursor.atStart()) cursor.insertBlock(apart, {});
    if (!m_ownWindow) {
      cursor.insertText(message.time.toString("yyyy-MM-dd HH:mm:ss"), grey);
      cursor.insertBlock({}, {});
    }
    message.isPage ? insertNoticeText(cursor, message.text) : cursor.insertText(message.text);
  }
  list->moveCursor(QTextCursor::Start);
}

// --- messages ---

void MessageCenter::OnPopInfo(const Notice& notice) {
  if (notice.userInfo["MSGTYPE"] == kFetchedMessage)
    fetch(notice.object.toString());
  else
    add(VyrUtil::F(plainMessage(notice.object.toString())), false);
}

void MessageCenter::add(const QString& text, bool isPage) {
  if (text.isEmpty() || appServices().isEnding()) return;
  m_messages.prepend({QDateTime::currentDateTime(), text, isPage});
  // The newest is at the front, so a 51st message pushes out the oldest.
  if (m_messages.size() > kMostMessages) m_messages.removeLast();
  m_bnewmsgflag = true;
  if (m_bmainframeflag) ShowNotify();
}

void MessageCenter::setM_bmainframeflag(bool isThere) {
  m_bmainframeflag = isThere;
  if (isThere && m_bnewmsgflag) ShowNotify();
}

void MessageCenter::ShowNotify() {
  m_bnewmsgflag = false;
  VyrWindowController& host = VyrWindowController3::sharedInstance();
  host.setM_delegate(this);
  host.SetWindowTitle(VyrUtil::F("消息中心"));
  placeFloatingWindow(host, kMessageWindowSize);
  NotificationCenter::shared().post(kAlertOpens);
  host.RunFeModal_NoCenter(view());
  // If the view was loaded earlier, viewDidLoad() doesn't run again, and this call is what brings
  // in the newest message.
  showMessages();
}

// Only for the modal kind, which has m_ownWindow. An empty text adds nothing, but messages already
// in the list are still shown.
void MessageCenter::ShowModal(const QString& text) {
  add(plainMessage(text), false);
  if (m_messages.isEmpty()) return;
  m_ownWindow->setM_delegate(this);
  m_ownWindow->SetWindowTitle(VyrUtil::F("提示"));
  m_ownWindow->SetWindowFrame({{}, kMessageWindowSize});
  m_ownWindow->myWindow().setWindowModality(Qt::ApplicationModal);
  m_ownWindow->RunFeModal(view());
  view()->setFocus();
  showMessages();
}

void MessageCenter::OnCloseWindowController() {
  // The modal kind starts afresh after closing; the shared one keeps its history.
  if (m_ownWindow) m_messages.clear();
}

// --- messages from the web; the user has asked for nothing, so no failure is shown ---

void MessageCenter::fetch(const QString& address) {
  if (!isRemoteAddress(address)) return;
  if (!m_network) m_network = new QNetworkAccessManager(this);  // follows redirections to http and https only
  QNetworkReply* reply = m_network->get(QNetworkRequest(QUrl(address)));
  after(kFetchSeconds, reply, &QNetworkReply::abort);
  // Nothing is read before the end, so bytesAvailable() counts the whole body so far. Beyond
  // 1,048,576 bytes abort() ends the reply with an error, and OnFetched() still runs and disposes
  // of it.
  connect(reply, &QNetworkReply::readyRead, this, [reply] {
    if (reply->bytesAvailable() > kLongestFetchedMessage) reply->abort();
  });
  connect(reply, &QNetworkReply::finished, this, [this, reply] { OnFetched(reply); });
}

void MessageCenter::OnFetched(QNetworkReply* reply) {
  constexpr int kFound = 200;
  // Deleted later because this runs inside the reply's own signal; set first, it holds for the
  // early return too.
  reply->deleteLater();
  if (reply->error() != QNetworkReply::NoError || reply->bytesAvailable() > kLongestFetchedMessage ||
      reply->attribute(QNetworkRequest::HttpStatusCodeAttribute) != kFound)
    return;
  const QString page = textOfNoticeBytes(reply->readAll());
  // The page is laid out off screen to see whether any text is left: "<p> </p>" isn't an empty
  // string but would show nothing, so it is dropped.
  NoticeText trial;
  trial.showText(page);
  if (!trial.toPlainText().trimmed().isEmpty()) add(page, true);
}
