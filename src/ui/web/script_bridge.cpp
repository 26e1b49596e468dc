/*
 * Takes apart the links that scripts use as calls, checks them and runs the matching command.
 * urlCall() tries the "vyr-frame" scheme first; runScriptCommand() then looks the function up in a
 * table and refuses malformed calls and commands that a remote page may not give. An accepted call
 * becomes a shared ScriptCall, which a command can hand on to a receiver that answers later. Links
 * of the "js-frame" scheme become a notification or a message to the caller's pages instead.
 */
#include "ui/web/script_bridge.h"

#include <QJsonDocument>
#include <QJsonObject>

#include "bridge/session_bridge.h"
#include "foundation/diagnostics/log_file.h"
#include "platform/base/notifications.h"
#include "platform/base/values.h"
#include "settings/controller_settings.h"
#include "ui/services/app_services.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/core/order_book_fetch.h"
#include "ui/shell/core/web_navigation.h"
#include "ui/shell/frame/frame_config.h"
#include "ui/shell/groups/stock_groups.h"
#include "ui/shell/shell_notices.h"
#include "ui/web/detail_windows.h"

namespace {

// Sends its answer when the last reference to it is dropped, so that a failed request is answered too.
class ScriptCall {
 public:
  ScriptCall(DSWebParam param, const WebCaller& caller, QVariantMap argument)
      : argument(std::move(argument)), isRemote(caller.isRemote), m_param(std::move(param)), m_page(caller.answer) {}
  // A copy would hold its own m_page and send a second answer when destroyed.
  ScriptCall(const ScriptCall&) = delete;
  ~ScriptCall() { answer({}); }

  const QVariantMap argument;
  const bool isRemote;

  SecurityInfo security() const { return SecurityInfo::fromMap(argument); }
  QString group() const {
    // A call that names no group means the default one.
    const QString named = textOf(argument["GroupName"]);
    return named.isEmpty() ? kDefaultGroup : named;
  }

  // The first answer takes m_page away and leaves an empty one, so a later call, the destructor's
  // included, reaches no page.
  void answer(const QString& text) {
    std::exchange(m_page, {})(m_param.callBackFun, {m_param.formId, m_param.funcId, "0", text});
  }
  void answerFlag(bool flag) { answer(QString::number(flag)); }
  void answerJson(const QVariant& value) { answer(compactJson(QJsonDocument::fromVariant(value))); }

  void OnNewIssues(const Answer& issues) { issues.usable() ? answerJson(issues.keyData) : answer({}); }

  void OnQuote(const FetchedQuote& quote) {
    if (quote.code.isEmpty()) return answer({});
    // With 2 decimals a price of 12.5 becomes "12.50". This goes for the levels; CLOSE, NOW, TOP
    // and LOW are passed on unformatted.
    const auto price = [&](float value) { return QString::number(value, 'f', quote.decimals); };
    QVariantList levels;
    for (const MmpInfo& level : quote.levels)
      levels << QVariant(QStringList{price(level.buyp), QString::number(level.buyv), price(level.sellp),
                                     QString::number(level.sellv)});
    answerJson(QVariantMap{{"ZQCODE", quote.code},
                           {"ZQSETCODE", QString::number(quote.setcode)},
                           {"ZQNAME", quote.name},
                           {"XSFLAG", QString::number(quote.decimals)},
                           {"CLOSE", quote.close},
                           {"NOW", quote.now},
                           {"TOP", quote.top},
                           {"LOW", quote.low},
                           {"MMP", levels}});
  }

