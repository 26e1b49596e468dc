#include "bridge/login/account_logins.h"

#include <QMap>

#include "bridge/core_text.h"
#include "bridge/login/login_flow.h"
#include "bridge/records/ix_common.h"
#include "bridge/session_bridge.h"
#include "crypto/secret_text.h"
#include "ix/record.h"
#include "ix/record_code_page.h"

namespace {

constexpr int kAccountField = 120, kAccountKindField = 125, kPasswordField = 134, kRepeatedField = 1210,
              kAgainField = 1214, kTerminalField = 1292, kOtherTerminalField = 1235, kTokenField = 1248;

using NumberedFields = QList<std::pair<int, QString>>;

// Empty when it can't be written.
QString numberedRecord(IXCommon record, const QString& structure, const NumberedFields& fields) {
  constexpr std::size_t kLargest = 65535;
  if (!record.WriteInit(structure, kLargest)) return {};
  for (const auto& [id, value] : fields)
    if (!record.SetItemValue2(id, value.isNull() ? QString("") : value)) return {};
  return record.AddEOL() && record.SetEOR() ? record.GetIXStr() : QString();
}

class AccountLogin final : public LoginFlow {
 public:
  using LoginFlow::LoginFlow;

  void OnConnected(const QString& error) override {
    if (!error.isNull()) {
      if (!hasLoggedIn()) fail(named(notConnected(error)));
      return;
    }
    sessions().ResetTradeCache(sessionType());
    account.clear();
    if (prefix.contains(":login")) return ask(prefix, firstRequest(), &AccountLogin::OnUserLogin);
    ask(function(), m_token.empty() ? firstRequest() : repeatedRequest(), &AccountLogin::OnLogin);
  }

  QString prefix, name, account;
  crypto::SecretText request;
  QVariantMap furtherFields;

 private:
  static QString textOfSecret(const crypto::SecretText& secret) {
    const crypto::WipedText text = secret.get();
    return QString::fromUtf8(text.view().data(), qsizetype(text.view().size()));
  }
  QString firstRequest() const { return textOfSecret(request); }
  QString function() const { return prefix.contains(':') ? prefix : prefix + ":100"; }
  IXCommon cachedRecord() const { return IXCommon(bridge().GetTPJYCData(sessionType())); }

  // Sealed values stay sealed. Without a row when the request can't be read.
  CIXCommon givenRecord() const {
    CIXCommon record;
    const auto gbk = ix::recordFromUtf8(request.get().view());
    if (gbk && record.CreateStructToHostRead("100", *gbk)) record.MoveToLine(1);
    return record;
  }
  QMap<int, QString> givenFields() const {
    const CIXCommon record = givenRecord();
    QMap<int, QString> fields;
    for (std::size_t column = 0; column < record.GetFieldNum(); ++column)
      fields[record.GetFieldIDAt(column)] = screenText(record.GetItemValueByExtIndex(column).value_or(TClibStr()));
    return fields;
  }

  QString repeatedRequest() const {
    QMap<int, QString> fields = givenFields();
    if (!m_answeredAccount.isEmpty()) fields[kAccountField] = m_answeredAccount;
    fields[kAgainField] = "1";
    fields[kTokenField] = textOfSecret(m_token);
    return numberedRecord(IXCommon(), "100", NumberedFields(fields.keyValueBegin(), fields.keyValueEnd()));
  }

  QString secondRequest() const {
    const QMap<int, QString> given = givenFields();
    const int machine = bridge().GetMachFlag2();
    NumberedFields fields;
    if (!m_answeredAccount.isEmpty()) fields.append({kAccountField, m_answeredAccount});
    fields.append({kAccountKindField, "9"});
    for (const int id :
         {kPasswordField, machine == 2 || machine == 3 ? kOtherTerminalField : kTerminalField, kRepeatedField})
      if (!given[id].isEmpty()) fields.append({id, given[id]});
    for (auto field = furtherFields.begin(); field != furtherFields.end(); ++field)
      fields.append({field.key().toInt(), field->toString()});
    return numberedRecord(cachedRecord(), "112", fields);
  }

  void ask(const QString& call, const QString& body, void (AccountLogin::*answered)(const Answer&)) {
    if (!sendLogin(call, body, {this, answered})) refuse(notConnected({}));
  }

  void OnUserLogin(const Answer& answer) {
    if (IXCommon record; !readAgreed(answer, "0", record)) return refuse(answer);
    succeed(screenText(givenRecord().GetItemValueByKey("user_id").value_or(TClibStr())), answer);
  }

