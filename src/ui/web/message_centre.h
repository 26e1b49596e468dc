// The notices of the system, the newest on top: refusals, the state of the connections, news of an update.
//
//   NotificationCenter::shared().post(kPopupInfo, "公式 A<B 错误!");
//   NotificationCenter::shared().post(kPopupInfo, address, {{"MSGTYPE", kFetchedMessage}});   // what the address gives
//
// In a text "<br>" ends a line and "&nbsp;" is a space; all else is shown as it stands.
#pragma once

#include <QDateTime>

#include "platform/view_controller.h"
#include "ui/widgets/windows/window_host.h"

class NoticeText;
class QNetworkAccessManager;
class QNetworkReply;

inline constexpr QLatin1String kFetchedMessage("HTTPREQUEST");

class MessageCenter : public ViewController, public VyrWndDelegate {
 public:
  // The `shared` one hears every "MSG_POPUP_INFO" and shows it in the third shared window. The `modal` one has a window
  // of its own and a button that closes it.
  enum class Kind { shared, modal };
  explicit MessageCenter(Kind kind);
  ~MessageCenter() override;

  // From now on messages show at once; so do those that waited.
  void setM_bmainframeflag(bool isThere);
  bool m_bnewmsgflag = false;  // a message waits
  void ShowNotify();
  // Returns at once; no other window takes input until it is closed. Texts that come meanwhile join it.
  void ShowModal(const QString& text);
  void OnPopInfo(const Notice& notice);
  void changescheme();
  void OnCloseWindowController() override;

 protected:
  void viewDidLoad() override;

 private:
  struct Message {
    QDateTime time;
    QString text;
    bool isPage;  // it may be HTML
  };

  void add(const QString& text, bool isPage);
  void showMessages();
  void fetch(const QString& address);
  void OnFetched(QNetworkReply* reply);

  const std::unique_ptr<VyrWindowController> m_ownWindow;
  QList<Message> m_messages;
  bool m_bmainframeflag = false;
  Weak<NoticeText> m_list;
  QNetworkAccessManager* m_network = nullptr;
};