 private:
  const DSWebParam m_param;
  PageAnswer m_page;
};
using ScriptCallPtr = std::shared_ptr<ScriptCall>;

// Without a session bridge nobody takes over the call, so it is dropped on return and the page
// gets the empty text.
void countNewIssues(const ScriptCallPtr& call) {
  if (SessionMgrBridge* bridge = appServices().GetSessionMgr())
    bridge->GetXGNum({{"GetGG", call->argument["Target"]}}, 0, 0, SessionType::quotes,
                     SessionCallParam(call, &ScriptCall::OnNewIssues));
}

void describeFrameItem(const ScriptCallPtr& call) {
  const VyrItemInfo* item = FrameConfigInfo::sharedInstance().GetUIItem(textOf(call->argument["ID"]));
  // An unknown ID is answered with an empty JSON object, not with the empty text, so the script
  // can still parse it.
  call->answerJson(!item ? QVariantMap()
                         : QVariantMap{{"ID", item->itemID},
                                       {"Title", item->title},
                                       {"subTitle", item->subtitle},
                                       {"Type", item->type},
                                       {"RunTag", item->runTag},
                                       {"PreIf", item->preIf}});
}

void describePreferences(const ScriptCallPtr& call) {
  call->answerJson(
      QVariantMap{{"UseZLDH", QString::number(ControllerCustomSetting::sharedInstance().reverseRedGreen != 0)},
                  {"HQReflushTime", VyrCore::sharedInstance().GetCustomSetting().nHQReflushTime}});
}

void fetchQuoteForPage(const ScriptCallPtr& call) {
  constexpr int kMostLevels = 10;
  // The number of levels comes from the page, hence the limits: 25 asks for 10, and -3 for 0.
  VyrCore::sharedInstance().FetchHqInfo(call->security().setcode, call->security().code,
                                        std::clamp(intOf(call->argument["MMPNUM"]), 0, kMostLevels),
                                        FetchedQuoteCallback(call, &ScriptCall::OnQuote));
}

// Gives no answer of its own; the page gets the empty text whether or not the security was opened.
void openStockPage(const ScriptCallPtr& call) {
  const SecurityInfo security = call->security();
  if (security.isEmpty()) return;
  postSecurityOpened(security.code, security.setcode);
  appServices().SWitchGg(security.code, security.setcode, security.name);
}

void openDetailWindow(const ScriptCallPtr& call) {
  const QString address = textOf(call->argument["OpenUrl"]);
  // The command is open to remote pages, but those may only name remote addresses; a local page
  // may name others too.
  if (address.isEmpty() || (call->isRemote && !isRemoteAddress(address))) return;
  QVariantMap request{{"OpenUrl", encodedAddress(address)},
                      {"OpenName", textOf(call->argument["OpenName"])},
                      {"OpenType", "NetURL"},
                      {"PARAM2", "100"}};
  // A size of 5000 becomes 1600 and one of 50 becomes 200. A side the page didn't give stays out
  // of the request.
  for (const QString& side : QStringList{"OpenWidth", "OpenHeight"})
    if (call->argument.contains(side)) request[side] = std::clamp(intOf(call->argument[side]), 200, 1600);
  appServices().PopDetailWebView(request);
}

void tellWhetherWatched(const ScriptCallPtr& call) {
  call->answerFlag(VyrZXGManager::isInZXG(call->security().code, call->security().setcode, call->group()));
}

void addToWatched(const ScriptCallPtr& call) {
  const SecurityInfo security = call->security();
  // An empty security is answered with "0" before the group is touched.
  call->answerFlag(!security.isEmpty() &&
                   VyrZXGManager::AddZXG(security.code, security.setcode, security.name, call->group()));
}

void removeFromWatched(const ScriptCallPtr& call) {
  call->answerFlag(VyrZXGManager::deleteZXGFromGroup({call->group()}, call->security().code, call->security().setcode));
}

struct ScriptCommand {
  const char* name;
  void (*run)(const ScriptCallPtr&);
  bool isForRemotePages;
};
// The last column says whether a remote page may give the command. Those that read or change the
// watched groups are kept to local pages; a new entry needs the same decision.
constexpr ScriptCommand kScriptCommands[] = {
    {"vyrXgslReq", countNewIssues, true},          {"vyrGetUIConfigInfo", describeFrameItem, true},
    {"vyrGetUserInfo", describePreferences, true}, {"vyrGetHqInfo", fetchQuoteForPage, true},
    {"vyrOpenStock", openStockPage, true},         {"vyrOpenUrl", openDetailWindow, true},
    {"vyrIsZxg", tellWhetherWatched, false},       {"vyrAddZxg", addToWatched, false},
    {"vyrDelZxg", removeFromWatched, false}};

// The fields are "WebCall", form, function, argument and callback. value() gives an empty string
// for a missing one, so they can be read before the count is checked, but fields[0] must come
// after that check. A refused call is logged and gets no answer, as its ScriptCall is never made.
void runScriptCommand(const QStringList& fields, const WebCaller& caller) {
  const DSWebParam param{fields.value(1), decodedField(fields.value(2)), decodedField(fields.value(4))};
  const QJsonDocument argument = QJsonDocument::fromJson(decodedField(fields.value(3)).toUtf8());
  const auto command = std::ranges::find_if(
      kScriptCommands, [&](const ScriptCommand& each) { return param.funcId == QLatin1String(each.name); });
  if (fields.size() < 5 || fields[0] != "WebCall" || command == std::end(kScriptCommands) || !argument.isObject() ||
      (caller.isRemote && !command->isForRemotePages))
    return XLog::shared().write(1, "a web page's call was refused: " + fields.value(2).left(64).toStdString());
  // The pointer is a temporary: if the command keeps no reference, the call is destroyed, and so
  // answered, by the end of this statement.
  command->run(std::make_shared<ScriptCall>(param, caller, argument.object().toVariantMap()));
}

}  // namespace

// A "vyr-frame" link gives false even when the call was refused, so that it is never taken for a
// page to load. An ordinary address has no fields in either scheme and gives true.
bool VyrWebViewHelp::urlCall(const QString& link, const WebCaller& caller) {
  if (const QStringList fields = fieldsOfLink(link, "vyr-frame"); !fields.isEmpty())
    return runScriptCommand(fields, caller), false;
  const QStringList fields = fieldsOfLink(link, "js-frame");
  if (fields.value(3) == "F11")
    NotificationCenter::shared().post(notice::kActionF10);
  else if (const auto message = shouldStartLoadWithRequest(link))
    send(caller.pages, &VyrVCProtocol::OnPushVC, *message);
  return fields.isEmpty();
}
