// The copy of the default group that the user's broker keeps. It is transferred over a trading session:
//
//   346 upload     1228 "自选股", 1229 "第一组", 1217 "1", 1227 the list      answer: 149 a message
//   348 download   1207 "P", 1228 "自选股", 1217 "1"                          answer: 1228, 1227 the list, 113
//
// The list is the text of a list file (sessions/watchlists/list_text.h); with 113 = 1, and in every upload, it is
// compressed with zlib and written as base64.
#pragma once

#include <QList>
#include <QMap>
#include <QString>

#include "bridge/records/request_field.h"
#include "platform/base/callback.h"

struct BrokerAnswer {
  enum class State { done, refused, unknown };
  State state = State::unknown;
  QString error{};
  QMap<int, QString> fields{};  // of the first row
};

// What the trading screens put into the application's object centre, under `centreKey`.
struct ListBroker {
  static inline const QString centreKey = QStringLiteral("ListBroker");

  virtual bool isLoggedIn() const = 0;
  // Sends the session's common fields and then these, which replace equal ones: on the ordinary account, else on the
  // credit account. False when nothing went out; else the answer comes once.
  virtual bool call(int function, const RequestFields& fields, Callback<const BrokerAnswer&> answer) = 0;

 protected:
  ~ListBroker() = default;
};

// Asks before each transfer, and tells its outcome. Only a whole, sound list replaces the user's.
class CloudCopy : public Receiver {
 public:
  static bool isAvailable();

  void OnZxgUpLoad();
  void OnZxgDownLoad();

 private:
  void UploadZxg(int button);
  void DownloadZxg(int button);
  void OnUploaded(const BrokerAnswer& answer);
  void OnDownloaded(const BrokerAnswer& answer);
};