  void OnLogin(const Answer& answer) {
    IXCommon record = cachedRecord();
    if (!readAgreed(answer, "100", record)) return refuse(answer);
    m_firstAnswer = answer.keyData;
    m_answeredAccount = record.GetItemValue2(kAccountField);
    if (const QString token = record.GetItemValue2(kTokenField); !token.isEmpty()) m_token.set(token.toStdString());
    if (!function().contains(":100")) return tell(named(answer));
    ask(prefix.section(':', 0, 0) + ":112", secondRequest(), &AccountLogin::OnFetchCacheData);
  }

  void OnFetchCacheData(const Answer& answer) {
    if (IXCommon record = cachedRecord(); !readAgreed(answer, "112", record)) return refuse(answer);
    Answer told = answer;
    told.keyData = m_firstAnswer;
    succeed(m_answeredAccount, told);
  }

  void succeed(const QString& fundsAccount, const Answer& answer) {
    account = fundsAccount;
    bridge().TPJYSerLoginSuccess_M(sessionType(), "guest", "guest", "guest", 0);
    tell(named(answer));
  }

  void refuse(const Answer& answer) {
    if (!hasLoggedIn()) return fail(named(answer));
    sessions().ResetLogin(sessionType());
    tell(named(answer));
  }

  Answer named(Answer answer) const {
    answer.values.insert({{"KEY_SESSIONNAME", name}, {"KEY_SESSIONID", sessionType()}});
    return answer;
  }

  QVariant m_firstAnswer;
  QString m_answeredAccount;
  crypto::SecretText m_token;
};

bool isAccountNumber(int sessionId) {
  return sessionId >= SessionType::firstAccount && sessionId < SessionType::firstCentre;
}

}  // namespace

AccountLogins::AccountLogins(SessionMgr& sessions, SessionMgrBridge& bridge)
    : m_accounts(std::make_unique<LoginTable>(sessions, bridge)) {}
AccountLogins::~AccountLogins() = default;

int AccountLogins::GetTPMultiSessionTyppe() const { return m_accounts->firstFree(SessionType::firstAccount); }

int AccountLogins::TPJYLogin_M(const QString& prefix, const QString& request, const SessionCallParam& callback,
                               const QString& clusterId, const QString& name, const QVariantMap& furtherFields) {
  const int sessionId = GetTPMultiSessionTyppe();
  if (name.isEmpty() || GetSessionID_M(name) >= 0 || !isAccountNumber(sessionId)) return 0;
  auto login = std::make_unique<AccountLogin>(*m_accounts, sessionId, callback);
  login->prefix = prefix;
  login->name = name;
  login->furtherFields = furtherFields;
  std::string text = request.toStdString();
  login->request.set(text);
  crypto::wipe(text);
  return m_accounts->start(std::move(login), clusterId) ? sessionId : 0;
}

void AccountLogins::TPJYSerLoginSuccess_M(int sessionId, const QString& serviceId, const QString& userId,
                                          const QString& branchId, quint32 brokerId) {
  if (isAccountNumber(sessionId))
    m_accounts->sessions.SetLoginIdentity(sessionName(sessionId), serviceId, userId, branchId, int(brokerId));
}

void AccountLogins::TPJYQuit_M2(int sessionId) {
  if (!isAccountNumber(sessionId)) return;
  m_accounts->quit(sessionId);
  m_accounts->sessions.QuitSession(sessionId);
}

int AccountLogins::GetSessionID_M(const QString& name) const {
  const auto* login = m_accounts->findIf<AccountLogin>([&](const AccountLogin& one) { return one.name == name; });
  return login ? login->sessionType() : -1;
}

QString AccountLogins::GetZJZH_M2(int sessionId) const {
  const auto* login = m_accounts->find<AccountLogin>(sessionId);
  return login ? login->account : QString();
}

std::shared_ptr<CWtCache> AccountLogins::GetTPJYCData2(const QString& name) const {
  return m_accounts->bridge.GetTPJYCData(GetSessionID_M(name));
}

bool AccountLogins::CallTQL_M(const QString& function, const QString& request, const QString& name,
                              const SessionCallParam& callback) {
  return m_accounts->bridge.CallTQL(function, request, GetSessionID_M(name), callback);
}

bool AccountLogins::CallTQLGBK_M(const QString& function, const QString& request, const QString& name,
                                 const SessionCallParam& callback) {
  return m_accounts->bridge.CallTQLGBK(function, request, GetSessionID_M(name), callback);
}
