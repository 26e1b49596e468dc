// What the page of the risk assessment may ask of the program. Links have the form of ui/web/script_bridge.h:
//
//   vyr-frame:CallTQL   the number of a trading function          "SessionType": "JYSession", "JYParam": [{"F140": …}]
//   vyr-frame:WebCall   vyrWebGetCacheData, vyrWebSetCacheData    "WebCacheKey", "WebCacheValue": the page's own values
//                       vyrGetFile, vyrSaveFile                   "LocalFile", "Content" in Base64
//                       vyrDownloadFile, vyrUploadFile            "LocalFile", "RemoteFile"
//                       vyrCloseMacDialog                         the assessment is complete
//
// An answer is a JSON array whose first row begins with the return number and, after a failure, its text. File names
// count from the home tree and never lead out of it; what the page writes lies among the tree's updates.
#pragma once

#include <QVariantMap>

#include "trading/trading_session.h"
#include "ui/web/web_view.h"

struct Answer;

// Header, field names, their descriptions, and a row for each of the answer's; after a failure only the header.
QString GetWebAnsAsString(const Answer& answer, int functionNo);

class AssessmentCalls : public Receiver {
 public:
  AssessmentCalls(ClientInfoPtr session, Callback<> completed)
      : m_session(std::move(session)), m_completed(std::move(completed)) {}

  // What is no well-formed call does nothing. Each call keeps its own callback, however many are under way.
  void run(const QString& link, const PageAnswer& page);

 private:
  using Reply = std::function<void(const QString&)>;

  void callTradingFunction(int functionNo, const QVariantMap& argument, const Reply& reply);
  void runCommand(const QString& command, const QVariantMap& argument, const Reply& reply);
  void download(const QString& local, const QString& remote, const Reply& reply);
  void upload(const QString& local, QString remote, const Reply& reply);

  const ClientInfoPtr m_session;
  const Callback<> m_completed;
  QVariantMap m_pageValues;
};
